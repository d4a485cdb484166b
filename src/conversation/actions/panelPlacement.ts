import type { ViewportRect } from '@/page/viewport';

const MARGIN = 12;
const GAP = 10;

export interface PanelPlacement {
  left: number;
  top: number;
  width: number;
  maxHeight: number;
}

interface PressedPoint {
  x: number;
  y: number;
  /** Of the message, which ends at the point. */
  height?: number | undefined;
}

/** On the larger side beside the message: a panel that is no higher leaves it in view. */
export function roomBeside({ y, height = 0 }: PressedPoint, viewport: ViewportRect): number {
  const above = y - height - viewport.top;
  const below = viewport.top + viewport.height - y;
  return Math.max(above, below) - GAP - MARGIN;
}

/**
 * Below the pressed point, above it where there is no room, and always wholly inside what is visible. A panel above
 * leaves the message in view.
 */
export function placePanel(
  point: PressedPoint,
  wanted: { width: number; height: number },
  viewport: ViewportRect,
): PanelPlacement {
  const right = viewport.left + viewport.width - MARGIN;
  const bottom = viewport.top + viewport.height - MARGIN;
  const width = Math.min(wanted.width, Math.max(0, viewport.width - 2 * MARGIN));
  const maxHeight = Math.max(0, viewport.height - 2 * MARGIN);
  const height = Math.min(wanted.height, maxHeight);
  const below = point.y + GAP;
  const top = below + height <= bottom ? below : point.y - (point.height ?? 0) - height - GAP;
  return {
    left: Math.max(viewport.left + MARGIN, Math.min(point.x - width / 2, right - width)),
    top: Math.min(Math.max(top, viewport.top + MARGIN), bottom - height),
    width,
    maxHeight,
  };
}
