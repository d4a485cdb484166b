/*
 * Shows a round video message, which loops silently while it is in view and plays once with sound
 * after a tap. `VideoNoteMessage` first deals with notes that cannot be played yet and leaves the
 * rest to `Note`. There `hasSound` separates the two ways of playing: an effect drives the silent
 * loop, and taps drive the one that is heard. The events of the video element report back whether
 * it runs and how far it is.
 */
import { useEffect, useRef, useState } from 'react';
import { usePerfStore } from '@/appearance/perfStore';
import type { ChatMessage } from '@/contract/messages';
import { text } from '@/i18n/text';
import { translate, useLanguage } from '@/i18n/translate';
import { formatClock } from '@/media/player/formatClock';
import { closedFileWords } from '@/messaging/decrypt/stateWords';
import { useBusy } from '@/page/useBusy';
import { Spinner } from '@/ui/controls/Spinner';
import {
  DownloadIcon,
  EncryptedIcon,
  type IconComponent,
  PauseIcon,
  PlayIcon,
  RetryIcon,
  SpeakerIcon,
  SpeakerOffIcon,
} from '@/ui/icons';
import { FileMessage } from './FileMessage';
import { failedRecording } from './failedRecording';
import './media.css';
import { type MediaBubble, useMediaBubble } from './useMediaBubble';

const SIZE = 192;
/**
 * In a box of 192 the middle is at 96, so this radius leaves 1.5 units to the edge for the stroke.
 */
const RADIUS = 94.5;
const CIRCUMFERENCE = 2 * Math.PI * RADIUS;

interface CircleProps {
  icon: IconComponent;
  label: string;
  onTap: () => void;
}

/** Stands in the place of a note that cannot be seen. */
function Circle({ icon: Icon, label, onTap }: CircleProps) {
  return (
    <button type="button" className="video-note" aria-label={label} onClick={onTap}>
      <Icon />
    </button>
  );
}

/** A round video message. */
export function VideoNoteMessage({ message }: { message: ChatMessage }) {
  useLanguage();
  const media = useMediaBubble(message);
  const { state, textState, isSending, load, retry } = media;
  const failed = failedRecording(message);
  // A failed recording comes before everything else, even before the check for sending, and brings
  // its own icon, label and action.
  if (failed !== null) {
    return (
      <button type="button" className="video-note content-center gap-2" onClick={failed.onPress}>
        <failed.Icon />
        <span className="max-w-36 text-sm">{failed.label}</span>
      </button>
    );
  }
  // While the note is being sent these states are passed over, so the sender sees the player at
  // once.
  if (!isSending) {
    if (state === 'locked') {
      return (
        <div className="video-note content-center gap-2">
          <EncryptedIcon />
          <span className="max-w-36 text-center text-sm">
            {closedFileWords(textState, text('Encrypted · unlock to view'))}
          </span>
        </div>
      );
    }
    if (state === 'deferred') {
      return <Circle icon={DownloadIcon} label={translate('Load video message')} onTap={load} />;
    }
    if (state === 'error') {
      return <Circle icon={RetryIcon} label={translate('Retry video message')} onTap={retry} />;
    }
    if (state === 'refused') return <FileMessage media={media} />;
  }
  return <Note media={media} />;
}

/** Whether at least half of an element is on the screen. */
function useHalfInView(element: { readonly current: Element | null }): boolean {
  const [isInView, setInView] = useState(false);
  useEffect(() => {
    if (element.current === null) return;
    // The observer reports when the share in view crosses one half. Several crossings may arrive
    // together, and the last entry is the latest.
    const observer = new IntersectionObserver(
      (entries) => setInView((entries.at(-1)?.intersectionRatio ?? 0) >= 0.5),
      { threshold: 0.5 },
    );
    observer.observe(element.current);
    return () => observer.disconnect();
  }, [element]);
  return isInView;
}

/** Without motion a picture stands still until somebody starts it. */
function useMayMove(): boolean {
  const isOn = usePerfStore(({ motion }) => motion);
  return isOn && !matchMedia('(prefers-reduced-motion: reduce)').matches;
}

/**
 * Plays a note, or shows a spinner in its circle until there is a url.
 */
function Note({ media }: { media: MediaBubble }) {
  const { url, descriptor, isAwaited, onElementError } = media;
  // The length that the sender has given, in seconds; it serves until the note is heard, and where
  // the file does not tell its own.
  const told = descriptor.payload?.dur ?? 0;
  const circle = useRef<HTMLButtonElement>(null);
  const video = useRef<HTMLVideoElement>(null);
  const isInView = useHalfInView(circle);
  const mayMove = useMayMove();
  const [hasSound, setSound] = useState(false);
  const [playing, setPlaying] = useState(false);
  const [{ progress, remaining }, setPlace] = useState({ progress: 0, remaining: told });
  // `hasSound` stays true through a pause, and `playing` is also true in the silent loop, so it
  // takes both to say that somebody is listening.
  const isHeard = hasSound && playing;
  // The silent loop does not count as busy.
  useBusy(`video message ${media.message.id}`, isHeard);

  // The silent loop, for as long as it can be seen.
  useEffect(() => {
    const element = video.current;
    // With the sound on, the effect keeps its hands off: scrolling away must not pause what
    // somebody is listening to.
    if (element === null || hasSound || url === null) return;
    // Muting has to come before `play`, as browsers commonly refuse to start a video with sound
    // unasked. A refusal is swallowed and the picture stands still.
    element.muted = true;
    element.loop = true;
    if (isInView && mayMove) element.play().catch(() => undefined);
    else element.pause();
  }, [url, hasSound, isInView, mayMove]);

  function onTap() {
    const element = video.current;
    if (element === null) return;
    // This pauses with `hasSound` still set, so the next tap skips the block below and goes on
    // from the same place.
    if (isHeard) {
      element.pause();
      return;
    }
    // The first tap turns the loop into a hearing from the start. `loop` has to be off, because a
    // looping video never fires `ended`, and the way back to silence hangs on that event.
    if (!hasSound) {
      element.loop = false;
      element.muted = false;
      element.currentTime = 0;
      setSound(true);
    }
    // If the silent loop was running, `playing` is already true and the note counts as heard at
    // once.
    element.play().catch(() => setPlaying(false));
  }

  function follow({ currentTime, duration }: HTMLVideoElement) {
    // The silent loop leaves the ring and the time alone.
    if (!hasSound) return;
    // Some recordings report an infinite duration, and before the metadata it is NaN. The told
    // length steps in, and 1 keeps the division from zero. With 12 seconds told, second 3 gives a
    // progress of 0.25 and 9 remaining; second 13 is held at 1 and 0.
    const length = Number.isFinite(duration) ? duration : told || 1;
    setPlace({
      progress: Math.min(1, currentTime / length),
      remaining: Math.max(0, length - currentTime),
    });
  }

  // The ring is one dash as long as the circumference, about 593.8, pushed back by what is still
  // to come: at a progress of 0.25 the offset is about 445.3 and a quarter shows. Without sound
  // the offset is the whole length, and nothing shows.
  return (
    <button
      ref={circle}
      type="button"
      className="video-note"
      aria-label={
        isHeard ? translate('Pause video message') : translate('Play video message with sound')
      }
      data-holdable=""
      data-voice-active={isHeard || isAwaited || undefined}
      onClick={onTap}
    >
      {url !== null && (
        // biome-ignore lint/a11y/useMediaCaption: nobody has written captions for what people send
        <video
          ref={video}
          src={url}
          playsInline
          disablePictureInPicture
          preload="auto"
          onPlay={() => setPlaying(true)}
          onPause={() => setPlaying(false)}
          onTimeUpdate={({ currentTarget }) => follow(currentTarget)}
          onEnded={() => {
            // Taking the sound away runs the effect again, which mutes the video and resumes the
            // loop if it is in view and may move.
            setSound(false);
            setPlaying(false);
            setPlace({ progress: 0, remaining: told });
          }}
          onError={onElementError}
        />
      )}
      <svg viewBox={`0 0 ${SIZE} ${SIZE}`} aria-hidden="true">
        <circle
          cx={SIZE / 2}
          cy={SIZE / 2}
          r={RADIUS}
          strokeDasharray={CIRCUMFERENCE}
          strokeDashoffset={CIRCUMFERENCE * (hasSound ? 1 - progress : 1)}
        />
      </svg>
      {url === null ? (
        <Spinner size={28} />
      ) : (
        <span className={isHeard ? 'play-mark note-pause' : 'play-mark'}>
          {isHeard ? <PauseIcon /> : <PlayIcon />}
        </span>
      )}
      <span className="on-media note-time">
        {hasSound ? <SpeakerIcon size={13} /> : <SpeakerOffIcon size={13} />}
        {formatClock(hasSound ? remaining : told)}
      </span>
    </button>
  );
}
