import type { MemoryNode } from '@/advisor/memory/graph/memoryGraph';
import { hubOfKind, memoryHubs } from '@/advisor/memory/graph/nodeKinds';

export interface MapPoint {
  x: number;
  y: number;
}

export interface MapBounds {
  left: number;
  right: number;
  top: number;
  bottom: number;
}

/** Places only: what is drawn there keeps its size, however far the map is zoomed. */
export interface MapLayout {
  places: ReadonlyMap<string, MapPoint>;
  /** In the order of `memoryHubs`. */
  hubs: readonly MapPoint[];
  bounds: MapBounds;
}

export const mapCentre: Readonly<MapPoint> = { x: 480, y: 280 };

const GOLDEN_ANGLE = Math.PI * (3 - Math.sqrt(5));
const PASSES = 55;
const ROOM_WITH_NAME = 95;
const ROOM = 22;
const GAP = 12;
/** Kept free around the centre. */
const CORE_ROOM = 115;

/** The hubs move apart with the number of memories, up to a limit. */
function hubPlaces(count: number): MapPoint[] {
  const spread = Math.max(1, Math.min(2.6, Math.sqrt(count / 24)));
  const { x, y } = mapCentre;
  return [
    { x: x + 315 * spread, y: y + 95 * spread },
    { x, y: y - 275 * spread },
    { x: x - 315 * spread, y: y + 95 * spread },
  ];
}

/**
 * Spreads the nodes on a spiral around their hub and lets them push each other away until names have room. The same
 * nodes in the same order always come to stand in the same places.
 */
export function layoutMemoryGraph(
  nodes: readonly MemoryNode[],
  named: ReadonlySet<string>,
): MapLayout {
  const hubs = hubPlaces(nodes.length);
  const count = nodes.length;
  const homes = { x: new Float64Array(count), y: new Float64Array(count) };
  const room = new Float64Array(count);
  const placed = hubs.map(() => 0);
  nodes.forEach(({ id, kind }, index) => {
    const hub = memoryHubs.findIndex((each) => each.id === hubOfKind(kind));
    const turn = placed[hub] ?? 0;
    placed[hub] = turn + 1;
    const angle = turn * GOLDEN_ANGLE + hub * 2.1;
    const distance = 80 + 61 * Math.sqrt(turn);
    const { x, y } = hubs[hub] ?? mapCentre;
    homes.x[index] = x + Math.cos(angle) * distance;
    homes.y[index] = y + Math.sin(angle) * distance;
    room[index] = named.has(id) ? ROOM_WITH_NAME : ROOM;
  });

  const xs = homes.x.slice();
  const ys = homes.y.slice();
  for (let pass = 0; pass < PASSES; pass += 1) {
    pushApart(xs, ys, room);
    settle(xs, ys, homes);
  }

  const places = nodes.map(({ id }, index): [string, MapPoint] => [
    id,
    { x: xs[index] as number, y: ys[index] as number },
  ]);
  const points = [mapCentre, ...hubs, ...places.map(([, point]) => point)];
  return {
    places: new Map(places),
    hubs,
    bounds: {
      left: Math.min(...points.map(({ x }) => x)),
      right: Math.max(...points.map(({ x }) => x)),
      top: Math.min(...points.map(({ y }) => y)),
      bottom: Math.max(...points.map(({ y }) => y)),
    },
  };
}

/** Later pairs see where earlier ones have moved. */
function pushApart(xs: Float64Array, ys: Float64Array, room: Float64Array): void {
  for (let i = 0; i < xs.length; i += 1) {
    for (let j = i + 1; j < xs.length; j += 1) {
      const dx = (xs[j] as number) - (xs[i] as number) || 0.01;
      const dy = (ys[j] as number) - (ys[i] as number) || 0.01;
      const wanted = (room[i] as number) + (room[j] as number) + GAP;
      const square = dx * dx + dy * dy;
      if (square >= wanted * wanted) continue;
      // `Math.hypot` takes six times as long, and this runs more than a million times at each letter of a search.
      const distance = Math.sqrt(square);
      const force = ((wanted - distance) * 0.32) / distance;
      xs[i] = (xs[i] as number) - dx * force;
      ys[i] = (ys[i] as number) - dy * force;
      xs[j] = (xs[j] as number) + dx * force;
      ys[j] = (ys[j] as number) + dy * force;
    }
  }
}

/** Back towards their homes, and out of the centre. */
function settle(xs: Float64Array, ys: Float64Array, homes: { x: Float64Array; y: Float64Array }) {
  for (let i = 0; i < xs.length; i += 1) {
    const x = (xs[i] as number) + ((homes.x[i] as number) - (xs[i] as number)) * 0.012;
    const y = (ys[i] as number) + ((homes.y[i] as number) - (ys[i] as number)) * 0.012;
    const dx = x - mapCentre.x;
    const dy = y - mapCentre.y;
    const distance = Math.sqrt(dx * dx + dy * dy) || 1;
    const push = Math.max(0, CORE_ROOM - distance) * 0.35;
    xs[i] = x + (dx / distance) * push;
    ys[i] = y + (dy / distance) * push;
  }
}
