function checksum(bytes: Uint8Array): number {
  let sum = ~0;
  for (const byte of bytes) {
    sum ^= byte;
    for (let bit = 0; bit < 8; bit += 1) sum = (sum >>> 1) ^ (sum & 1 ? 0xedb88320 : 0);
  }
  return ~sum;
}

async function chunk(name: string, content: BlobPart): Promise<Blob> {
  const named = new Uint8Array(await new Blob([name, content]).arrayBuffer());
  const [size, sum] = [new DataView(new ArrayBuffer(4)), new DataView(new ArrayBuffer(4))];
  size.setUint32(0, named.length - 4);
  sum.setInt32(0, checksum(named));
  return new Blob([size, named, sum]);
}

/** A black PNG of that many pixels on each side, in a small file: what brings a page down when it is drawn. */
export async function hugePicture(side: number): Promise<Blob> {
  const header = new DataView(new ArrayBuffer(13));
  header.setUint32(0, side);
  header.setUint32(4, side);
  // One bit for each pixel.
  header.setUint8(8, 1);
  const rows = new Blob([new Uint8Array(side * (1 + Math.ceil(side / 8)))]);
  const packed = rows.stream().pipeThrough(new CompressionStream('deflate'));
  return new Blob(
    [
      Uint8Array.of(0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a),
      await chunk('IHDR', header),
      await chunk('IDAT', await new Response(packed).blob()),
      await chunk('IEND', ''),
    ],
    { type: 'image/png' },
  );
}
