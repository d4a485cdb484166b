import { type Bytes, base64DecodeExactly, base64Encode, randomBytes } from '@/lib/bytes';
import { isRecord } from '@/lib/isRecord';

const KEY_BYTES = 32;
/** Places in everybody's ring: frames name the place of their key. */
const RING = 16;
/**
 * How far ahead of this clock a key may be. Whoever is removed could else leave one behind that is later than any that
 * replaces it. A clock that is further ahead finds no server whose certificate still holds.
 */
const MOST_AHEAD = 366 * 86_400_000;

export interface RoomKey {
  key: Bytes;
  keyIndex: number;
  /** When it was made, in epoch milliseconds. The latest key is the one in use. */
  epoch: number;
}

export function createRoomKey(previous: RoomKey | null, now = Date.now()): RoomKey {
  return {
    key: randomBytes(KEY_BYTES),
    keyIndex: previous === null ? 0 : (previous.keyIndex + 1) % RING,
    epoch: previous === null ? now : Math.max(now, previous.epoch + 1),
  };
}

export const isNewer = (candidate: RoomKey, current: RoomKey | null) =>
  current === null || candidate.epoch > current.epoch;

/** What is sealed for each recipient. */
export function encodeRoomKey(dialogId: number, { key, keyIndex, epoch }: RoomKey): string {
  return JSON.stringify({ v: 1, room: dialogId, k: base64Encode(key), i: keyIndex, e: epoch });
}

/** Null for anything but a key of this room. */
export function parseRoomKey(text: string, dialogId: number): RoomKey | null {
  let value: unknown;
  try {
    value = JSON.parse(text);
  } catch {
    return null;
  }
  if (!isRecord(value) || value.v !== 1 || value.room !== dialogId) return null;
  const { k, i, e } = value;
  const isPlace = typeof i === 'number' && Number.isInteger(i) && i >= 0 && i < RING;
  const isTime = typeof e === 'number' && Number.isSafeInteger(e) && e <= Date.now() + MOST_AHEAD;
  if (typeof k !== 'string' || !isPlace || !isTime) return null;
  const key = base64DecodeExactly(k, KEY_BYTES);
  return key && { key, keyIndex: i, epoch: e };
}
