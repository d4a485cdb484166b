import type { MapBounds, MapPoint } from './layoutMemoryGraph';

/** The part of the map on the screen: the place in its top left corner, and how many pixels one unit takes. */
export interface MapView extends MapPoint {
  zoom: number;
}

export interface StageSize {
  width: number;
  height: number;
}

const HIGHEST_ZOOM = 3.5;
const HIGHEST_WHOLE = 1.2;
/** Of a wheel's step in pixels, lines and pages. */
const WHEEL_STEPS = [0.0018, 0.045, 0.5];
/** Pixels around the outermost dots. */
const MARGIN = 32;

const between = (value: number, lowest: number, highest: number) =>
  Math.max(lowest, Math.min(highest, value));

/** The whole map, in the middle. Names stand on one side of their dots, and get room there. */
export function wholeMap(bounds: MapBounds, stage: StageSize, nameSide: 1 | -1): MapView {
  const { left, right, top, bottom } = bounds;
  const nameRoom = Math.min(110, stage.width * 0.1);
  const width = Math.max(1, stage.width - 2 * MARGIN - nameRoom);
  const height = Math.max(1, stage.height - 2 * MARGIN);
  const zoom = Math.min(HIGHEST_WHOLE, width / (right - left), height / (bottom - top));
  return {
    zoom,
    x: (left + right - (stage.width - nameSide * nameRoom) / zoom) / 2,
    y: (top + bottom - stage.height / zoom) / 2,
  };
}

/** What lies under `at`, in pixels, stays there. */
export function zoomed(view: MapView, factor: number, at: MapPoint, lowest: number): MapView {
  const zoom = between(view.zoom * factor, lowest, HIGHEST_ZOOM);
  const gained = 1 / view.zoom - 1 / zoom;
  return { zoom, x: view.x + at.x * gained, y: view.y + at.y * gained };
}

export function moved(view: MapView, dx: number, dy: number): MapView {
  return { ...view, x: view.x - dx / view.zoom, y: view.y - dy / view.zoom };
}

/** Brings a place to the middle, near enough to be read. */
export function centredOn(view: MapView, place: MapPoint, stage: StageSize): MapView {
  const zoom = Math.max(view.zoom, 1);
  return {
    zoom,
    x: place.x - stage.width / zoom / 2,
    y: place.y - stage.height / zoom / 2,
  };
}

export function wheelFactor({ deltaY, deltaMode }: Pick<WheelEvent, 'deltaY' | 'deltaMode'>) {
  return between(Math.exp(-deltaY * (WHEEL_STEPS[deltaMode] ?? 0)), 0.7, 1.4);
}
