/**
 * Whether a packet of VP8 begins a key frame, from which alone a picture can start. Encryption leaves the bytes
 * that tell it readable.
 */
export function startsKeyFrame(payload: Buffer): boolean {
  const [descriptor = 0, extensions = 0] = payload;
  const isFirstPartition = (descriptor & 0x10) !== 0 && (descriptor & 0x07) === 0;
  if (!isFirstPartition) return false;
  let at = 1;
  if (descriptor & 0x80) {
    at += 1;
    // The number of the picture has one byte or two.
    if (extensions & 0x80) at += (payload[at] ?? 0) & 0x80 ? 2 : 1;
    if (extensions & 0x40) at += 1;
    if (extensions & 0x30) at += 1;
  }
  const header = payload[at];
  return header !== undefined && (header & 1) === 0;
}
