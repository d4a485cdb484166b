const readName = (bytes: Uint8Array, at: number) =>
  String.fromCharCode(...bytes.subarray(at, at + 4));

/** Whether a WebP file moves. It asks the chunks themselves; the flag in the header may be wrong. */
export function isAnimatedWebp(bytes: Uint8Array): boolean {
  if (readName(bytes, 0) !== 'RIFF' || readName(bytes, 8) !== 'WEBP') return false;
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  let at = 12;
  while (at + 8 <= bytes.length) {
    const name = readName(bytes, at);
    if (name === 'ANIM' || name === 'ANMF') return true;
    const size = view.getUint32(at + 4, true);
    at += 8 + size + (size % 2);
  }
  return false;
}
