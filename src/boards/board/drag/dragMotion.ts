const EDGE = 56;
const FASTEST = 14;
const OUTSIDE = 20;
const FRAME_MS = 1000 / 60;
const LONGEST_FRAME_MS = 32;

/** How many frames of a screen with 60 a second have passed. */
export const framesSince = (before: number | undefined, now: number) =>
  before === undefined ? 1 : Math.min(now - before, LONGEST_FRAME_MS) / FRAME_MS;

/** Pixels a frame, by how near the pointer is to an end of what scrolls. */
export function edgeSpeed(point: number, start: number, end: number): number {
  if (point < start + EDGE) return -Math.min(FASTEST, (start + EDGE - point) / 4);
  if (point > end - EDGE) return Math.min(FASTEST, (point - end + EDGE) / 4);
  return 0;
}

export const isNear = (x: number, y: number, { left, right, top, bottom }: DOMRect) =>
  x >= left - OUTSIDE && x <= right + OUTSIDE && y >= top - OUTSIDE && y <= bottom + OUTSIDE;

/** Where the preview stands: above the finger, and 8 px from the edges of the window. */
export const previewPlace = (x: number, y: number, windowWidth: number) => ({
  x: Math.max(8, Math.min(x - 110, windowWidth - 228)),
  y: Math.max(8, y - 76),
});

/** Scrolls by parts of a pixel. An element keeps whole ones, so what is left over waits for the next frame. */
export class SmoothScroll {
  private readonly rests = new Map<Element, { x: number; y: number }>();

  by(element: Element, x: number, y: number): void {
    const rest = this.rests.get(element) ?? { x: 0, y: 0 };
    const steps = { x: Math.trunc(rest.x + x), y: Math.trunc(rest.y + y) };
    // Who turns back or stops goes on from where they are.
    this.rests.set(element, {
      x: x === 0 ? 0 : rest.x + x - steps.x,
      y: y === 0 ? 0 : rest.y + y - steps.y,
    });
    if (steps.x !== 0) element.scrollLeft += steps.x;
    if (steps.y !== 0) element.scrollTop += steps.y;
  }
}
