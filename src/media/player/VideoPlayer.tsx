/*
 * Plays one video with the app's own controls, keys, spinner and error message. Position and
 * length come up from the element through usePlayback, while mute, volume and speed are held in
 * state here and written down to it. Once the length is known, the player seeks to where it should
 * begin and then starts if asked to. Changes of sound and position are reported to the owner as
 * snapshots, from which another player can go on.
 */
import { type KeyboardEvent, useCallback, useEffect, useRef, useState } from 'react';
import { text } from '@/i18n/text';
import { translate, useLanguage } from '@/i18n/translate';
import { classNames } from '@/ui/classNames';
import { Button } from '@/ui/controls/Button';
import { Spinner } from '@/ui/controls/Spinner';
import { PlayIcon } from '@/ui/icons';
import { toggleFullScreen, useFullScreen } from './fullScreen';
import { PlayerControls } from './PlayerControls';
import { nextRate, type PlaybackSnapshot } from './playbackSnapshot';
import './player.css';
import { usePlayback } from './usePlayback';

/**
 * Counted from the last pointer move, focus, key or command.
 */
const CONTROLS_SHOWN_MS = 3000;
const KEY_STEP = 5;

interface VideoPlayerProps {
  url: string;
  autoPlay?: boolean;
  /** Shows the video elsewhere; without it, it gets the whole screen. */
  onExpand?: ((playback: PlaybackSnapshot) => void) | undefined;
  /**
   * Compared by identity: a new object while the player is mounted sets the sound and the position
   * again, even with equal values.
   */
  initialPlayback?: PlaybackSnapshot | undefined;
  onPlaybackChange?: ((playback: PlaybackSnapshot) => void) | undefined;
  className?: string;
}

/** The app's own player. */
export function VideoPlayer(props: VideoPlayerProps) {
  // The key gives each address a player of its own, so no error, position or loaded part is
  // carried over to another video.
  return <Player key={props.url} {...props} />;
}

function loadedFraction({ buffered, duration }: HTMLVideoElement): number {
  // The end of the last range counts: loaded up to 30 of 60 seconds gives 0.5, whatever gaps lie
  // before it.
  const end = buffered.length > 0 ? buffered.end(buffered.length - 1) : 0;
  return Number.isFinite(duration) && duration > 0 ? end / duration : 0;
}

/** In a window of the system, its own button for the sound is the one that counts. */
function isShownBySystem(video: HTMLVideoElement): boolean {
  // Safari's own property, which the DOM types do not know; elsewhere it is absent and counts as
  // false.
  const { webkitDisplayingFullscreen = false } = video as { webkitDisplayingFullscreen?: boolean };
  return webkitDisplayingFullscreen || document.pictureInPictureElement === video;
}

function Player(props: VideoPlayerProps) {
  const { url, autoPlay = false, onExpand, initialPlayback, onPlaybackChange, className } = props;
  useLanguage();
  const { playing, position, duration, attach, play, pause, seek } = usePlayback();
  const frame = useRef<HTMLDivElement>(null);
  const video = useRef<HTMLVideoElement | null>(null);
  const [isReady, setReady] = useState(false);
  // True from the start, so the spinner shows before the element has sent any event.
  const [isBuffering, setBuffering] = useState(true);
  // Another function with each drawing would let go of the element and take it up again.
  const hold = useCallback(
    (element: HTMLVideoElement | null) => {
      video.current = element;
      // A file of this device may be there before React hears of it.
      if (element && element.readyState >= element.HAVE_CURRENT_DATA) {
        // The loaded event may have passed already, and without this the spinner would stay and
        // the play mark never come.
        setReady(true);
        setBuffering(false);
      }
      return attach(element);
    },
    [attach],
  );
  const isFull = useFullScreen(frame);
  const [loaded, setLoaded] = useState(0);
  // Empty while nothing is wrong. A message hides the spinner and the play mark and keeps the
  // controls in view.
  const [error, setError] = useState('');
  // Position is left out, since it comes from the element and a change of it must not run the
  // effect that writes the sound.
  const [sound, setSound] = useState({
    muted: initialPlayback?.muted ?? false,
    volume: initialPlayback?.volume ?? 1,
    rate: initialPlayback?.rate ?? 1,
  });
  const state: PlaybackSnapshot = { ...sound, position };
  const latest = useRef({ state, onPlaybackChange, play, seek, initialPlayback, autoPlay });
  // Has no dependencies, so it runs after every render. It stands before the effects that read the
  // ref, because effects run in order and those must find the values of the same render.
  useEffect(() => {
    latest.current = { state, onPlaybackChange, play, seek, initialPlayback, autoPlay };
  });

  const [isIdle, setIdle] = useState(false);
  const idle = useRef<ReturnType<typeof setTimeout>>(undefined);
  // Shows the controls and starts the wait anew. If the keyboard focus is inside when the time is
  // up, they stay until a later wait runs out.
  const stir = useCallback(() => {
    setIdle(false);
    clearTimeout(idle.current);
    idle.current = setTimeout(() => {
      // Whoever goes through the controls by keyboard must see them.
      const box = frame.current;
      if (box && !box.matches(':focus-visible') && !box.querySelector(':focus-visible')) {
        setIdle(true);
      }
    }, CONTROLS_SHOWN_MS);
  }, []);
  useEffect(() => () => clearTimeout(idle.current), []);

  // The element follows what was chosen, not the other way round.
  useEffect(() => {
    const element = video.current;
    if (element === null) return;
    // This runs on mounting too, so the owner gets a first report before anything has played.
    Object.assign(element, { muted: sound.muted, volume: sound.volume, playbackRate: sound.rate });
    const { onPlaybackChange: report, state: now } = latest.current;
    report?.(now);
  }, [sound]);

  useEffect(() => {
    if (initialPlayback === undefined) return;
    const { muted, volume, rate } = initialPlayback;
    setSound({ muted, volume, rate });
    // The length may not be known yet on mounting; the effect that waits for it seeks to this
    // position again.
    latest.current.seek(initialPlayback.position);
  }, [initialPlayback]);

  const start = useCallback(async () => {
    setError('');
    // Only a start by hand leads to this message; a refused automatic start stays silent.
    if (!(await latest.current.play())) setError(text('Tap play to start this video.'));
  }, []);

  const isMeasured = duration > 0;
  useEffect(() => {
    if (!isMeasured) return;
    const { initialPlayback: from, autoPlay: starts, seek: go, play: begin } = latest.current;
    // A film of a minute opens at 0.15 seconds and a clip of 0.2 at 0.1. A clip of 0.1 or less
    // stays at its beginning.
    if (from) go(from.position);
    // The very first frame is often black.
    else if (!starts && duration > 0.1) go(Math.min(0.15, duration / 2));
    // A browser that refuses leaves it paused, with its controls.
    if (starts) void begin();
  }, [isMeasured, duration]);

  useEffect(() => {
    // The zero a new player begins with is not reported from here.
    if (position > 0) latest.current.onPlaybackChange?.({ ...latest.current.state, position });
  }, [position]);

  const toggle = () => {
    stir();
    if (playing) pause();
    else void start();
  };
  const goTo = (target: number) => {
    stir();
    seek(target);
  };
  // Works from the newest state, so quick presses each count, and the volume is kept for unmuting.
  const mute = () => setSound((now) => ({ ...now, muted: !now.muted }));
  const expand = () => {
    if (onExpand) {
      // Paused before the snapshot is handed over, so that two players do not sound at once.
      pause();
      onExpand(state);
    } else if (frame.current && video.current) void toggleFullScreen(frame.current, video.current);
  };

  // Built anew with each render, so the arrows count from the current position.
  const keys: Partial<Record<string, () => void>> = {
    ' ': toggle,
    k: toggle,
    ArrowRight: () => goTo(position + KEY_STEP),
    ArrowLeft: () => goTo(position - KEY_STEP),
    m: mute,
    f: expand,
  };
  function onKeyDown(event: KeyboardEvent) {
    stir();
    // Keys pressed on a control bubble up to here. Without this check, a space on a focused button
    // would press it and toggle the film as well.
    const isControl = (event.target as Element).closest('input, button, select, a') !== null;
    const run = event.ctrlKey || event.metaKey || event.altKey ? undefined : keys[event.key];
    if (isControl || run === undefined) return;
    event.preventDefault();
    run();
  }

  // Being idle matters only while the film plays: paused or failed, it keeps its controls.
  const areControlsShown = !playing || !isIdle || error !== '';
  return (
    // biome-ignore lint/a11y/useSemanticElements: it groups no fields
    <div
      ref={frame}
      role="group"
      aria-label={translate('Video')}
      // biome-ignore lint/a11y/noNoninteractiveTabindex: it has keys of its own
      tabIndex={0}
      className={classNames('player', className)}
      data-idle={!areControlsShown || undefined}
      onPointerMove={stir}
      onFocus={stir}
      onKeyDown={onKeyDown}
    >
      {/* biome-ignore lint/a11y/useMediaCaption: nobody has written captions for what people send */}
      <video
        ref={hold}
        src={url}
        playsInline
        preload="auto"
        onClick={toggle}
        onLoadedData={() => {
          setReady(true);
          setBuffering(false);
        }}
        onCanPlay={() => setBuffering(false)}
        onWaiting={() => setBuffering(true)}
        onPlaying={() => setBuffering(false)}
        onProgress={({ currentTarget }) => setLoaded(loadedFraction(currentTarget))}
        onVolumeChange={({ currentTarget: element }) => {
          const { muted, volume } = element;
          // In a system window the viewer's choice there is taken over. Elsewhere a mute that
          // differs from the state is undone on the element; after the player's own changes the
          // two agree already, so nothing happens.
          if (isShownBySystem(element)) setSound((now) => ({ ...now, muted, volume }));
          else if (muted !== sound.muted) element.muted = sound.muted;
        }}
        onError={() => {
          setBuffering(false);
          setError(text('This video could not be played.'));
        }}
      />
      {isBuffering && error === '' && (
        <Spinner className="player-middle" size={40} label={translate('Loading video')} />
      )}
      {isReady && !playing && error === '' && (
        <button
          type="button"
          className="play-mark player-middle"
          aria-label={translate('Play video')}
          onClick={toggle}
        >
          <PlayIcon />
        </button>
      )}
      {error !== '' && (
        <div role="alert" className="player-error player-middle">
          {translate(error)}
          <Button
            size="sm"
            onClick={() => {
              setError('');
              setBuffering(true);
              // Makes the element fetch the same address again, since the source has not changed.
              video.current?.load();
            }}
          >
            {translate('Retry')}
          </Button>
        </div>
      )}
      <PlayerControls
        playing={playing}
        duration={duration}
        loaded={loaded}
        state={state}
        isFull={isFull}
        onToggle={toggle}
        onSeek={goTo}
        onMute={mute}
        onVolume={(volume) => setSound((now) => ({ ...now, volume, muted: volume === 0 }))}
        onRate={() => setSound((now) => ({ ...now, rate: nextRate(now.rate) }))}
        onPictureInPicture={
          document.pictureInPictureEnabled
            ? () => void (isReady && video.current?.requestPictureInPicture().catch(() => null))
            : undefined
        }
        onExpand={expand}
      />
    </div>
  );
}
