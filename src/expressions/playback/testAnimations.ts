/**
 * Builds a small valid animation for the tests, from constant properties up to the whole document,
 * and packs it as a gzipped file.
 */
const still = (k: unknown) => ({ a: 0, k });

/**
 * The layer sits at 50, 50 with its anchor at 0, 0, so items drawn around the origin land in the
 * middle.
 */
export const shapes = (...items: object[]) => ({
  ty: 4,
  ip: 0,
  op: 30,
  st: 0,
  sr: 1,
  ks: {
    o: still(100),
    r: still(0),
    p: still([50, 50, 0]),
    a: still([0, 0, 0]),
    s: still([100, 100, 100]),
  },
  shapes: items,
});

export const square = {
  ty: 'gr',
  it: [
    { ty: 'rc', d: 1, s: still([60, 60]), p: still([0, 0]), r: still(0) },
    { ty: 'fl', c: still([1, 0, 0, 1]), o: still(100), r: 1 },
    {
      ty: 'tr',
      p: still([0, 0]),
      a: still([0, 0]),
      s: still([100, 100]),
      r: still(0),
      o: still(100),
    },
  ],
};

/** A red square on 100 × 100, one second long. */
export const animation = (changes: object = {}) => ({
  v: '5.7.0',
  w: 100,
  h: 100,
  fr: 30,
  ip: 0,
  op: 30,
  assets: [],
  layers: [shapes(square)],
  ...changes,
});

/**
 * A string is packed as it stands, which lets a test pack JSON text of its own making.
 */
export async function packTgs(content: unknown): Promise<Blob> {
  const json = typeof content === 'string' ? content : JSON.stringify(content);
  const packed = new Blob([json]).stream().pipeThrough(new CompressionStream('gzip'));
  return new Response(packed).blob();
}
