import { type MapLayout, type MapPoint, mapCentre } from './layoutMemoryGraph';
import { type Box, boxAround } from './placeNames';

/** Hubs and core bear words, so they cannot shrink as far as the places do. */
export const hubRadius = (zoom: number) => Math.max(15, Math.min(22, 44 * zoom));
export const coreRadius = (zoom: number) => Math.max(32, Math.min(46, 90 * zoom));

const CORE_GAP = 10;
/** Around a hub and its name. */
const HUB_GAP = 28;
const NAME_AWAY = 8;
/** Two dots closer than this would touch, and no finger could choose between them. */
const DOT_ROOM = 25;

/** 1 where the name of a hub stands below it, -1 above: on the far side of the core, which would cover it. */
export const hubNameSide = ({ y }: MapPoint): 1 | -1 => (y < mapCentre.y ? -1 : 1);

/** The same places, but for memories that would cover the words of a hub or the core: those move to its edge. */
export function clearOfMarks({ places, hubs }: MapLayout, zoom: number): Map<string, MapPoint> {
  const marks = [
    { ...mapCentre, room: (coreRadius(zoom) + CORE_GAP) / zoom },
    ...hubs.map((hub) => ({
      x: hub.x,
      y: hub.y + (hubNameSide(hub) * NAME_AWAY) / zoom,
      room: (hubRadius(zoom) + HUB_GAP) / zoom,
    })),
  ];
  const clear = (place: MapPoint): MapPoint => {
    for (const { x, y, room } of marks) {
      const dx = place.x - x;
      const dy = place.y - y;
      const distance = Math.sqrt(dx * dx + dy * dy) || 1;
      if (distance < room) return { x: x + (dx / distance) * room, y: y + (dy / distance) * room };
    }
    return place;
  };
  return new Map([...places].map(([id, place]) => [id, clear(place)]));
}

/**
 * Of the places that would touch, the first one stays: dots keep their size, so fewer of them fit the farther one is
 * away. The others come out as one draws nearer.
 */
export function placesWithRoom(
  ids: readonly string[],
  places: ReadonlyMap<string, MapPoint>,
  zoom: number,
): Map<string, MapPoint> {
  const least = (DOT_ROOM / zoom) ** 2;
  const kept = new Map<string, MapPoint>();
  for (const id of ids) {
    const place = places.get(id);
    if (place === undefined) continue;
    const isFree = [...kept.values()].every(
      ({ x, y }) => (x - place.x) ** 2 + (y - place.y) ** 2 >= least,
    );
    if (isFree) kept.set(id, place);
  }
  return kept;
}

/** Where their words stand, in pixels from the corner of the whole map. */
export function wordsOfMarks(hubs: readonly MapPoint[], zoom: number): Box[] {
  const at = ({ x, y }: MapPoint, down: number) => ({ x: x * zoom, y: y * zoom + down });
  const hub = 2 * hubRadius(zoom);
  return [
    boxAround(at(mapCentre, 0), 1.8 * coreRadius(zoom)),
    ...hubs.map((place) =>
      boxAround(at(place, 10 * hubNameSide(place)), Math.max(hub, 66), hub + 20),
    ),
  ];
}
