export type ReadBytes = (at: number, length: number) => Promise<Uint8Array<ArrayBuffer>>;

const AHEAD = 65_536;

/** Reads a large file here and there; what follows closely is there already. */
export function reader(file: Blob): ReadBytes {
  let start = 0;
  let piece = new Uint8Array();
  return async (at, length) => {
    const end = Math.min(at + length, file.size);
    if (at < start || end > start + piece.length) {
      piece = new Uint8Array(await file.slice(at, Math.max(end, at + AHEAD)).arrayBuffer());
      start = at;
    }
    return piece.subarray(at - start, end - start);
  };
}
