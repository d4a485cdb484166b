/*
 * Shows the controls for reading a story aloud. The outer component only asks the shared reader
 * whether its own story is the one being read, and mounts the inner one if so. The inner one draws
 * the reader's state and hands presses and seeks back to it, keeping no playback state of its own.
 */
import { useEffect, useRef } from 'react';
import { useStore } from 'zustand';
import { isMotionOff } from '@/appearance/perfStore';
import { type ExploreLabels, useExploreLabels } from '@/explore/labels';
import { useVisit } from '@/explore/visit';
import { translate } from '@/i18n/translate';
import { formatClock } from '@/media/player/formatClock';
import { SeekBar } from '@/media/player/SeekBar';
import { IconButton } from '@/ui/controls/IconButton';
import { Spinner } from '@/ui/controls/Spinner';
import { PauseIcon, PlayIcon, SpeakerIcon, StopIcon } from '@/ui/icons';
import { describeSpeechError } from './speechWording';
import type { ReaderState } from './storyReader';

const icons = {
  loading: <Spinner size={22} />,
  playing: <PauseIcon />,
  error: <SpeakerIcon />,
  paused: <PlayIcon />,
};

/**
 * Idle never gets here, because the player returns before it draws anything in that state.
 */
function describe({ status, error }: ReaderState, labels: ExploreLabels): string {
  if (status === 'loading') return translate('Preparing a voice…');
  if (status === 'paused') return labels.paused;
  return status === 'error' ? describeSpeechError(error) : translate('Reading this story');
}

function Player({ postId }: { postId: string }) {
  const { labels, rtl } = useExploreLabels();
  const { reader } = useVisit();
  // Follows the whole state, so it renders again with each change of position.
  const state = useStore(reader);
  const { status, position, duration } = state;
  const player = useRef<HTMLDivElement>(null);
  // It may open below the edge, or under the notices that lie over the stories.
  useEffect(() => {
    // Runs once, when the player appears. With "nearest" the page does not move if the player is
    // already in full view.
    player.current?.scrollIntoView({
      block: 'nearest',
      behavior: isMotionOff() ? 'instant' : 'smooth',
    });
  }, []);
  // Must stay below the hooks, which have to run in the same order at each render. It also narrows
  // the status, so that the lookups of icon and label below need no idle entry.
  if (status === 'idle') return null;
  const names = { loading: translate('Preparing voice'), playing: labels.speakPause };
  const isLoading = status === 'loading';
  // Elapsed and total time, used both under the bar and as its spoken value. A duration of 0 means
  // not yet known and shows as dashes.
  const ends = [
    isLoading ? translate('A moment') : formatClock(position),
    duration > 0 ? formatClock(duration) : '--:--',
  ];
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset would ask for answers
    <div ref={player} className="story-player" role="group" aria-label={labels.speak}>
      <IconButton
        variant="accent"
        size="lg"
        label={{ ...names, paused: labels.speak, error: labels.speak }[status]}
        onClick={() => void reader.toggle(postId)}
      >
        {icons[status]}
      </IconButton>
      <div>
        <p role="status">{describe(state, labels)}</p>
        <SeekBar
          label={translate('Playback position')}
          dir={rtl ? 'rtl' : 'ltr'}
          value={position}
          max={duration}
          valueText={ends.join(' / ')}
          onSeek={(seconds) => reader.seek(seconds / duration)}
        />
        <small>
          <span>{ends[0]}</span>
          <span>{ends[1]}</span>
        </small>
      </div>
      <IconButton size="lg" label={translate('Stop')} onClick={reader.stop}>
        <StopIcon />
      </IconButton>
    </div>
  );
}

/** On the story that is read, and on no other. */
export function StoryPlayer({ postId }: { postId: string }) {
  const { reader } = useVisit();
  // Selecting a yes or no keeps the other stories from rendering whenever the position moves.
  const isRead = useStore(reader, (state) => state.postId === postId);
  return isRead ? <Player postId={postId} /> : null;
}
