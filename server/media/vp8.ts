/** Where a packet has its numbers, and whether a picture can start with it. Encryption leaves these bytes readable. */
export interface Vp8Layout {
  startsKeyFrame: boolean;
  /** Of the 15 bits that number the picture. */
  pictureAt: number | null;
  /** Of the byte that numbers the frames on which others build. */
  baseAt: number | null;
}

export function layoutOf(payload: Buffer): Vp8Layout {
  const [descriptor = 0, extensions = 0] = payload;
  let pictureAt: number | null = null;
  let baseAt: number | null = null;
  let at = 1;
  if (descriptor & 0x80) {
    at += 1;
    if (extensions & 0x80) {
      const isLong = ((payload[at] ?? 0) & 0x80) !== 0;
      if (isLong) pictureAt = at;
      at += isLong ? 2 : 1;
    }
    if (extensions & 0x40) {
      baseAt = at;
      at += 1;
    }
    if (extensions & 0x30) at += 1;
  }
  const header = payload[at];
  // Only padding: there is nothing to number.
  if (header === undefined) return { startsKeyFrame: false, pictureAt: null, baseAt: null };
  const isFirst = (descriptor & 0x10) !== 0 && (descriptor & 0x07) === 0;
  return { startsKeyFrame: isFirst && (header & 1) === 0, pictureAt, baseAt };
}
