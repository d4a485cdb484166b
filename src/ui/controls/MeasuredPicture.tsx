import {
  type ComponentProps,
  useEffect,
  useEffectEvent,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import { MAX_PIXELS } from '@/lib/pictureSize';

const isTooLarge = ({ naturalWidth, naturalHeight }: HTMLImageElement, maxPixels: number) =>
  naturalWidth * naturalHeight > maxPixels;

interface MeasuredPictureProps extends Omit<ComponentProps<'img'>, 'ref' | 'onError'> {
  maxPixels?: number;
  /** It cannot be loaded, or is too large to be drawn. */
  onError?: (() => void) | undefined;
}

/**
 * A picture that somebody else has chosen. A small file can take gigabytes once it is drawn, so it stays hidden until its
 * size is known.
 */
export function MeasuredPicture(props: MeasuredPictureProps) {
  const { maxPixels = MAX_PIXELS, onLoad, onError, src, style, alt, ...rest } = props;

  function measure(image: HTMLImageElement): boolean {
    if (isTooLarge(image, maxPixels)) {
      onError?.();
      return false;
    }
    // Not by state: a list has hundreds of faces, and each would be rendered twice.
    image.style.visibility = '';
    return true;
  }

  const shown = useRef<HTMLImageElement>(null);
  const measureFromMemory = useEffectEvent(() => {
    const image = shown.current;
    if (image?.complete && image.naturalWidth > 0) measure(image);
  });
  // What was loaded before is there at once, and must not blink.
  useLayoutEffect(() => {
    if (src) measureFromMemory();
  }, [src]);

  return (
    <img
      {...rest}
      ref={shown}
      // What was measured was the picture before.
      key={src}
      src={src}
      alt={alt}
      style={{ ...style, visibility: 'hidden' }}
      onLoad={(event) => measure(event.currentTarget) && onLoad?.(event)}
      onError={onError}
    />
  );
}

/** For a picture that is drawn by a style: its address once it is known to be small enough, null until then. */
export function useMeasuredAddress(address: string | null): string | null {
  const [measured, setMeasured] = useState<string | null>(null);
  useEffect(() => {
    if (address === null) return;
    const image = new Image();
    image.onload = () => {
      if (!isTooLarge(image, MAX_PIXELS)) setMeasured(address);
    };
    image.src = address;
    return () => {
      image.onload = null;
    };
  }, [address]);
  return measured === address ? address : null;
}
