import './messageActionPanel.css';
import {
  type KeyboardEvent,
  type ReactNode,
  useEffect,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import { createPortal } from 'react-dom';
import { translate, useLanguage } from '@/i18n/translate';
import { AIMING_MS } from '@/page/aiming';
import { useBackHandler } from '@/page/useBackHandler';
import { visualViewportRect } from '@/page/viewport';
import { classNames } from '@/ui/classNames';
import { IconButton } from '@/ui/controls/IconButton';
import { Spinner } from '@/ui/controls/Spinner';
import { TextInput } from '@/ui/forms/TextInput';
import { BackIcon, SearchIcon, XIcon } from '@/ui/icons';
import { lazyPart } from '@/ui/overlays/lazyPart';
import { steadyItems } from '@/ui/overlays/steadyItems';
import { wrapTab } from '@/ui/overlays/wrapTab';
import { type PanelPlacement, placePanel, roomBeside } from './panelPlacement';
import { ReactionTray } from './ReactionTray';

const EmojiPicker = lazyPart(async () => ({
  default: (await import('@/expressions/picker/EmojiPicker')).EmojiPicker,
}));

/** Lower than `leastHeight` it could not be used, and rather covers a part of its message. */
const MENU = { width: 300, leastHeight: 320 };
const PICKER = { width: 352, leastHeight: 430 };
const PICKER_HEIGHT = 236;
const BACK_PRIORITY = 400;

/** What can be done with a message. */
export interface MessageAction {
  label: string;
  icon: ReactNode;
  onSelect: () => void;
  disabled?: boolean;
  danger?: boolean;
}

interface MessageActionPanelProps {
  /** Where the message was pressed, in pixels of the window. */
  x: number;
  y: number;
  /** Of the message, when it ends at that point. */
  height?: number;
  /** To choose from, the likeliest first. */
  reactions: readonly string[];
  myReaction: string | null;
  onReact: (emoji: string) => void;
  actions: readonly MessageAction[];
  onClose: () => void;
}

/** Up and down lead past the reactions, which are one line of the menu. */
function moveBetweenLines(event: KeyboardEvent<HTMLElement>): void {
  const { key, currentTarget, target } = event;
  if (key !== 'ArrowDown' && key !== 'ArrowUp') return;
  const lines = [...currentTarget.querySelectorAll<HTMLElement>('.reaction-tray, .menu-item')];
  const here = lines.findIndex((line) => line.contains(target as Node));
  if (here < 0) return;
  event.preventDefault();
  const next = lines[here + (key === 'ArrowDown' ? 1 : -1)];
  (next?.matches('button') ? next : next?.querySelector('button'))?.focus();
}

/** Follows the size of the panel, of the window, and the keyboard on the screen. */
function usePlacement(x: number, y: number, height: number | undefined, size: typeof MENU) {
  const panel = useRef<HTMLDivElement>(null);
  const [placement, setPlacement] = useState<PanelPlacement | null>(null);
  useLayoutEffect(() => {
    const element = panel.current;
    if (element === null) return;
    const place = () => {
      // Large letters widen every menu.
      const least = Number.parseFloat(getComputedStyle(element).minInlineSize) || 0;
      const viewport = visualViewportRect();
      const point = { x, y, height };
      const room = Math.max(size.leastHeight, roomBeside(point, viewport));
      const wanted = {
        width: Math.max(size.width, least),
        height: Math.min(element.scrollHeight, room),
      };
      const placed = placePanel(point, wanted, viewport);
      const next = { ...placed, maxHeight: Math.min(placed.maxHeight, room) };
      const isSame = (now: PanelPlacement) =>
        now.left === next.left &&
        now.top === next.top &&
        now.width === next.width &&
        now.maxHeight === next.maxHeight;
      setPlacement((now) => (now !== null && isSame(now) ? now : next));
    };
    place();
    const sizes = new ResizeObserver(place);
    sizes.observe(element);
    const viewport = window.visualViewport;
    window.addEventListener('resize', place);
    viewport?.addEventListener('resize', place);
    viewport?.addEventListener('scroll', place);
    return () => {
      sizes.disconnect();
      window.removeEventListener('resize', place);
      viewport?.removeEventListener('resize', place);
      viewport?.removeEventListener('scroll', place);
    };
  }, [x, y, height, size]);
  return { panel, placement };
}

type Offer = Pick<MessageActionPanelProps, 'actions' | 'reactions'>;

/**
 * A message that has just been sent can be answered a moment later. What was offered as a pointer began to move stays
 * until it has rested for a while.
 */
function useHeldWhileAiming(offer: Offer) {
  const [held, hold] = useState<Offer | null>(null);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(timer.current), []);
  function aim() {
    clearTimeout(timer.current);
    timer.current = setTimeout(hold, AIMING_MS, null);
    hold((before) => before ?? offer);
  }
  return { held, aim };
}

/** Everything that can be done with one message, beside the place where it was pressed. */
export function MessageActionPanel(props: MessageActionPanelProps) {
  const { x, y, height, reactions, myReaction, onReact, onClose } = props;
  useLanguage();
  const { held, aim } = useHeldWhileAiming(props);
  const actions = held ? steadyItems(held.actions, props.actions) : props.actions;
  const offered = held?.reactions ?? reactions;
  const [isPicking, setPicking] = useState(false);
  const [query, setQuery] = useState('');
  const { panel, placement } = usePlacement(x, y, height, isPicking ? PICKER : MENU);
  /** The finger that opened the panel with a long press is still to be lifted, and would press what lies under it. */
  const isTouched = useRef(false);
  const isDone = useRef(false);
  const [opener] = useState(() => document.activeElement);

  function leavePicker() {
    setPicking(false);
    setQuery('');
  }
  useBackHandler(true, isPicking ? leavePicker : onClose, BACK_PRIORITY);

  // Whoever opens the next menu as soon as this one is gone must find nothing of it, and the focus where it was.
  useLayoutEffect(() => {
    const { documentElement } = document;
    const element = panel.current;
    documentElement.dataset.messageMenu = 'open';
    return () => {
      delete documentElement.dataset.messageMenu;
      const { activeElement } = document;
      // Whatever was chosen may have taken the focus by now.
      const isFree = activeElement === document.body || element?.contains(activeElement);
      if (isFree && opener instanceof HTMLElement) opener.focus({ preventScroll: true });
    };
  }, [opener, panel]);

  const isPlaced = placement !== null;
  useEffect(() => {
    if (!isPlaced) return;
    const frame = requestAnimationFrame(() => {
      const stops = isPicking ? 'input' : '.reaction-tray button, .menu-item';
      panel.current?.querySelector<HTMLElement>(stops)?.focus({ preventScroll: true });
    });
    return () => cancelAnimationFrame(frame);
  }, [isPlaced, isPicking, panel]);

  /** The first choice is final. */
  function choose(run: () => void) {
    if (isDone.current) return;
    isDone.current = true;
    // A dialog that opens now gives the focus back to where it finds it.
    if (opener instanceof HTMLElement) opener.focus({ preventScroll: true });
    onClose();
    run();
  }
  const react = (emoji: string) => choose(() => onReact(emoji));

  return createPortal(
    // biome-ignore lint/a11y/noStaticElementInteractions: only keeps the browser's own menu away
    <div
      className="action-layer"
      onPointerMove={aim}
      onPointerDownCapture={() => {
        isTouched.current = true;
        aim();
      }}
      onClickCapture={(event) => {
        // A key counts no presses.
        if (!isTouched.current && event.detail > 0) event.stopPropagation();
      }}
      onContextMenu={(event) => event.preventDefault()}
      // A portal's events go on to the row that opened it.
      onClick={(event) => event.stopPropagation()}
      onDoubleClick={(event) => event.stopPropagation()}
      onKeyDown={(event) => event.stopPropagation()}
    >
      <button
        type="button"
        tabIndex={-1}
        className="action-backdrop"
        aria-label={translate('Close message actions')}
        onPointerDown={(event) => {
          event.stopPropagation();
          // A finger closes it when it is lifted: the page would take that for a press on what lies below.
          if (event.pointerType === 'mouse') onClose();
        }}
        onClick={onClose}
      />
      <div
        ref={panel}
        role="dialog"
        aria-modal="true"
        aria-label={translate('Message actions')}
        className="menu action-panel"
        style={placement ?? { visibility: 'hidden', width: MENU.width }}
        onPointerDown={(event) => event.stopPropagation()}
        onKeyDown={(event) => {
          if (event.key === 'Tab') wrapTab(event, event.currentTarget);
          else moveBetweenLines(event);
        }}
      >
        {isPicking ? (
          <>
            <header className="reaction-search">
              <IconButton label={translate('Back')} onClick={leavePicker}>
                <BackIcon />
              </IconButton>
              <h2>{translate('Choose a reaction')}</h2>
              <IconButton label={translate('Close message actions')} onClick={onClose}>
                <XIcon />
              </IconButton>
            </header>
            <TextInput
              type="search"
              aria-label={translate('Search emoji')}
              placeholder={translate('Search emoji')}
              leftIcon={<SearchIcon />}
              value={query}
              onChange={(event) => setQuery(event.target.value)}
            />
            <EmojiPicker
              query={query}
              maxHeight={PICKER_HEIGHT}
              onPick={react}
              meanwhile={<Spinner className="mx-auto my-8" size={24} />}
            />
          </>
        ) : (
          <>
            {offered.length > 0 && (
              <ReactionTray
                reactions={offered}
                isOver={reactions.length === 0}
                myReaction={myReaction}
                onReact={react}
                onMore={() => setPicking(true)}
              />
            )}
            {actions.map(({ label, icon, disabled, danger, onSelect }) => (
              <button
                key={label}
                type="button"
                disabled={disabled}
                className={classNames('menu-item', danger && 'text-danger')}
                onClick={() => choose(onSelect)}
              >
                {icon}
                <span>{label}</span>
              </button>
            ))}
          </>
        )}
      </div>
    </div>,
    document.body,
  );
}
