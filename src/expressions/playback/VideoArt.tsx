import { useEffect, useRef } from 'react';
import type { ArtProps } from './artProps';

export function VideoArt({ url, poster, animated, active, replay, label, onError }: ArtProps) {
  const video = useRef<HTMLVideoElement>(null);
  const isPlaying = animated && active;

  // biome-ignore lint/correctness/useExhaustiveDependencies: another video starts by itself as well
  useEffect(() => {
    // A browser that saves power may refuse; the first frame stays.
    if (isPlaying) video.current?.play().catch(() => undefined);
    else video.current?.pause();
  }, [isPlaying, url]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: coming back into view starts it again, too
  useEffect(() => {
    if (replay > 0 && video.current) video.current.currentTime = 0;
  }, [replay, active]);

  return (
    <video
      ref={video}
      src={url}
      poster={poster}
      aria-label={label}
      muted
      loop
      playsInline
      preload="metadata"
      disablePictureInPicture
      onError={onError}
    />
  );
}
