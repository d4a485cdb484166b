import type { FrameGeometry } from './cropGeometry';
import {
  croppedSize,
  type EditTextLabel,
  type FramePoint,
  type MediaEdits,
  type MediaInfo,
} from './mediaEdits';

export const smallestPhoto = 32;
export const largestPhoto = 4096;

/** Where a point of the edited frame lies in the source. */
function toSource({ x, y }: FramePoint, { crop, rotation, flipX, flipY }: FrameGeometry) {
  const [u, v] = [flipX ? 1 - x : x, flipY ? 1 - y : y];
  const [across = 0, down = 0] = {
    0: [u, v],
    90: [v, 1 - u],
    180: [1 - u, 1 - v],
    270: [1 - v, u],
  }[rotation];
  return { x: crop.x + across * crop.w, y: crop.y + down * crop.h };
}

function toFrame(point: FramePoint, { crop, rotation, flipX, flipY }: FrameGeometry): FramePoint {
  const [u, v] = [(point.x - crop.x) / crop.w, (point.y - crop.y) / crop.h];
  const [x = 0, y = 0] = { 0: [u, v], 90: [1 - v, u], 180: [1 - u, 1 - v], 270: [v, 1 - u] }[
    rotation
  ];
  return { x: flipX ? 1 - x : x, y: flipY ? 1 - y : y };
}

/** A photo keeps its scale when the part that is kept changes; its old size would stretch the new shape. */
function fitSize(
  { width, height }: { width: number; height: number },
  scale: number,
): { width: number; height: number } {
  const within = Math.min(scale, largestPhoto / Math.max(width, height));
  return {
    width: Math.max(smallestPhoto, Math.round(width * within)),
    height: Math.max(smallestPhoto, Math.round(height * within)),
  };
}

/** The chosen width or height of a photo, with the other side that belongs to it. */
export function resizeTo(
  info: MediaInfo,
  edits: MediaEdits,
  side: 'width' | 'height',
  pixels: number,
): MediaEdits {
  const size = croppedSize(info, edits);
  const wanted = Math.max(smallestPhoto, Math.min(largestPhoto, Math.round(pixels)));
  return { ...edits, resize: fitSize(size, wanted / size[side]) };
}

/**
 * Crops, turns or flips. Drawings and texts stay on what they were put on: something that was painted over must not
 * come to light because the picture moved beneath the paint.
 */
export function reframe(
  edits: MediaEdits,
  change: Partial<FrameGeometry>,
  info: MediaInfo,
): MediaEdits {
  const next = { ...edits, ...change };
  const [before, after] = [croppedSize(info, edits), croppedSize(info, next)];
  const [shortBefore, shortAfter] = [before, after].map(({ width, height }) =>
    Math.min(width, height),
  ) as [number, number];
  const scale = shortBefore / shortAfter;
  const move = (point: FramePoint) => toFrame(toSource(point, edits), next);
  /** Letters stand upright in every frame, on a line that lies below their middle. */
  const rise = 0.35;
  const moveText = (label: EditTextLabel): EditTextLabel => {
    const above = (rise * label.size * shortBefore) / before.height;
    const middle = move({ x: label.x, y: label.y - above });
    const size = label.size * scale;
    return { ...label, size, x: middle.x, y: middle.y + (rise * size * shortAfter) / after.height };
  };
  return {
    ...next,
    strokes: edits.strokes.map((stroke) => ({
      ...stroke,
      points: stroke.points.map(move),
      width: stroke.width * scale,
    })),
    texts: edits.texts.map(moveText),
    ...(edits.resize && {
      resize: fitSize(
        after,
        Math.max(edits.resize.width, edits.resize.height) / Math.max(before.width, before.height),
      ),
    }),
  };
}
