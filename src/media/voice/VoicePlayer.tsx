/*
 * Plays one voice message, with a waveform, a seek bar, a clock and a speed button. While there is
 * no address the main button can only ask for the file; once there is one, an audio element is
 * mounted and attached to the playback hook, which supplies position and duration. Playing begins
 * by a press, or by itself when the file arrives after somebody has asked for it.
 */
import { type ReactNode, useCallback, useEffect, useEffectEvent, useRef, useState } from 'react';
import { formatNumber, translate } from '@/i18n/translate';
import type { MediaBubble } from '@/media/bubbles/useMediaBubble';
import { SeekBar } from '@/media/player/SeekBar';
import { usePlayback } from '@/media/player/usePlayback';
import { Spinner } from '@/ui/controls/Spinner';
import { DownloadIcon, PauseIcon, PlayIcon } from '@/ui/icons';
import { formatVoiceClock } from './formatVoiceClock';
import { Waveform } from './Waveform';
import { BAR_COUNT } from './waveformBars';

/**
 * The speed button goes through these in turn, and from 2 back to 1.
 */
const rates = [1, 1.5, 2];
/** At the very end a dragged recording would count as heard, and jump back to its start. */
const END_GAP = 0.05;

interface VoicePlayerProps {
  media: MediaBubble;
  /** Somebody has asked to hear it before it was here. */
  startsAtOnce: boolean;
  /**
   * Called by a press while there is no file yet.
   */
  onAsk: () => void;
  /**
   * Called just before the automatic start, whether or not the browser then allows it.
   */
  onStarted: () => void;
  /**
   * Only a press reports a refusal; the automatic start stays silent.
   */
  onRefused: () => void;
  /** What else can be done with the recording. */
  children?: ReactNode;
}

export function VoicePlayer(props: VoicePlayerProps) {
  const { media, startsAtOnce, onAsk, onStarted, onRefused, children } = props;
  const { descriptor, url, state, isAwaited, onElementError } = media;
  const { playing, position, duration, attach, play, pause, seek } = usePlayback();
  const [rate, setRate] = useState(1);
  const audio = useRef<HTMLAudioElement | null>(null);
  // One ref serves two: the element is kept for setting the speed and handed to the playback hook.
  // The callback is memoised because React detaches and attaches again whenever a ref function
  // changes.
  const hold = useCallback(
    (element: HTMLAudioElement) => {
      audio.current = element;
      return attach(element);
    },
    [attach],
  );

  // A new file would begin at the default.
  // biome-ignore lint/correctness/useExhaustiveDependencies: the element changes with the address
  useEffect(() => {
    // There is no element until the file has an address; the effect runs again when it gets one.
    if (audio.current === null) return;
    audio.current.defaultPlaybackRate = rate;
    audio.current.playbackRate = rate;
  }, [rate, url]);

  const isDue = startsAtOnce && url !== null;
  // Reads the newest callbacks without being a dependency, so a parent that renders again does not
  // start the recording a second time.
  const start = useEffectEvent(() => {
    onStarted();
    // Refused, it waits for the next press.
    void play();
  });
  useEffect(() => {
    if (isDue) start();
  }, [isDue]);

  // The element's own duration counts once it is known. Until then the length given in the message
  // stands in, and without either it is 0.
  const length = duration || descriptor.payload?.dur || 0;
  // Paused half-way, the clock still shows the position; only an untouched recording shows its
  // full length.
  const isUnderWay = playing || position > 0;
  const clocks = [formatVoiceClock(position), formatVoiceClock(Math.round(length))];
  const isDeferred = state === 'deferred';
  // What a press does depends on the state: ask for the file, pause, or play.
  async function press() {
    if (url === null) onAsk();
    else if (playing) pause();
    else if (!(await play())) onRefused();
  }
  // The waveform is measured against `length`, so it works with the announced length too: a
  // quarter of the way fills a quarter of the bars, and a position past the end fills no more than
  // all. The seek bar needs the element's own duration and has a range of 0 without a file. While
  // a file is on its way the main button is disabled, so it cannot be asked for twice.
  return (
    <div className="voice-player" data-voice-active={playing || isAwaited || undefined}>
      <button
        type="button"
        className="sound-button"
        data-playing={playing || undefined}
        aria-label={
          url === null
            ? translate('Tap to load voice message')
            : playing
              ? translate('Pause')
              : translate('Play')
        }
        disabled={url === null && !isDeferred}
        onClick={() => void press()}
      >
        {url === null ? (
          isDeferred ? (
            <DownloadIcon className="not-filled" />
          ) : (
            <Spinner />
          )
        ) : playing ? (
          <PauseIcon />
        ) : (
          <PlayIcon />
        )}
      </button>
      <div className="voice-wave">
        <Waveform
          loudness={descriptor.payload?.wf}
          at={length > 0 ? Math.floor(Math.min(1, position / length) * BAR_COUNT) : 0}
        />
        <SeekBar
          label={translate('Voice message position')}
          value={position}
          max={url === null ? 0 : duration}
          valueText={translate('{0} of {1}', clocks)}
          onSeek={(to) => seek(Math.min(to, duration - END_GAP))}
        />
      </div>
      <div className="voice-foot">
        <span dir="auto" className="voice-time">
          {url !== null
            ? clocks[isUnderWay ? 0 : 1]
            : isDeferred
              ? translate('Tap to load voice message')
              : translate('Decrypting...')}
        </span>
        {(playing || rate !== 1) && (
          <button
            type="button"
            className="voice-action"
            aria-label={translate('Playback speed {0} times. Change speed', [rate])}
            onClick={() => setRate(rates[(rates.indexOf(rate) + 1) % rates.length] ?? 1)}
          >
            <bdi>{formatNumber(rate)}×</bdi>
          </button>
        )}
        {children}
      </div>
      {url !== null && (
        // biome-ignore lint/a11y/useMediaCaption: what is said can be turned into text
        <audio ref={hold} src={url} preload="metadata" onError={onElementError} />
      )}
    </div>
  );
}
