/**
 * Wraps Opus packets in an Ogg stream without decoding them. `oggOf` gathers packets into pages
 * and adds up their playing time, and `pageOf` frames each group with its lengths and a checksum.
 * Pages are numbered by how many came before, so the two opening pages must stay first.
 */
const MOST_SEGMENTS = 255;
const SEGMENT = 255;
const SAMPLES_PER_SECOND = 48_000;
const FIRST_PAGE = 2;
const LAST_PAGE = 4;

const crcTable = Uint32Array.from({ length: 256 }, (_, index) => {
  let value = index << 24;
  for (let bit = 0; bit < 8; bit += 1) {
    value = value & 0x80000000 ? (value << 1) ^ 0x04c11db7 : value << 1;
  }
  return value;
});

function crcOf(bytes: Buffer): number {
  let crc = 0;
  for (const byte of bytes) crc = (crc << 8) ^ (crcTable[((crc >>> 24) ^ byte) & 0xff] ?? 0);
  // Bitwise results are signed, and `writeUInt32LE` throws for a negative number.
  return crc >>> 0;
}

/** How long a packet plays, in samples: its first byte tells the length and number of its frames. */
function samplesOf(packet: Buffer): number {
  const [first = 0, second = 0] = packet;
  const mode = first >> 3;
  // A first byte of 0xfc gives mode 31 and one frame: 120 << 3 = 960 samples, 20 ms.
  let frame = 120 << (mode & 3);
  if (mode < 12) frame = [480, 960, 1920, 2880][mode & 3] ?? 0;
  else if (mode < 16) frame = 480 << (mode & 1);
  const frames = [1, 2, 2, second & 0x3f][first & 3] ?? 1;
  return frame * frames;
}

const segmentsOf = (packet: Buffer) => Math.floor(packet.length / SEGMENT) + 1;

function pageOf(sequence: number, flags: number, position: number, packets: Buffer[]): Buffer {
  // A length below 255 ends a packet: 600 bytes become 255, 255, 90, and 510 become 255, 255, 0.
  // Without that zero the next packet would be joined on.
  const segments = packets.flatMap((packet) => [
    ...Array<number>(segmentsOf(packet) - 1).fill(SEGMENT),
    packet.length % SEGMENT,
  ]);
  const header = Buffer.alloc(27);
  header.write('OggS');
  header.writeUInt8(flags, 5);
  header.writeBigUInt64LE(BigInt(position), 6);
  header.writeUInt32LE(1, 14);
  header.writeUInt32LE(sequence, 18);
  header.writeUInt8(segments.length, 26);
  const page = Buffer.concat([header, Buffer.from(segments), ...packets]);
  // The sum covers the whole page while its own four bytes are still zero, so it must be written
  // last.
  page.writeUInt32LE(crcOf(page), 22);
  return page;
}

function openingPages(): Buffer[] {
  const head = Buffer.alloc(19);
  head.write('OpusHead');
  head.writeUInt8(1, 8);
  head.writeUInt8(2, 9);
  head.writeUInt32LE(SAMPLES_PER_SECOND, 12);
  const maker = 'osmire';
  // Eight bytes of name, four of length, and four that stay zero: no further comments.
  const tags = Buffer.alloc(16 + maker.length);
  tags.write('OpusTags');
  tags.writeUInt32LE(maker.length, 8);
  tags.write(maker, 12);
  return [pageOf(0, FIRST_PAGE, 0, [head]), pageOf(1, 0, 0, [tags])];
}

/** A file that plays these packets of Opus one after the other, with a page for each second. */
export function oggOf(packets: readonly Buffer[]): Buffer<ArrayBuffer> {
  const pages = openingPages();
  let position = 0;
  let page: Buffer[] = [];
  let segments = 0;
  let samples = 0;
  for (const [index, packet] of packets.entries()) {
    page.push(packet);
    segments += segmentsOf(packet);
    samples += samplesOf(packet);
    const next = packets[index + 1];
    // Looks ahead because the number of segments has to fit into one byte.
    const isFull = next !== undefined && segments + segmentsOf(next) > MOST_SEGMENTS;
    if (next !== undefined && !isFull && samples < SAMPLES_PER_SECOND) continue;
    // Counts up to the end of this page, so it grows before the page is built.
    position += samples;
    pages.push(pageOf(pages.length, next === undefined ? LAST_PAGE : 0, position, page));
    page = [];
    segments = 0;
    samples = 0;
  }
  return Buffer.concat(pages);
}
