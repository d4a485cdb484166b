import { useState } from 'react';
import { MeasuredPicture } from '@/ui/controls/MeasuredPicture';
import { useWhenConnected } from '@/ui/useWhenConnected';
import type { ArtProps } from './artProps';
import { useFreshCopy } from './useFreshCopy';

const MAX_STILL_SIDE = 256;

/** The first frame of a moving picture, for when it has to stand still. */
function captureStill(image: HTMLImageElement): string | null {
  const { naturalWidth, naturalHeight } = image;
  if (naturalWidth === 0) return null;
  const scale = Math.min(1, MAX_STILL_SIDE / Math.max(naturalWidth, naturalHeight));
  const canvas = document.createElement('canvas');
  canvas.width = Math.max(1, Math.round(naturalWidth * scale));
  canvas.height = Math.max(1, Math.round(naturalHeight * scale));
  try {
    canvas.getContext('2d')?.drawImage(image, 0, 0, canvas.width, canvas.height);
    return canvas.toDataURL('image/png');
  } catch {
    // A picture of another origin cannot be read; it goes on moving.
    return null;
  }
}

export function ImageArt({ url, poster, animated, active, replay, label, onError }: ArtProps) {
  const [captured, setCaptured] = useState<{ url: string; still: string } | null>(null);
  const still = captured?.url === url ? captured.still : poster;
  const playing = useFreshCopy(url, replay) ?? url;
  const shown = animated && !active && still !== undefined ? still : playing;
  const [loaded, setLoaded] = useState('');
  const [hasFailed, setFailed] = useState(false);
  const [attempt, setAttempt] = useState(0);
  useWhenConnected(hasFailed, () => {
    setFailed(false);
    setAttempt(attempt + 1);
  });
  return (
    // The still stands in until the moving picture has come, so that nothing blinks.
    <span style={loaded === shown || !still ? undefined : { backgroundImage: `url("${still}")` }}>
      <MeasuredPicture
        // A new element starts the animation from its first frame.
        key={`${attempt} ${shown}`}
        src={shown}
        alt={label}
        loading="lazy"
        decoding="async"
        draggable={false}
        onLoad={({ currentTarget }) => {
          setLoaded(shown);
          if (!animated || poster !== undefined || captured?.url === url || shown === still) return;
          const taken = captureStill(currentTarget);
          if (taken !== null) setCaptured({ url, still: taken });
        }}
        onError={() => {
          setFailed(true);
          onError?.();
        }}
      />
    </span>
  );
}
