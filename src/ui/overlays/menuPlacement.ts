import type { ViewportRect } from '@/page/viewport';

const GAP = 6;
const MARGIN = 8;

export interface MenuPlacement {
  left: number;
  top: number;
  maxHeight: number;
  opensUpwards: boolean;
}

/** Keeps a span inside the viewport; its start wins where it does not fit. */
function keepInside(start: number, length: number, viewportStart: number, viewportLength: number) {
  const last = viewportStart + viewportLength - length - MARGIN;
  return Math.max(viewportStart + MARGIN, Math.min(start, last));
}

/** Where a menu stands: below its trigger, above it where there is more room, always inside the visible area. */
export function placeMenu({
  trigger,
  menu,
  viewport,
  alignRight,
}: {
  trigger: Pick<DOMRect, 'left' | 'right' | 'top' | 'bottom'>;
  /** Zero where it has not been measured. */
  menu: { width: number; height: number };
  viewport: ViewportRect;
  /** The menu's right edge meets the trigger's right edge, instead of the left edges meeting. */
  alignRight: boolean;
}): MenuPlacement {
  const maxHeight = Math.max(120, viewport.height - 2 * MARGIN);
  const height = Math.min(menu.height || 240, maxHeight);
  const width = menu.width || 220;
  const spaceBelow = viewport.top + viewport.height - trigger.bottom;
  const opensUpwards = spaceBelow < height + GAP + MARGIN && trigger.top - GAP > spaceBelow;
  const left = alignRight ? trigger.right - width : trigger.left;
  const top = opensUpwards ? trigger.top - height - GAP : trigger.bottom + GAP;
  return {
    left: keepInside(left, width, viewport.left, viewport.width),
    top: keepInside(top, height, viewport.top, viewport.height),
    maxHeight,
    opensUpwards,
  };
}
