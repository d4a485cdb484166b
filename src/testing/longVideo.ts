/*
 * Builds a playable WebM file in memory, without a recorder. `element` nests the parts of the file
 * as bytes, while a `VideoEncoder` turns canvas drawings into VP8 pictures, each of which becomes
 * a cluster of its own. The clusters gather in the encoder's callback and are joined behind the
 * header, info and track once the encoder is flushed.
 */
import { type Bytes, concatBytes, utf8Encode } from '@/lib/bytes';

/** One element of a WebM file: what it is, how long, and what is in it. */
function element(id: string, ...content: (Uint8Array | number | string)[]): Bytes {
  // Two hex digits make one byte: '4282' becomes 0x42, 0x82.
  const name = Uint8Array.from(id.match(/../g) ?? [], (byte) => Number.parseInt(byte, 16));
  const body = concatBytes(
    ...content.map((part) => {
      if (typeof part === 'string') return utf8Encode(part);
      if (typeof part !== 'number') return part;
      // Numbers always take four bytes, highest first: 2 becomes 00 00 00 02. Fractions need
      // `float` instead.
      const bytes = new Uint8Array(4);
      new DataView(bytes.buffer).setUint32(0, part);
      return bytes;
    }),
  );
  const size = new Uint8Array(8);
  // The size always takes eight bytes. The bit at 56 marks that width and the bits below hold the
  // length, so a body of 5 bytes gives 01 00 00 00 00 00 00 05.
  new DataView(size.buffer).setBigUint64(0, BigInt(body.length) | (1n << 56n));
  return concatBytes(name, size, body);
}

function float(value: number): Bytes {
  const bytes = new Uint8Array(8);
  new DataView(bytes.buffer).setFloat64(0, value);
  return bytes;
}

/** A silent film with a picture every ten seconds, each in a colour of its own. */
export async function makeLongVideo(seconds: number, width = 160): Promise<Blob> {
  // Whole only for widths that are multiples of 16: 160 gives 90.
  const height = (width * 9) / 16;
  const canvas = new OffscreenCanvas(width, height);
  const context = canvas.getContext('2d');
  if (context === null) throw new Error('This browser draws nothing.');
  const clusters: Bytes[] = [];
  const encoder = new VideoEncoder({
    output: (chunk) => {
      const picture = new Uint8Array(chunk.byteLength);
      chunk.copyTo(picture);
      // Track 1, at the time of its cluster, complete in itself.
      const block = concatBytes(Uint8Array.of(0x81, 0, 0, 0x80), picture);
      clusters.push(
        element('1F43B675', element('E7', chunk.timestamp / 1000), element('A3', block)),
      );
    },
    error: (error) => {
      throw error;
    },
  });
  encoder.configure({ codec: 'vp8', width, height });
  // For 25 seconds this draws at 0, 10 and 20. Frames count in microseconds and clusters in
  // milliseconds, so the second picture goes from 10,000,000 to 10,000.
  for (let at = 0; at < seconds; at += 10) {
    context.fillStyle = `hsl(${at} 60% 50%)`;
    context.fillRect(0, 0, width, height);
    const frame = new VideoFrame(canvas, { timestamp: at * 1_000_000 });
    // As a key frame each picture decodes alone, so a player can jump to any of them.
    encoder.encode(frame, { keyFrame: true });
    frame.close();
  }
  // Output arrives asynchronously; without this wait, clusters would be missing from the file.
  await encoder.flush();
  encoder.close();
  const head = element('1A45DFA3', element('4282', 'webm'), element('4287', 2), element('4285', 2));
  const info = element(
    '1549A966',
    element('2AD7B1', 1_000_000),
    element('4489', float(seconds * 1000)),
    element('4D80', 'test'),
    element('5741', 'test'),
  );
  const track = element(
    'AE',
    element('D7', 1),
    element('73C5', 1),
    element('83', 1),
    element('86', 'V_VP8'),
    element('E0', element('B0', width), element('BA', height)),
  );
  const segment = element('18538067', info, element('1654AE6B', track), ...clusters);
  return new Blob([head, segment], { type: 'video/webm' });
}
