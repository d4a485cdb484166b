/*
 * Draws the notices kept in `useToastStore` and sees each off in time. While `ToastStack` is
 * mounted, `show` is the display given to `setNoticeDisplay`; it only writes to the store, and the
 * store's list brings the cards. A card goes in two steps: `isLeaving` first, then, after
 * `EXIT_MS`, `dismiss` takes it out of the store. The stack holds one pause for all cards, so
 * reading one keeps the others too.
 */
import { type PointerEvent, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { translate, useLanguage } from '@/i18n/translate';
import { classNames } from '@/ui/classNames';
import { IconButton } from '@/ui/controls/IconButton';
import { AlertIcon, ErrorIcon, InfoIcon, SuccessIcon, XIcon } from '@/ui/icons';
import { liesOnDark } from './liesOnDark';
import { type Notice, setNoticeDisplay, useToastStore } from './toast';
import { useIsFresh } from './useIsFresh';

const MOST_AT_ONCE = 3;
const EXIT_MS = 180;
/**
 * In px to either side, and strictly more: at 72 the card goes back, at 73 or −73 it leaves.
 */
const SWIPE_AWAY = 72;
/** Where notices stand, in px. */
const NOTICES_TOP = 80;
/** What one of them may cover, with what belongs to it. */
const COVERED = { top: 64, bottom: 180, fromMiddle: 320 };

const icons = { success: SuccessIcon, error: ErrorIcon, info: InfoIcon, warning: AlertIcon };

function show(notice: Notice): void {
  useToastStore.setState(({ toasts }) => {
    // The same failure again replaces its notice, instead of filling the screen.
    const others = toasts.filter(
      ({ title, description }) => title !== notice.title || description !== notice.description,
    );
    // The newest stands last, and the oldest is dropped without its way out: A, B, C and then D
    // give B, C, D. B once more gives A, C, B.
    return { toasts: [...others, notice].slice(-MOST_AT_ONCE) };
  });
}

/** Whether somebody presses, or is about to, where notices stand. */
function useIsTopInUse(isEmpty: boolean): boolean {
  const [isInUse, setInUse] = useState(false);
  useEffect(() => {
    // What has come stays where it is.
    if (!isEmpty) return;
    // In a window 900 px wide this holds for x between 130 and 770 and y between 64 and 180, the
    // edges left out.
    const follow = ({ clientX, clientY }: MouseEvent) => {
      setInUse(
        clientY > COVERED.top &&
          clientY < COVERED.bottom &&
          Math.abs(clientX - innerWidth / 2) < COVERED.fromMiddle,
      );
    };
    const stopped = new AbortController();
    for (const event of ['pointermove', 'pointerdown'] as const) {
      // Capture hears the pointer even where something below stops the event.
      window.addEventListener(event, follow, { capture: true, signal: stopped.signal });
    }
    return () => stopped.abort();
  }, [isEmpty]);
  return isInUse;
}

interface ToastCardProps {
  notice: Notice;
  isPaused: boolean;
  setPaused: (isPaused: boolean) => void;
}

function ToastCard({ notice, isPaused, setPaused }: ToastCardProps) {
  const { id, variant, title, description } = notice;
  const isFresh = useIsFresh();
  const [isLeaving, setLeaving] = useState(false);
  const [shift, setShift] = useState(0);
  const startX = useRef<number | null>(null);
  // Asked once, before the card itself is in the page, and kept for as long as it stands.
  const [isOnDark] = useState(() =>
    liesOnDark(document.elementFromPoint(innerWidth / 2, NOTICES_TOP)),
  );
  const Icon = icons[variant];

  // A pause drops the timer, and its end starts the whole time anew: an error read after 6 seconds
  // gets 7 more.
  useEffect(() => {
    if (isPaused) return;
    const timer = setTimeout(() => setLeaving(true), variant === 'error' ? 7000 : 4000);
    return () => clearTimeout(timer);
  }, [isPaused, variant]);

  // No pause holds this one: what is leaving goes.
  useEffect(() => {
    if (!isLeaving) return;
    const timer = setTimeout(() => {
      useToastStore.getState().dismiss(id);
      // It takes pointer and focus with it, and no event tells the list of that.
      setPaused(false);
    }, EXIT_MS);
    return () => clearTimeout(timer);
  }, [isLeaving, id, setPaused]);

  function endSwipe() {
    if (startX.current === null) return;
    startX.current = null;
    // Where it leaves, the shift is kept, so that it goes from where it was let go.
    if (Math.abs(shift) > SWIPE_AWAY) setLeaving(true);
    else setShift(0);
  }

  return (
    <li
      className={classNames('toast', isOnDark && 'on-dark')}
      data-variant={variant}
      data-fresh={isFresh}
      data-leaving={isLeaving || undefined}
      data-swiping={shift !== 0 || undefined}
      style={{ translate: shift ? `${shift}px` : undefined }}
      onPointerDown={(event: PointerEvent) => {
        // A press on the button starts no swipe, or the capture below would take its pointer away.
        if (!(event.target as Element).closest('button')) startX.current = event.clientX;
      }}
      onPointerMove={(event) => {
        if (startX.current === null) return;
        event.currentTarget.setPointerCapture(event.pointerId);
        setShift(event.clientX - startX.current);
      }}
      onPointerUp={endSwipe}
      onPointerCancel={endSwipe}
    >
      <Icon className="toast-icon" />
      <div className="toast-text">
        <p className="font-semibold">{title}</p>
        {description && (
          <p dir="auto" className="whitespace-pre-line text-muted text-sm">
            {description}
          </p>
        )}
      </div>
      <IconButton label={translate('Dismiss')} size="sm" onClick={() => setLeaving(true)}>
        <XIcon />
      </IconButton>
    </li>
  );
}

/** Shows the notices of `toast`. Mounted once, beside the app's screens. */
export function ToastStack() {
  useLanguage();
  const toasts = useToastStore((state) => state.toasts);
  const [isPaused, setPaused] = useState(false);
  const list = useRef<HTMLUListElement>(null);
  const isEmpty = toasts.length === 0;
  const isLow = useIsTopInUse(isEmpty);

  useEffect(() => {
    setNoticeDisplay(show);
    return () => setNoticeDisplay(null);
  }, []);

  // Open dialogs keep this much room free, so that a notice never lies on their buttons.
  useLayoutEffect(() => {
    const root = document.documentElement;
    if (isEmpty || list.current === null) return;
    const observer = new ResizeObserver(([entry]) => {
      root.style.setProperty(
        '--toast-space',
        `${Math.ceil(entry?.contentRect.height ?? 0) + 16}px`,
      );
    });
    // The observer reports once as it begins, so the first notice has its room too. A list 51.2 px
    // high gives 52 + 16 = 68 px.
    observer.observe(list.current);
    return () => {
      observer.disconnect();
      root.style.removeProperty('--toast-space');
    };
  }, [isEmpty]);

  return (
    <section
      aria-label={translate('Notices')}
      aria-live="polite"
      className="toast-stack"
      data-low={isLow || undefined}
    >
      <ul
        ref={list}
        // One that comes up under a pointer at rest is not being read.
        onPointerMove={() => setPaused(true)}
        onPointerLeave={() => setPaused(false)}
        onFocus={() => setPaused(true)}
        onBlur={() => setPaused(false)}
      >
        {toasts.map((notice) => (
          <ToastCard key={notice.id} notice={notice} isPaused={isPaused} setPaused={setPaused} />
        ))}
      </ul>
    </section>
  );
}
