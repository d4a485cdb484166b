import type { ViewportRect } from '@/page/viewport';

const MARGIN = 12;
const GAP = 10;

export interface PanelPlacement {
  left: number;
  top: number;
  width: number;
  maxHeight: number;
}

/**
 * Below the pressed point, above it where there is no room, and always wholly inside what is visible. `height` is that
 * of the message, which ends at the point: a panel above leaves it in view.
 */
export function placePanel(
  point: { x: number; y: number; height?: number | undefined },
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
