import type { MapPoint } from './layoutMemoryGraph';

const HEIGHT = 26;
/** Longer names end in dots. */
const WIDEST = 190;
/** Between a dot's middle and its name. */
const DISTANCE = 18;
const GAP = 3;

export interface Box {
  left: number;
  right: number;
  top: number;
  bottom: number;
}

interface NamedPlace {
  id: string;
  name: string;
  /** In pixels. */
  at: MapPoint;
}

const overlap = (a: Box, b: Box) =>
  a.left < b.right + GAP &&
  b.left < a.right + GAP &&
  a.top < b.bottom + GAP &&
  b.top < a.bottom + GAP;

export const boxAround = ({ x, y }: MapPoint, width: number, height = width): Box => ({
  left: x - width / 2,
  right: x + width / 2,
  top: y - height / 2,
  bottom: y + height / 2,
});

export function nameBox({ name, at }: Omit<NamedPlace, 'id'>, side: 1 | -1): Box {
  const width = Math.min(WIDEST, 20 + 6.8 * name.length);
  return boxAround({ x: at.x + side * (DISTANCE + width / 2), y: at.y }, width, HEIGHT);
}

/**
 * The names that can all be read: an earlier one keeps its place, and whatever would touch it waits. `edges` are those of
 * the screen as long as it shows the whole map: what would be cut off there waits too.
 */
export function placeNames(
  wanted: readonly NamedPlace[],
  taken: readonly Box[],
  side: 1 | -1,
  edges: Pick<Box, 'left' | 'right'> | null,
): Set<string> {
  const boxes = [...taken];
  const shown = wanted.filter((place) => {
    const box = nameBox(place, side);
    if (edges && (box.left < edges.left || box.right > edges.right)) return false;
    if (boxes.some((other) => overlap(box, other))) return false;
    boxes.push(box);
    return true;
  });
  return new Set(shown.map(({ id }) => id));
}
