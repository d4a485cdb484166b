/** From where to where something stands in a file. */
export type Range = readonly [from: number, to: number];

export const text = (bytes: Uint8Array, from: number, length = 4) =>
  String.fromCharCode(...bytes.subarray(from, from + length));

export const viewOf = (bytes: Uint8Array) =>
  new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);

/** What is left of a file, in its order; the file itself where that is all of it. */
export function joinRest(
  file: Uint8Array<ArrayBuffer>,
  rest: readonly Uint8Array<ArrayBuffer>[],
): Uint8Array<ArrayBuffer> {
  const length = rest.reduce((sum, part) => sum + part.length, 0);
  if (length === file.length && rest.every(({ buffer }) => buffer === file.buffer)) return file;
  const joined = new Uint8Array(length);
  let at = 0;
  for (const part of rest) {
    joined.set(part, at);
    at += part.length;
  }
  return joined;
}

/** In a hostile file, thousands of them cover each other: each byte is overwritten once. */
export function overwrite(bytes: Uint8Array, ranges: readonly Range[]): void {
  let done = 0;
  for (const [from, to] of ranges.toSorted((one, other) => one[0] - other[0])) {
    if (to <= done) continue;
    bytes.fill(0, Math.max(from, done), to);
    done = to;
  }
}
