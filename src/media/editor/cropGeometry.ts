/*
 * Does the arithmetic of crop rectangles, with places and sides as fractions of the frame.
 * `resizeCropRect` answers drags and key presses, `centeredCropForAspect` gives a first rectangle
 * for a shape, and the last two functions carry a rectangle between the source and the turned,
 * flipped frame. A `ratio` given to `resizeCropRect` is one of fractions, while
 * `centeredCropForAspect` takes one in the units of the frame's size. Nothing here changes its
 * input.
 */
import type { CropRect, MediaEdits, Rotation } from './mediaEdits';

export const cropHandles = ['nw', 'n', 'ne', 'e', 'se', 's', 'sw', 'w'] as const;
export type CropHandle = (typeof cropHandles)[number] | 'move';

export const SHORTEST_SIDE = 0.05;

const clamp = (value: number, least: number, most: number) =>
  Math.max(least, Math.min(most, value));

/** One side of a rectangle that keeps its shape: what stands still, and how far it can grow from there. */
function anchorOf(start: number, length: number, isStartMoved: boolean, isEndMoved: boolean) {
  if (isStartMoved) return { anchor: start + length, room: start + length };
  if (isEndMoved) return { anchor: start, room: 1 - start };
  // Neither end moves, so the middle stands still and the nearer edge sets the limit: a middle at
  // 0.3 leaves room for 0.6.
  const anchor = start + length / 2;
  return { anchor, room: 2 * Math.min(anchor, 1 - anchor) };
}

function placeAt(anchor: number, length: number, isStartMoved: boolean, isEndMoved: boolean) {
  if (isStartMoved) return anchor - length;
  return isEndMoved ? anchor : anchor - length / 2;
}

/** What a rectangle becomes when one of its handles is dragged; a `ratio` of width to height keeps its shape. */
export function resizeCropRect(
  rect: CropRect,
  handle: CropHandle,
  dx: number,
  dy: number,
  ratio: number | null,
): CropRect {
  const { x, y, w, h } = rect;
  // Must come before the letters are read, since `move` contains an `e` and would pass for the
  // east side.
  if (handle === 'move') {
    return { x: clamp(x + dx, 0, 1 - w), y: clamp(y + dy, 0, 1 - h), w, h };
  }
  const [west, east] = [handle.includes('w'), handle.includes('e')];
  const [north, south] = [handle.includes('n'), handle.includes('s')];
  // A side stops at the edge of the frame, or 0.05 short of the opposite side, so the rectangle
  // cannot turn inside out.
  const left = west ? clamp(x + dx, 0, x + w - SHORTEST_SIDE) : x;
  const right = east ? clamp(x + w + dx, x + SHORTEST_SIDE, 1) : x + w;
  const top = north ? clamp(y + dy, 0, y + h - SHORTEST_SIDE) : y;
  const bottom = south ? clamp(y + h + dy, y + SHORTEST_SIDE, 1) : y + h;
  if (!ratio || !Number.isFinite(ratio)) {
    return { x: left, y: top, w: right - left, h: bottom - top };
  }
  const across = anchorOf(x, w, west, east);
  const down = anchorOf(y, h, north, south);
  // Corners and the left and right handles follow the width; the top and bottom handles follow the
  // height, and the width is derived from it.
  const wanted = west || east ? right - left : (bottom - top) * ratio;
  // Keeps both sides at 0.05 or more: a ratio of 2 needs a width of 0.1, and a ratio of 0.5 a
  // width of 0.05 with a height of 0.1.
  const least = Math.max(SHORTEST_SIDE, SHORTEST_SIDE * ratio);
  // Room is applied last, so staying inside the frame wins over the least size.
  const width = Math.min(Math.max(wanted, least), across.room, down.room * ratio);
  const height = width / ratio;
  return {
    x: placeAt(across.anchor, width, west, east),
    y: placeAt(down.anchor, height, north, south),
    w: width,
    h: height,
  };
}

/** The largest rectangle of a shape in the middle of a frame. */
export function centeredCropForAspect(
  { width, height }: { width: number; height: number },
  ratio: number | null,
): CropRect {
  const own = width / height;
  // A square in 400 × 300 gives 1 / 1.333 = 0.75 for `w` and 1 for `h`, so it starts at x = 0.125.
  const w = ratio === null ? 1 : Math.min(1, ratio / own);
  const h = ratio === null ? 1 : Math.min(1, own / ratio);
  return { x: (1 - w) / 2, y: (1 - h) / 2, w, h };
}

function turn({ x, y, w, h }: CropRect, rotation: Rotation): CropRect {
  // A quarter turn clockwise: x 0.1, y 0.2, w 0.3, h 0.4 becomes x 0.4, y 0.1, w 0.4, h 0.3.
  if (rotation === 90) return { x: 1 - y - h, y: x, w: h, h: w };
  if (rotation === 180) return { x: 1 - x - w, y: 1 - y - h, w, h };
  if (rotation === 270) return { x: y, y: 1 - x - w, w: h, h: w };
  return { x, y, w, h };
}

/** A rectangle of the source, as it lies in the turned and flipped frame. */
export function cropToDisplay(
  rect: CropRect,
  rotation: Rotation,
  flipX: boolean,
  flipY: boolean,
): CropRect {
  const { x, y, w, h } = turn(rect, rotation);
  // Clamping takes up small rounding errors that would put the rectangle just outside the frame.
  return {
    x: clamp(flipX ? 1 - x - w : x, 0, 1 - w),
    y: clamp(flipY ? 1 - y - h : y, 0, 1 - h),
    w,
    h,
  };
}

export function cropFromDisplay(
  rect: CropRect,
  rotation: Rotation,
  flipX: boolean,
  flipY: boolean,
): CropRect {
  // The way out turns first and flips second, so the way back must flip first. A flip undoes
  // itself, and the rest of a full circle undoes a turn: 90 becomes 270, and 0 stays 0.
  const unflipped = cropToDisplay(rect, 0, flipX, flipY);
  return cropToDisplay(unflipped, ((360 - rotation) % 360) as Rotation, false, false);
}

export type FrameGeometry = Pick<MediaEdits, 'crop' | 'rotation' | 'flipX' | 'flipY'>;
