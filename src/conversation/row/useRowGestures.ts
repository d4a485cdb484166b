import { type PointerEvent, useEffect, useRef, useState } from 'react';
import { haptic } from '@/ui/haptics';
import type { ScreenPoint } from './reactions/toggleReaction';

const DECISION_DISTANCE = 8;
/** How far a row is pulled until it is answered. */
const ANSWER_DISTANCE = 56;
/** Within this time a second tap makes a double tap. */
const DOUBLE_TAP_MS = 320;
const LONGEST_SWIPE = 90;
const LONG_PRESS_MS = 420;
/** So late after the finger has left the click of a touch may come. */
const LATE_CLICK_MS = 300;

/** These may also be held or pulled, as everything around them. */
const HOLDABLE = '[data-holdable]';
const controls = 'button, a, audio, video, input, [role="button"], [role="slider"]';

interface Gesture {
  pointerId: number;
  x: number;
  y: number;
  mode: 'none' | 'press' | 'swipe' | 'scroll';
  distance: number;
  /** It began on something that has a tap of its own. */
  isOnControl: boolean;
}

/** The click that follows a hold would open what lies under the finger. */
function swallowNextClick(element: HTMLElement): void {
  const swallow = (event: Event) => {
    event.preventDefault();
    event.stopPropagation();
  };
  element.addEventListener('click', swallow, { capture: true, once: true });
  setTimeout(() => element.removeEventListener('click', swallow, true), LATE_CLICK_MS);
}

interface RowGestures {
  /** False while messages are being selected. */
  enabled: boolean;
  /** Absent where there is nothing to answer. */
  onSwipe: (() => void) | undefined;
  onLongPress: () => void;
  onDoubleTap: ((point: ScreenPoint) => void) | undefined;
}

/** Touches on a bubble: hold for the menu, tap twice for a heart, pull to the left to answer. */
export function useRowGestures({ enabled, onSwipe, onLongPress, onDoubleTap }: RowGestures) {
  const gesture = useRef<Gesture | null>(null);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  const lastTap = useRef(Number.NEGATIVE_INFINITY);
  const [isSwiping, setSwiping] = useState(false);

  useEffect(() => () => clearTimeout(timer.current), []);

  /** Moves the bubble without drawing the row: a finger is followed at every frame. */
  function move(bubble: HTMLElement, distance: number) {
    const row = bubble.closest<HTMLElement>('[data-message-row]');
    row?.style.setProperty('--swipe', String(distance));
    setSwiping(distance > 0);
  }

  function end(event: PointerEvent<HTMLElement>): Gesture | null {
    clearTimeout(timer.current);
    const ended = gesture.current;
    gesture.current = null;
    if (ended?.distance) move(event.currentTarget, 0);
    return ended;
  }

  const handlers = {
    onPointerDown(event: PointerEvent<HTMLElement>) {
      if (!enabled || !event.isPrimary || (event.pointerType === 'mouse' && event.button !== 0)) {
        return;
      }
      const control = event.target instanceof Element ? event.target.closest(controls) : null;
      if (control !== null && !control.matches(HOLDABLE)) return;
      const { pointerId, clientX: x, clientY: y } = event;
      const begun: Gesture = {
        pointerId,
        x,
        y,
        mode: 'none',
        distance: 0,
        isOnControl: control !== null,
      };
      gesture.current = begun;
      clearTimeout(timer.current);
      timer.current = setTimeout(() => {
        if (gesture.current !== begun || begun.mode !== 'none') return;
        begun.mode = 'press';
        haptic(12);
        onLongPress();
      }, LONG_PRESS_MS);
    },
    onPointerMove(event: PointerEvent<HTMLElement>) {
      const current = gesture.current;
      if (current === null) return;
      const dx = event.clientX - current.x;
      const dy = event.clientY - current.y;
      const isDecided = Math.max(Math.abs(dx), Math.abs(dy)) > DECISION_DISTANCE;
      if (current.mode === 'none' && isDecided) {
        clearTimeout(timer.current);
        current.mode = Math.abs(dx) > Math.abs(dy) && dx < 0 ? 'swipe' : 'scroll';
        // Earlier, it would take the clicks of a mouse away from what is inside the bubble.
        if (current.mode === 'swipe') event.currentTarget.setPointerCapture(current.pointerId);
      }
      if (current.mode !== 'swipe' || !onSwipe) return;
      current.distance = Math.min(LONGEST_SWIPE, Math.max(0, -dx));
      move(event.currentTarget, current.distance);
    },
    onPointerUp(event: PointerEvent<HTMLElement>) {
      const ended = end(event);
      if (ended === null) return;
      if (ended.mode === 'swipe' && ended.distance > ANSWER_DISTANCE) {
        haptic(14);
        onSwipe?.();
      }
      if (ended.mode === 'press' || ended.mode === 'swipe') swallowNextClick(event.currentTarget);
      if (ended.mode !== 'none' || ended.isOnControl || !onDoubleTap) return;
      const isSecond = event.timeStamp - lastTap.current < DOUBLE_TAP_MS;
      lastTap.current = isSecond ? Number.NEGATIVE_INFINITY : event.timeStamp;
      if (isSecond) onDoubleTap({ x: ended.x, y: ended.y });
    },
    /** The browser scrolls instead: that is neither a tap nor an answer. */
    onPointerCancel: end,
  };
  return { isSwiping, handlers };
}
