/*
 * Keeps one video element mounted and lets the engine attach a track to it, while the data
 * attributes carry mirroring and visibility.
 */
import { useEffect, useRef } from 'react';
import { attachTrack, type TileSource } from '@/calls/rooms/engine/tiles';

interface ParticipantVideoProps {
  identity: string;
  source: TileSource;
  mirror: boolean;
  /** Stays there while the camera is off, so that the picture is back at once. */
  visible: boolean;
}

export function ParticipantVideo({ identity, source, mirror, visible }: ParticipantVideoProps) {
  const video = useRef<HTMLVideoElement>(null);
  useEffect(() => {
    attachTrack(identity, source, video.current);
    // When identity or source changes, React runs this with the old pair before the new one is
    // attached.
    return () => attachTrack(identity, source, null);
  }, [identity, source]);
  return (
    <video
      ref={video}
      muted
      playsInline
      autoPlay
      className="seat-video"
      data-source={source}
      data-mirror={mirror || undefined}
      data-off={!visible || undefined}
    />
  );
}
