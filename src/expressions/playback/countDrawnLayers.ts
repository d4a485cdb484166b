import { isRecord } from '@/lib/isRecord';

// A few bytes can ask the player for any amount of work: a composition that is used again and again, a shape with a
// million copies, a star with a million points. All of it is counted here as it would be drawn.

type Fields = Record<string, unknown>;

const COMPOSITION = 0;
const SHAPES = 4;
const TEXT = 5;
/** Layers that need a file. */
const withFiles: readonly unknown[] = [2, 6, 15];

/** This many points, ridges or colours weigh as much as a layer. */
const DETAILS_A_LAYER = 10;
/** This many shapes do, too. */
const SHAPES_A_LAYER = 4;

const recordsOf = (value: unknown): Fields[] =>
  Array.isArray(value) ? value.filter((item) => isRecord(item)) : [];

function numbersIn(value: unknown): number[] {
  if (typeof value === 'number') return [Math.abs(value)];
  if (Array.isArray(value)) return value.flatMap(numbersIn);
  return isRecord(value) ? Object.values(value).flatMap(numbersIn) : [];
}

const largest = (value: unknown) => numbersIn(value).reduce((a, b) => Math.max(a, b), 0);

/** The largest value that an animated number can take, however far its easing swings beyond the keyframes. */
function peak(property: unknown): number {
  const values = isRecord(property) ? property.k : property;
  const keyframes = recordsOf(values);
  if (keyframes.length === 0) return largest(values);
  const value = largest(keyframes.map(({ s, e }) => [s, e]));
  const easing = largest(keyframes.map(({ i, o }) => [i, o].map((way) => isRecord(way) && way.y)));
  return easing > 1 ? value * (1 + 2 * easing) : value;
}

/** The points of a path that may change its form. */
function countPoints(path: unknown): number {
  const forms = isRecord(path)
    ? [path.k].flat().flatMap((key) => [key, isRecord(key) && key.s])
    : [];
  const lengths = recordsOf(forms.flat()).map(({ v }) => (Array.isArray(v) ? v.length : 0));
  return lengths.reduce((a, b) => Math.max(a, b), 0);
}

function countMasks(masks: unknown): number {
  const paths = recordsOf(masks).map(({ pt }) => countPoints(pt));
  const points = paths.reduce((a, b) => a + b, 0);
  return Math.floor(paths.length / SHAPES_A_LAYER + points / DETAILS_A_LAYER);
}

/** How much the shapes of one list add to their layer. */
function countShapes(list: unknown, timesDrawn: number): number {
  const shapes = recordsOf(list);
  let times = timesDrawn;
  let drawn = 0;
  for (const { ty, c } of shapes) {
    if (ty !== 'rp') continue;
    times *= Math.max(1, Math.ceil(peak(c)));
    drawn += times;
  }
  for (const { ty, it, pt, r, g, ks } of shapes) {
    if (ty === 'gr') drawn += countShapes(it, times);
    const details =
      ty === 'sr'
        ? peak(pt)
        : ty === 'zz'
          ? peak(r)
          : ty === 'sh'
            ? countPoints(ks)
            : isRecord(g)
              ? peak(g.p)
              : 0;
    drawn += times * Math.floor(details / DETAILS_A_LAYER);
  }
  return drawn + Math.floor((times * shapes.length) / SHAPES_A_LAYER);
}

function countText(layer: Fields, glyph: number): number {
  const document = isRecord(layer.t) && isRecord(layer.t.d) ? layer.t.d.k : undefined;
  const lengths = recordsOf(document).map(({ s }) =>
    isRecord(s) && typeof s.t === 'string' ? s.t.length : 0,
  );
  return lengths.reduce((a, b) => Math.max(a, b), 0) * glyph;
}

/** The layers that the player draws, with every use of a composition and every copy; infinite when it would not end. */
export function countDrawnLayers(animation: Fields): number {
  const compositions = new Map<unknown, unknown>();
  for (const { id, layers } of recordsOf(animation.assets)) {
    // The player, too, takes the first one of a name.
    if (!compositions.has(id)) compositions.set(id, layers);
  }
  // A letter may be a composition as well. Nobody needs that in a sticker.
  const glyphs = recordsOf(animation.chars).map(({ t, data }) =>
    t === 1 ? Number.POSITIVE_INFINITY : 1 + countShapes(isRecord(data) && data.shapes, 1),
  );
  const glyph = glyphs.reduce((a, b) => Math.max(a, b), 1);
  const counted = new Map<unknown, number>();

  const countComposition = (id: unknown): number => {
    const known = counted.get(id);
    if (known !== undefined) return known;
    // Stands while its own layers are counted: whoever meets it there contains itself.
    counted.set(id, Number.POSITIVE_INFINITY);
    const drawn = countLayers(compositions.get(id));
    counted.set(id, drawn);
    return drawn;
  };

  const countLayers = (list: unknown): number =>
    recordsOf(list).reduce((sum, layer) => sum + countLayer(layer), 0);

  const countLayer = (layer: Fields): number =>
    countContent(layer) + countMasks(layer.masksProperties);

  const countContent = (layer: Fields): number => {
    if (withFiles.includes(layer.ty)) return Number.POSITIVE_INFINITY;
    if (layer.ty === COMPOSITION) {
      return 1 + countLayers(layer.layers) + countComposition(layer.refId);
    }
    if (layer.ty === SHAPES) return 1 + countShapes(layer.shapes, 1);
    return layer.ty === TEXT ? 1 + countText(layer, glyph) : 1;
  };

  return countLayers(animation.layers);
}
