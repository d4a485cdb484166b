/*
 * Plays a held take from memory: the blob gets an object URL, the media element loads it, and
 * usePlayback drives the element for the button and the seek bar. A voice also shows its waveform,
 * which may arrive later than the player. The take's own duration stands in until the element has
 * told one.
 */
import { useCallback, useEffect, useRef, useState } from 'react';
import { translate } from '@/i18n/translate';
import { SeekBar } from '@/media/player/SeekBar';
import { usePlayback } from '@/media/player/usePlayback';
import { formatVoiceClock } from '@/media/voice/formatVoiceClock';
import { Waveform } from '@/media/voice/Waveform';
import { BAR_COUNT } from '@/media/voice/waveformBars';
import { PauseIcon, PlayIcon } from '@/ui/icons';
import type { HeldTake } from './useRecorderSheet';

/** Plays what was recorded before it is sent. */
export function TakePlayer({ take }: { take: HeldTake }) {
  const { blob, duration: recorded, mode, waveform } = take;
  const { playing, position, duration, attach, play, pause, seek } = usePlayback();
  // Undefined in the first drawing, as the address is made in an effect.
  const [url, setUrl] = useState<string>();
  const player = useRef<HTMLButtonElement>(null);
  const [loudness, setLoudness] = useState<readonly number[]>();

  useEffect(() => {
    // Whoever stops by Enter, and presses it twice, hears the take in place of sending it unheard.
    if (document.activeElement === document.body) player.current?.focus({ preventScroll: true });
  }, []);
  useEffect(() => {
    const address = URL.createObjectURL(blob);
    setUrl(address);
    // An object URL keeps its blob in memory until it is revoked, so each address goes when the
    // blob changes or the player unmounts.
    return () => URL.revokeObjectURL(address);
  }, [blob]);
  useEffect(() => {
    // Needs no catch: computeWaveform answers with an empty list when it fails, and takes that are
    // not drawn carry a resolved one.
    waveform.then(setLoudness);
  }, [waveform]);

  const toggle = useCallback(() => {
    if (playing) pause();
    else void play();
  }, [playing, play, pause]);
  const length = duration || recorded;
  // At 3 of 12 seconds this is 0.25, and the waveform gets a quarter of BAR_COUNT, rounded down.
  // The recorder's length comes from a clock and may fall short of what is played, hence the limit
  // of 1; a length of zero gives 0 instead of a division by zero.
  const at = length > 0 ? Math.min(1, position / length) : 0;
  const isVideo = mode === 'video';
  return (
    <>
      {isVideo ? (
        // biome-ignore lint/a11y/useMediaCaption: its maker knows what is said
        <video
          ref={attach}
          src={url}
          className="recorder-frame"
          playsInline
          disablePictureInPicture
          preload="auto"
          onClick={toggle}
        />
      ) : (
        // biome-ignore lint/a11y/useMediaCaption: its maker knows what is said
        <audio ref={attach} src={url} preload="auto" />
      )}
      <div className="voice-player take-player">
        <button
          ref={player}
          type="button"
          className="sound-button"
          aria-label={playing ? translate('Pause') : translate('Play')}
          onClick={toggle}
        >
          {playing ? <PauseIcon /> : <PlayIcon />}
        </button>
        <div className={isVideo ? undefined : 'voice-wave'}>
          {!isVideo && <Waveform loudness={loudness} at={Math.floor(at * BAR_COUNT)} />}
          <SeekBar
            label={translate('Position in the recording')}
            value={position}
            max={duration}
            valueText={translate('{0} of {1}', [
              formatVoiceClock(position),
              formatVoiceClock(length),
            ])}
            onSeek={seek}
          />
        </div>
      </div>
    </>
  );
}
