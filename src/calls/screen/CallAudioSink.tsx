import { useCallback, useEffect, useState } from 'react';
import { translate } from '@/i18n/translate';
import { isAbort } from '@/lib/isAbort';

interface CallAudioSinkProps {
  stream: MediaStream | null;
  /** Moves when a track joins the same stream. */
  revision: number;
}

/** Plays the other's voice. Browsers may want a touch of the page first. */
export function CallAudioSink({ stream, revision }: CallAudioSinkProps) {
  const [audio] = useState(() => new Audio());
  const [isRefused, setRefused] = useState(false);

  const play = useCallback(async () => {
    if (audio.srcObject === null) return;
    try {
      await audio.play();
      setRefused(false);
    } catch (error) {
      // A newer attempt has taken the place of this one.
      if (!isAbort(error)) setRefused(true);
    }
  }, [audio]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: a new track may be the first that sounds
  useEffect(() => {
    if (audio.srcObject !== stream) audio.srcObject = stream;
    if (stream === null) setRefused(false);
    else void play();
  }, [audio, stream, revision, play]);

  useEffect(() => {
    const tryAgain = () => void play();
    const ready = ['loadedmetadata', 'canplay'] as const;
    const touches = ['pointerdown', 'keydown'] as const;
    for (const event of ready) audio.addEventListener(event, tryAgain);
    for (const event of touches) window.addEventListener(event, tryAgain, true);
    return () => {
      for (const event of ready) audio.removeEventListener(event, tryAgain);
      for (const event of touches) window.removeEventListener(event, tryAgain, true);
      audio.pause();
      audio.srcObject = null;
    };
  }, [audio, play]);

  if (!isRefused) return null;
  return (
    <button
      type="button"
      className="call-pill call-notice"
      onClick={(event) => {
        event.stopPropagation();
        void play();
      }}
    >
      {translate('Tap to enable call audio')}
    </button>
  );
}
