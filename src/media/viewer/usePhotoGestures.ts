import { type PointerEvent, useRef, useState } from 'react';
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

const TAP_DISTANCE = 6;
const DOUBLE_TAP_MS = 280;
const DOUBLE_TAP_DISTANCE = 40;
const DOUBLE_TAP_SCALE = 2.5;
const NOWHERE: Point = { x: 0, y: 0 };

const minus = (a: Point, b: Point): Point => ({ x: a.x - b.x, y: a.y - b.y });
const pointOf = ({ clientX: x, clientY: y }: { clientX: number; clientY: number }): Point => ({
  x,
  y,
});
const windowSize = (): Point => ({ x: innerWidth, y: innerHeight });

interface Pinch {
  distance: number;
  middle: Point;
  zoom: Zoom;
}

interface Motion {
  velocity: Point;
  at: number;
  from: Point;
}

/** Zooming, moving and flinging a picture, by fingers, mouse, wheel and buttons. */
export function usePhotoGestures(onFling: () => void) {
  const [zoom, setZoom] = useState(atRest);
  /** How far the picture at rest is pulled away. */
  const [drag, setDrag] = useState(NOWHERE);
  const [isAnimated, setAnimated] = useState(false);
  const pointers = useRef(new Map<number, Point>());
  const pinch = useRef<Pinch | null>(null);
  const wasPinched = useRef(false);
  const pan = useRef({ from: NOWHERE, shift: NOWHERE });
  const motion = useRef<Motion>({ velocity: NOWHERE, at: 0, from: NOWHERE });
  const lastTap = useRef<{ at: number; point: Point } | null>(null);

  function settle(next: Zoom) {
    setAnimated(true);
    setDrag(NOWHERE);
    setZoom(next.scale === 1 ? atRest : next);
  }

  function beginPan(point: Point) {
    pan.current = { from: point, shift: zoom.shift };
  }

  function onPointerDown(event: PointerEvent<HTMLElement>) {
    if (event.pointerType === 'mouse' && event.button !== 0) return;
    event.currentTarget.setPointerCapture(event.pointerId);
    const point = pointOf(event);
    pointers.current.set(event.pointerId, point);
    setAnimated(false);
    motion.current = { velocity: NOWHERE, at: event.timeStamp, from: point };
    const [first, second] = [...pointers.current.values()];
    if (first && second) {
      const middle = { x: (first.x + second.x) / 2, y: (first.y + second.y) / 2 };
      pinch.current = { distance: distanceOf(minus(first, second)) || 1, middle, zoom };
      wasPinched.current = true;
      lastTap.current = null;
      setDrag(NOWHERE);
    } else {
      wasPinched.current = false;
      beginPan(point);
    }
  }

  function onPointerMove(event: PointerEvent<HTMLElement>) {
    if (!pointers.current.has(event.pointerId)) return;
    const point = pointOf(event);
    pointers.current.set(event.pointerId, point);
    const { velocity, at, from } = motion.current;
    const elapsed = Math.max(1, event.timeStamp - at);
    const along = (axis: 'x' | 'y') =>
      0.6 * velocity[axis] + 0.4 * (((point[axis] - from[axis]) / elapsed) * 1000);
    motion.current = {
      velocity: { x: along('x'), y: along('y') },
      at: event.timeStamp,
      from: point,
    };

    const [first, second] = [...pointers.current.values()];
    if (pinch.current && first && second) {
      const { distance, middle, zoom: start } = pinch.current;
      const scale = clampScale((start.scale * distanceOf(minus(first, second))) / distance);
      const now = { x: (first.x + second.x) / 2, y: (first.y + second.y) / 2 };
      setZoom(zoomAbout(start, scale, middle, windowSize(), minus(now, middle)));
      return;
    }
    const moved = minus(point, pan.current.from);
    if (zoom.scale === 1) {
      setDrag(moved);
      return;
    }
    const { shift } = pan.current;
    const next = { x: shift.x + moved.x, y: shift.y + moved.y };
    setZoom({ scale: zoom.scale, shift: clampShift(next, zoom.scale, windowSize()) });
  }

  function onTap(point: Point, at: number) {
    const last = lastTap.current;
    const isSecond =
      last !== null &&
      at - last.at <= DOUBLE_TAP_MS &&
      distanceOf(minus(point, last.point)) <= DOUBLE_TAP_DISTANCE;
    lastTap.current = isSecond ? null : { at, point };
    if (!isSecond) return;
    settle(zoom.scale > 1 ? atRest : zoomAbout(zoom, DOUBLE_TAP_SCALE, point, windowSize()));
  }

  function onPointerUp(event: PointerEvent<HTMLElement>) {
    if (!pointers.current.delete(event.pointerId)) return;
    pinch.current = null;
    const [left] = pointers.current.values();
    if (left) {
      beginPan(left);
      return;
    }
    const point = pointOf(event);
    const moved = distanceOf(minus(point, pan.current.from));
    if (zoom.scale === 1 && !wasPinched.current) {
      if (closesOnRelease(drag, motion.current.velocity)) {
        onFling();
        return;
      }
    }
    if (zoom.scale === 1) settle(atRest);
    if (moved < TAP_DISTANCE && !wasPinched.current) onTap(point, event.timeStamp);
  }

  return {
    zoom,
    drag,
    isAnimated,
    endAnimation: () => setAnimated(false),
    /** A step of a button. */
    zoomTo: (scale: number) => {
      const size = windowSize();
      settle(zoomAbout(zoom, clampScale(scale), { x: size.x / 2, y: size.y / 2 }, size));
    },
    onWheel: (event: WheelEvent) => {
      event.preventDefault();
      const point = pointOf(event);
      setAnimated(false);
      setZoom((now) => {
        const scale = clampScale(now.scale - event.deltaY * 0.002);
        return scale === 1 ? atRest : zoomAbout(now, scale, point, windowSize());
      });
    },
    pointerHandlers: {
      onPointerDown,
      onPointerMove,
      onPointerUp,
      onPointerCancel: () => {
        pointers.current.clear();
        pinch.current = null;
        lastTap.current = null;
        setAnimated(true);
        setDrag(NOWHERE);
      },
    },
  };
}
