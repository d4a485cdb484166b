/** The bytes of a WAV file: so many seconds of a quiet tone. */
export function quietClip(seconds: number): number[] {
  const samples = 8000 * seconds;
  // A header of 44 bytes, then one byte per sample: two seconds make 16,044 bytes.
  const view = new DataView(new ArrayBuffer(44 + samples));
  const word = (at: number, text: string) => {
    for (let place = 0; place < 4; place += 1) view.setUint8(at + place, text.charCodeAt(place));
  };
  word(0, 'RIFF');
  // Counts what follows these first eight bytes. WAV numbers are little-endian, hence `true`.
  view.setUint32(4, 36 + samples, true);
  word(8, 'WAVE');
  word(12, 'fmt ');
  view.setUint32(16, 16, true);
  view.setUint16(20, 1, true);
  view.setUint16(22, 1, true);
  view.setUint32(24, 8000, true);
  view.setUint32(28, 8000, true);
  view.setUint16(32, 1, true);
  view.setUint16(34, 8, true);
  word(36, 'data');
  view.setUint32(40, samples, true);
  // Silence is 128 in unsigned 8-bit sound; the samples repeat 128, 129, 130.
  for (let at = 0; at < samples; at += 1) view.setUint8(44 + at, 128 + (at % 3));
  return [...new Uint8Array(view.buffer)];
}
