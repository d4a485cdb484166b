/*
 * Turns pointers, wheel, keys and buttons into one view: a zoom, a drag and whether the change is
 * animated. One finger pulls a picture at rest or pans a zoomed one, two fingers pinch, and
 * letting go decides between closing, settling and a tap. What a gesture needs between events
 * lives in refs, and handlers read the view from `latest`, since several events may come before
 * React renders. The reckoning of scales and limits is left to the zoom functions.
 */
import { type KeyboardEvent, type PointerEvent, useRef, useState } from 'react';
import {
  atRest,
  clampScale,
  clampShift,
  closesOnRelease,
  distanceOf,
  type Point,
  type Zoom,
  zoomAbout,
} from './zoom';

/**
 * In pixels, from the press to the release; a longer way is no tap.
 */
const TAP_DISTANCE = 6;
/**
 * Counted in milliseconds from one release to the next.
 */
const DOUBLE_TAP_MS = 280;
const DOUBLE_TAP_DISTANCE = 40;
const DOUBLE_TAP_SCALE = 2.5;
const NOWHERE: Point = { x: 0, y: 0 };
/** How far each arrow key moves a zoomed picture, to show more of that side. */
const arrows: Readonly<Record<string, Point>> = {
  ArrowLeft: { x: 96, y: 0 },
  ArrowRight: { x: -96, y: 0 },
  ArrowUp: { x: 0, y: 96 },
  ArrowDown: { x: 0, y: -96 },
};

const minus = (a: Point, b: Point): Point => ({ x: a.x - b.x, y: a.y - b.y });
const pointOf = ({ clientX: x, clientY: y }: { clientX: number; clientY: number }): Point => ({
  x,
  y,
});
const middleOf = (a: Point, b: Point): Point => ({ x: (a.x + b.x) / 2, y: (a.y + b.y) / 2 });
/**
 * Read at each use, so the limits follow a window that has been resized.
 */
const windowSize = (): Point => ({ x: innerWidth, y: innerHeight });

/**
 * Taken when the second finger comes down. Each move is reckoned from this start and not from the
 * step before, so clamped steps do not add up to a drift.
 */
interface Pinch {
  distance: number;
  middle: Point;
  zoom: Zoom;
}

/**
 * The smoothed speed in pixels per second, with the time and place of the last event it was
 * reckoned from.
 */
interface Motion {
  velocity: Point;
  at: number;
  from: Point;
}

interface View {
  zoom: Zoom;
  /** How far the picture at rest is pulled away. */
  drag: Point;
  isAnimated: boolean;
}

/** Zooming, moving and flinging a picture, by fingers, mouse, wheel, keys and buttons. */
export function usePhotoGestures(onFling: () => void) {
  const [view, setView] = useState<View>({ zoom: atRest, drag: NOWHERE, isAnimated: false });
  // A finger may have moved on before the last step was drawn.
  const latest = useRef(view);
  // A map keeps its order when a known key is set again, so the first and second finger stay the
  // same two throughout a pinch.
  const pointers = useRef(new Map<number, Point>());
  const pinch = useRef<Pinch | null>(null);
  // Stays true until a finger comes down alone, so lifting the last finger of a pinch neither taps
  // nor closes.
  const wasPinched = useRef(false);
  const pan = useRef({ from: NOWHERE, shift: NOWHERE });
  const motion = useRef<Motion>({ velocity: NOWHERE, at: 0, from: NOWHERE });
  const lastTap = useRef<{ at: number; point: Point } | null>(null);

  function show(next: Partial<View>) {
    // The ref is written before the state, so the next event builds on this step even if it is not
    // drawn yet.
    latest.current = { ...latest.current, ...next };
    setView(latest.current);
  }

  function settle(zoom: Zoom) {
    // At scale 1 the limits still allow a shift of 40 pixels; `atRest` drops it and puts the
    // picture back in the middle.
    show({ isAnimated: true, drag: NOWHERE, zoom: zoom.scale === 1 ? atRest : zoom });
  }

  function beginPan(point: Point) {
    pan.current = { from: point, shift: latest.current.zoom.shift };
  }

  function onPointerDown(event: PointerEvent<HTMLElement>) {
    // Other mouse buttons start nothing.
    if (event.pointerType === 'mouse' && event.button !== 0) return;
    // Keeps moves and the release coming to the picture after the pointer has left it.
    event.currentTarget.setPointerCapture(event.pointerId);
    const point = pointOf(event);
    pointers.current.set(event.pointerId, point);
    motion.current = { velocity: NOWHERE, at: event.timeStamp, from: point };
    const [first, second] = [...pointers.current.values()];
    if (first && second) {
      // Two fingers on the same spot would give 0, and each move divides by this distance.
      const distance = distanceOf(minus(first, second)) || 1;
      pinch.current = { distance, middle: middleOf(first, second), zoom: latest.current.zoom };
      wasPinched.current = true;
      lastTap.current = null;
      show({ isAnimated: false, drag: NOWHERE });
    } else {
      wasPinched.current = false;
      beginPan(point);
      show({ isAnimated: false });
    }
  }

  function followVelocity(point: Point, at: number) {
    const { velocity, at: before, from } = motion.current;
    // Two events may bear the same time; at least 1 ms avoids dividing by zero.
    const elapsed = Math.max(1, at - before);
    // Blends the old speed with the newest step, so one uneven event does not decide a flick. From
    // standing still, 20 pixels in 10 ms are 2000 per second and count as 800; the same step again
    // gives 1280.
    const along = (axis: 'x' | 'y') =>
      0.6 * velocity[axis] + 0.4 * (((point[axis] - from[axis]) / elapsed) * 1000);
    motion.current = { velocity: { x: along('x'), y: along('y') }, at, from: point };
  }

  function onPointerMove(event: PointerEvent<HTMLElement>) {
    // A mouse also moves without being pressed.
    if (!pointers.current.has(event.pointerId)) return;
    const point = pointOf(event);
    pointers.current.set(event.pointerId, point);
    followVelocity(point, event.timeStamp);

    const [first, second] = [...pointers.current.values()];
    if (pinch.current && first && second) {
      const { distance, middle, zoom: start } = pinch.current;
      // With a start at scale 2, fingers that go from 100 to 150 pixels apart give 3.
      const scale = clampScale((start.scale * distanceOf(minus(first, second))) / distance);
      const moved = minus(middleOf(first, second), middle);
      // Zooms about the middle where the pinch began and adds how far that middle has moved, so
      // two fingers can zoom and pan at once.
      show({ zoom: zoomAbout(start, scale, middle, windowSize(), moved) });
      return;
    }
    const { scale } = latest.current.zoom;
    const moved = minus(point, pan.current.from);
    // At rest the pull is kept as a drag, which has no limit and later decides whether the picture
    // closes.
    if (scale === 1) {
      show({ drag: moved });
      return;
    }
    const { shift } = pan.current;
    const next = { x: shift.x + moved.x, y: shift.y + moved.y };
    show({ zoom: { scale, shift: clampShift(next, scale, windowSize()) } });
  }

  function onTap(point: Point, at: number) {
    const last = lastTap.current;
    const isSecond =
      last !== null &&
      at - last.at <= DOUBLE_TAP_MS &&
      distanceOf(minus(point, last.point)) <= DOUBLE_TAP_DISTANCE;
    // A finished pair is forgotten, so a third quick tap begins a new one.
    lastTap.current = isSecond ? null : { at, point };
    if (!isSecond) return;
    const { zoom } = latest.current;
    settle(zoom.scale > 1 ? atRest : zoomAbout(zoom, DOUBLE_TAP_SCALE, point, windowSize()));
  }

  function onPointerUp(event: PointerEvent<HTMLElement>) {
    // False for a finger that never pressed or was cancelled, whose release must do nothing.
    if (!pointers.current.delete(event.pointerId)) return;
    pinch.current = null;
    const [left] = pointers.current.values();
    // The finger that remains starts a new pan from its own place; measured from the old press,
    // the picture would jump.
    if (left) {
      beginPan(left);
      return;
    }
    const { zoom, drag } = latest.current;
    const isAtRest = zoom.scale === 1;
    // Comes before settling, which would clear the drag. Returning here keeps it, so the leaving
    // picture starts where it was let go.
    if (isAtRest && !wasPinched.current && closesOnRelease(drag, motion.current.velocity)) {
      onFling();
      return;
    }
    if (isAtRest) settle(atRest);
    const point = pointOf(event);
    const isTap = distanceOf(minus(point, pan.current.from)) < TAP_DISTANCE;
    if (isTap && !wasPinched.current) onTap(point, event.timeStamp);
  }

  function onWheel(event: WheelEvent) {
    // Keeps the page from scrolling or zooming; it works only because the listener is not passive.
    event.preventDefault();
    const { zoom } = latest.current;
    // A wheel step of -100 adds 0.2 to the scale.
    const scale = clampScale(zoom.scale - event.deltaY * 0.002);
    const next = scale === 1 ? atRest : zoomAbout(zoom, scale, pointOf(event), windowSize());
    show({ isAnimated: false, zoom: next });
  }

  function onKeyDown(event: KeyboardEvent) {
    const step = arrows[event.key];
    const { scale, shift } = latest.current.zoom;
    // At rest there is nothing more to show, so the key keeps its usual effect.
    if (step === undefined || scale === 1) return;
    event.preventDefault();
    settle({
      scale,
      shift: clampShift({ x: shift.x + step.x, y: shift.y + step.y }, scale, windowSize()),
    });
  }

  return {
    ...view,
    onKeyDown,
    endAnimation: () => show({ isAnimated: false }),
    /** A step of a button. */
    zoomTo: (scale: number) => {
      const size = windowSize();
      const middle = { x: size.x / 2, y: size.y / 2 };
      // About the middle of the window, so a picture that has not been shifted stays centred.
      settle(zoomAbout(latest.current.zoom, clampScale(scale), middle, size));
    },
    onWheel,
    pointerHandlers: {
      onPointerDown,
      onPointerMove,
      onPointerUp,
      // The browser has ended the gesture, so all fingers are forgotten and the pull is undone
      // without closing. The zoom stays as it is.
      onPointerCancel: () => {
        pointers.current.clear();
        pinch.current = null;
        lastTap.current = null;
        show({ isAnimated: true, drag: NOWHERE });
      },
    },
  };
}
