import { joinRest, text } from './pieces';

const EXTENSION = 0x21;
const PICTURE = 0x2c;
const TIMING = 0xf9;
const APPLICATION = 0xff;
/** How often it plays. Other applications put words there. */
const loops = ['NETSCAPE', 'ANIMEXTS'];

/** Behind a table of colours, whose size stands in three bits. */
const skipColours = (flags = 0) => (flags & 0x80 ? 3 * 2 ** ((flags & 7) + 1) : 0);

/** Content comes in pieces of up to 255 bytes behind their length; the last one is empty. */
function skipContent(bytes: Uint8Array, from: number): number {
  let at = from;
  while (bytes[at]) at += 1 + (bytes[at] ?? 0);
  return at + 1;
}

export function cleanGif(bytes: Uint8Array<ArrayBuffer>): Uint8Array<ArrayBuffer> {
  let at = 13 + skipColours(bytes[10]);
  const rest = [bytes.subarray(0, at)];
  while (bytes[at] === EXTENSION || bytes[at] === PICTURE) {
    const isPicture = bytes[at] === PICTURE;
    const content = isPicture ? at + 11 + skipColours(bytes[at + 9]) : at + 2;
    const end = skipContent(bytes, content);
    const kind = bytes[at + 1];
    const isLoop = kind === APPLICATION && loops.includes(text(bytes, at + 3, 8));
    if (isPicture || kind === TIMING || isLoop) rest.push(bytes.subarray(at, end));
    at = end;
  }
  // Its last sign; nobody draws what follows.
  rest.push(bytes.subarray(at, at + 1));
  return joinRest(bytes, rest);
}
