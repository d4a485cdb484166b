import { useEffect, useState } from 'react';
import { unreadablePhoto } from './exportEditedImage';
import { loadPicture } from './loadPicture';
import type { MediaInfo } from './mediaEdits';
import type { FrameSource } from './renderEditedFrame';

/** No screen shows more of a photo; a whole one from a camera would make every slider stutter. */
const LARGEST_SIDE = 2048;

interface PreviewPhoto {
  source: FrameSource;
  info: MediaInfo;
  /** The address of a very small copy. */
  sample: string;
}

function makeSample(source: FrameSource, { width, height }: MediaInfo): string {
  const canvas = document.createElement('canvas');
  canvas.width = 112;
  canvas.height = 112;
  const side = Math.min(width, height);
  canvas
    .getContext('2d')
    ?.drawImage(source, (width - side) / 2, (height - side) / 2, side, side, 0, 0, 112, 112);
  return canvas.toDataURL('image/jpeg', 0.8);
}

async function openPhoto(file: File, url: string, info: MediaInfo): Promise<PreviewPhoto> {
  const scale = Math.min(1, LARGEST_SIDE / Math.max(info.width, info.height));
  const smaller = {
    width: Math.max(1, Math.round(info.width * scale)),
    height: Math.max(1, Math.round(info.height * scale)),
    duration: 0,
  };
  try {
    const source = await createImageBitmap(file, {
      resizeWidth: smaller.width,
      resizeHeight: smaller.height,
      resizeQuality: 'medium',
    });
    return { source, info: smaller, sample: makeSample(source, smaller) };
  } catch {
    // Drawings in SVG are known to the page alone.
    const source = await loadPicture(url, unreadablePhoto);
    return { source, info, sample: makeSample(source, info) };
  }
}

/** The photo that the editor draws, or `failed` for what the browser cannot read. Null leaves it at rest. */
export function usePreviewPhoto(
  file: File | null,
  url: string,
  info: MediaInfo,
): PreviewPhoto | 'failed' | null {
  const [photo, setPhoto] = useState<PreviewPhoto | 'failed' | null>(null);
  useEffect(() => {
    if (file === null) return;
    let isLeft = false;
    let opened: PreviewPhoto | undefined;
    const close = () => {
      if (opened?.source instanceof ImageBitmap) opened.source.close();
    };
    openPhoto(file, url, info).then(
      (result) => {
        opened = result;
        if (isLeft) close();
        else setPhoto(result);
      },
      () => !isLeft && setPhoto('failed'),
    );
    return () => {
      isLeft = true;
      close();
    };
  }, [file, url, info]);
  return photo;
}
