import type { MapPoint } from './layoutMemoryGraph';

/** Half of what a finger covers. */
const REACH = 22;

const arrows: Readonly<Record<string, MapPoint>> = {
  ArrowRight: { x: 1, y: 0 },
  ArrowLeft: { x: -1, y: 0 },
  ArrowDown: { x: 0, y: 1 },
  ArrowUp: { x: 0, y: -1 },
};

function closest(
  places: ReadonlyMap<string, MapPoint>,
  distance: (place: MapPoint) => number,
): string | null {
  let found: string | null = null;
  let least = Number.POSITIVE_INFINITY;
  for (const [id, place] of places) {
    const away = distance(place);
    if (away < least) [found, least] = [id, away];
  }
  return found;
}

/** Where many stand close together, their buttons cover each other: the nearest is meant. */
export function memoryAt(
  places: ReadonlyMap<string, MapPoint>,
  { x, y }: MapPoint,
  zoom: number,
): string | null {
  const reach = (REACH / zoom) ** 2;
  return closest(places, (place) => {
    const away = (place.x - x) ** 2 + (place.y - y) ** 2;
    return away <= reach ? away : Number.POSITIVE_INFINITY;
  });
}

/** The next memory in the direction of an arrow key; one straight ahead comes before one beside the way. */
export function memoryTowards(
  places: ReadonlyMap<string, MapPoint>,
  from: MapPoint,
  key: string,
): string | null {
  const arrow = arrows[key];
  if (arrow === undefined) return null;
  return closest(places, ({ x, y }) => {
    const ahead = (x - from.x) * arrow.x + (y - from.y) * arrow.y;
    const aside = Math.abs((x - from.x) * arrow.y) + Math.abs((y - from.y) * arrow.x);
    return ahead > 0.5 ? ahead + 2 * aside : Number.POSITIVE_INFINITY;
  });
}
