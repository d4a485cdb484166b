export interface Point {
  x: number;
  y: number;
}

export interface Zoom {
  scale: number;
  /** Pixels from the middle of the window. */
  shift: Point;
}

export const MAX_SCALE = 5;
const EDGE = 40;
const CLOSING_DRAG = 110;
const CLOSING_FLICK = 24;
/** Pixels per second. */
const FLICK_SPEED = 800;

export const atRest: Zoom = { scale: 1, shift: { x: 0, y: 0 } };

export const clampScale = (scale: number) => Math.min(MAX_SCALE, Math.max(1, scale));

const clamp = (value: number, limit: number) => Math.min(limit, Math.max(-limit, value));

/** The picture may be moved until its edge is a little inside the window. */
export function clampShift({ x, y }: Point, scale: number, size: Point): Point {
  return {
    x: clamp(x, (scale - 1) * (size.x / 2) + EDGE),
    y: clamp(y, (scale - 1) * (size.y / 2) + EDGE),
  };
}

/** Zooms so that what lies under `point` stays there; `extra` moves the picture besides. */
export function zoomAbout(
  { scale: from, shift }: Zoom,
  scale: number,
  point: Point,
  size: Point,
  extra: Point = { x: 0, y: 0 },
): Zoom {
  const along = (axis: 'x' | 'y') => {
    const offset = point[axis] - size[axis] / 2;
    return (shift[axis] - offset) * (scale / from) + offset + extra[axis];
  };
  return { scale, shift: clampShift({ x: along('x'), y: along('y') }, scale, size) };
}

export const distanceOf = ({ x, y }: Point) => Math.hypot(x, y);

/** Whether a picture that is let go flies away. */
export function closesOnRelease(drag: Point, velocity: Point): boolean {
  const distance = distanceOf(drag);
  return (
    distance > CLOSING_DRAG || (distance > CLOSING_FLICK && distanceOf(velocity) > FLICK_SPEED)
  );
}
