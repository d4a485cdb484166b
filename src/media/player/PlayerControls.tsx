/*
 * Draws the bar of controls under a video from its props alone. It keeps no state: a press calls
 * back to the owner, and the bar changes when new props come down. Times are in seconds, and
 * volume runs from 0 to 1.
 */
import { localDigits, translate } from '@/i18n/translate';
import { IconButton } from '@/ui/controls/IconButton';
import {
  CollapseIcon,
  ExpandIcon,
  PauseIcon,
  PictureInPictureIcon,
  PlayIcon,
  RetryIcon,
  RewindIcon,
  SpeakerIcon,
  SpeakerOffIcon,
} from '@/ui/icons';
import { formatClock } from './formatClock';
import type { PlaybackSnapshot } from './playbackSnapshot';
import { SeekBar } from './SeekBar';

/**
 * Seconds. The labels of both buttons spell out the 10, so they have to change together with it.
 */
const SKIP = 10;

interface PlayerControlsProps {
  playing: boolean;
  /**
   * At 0 the line for the position is disabled.
   */
  duration: number;
  /** How much has been loaded, as a fraction. */
  loaded: number;
  state: PlaybackSnapshot;
  /**
   * Changes only the icon and the label of the last button; the press is the same call either way.
   */
  isFull: boolean;
  onToggle: () => void;
  /**
   * Takes the place to go to, not a distance. The skip buttons do not bound it: at 4 seconds,
   * going back asks for -6.
   */
  onSeek: (position: number) => void;
  onMute: () => void;
  /**
   * Gets the new volume as a fraction, from 0 to 1.
   */
  onVolume: (volume: number) => void;
  /**
   * Carries no speed: the owner picks the next one and sends it back in the state.
   */
  onRate: () => void;
  /** Absent where the browser has none. */
  onPictureInPicture: (() => void) | undefined;
  onExpand: () => void;
}

/** It runs from left to right in every language, as players do. */
export function PlayerControls(props: PlayerControlsProps) {
  const { playing, duration, loaded, state, isFull, onSeek, onPictureInPicture } = props;
  const { position, muted, volume, rate } = state;
  // Used twice: joined by a slash on the bar, and as the spoken value of the line. Half way
  // through a minute they are 0:30 and 1:00.
  const times = [formatClock(position), formatClock(duration)];
  // A volume of 0 shows the crossed-out speaker even when nothing is muted. The other way round,
  // muting draws the volume line at 0 and 0% but leaves the volume itself alone, so 0.5 is back
  // after unmuting.
  const isSilent = muted || volume === 0;
  return (
    <div dir="ltr" className="player-bar">
      <SeekBar
        label={translate('Video position')}
        value={position}
        max={duration}
        valueText={translate('{0} of {1}', times)}
        loaded={loaded}
        onSeek={onSeek}
      />
      <div>
        <IconButton
          label={playing ? translate('Pause video') : translate('Play video')}
          onClick={props.onToggle}
        >
          {playing ? <PauseIcon /> : <PlayIcon />}
        </IconButton>
        <IconButton
          className="player-skip"
          label={translate('Back 10 seconds')}
          onClick={() => onSeek(position - SKIP)}
        >
          <RewindIcon />
          <small>{localDigits(String(SKIP))}</small>
        </IconButton>
        <IconButton
          className="player-skip"
          label={translate('Forward 10 seconds')}
          onClick={() => onSeek(position + SKIP)}
        >
          <RetryIcon />
          <small>{localDigits(String(SKIP))}</small>
        </IconButton>
        <span className="player-time">{times.join(' / ')}</span>
        <span className="player-end">
          <IconButton
            label={muted ? translate('Unmute video') : translate('Mute video')}
            onClick={props.onMute}
          >
            {isSilent ? <SpeakerOffIcon /> : <SpeakerIcon />}
          </IconButton>
          <SeekBar
            className="player-volume"
            label={translate('Volume')}
            value={muted ? 0 : volume}
            max={1}
            keyStep={0.05}
            valueText={localDigits(`${Math.round((muted ? 0 : volume) * 100)}%`)}
            onSeek={props.onVolume}
          />
          <span className="player-gap" />
          <button
            type="button"
            className="player-rate"
            title={translate('Playback speed')}
            aria-label={`${translate('Playback speed')}: ${localDigits(`${rate}×`)}`}
            onClick={props.onRate}
          >
            {localDigits(`${rate}×`)}
          </button>
          {onPictureInPicture && (
            <IconButton
              className="player-pip"
              label={translate('Picture in picture')}
              onClick={onPictureInPicture}
            >
              <PictureInPictureIcon />
            </IconButton>
          )}
          <IconButton
            label={isFull ? translate('Exit full screen') : translate('Full screen')}
            onClick={props.onExpand}
          >
            {isFull ? <CollapseIcon /> : <ExpandIcon />}
          </IconButton>
        </span>
      </div>
    </div>
  );
}
