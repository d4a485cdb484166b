/*
 * Shows a photo or a video in a modal dialog that is drawn into the body. Its phase runs from
 * enter to open to leave: each way of closing only sets the last phase, and a timer then calls
 * `onClose`, so the parent takes the viewer away after it has faded. The state of the gestures is
 * kept here and not in the photo stage, because pulling the picture also thins the dark behind it.
 * A video goes to the player with its playback state and uses none of the gestures.
 */
import { type KeyboardEvent, useEffect, useId, useRef, useState } from 'react';
import { createPortal } from 'react-dom';
import { translate, useLanguage } from '@/i18n/translate';
import { FileName } from '@/media/bubbles/FileName';
import { blobForObjectUrl } from '@/media/load/blobUrls';
import { savedName } from '@/media/load/savedName';
import type { PlaybackSnapshot } from '@/media/player/playbackSnapshot';
import { VideoPlayer } from '@/media/player/VideoPlayer';
import { useBackHandler } from '@/page/useBackHandler';
import { IconButton } from '@/ui/controls/IconButton';
import { DownloadIcon, XIcon } from '@/ui/icons';
import { lockBodyScroll, unlockBodyScroll } from '@/ui/overlays/scrollLock';
import { wrapTab } from '@/ui/overlays/wrapTab';
import { useLatest } from '@/ui/useLatest';
import { ownEvents } from './ownEvents';
import { PhotoStage, type ViewerPhase } from './PhotoStage';
import { usePhotoGestures } from './usePhotoGestures';
import './viewer.css';
import { distanceOf } from './zoom';

/**
 * The dialog stays mounted this long in its last phase, which is the time a leaving transition has
 * to run.
 */
const LEAVE_MS = 170;
const BACK_PRIORITY = 500;

/**
 * The parent owns `open`: the viewer asks to be closed through `onClose` and stays until the prop
 * changes. The two playback props matter for videos only.
 */
interface MediaViewerProps {
  open: boolean;
  url: string;
  kind: 'image' | 'video';
  fileName?: string | null;
  onClose: () => void;
  initialPlayback?: PlaybackSnapshot | undefined;
  onPlaybackChange?: ((playback: PlaybackSnapshot) => void) | undefined;
}

/** One photo or video on the whole window. */
export function MediaViewer(props: MediaViewerProps) {
  // The inner component exists only while open, so each opening starts with a fresh phase and
  // zoom, and closing runs the cleanup that gives back focus and scrolling.
  return props.open ? createPortal(<Viewer {...props} />, document.body) : null;
}

function Viewer(props: MediaViewerProps) {
  const { url, kind, fileName, onClose, initialPlayback, onPlaybackChange } = props;
  useLanguage();
  const id = useId();
  const dialog = useRef<HTMLDivElement>(null);
  const [phase, setPhase] = useState<ViewerPhase>('enter');
  /** A picture that was dragged and let go beside itself is no press beside it. */
  const isPressed = useRef(false);
  // May be called repeatedly: setting the same phase again changes nothing, so the timer is not
  // started anew.
  const close = () => setPhase('leave');
  const gestures = usePhotoGestures(close);
  useBackHandler(true, close, BACK_PRIORITY);

  useEffect(() => {
    // Read before the focus moves into the dialog; afterwards it would be one of the viewer's own
    // buttons.
    const opener = document.activeElement;
    lockBodyScroll(id);
    // Two frames let the browser paint the entering style first; without that the change to open
    // would have nothing to move from. `frame` holds whichever request is pending, so one cancel
    // is enough.
    let frame = requestAnimationFrame(() => {
      frame = requestAnimationFrame(() => {
        // Whoever closes it at once has done so before this.
        setPhase((now) => (now === 'enter' ? 'open' : now));
        frame = requestAnimationFrame(() => {
          // Falls back to the dialog itself, which can take focus because of its `tabIndex` of -1.
          const box = dialog.current;
          (box?.querySelector<HTMLElement>('.viewer-bar button') ?? box)?.focus();
        });
      });
    });
    return () => {
      cancelAnimationFrame(frame);
      unlockBodyScroll(id);
      // The opener may have left the page meanwhile. If it is still there, focus returns without
      // scrolling the page to it.
      if (opener instanceof HTMLElement && opener.isConnected) {
        opener.focus({ preventScroll: true });
      }
    };
  }, [id]);

  const end = useLatest(onClose);
  useEffect(() => {
    if (phase !== 'leave') return;
    const timer = setTimeout(end, LEAVE_MS);
    // Unmounted before the time is up, the viewer does not call `onClose` any more.
    return () => clearTimeout(timer);
  }, [phase, end]);

  function onKeyDown(event: KeyboardEvent) {
    // React passes events from a portal on to the component that rendered it, so keys pressed here
    // would otherwise reach the handlers around the opener.
    event.stopPropagation();
    if (event.key === 'Tab' && dialog.current) wrapTab(event, dialog.current);
    else if (kind === 'image') gestures.onKeyDown(event);
  }

  const isPhoto = kind === 'image';
  const [type, title] = isPhoto
    ? [translate('Image'), translate('Photo')]
    : [translate('Video'), translate('Video')];
  const pulled = distanceOf(gestures.drag);
  // The dark thins as the picture is pulled: 100 pixels give 0.75, and from 260 on it stays at
  // 0.35, the same as on entering.
  const shade = { enter: 0.35, open: Math.max(0.35, 1 - pulled / 400), leave: 0 }[phase];
  return (
    <div
      ref={dialog}
      role="dialog"
      aria-modal="true"
      aria-label={translate('{0} viewer{1}', [type, fileName ? `: ${fileName}` : ''])}
      tabIndex={-1}
      className="viewer"
      data-phase={phase}
      data-pulled={pulled > 0 || undefined}
      style={{ backgroundColor: `rgb(0 0 0 / ${shade})` }}
      {...ownEvents}
      onPointerDownCapture={() => {
        // The capture phase comes before the backdrop's own handler, so each press first clears
        // the mark and only one that begins on the backdrop sets it again.
        isPressed.current = false;
      }}
      onKeyDown={onKeyDown}
    >
      <button
        type="button"
        tabIndex={-1}
        className="viewer-backdrop"
        aria-label={translate('Close media viewer')}
        onPointerDown={() => {
          isPressed.current = true;
        }}
        onClick={() => isPressed.current && close()}
      />
      <header className="viewer-bar">
        <IconButton size="lg" label={translate('Close')} onClick={close}>
          <XIcon />
        </IconButton>
        <div className="viewer-title">
          <b>{title}</b>
          {fileName && <FileName name={fileName} />}
        </div>
        <a
          className="icon-button icon-button-ghost icon-button-lg"
          href={url}
          download={savedName(fileName ?? null, blobForObjectUrl(url)?.type, 'media')}
          aria-label={translate('Download')}
          title={translate('Download')}
        >
          <DownloadIcon />
        </a>
      </header>
      {isPhoto ? (
        <PhotoStage
          url={url}
          alt={fileName ?? translate('Image')}
          phase={phase}
          gestures={gestures}
        />
      ) : (
        <div className="viewer-stage viewer-stage-roomy">
          <VideoPlayer
            url={url}
            autoPlay
            className="viewer-video"
            initialPlayback={initialPlayback}
            onPlaybackChange={onPlaybackChange}
          />
        </div>
      )}
    </div>
  );
}
