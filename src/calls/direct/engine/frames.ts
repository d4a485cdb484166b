import { isRecord } from '@/lib/isRecord';
import { isMeshId } from './codes';

/*
 * What devices say to each other on an open link: one JSON object a message. Whoever holds the other end may send
 * anything, so nothing is used that has not been checked here.
 */

const MAX_FRAME = 65_536;
export const MAX_TEXT = 5000;
export const MAX_HOPS = 16;
const VERSION = 3;
const EARLIEST = Date.UTC(2000, 0);
const LATEST = Date.UTC(2100, 0);

export type LinkFrame =
  /** Older devices send no id. */
  | { type: 'message'; id: string; text: string; at: number }
  | { type: 'ack'; id: string }
  | { type: 'ping' | 'pong'; nonce: string; at: number }
  | { type: 'hello'; version: typeof VERSION; at: number };

export interface MeshFrame {
  type: 'mesh-message';
  /** The id of the cluster. */
  room: string;
  /** The device that wrote the message. */
  sender: string;
  id: string;
  text: string;
  at: number;
  /** How many more hops it may take. */
  ttl: number;
}

export const helloFrame = (): LinkFrame => ({ type: 'hello', version: VERSION, at: Date.now() });

const isText = (value: unknown): value is string =>
  typeof value === 'string' && value !== '' && value.length <= MAX_TEXT;

const isTime = (value: unknown): value is number =>
  Number.isSafeInteger(value) && (value as number) >= EARLIEST && (value as number) <= LATEST;

const isFrameId = (value: unknown): value is string =>
  // biome-ignore lint/suspicious/noControlCharactersInRegex: they are what it keeps out
  typeof value === 'string' && /^[^\x00-\x1f\x7f]{1,128}$/.test(value);

/** Now, unless the frame names a time that can be true. */
function frameTime(value: unknown): number {
  const at = typeof value === 'string' && value.trim() !== '' ? Number(value) : value;
  return isTime(at) ? at : Date.now();
}

function parseObject(data: string): Record<string, unknown> | null {
  if (data === '' || data.length > MAX_FRAME) return null;
  try {
    const value: unknown = JSON.parse(data);
    return isRecord(value) ? value : null;
  } catch {
    return null;
  }
}

export function parseLinkFrame(data: string): LinkFrame | null {
  const frame = parseObject(data);
  if (frame === null) return null;
  const { type, id, text, nonce, version } = frame;
  const at = frameTime(frame.at);
  switch (type) {
    case undefined:
      return isText(text) ? { type: 'message', id: '', text, at } : null;
    case 'message':
      return isFrameId(id) && isText(text) ? { type, id, text, at } : null;
    case 'ack':
      return isFrameId(id) ? { type, id } : null;
    case 'ping':
    case 'pong':
      return isFrameId(nonce) ? { type, nonce, at } : null;
    case 'hello':
      return version === 2 || version === VERSION ? { type, version: VERSION, at } : null;
    default:
      return null;
  }
}

/** Keeps members that it does not know: newer devices further on may. */
export function parseMeshFrame(data: string): MeshFrame | null {
  const frame = parseObject(data);
  if (frame === null) return null;
  const { type, room, sender, id, text, at, ttl } = frame;
  const isValid =
    type === 'mesh-message' &&
    isMeshId(room) &&
    isMeshId(sender) &&
    isMeshId(id) &&
    isText(text) &&
    isTime(at) &&
    Number.isInteger(ttl) &&
    (ttl as number) >= 0 &&
    (ttl as number) <= MAX_HOPS;
  return isValid ? (frame as unknown as MeshFrame) : null;
}
