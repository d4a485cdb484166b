import { useEffect, useRef } from 'react';
import { classNames } from '@/ui/classNames';

interface CallVideoProps {
  stream: MediaStream | null;
  mirror?: boolean;
  /** Shows all of it, as a screen full of text needs. */
  isWhole?: boolean;
}

/** Always muted: the voice of the call comes from `CallAudioSink`. */
export function CallVideo({ stream, mirror = false, isWhole = false }: CallVideoProps) {
  const video = useRef<HTMLVideoElement>(null);
  useEffect(() => {
    const element = video.current;
    if (element !== null && element.srcObject !== stream) element.srcObject = stream;
  }, [stream]);
  return (
    <video
      ref={video}
      autoPlay
      playsInline
      muted
      className={classNames('call-video', mirror && '-scale-x-100', isWhole && 'object-contain')}
    />
  );
}
