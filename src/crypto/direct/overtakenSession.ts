import {
  decodeRatchetHeader,
  parseRatchetEnvelope,
  type RatchetHeader,
} from '@/crypto/protocol/direct/envelope';
import { base64Decode } from '@/lib/bytes';
import {
  loadSession,
  readStoredSession,
  type SessionRecord,
  saveSession,
  withPairLock,
} from './sessionStore';

/*
 * A restored backup and a copied browser profile hold sessions whose keys have sealed more than they know of. Written in
 * once more, such a session would use a key and its nonce twice, which shows the server both texts.
 */

const KEPT = 8;

/** The key that sealed a message, and its number under that key. */
type Place = Pick<RatchetHeader, 'dh' | 'n'>;

function placeOf(wire: string): Place {
  return decodeRatchetHeader(base64Decode(parseRatchetEnvelope(wire).h));
}

/** Whether two messages were sealed with the same key and nonce. */
export function isSealedAlike(a: string, b: string): boolean {
  const [one, other] = [placeOf(a), placeOf(b)];
  return one.dh === other.dh && one.n === other.n;
}

/** Whether an own message stands where one of the sessions has yet to write. */
function isOvertaken(record: SessionRecord, { dh, n }: Place, isUsedTwice: boolean): boolean {
  if (record.overtaken?.includes(dh)) return false;
  if (isUsedTwice) return true;
  return [record, ...(record.archived ?? [])].some(
    ({ state }) => state.dhs.pub === dh && n >= state.ns,
  );
}

/**
 * Looks at a message of the account itself: when it gives the session away, the next one begins another.
 * `isUsedTwice`: another one waits here that was sealed alike.
 */
export async function noticeOwnDirectMessage(
  userId: number,
  peerUserId: number,
  wire: string,
  isUsedTwice = false,
): Promise<void> {
  const place = placeOf(wire);
  // Without the lock, which whoever begins a session holds for as long as the server takes.
  const seen = await readStoredSession(userId, peerUserId);
  if (seen === undefined || !isOvertaken(seen, place, isUsedTwice)) return;
  await withPairLock(userId, peerUserId, async () => {
    const record = await loadSession(userId, peerUserId);
    if (record === undefined || !isOvertaken(record, place, isUsedTwice)) return;
    const overtaken = [place.dh, ...(record.overtaken ?? [])].slice(0, KEPT);
    await saveSession({ ...record, overtaken });
  });
}

/** Whether a message that has not left yet was sealed in such a session. */
export async function isInOvertakenSession(
  userId: number,
  peerUserId: number,
  wire: string,
): Promise<boolean> {
  const record = await readStoredSession(userId, peerUserId);
  return record?.overtaken?.includes(placeOf(wire).dh) ?? false;
}
