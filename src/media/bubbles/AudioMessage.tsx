/*
 * Draws the player of a sound file, from its loading to its playing. The bubble supplies the url
 * and the state of loading, while `usePlayback` drives the audio element through `attach` and
 * gives back the position and duration for the clock and the seek bar. Without a url there is no
 * audio element, so the button is disabled and the bar has a length of zero.
 */
import { translate } from '@/i18n/translate';
import { formatClock } from '@/media/player/formatClock';
import { SeekBar } from '@/media/player/SeekBar';
import { usePlayback } from '@/media/player/usePlayback';
import { Spinner } from '@/ui/controls/Spinner';
import { formatBytes } from '@/ui/format';
import { PauseIcon, PlayIcon } from '@/ui/icons';
import { FileName } from './FileName';
import type { MediaBubble } from './useMediaBubble';

/** A sound file with its player. */
export function AudioMessage({ media }: { media: MediaBubble }) {
  const { descriptor, url, state, isAwaited, onElementError } = media;
  const { playing, position, duration, attach, play, pause, seek } = usePlayback();
  const { fileName, fileSize } = descriptor;
  const times = [formatClock(position), formatClock(duration)];
  // The title loses its last ending: "talk.part1.mp3" becomes "talk.part1". A name like ".mp3"
  // leaves nothing, which is why `||` and not `??` chooses the general word. The right end of the
  // line shows the file size if one is known, and the duration otherwise.
  return (
    <div className="audio-message" data-voice-active={playing || isAwaited || undefined}>
      <button
        type="button"
        className="sound-button"
        data-playing={playing || undefined}
        aria-label={playing ? translate('Pause') : translate('Play')}
        disabled={url === null}
        onClick={() => (playing ? pause() : void play())}
      >
        {url === null ? <Spinner /> : playing ? <PauseIcon /> : <PlayIcon />}
      </button>
      <div className="audio-line">
        <FileName name={fileName?.replace(/\.[^.]*$/, '') || translate('Audio')} />
        <SeekBar
          label={translate('Audio position')}
          value={position}
          max={url === null ? 0 : duration}
          valueText={translate('{0} of {1}', times)}
          onSeek={seek}
        />
        <p dir="ltr">
          <span>{url === null && state === 'loading' ? translate('Decrypting...') : times[0]}</span>
          <bdi>{fileSize ? formatBytes(fileSize) : times[1]}</bdi>
        </p>
      </div>
      {url !== null && (
        // biome-ignore lint/a11y/useMediaCaption: nobody has written captions for what people send
        <audio ref={attach} src={url} preload="metadata" onError={onElementError} />
      )}
    </div>
  );
}
