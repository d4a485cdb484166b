import { classifySenderIdentity, getPeerIdentityPin } from '@/crypto/direct/peerPins';
import { privateKeyFor } from '@/crypto/identity/e2eeStore';
import { normalizeP256Key } from '@/crypto/protocol/p256';
import {
  forgetDirectoryHistory,
  readDirectoryHistory,
} from '@/crypto/transparency/directoryHistory';
import { loadTrustedHead } from '@/crypto/transparency/trustedHead';
import { timeOf } from '@/lib/timeOf';

/** Whether the key directory vouches for a key that this device has never seen in use. */
async function isListedKey(
  me: number,
  personId: number,
  key: string,
  writtenAt: number,
  isPinned: boolean,
): Promise<boolean> {
  const audit = await readDirectoryHistory(me, personId);
  if (audit?.status === 'confirmed') {
    const { entries = [] } = audit;
    const since = entries.at(-1)?.issuedAt ?? 0;
    const isListed = entries.some(({ identityKey }) => identityKey === normalizeP256Key(key));
    // They may have new keys since the directory was asked.
    if (!isListed) forgetDirectoryHistory(me, personId);
    return isListed || writtenAt < since;
  }
  if (audit === null) return false;
  // Once the directory has spoken, its silence is no reason to believe the server.
  const hasSpoken = (await loadTrustedHead(me)) !== null;
  return !hasSpoken || (audit.status === 'unpublished' && !isPinned);
}

/** Whether a message is dated before this device knew its sender. */
export async function isFromBeforePin(
  me: number,
  senderId: number,
  createdAt: string,
): Promise<boolean> {
  const pin = await getPeerIdentityPin(me, senderId);
  return pin !== undefined && timeOf(createdAt) < pin.firstSeenAt;
}

/**
 * Whether the key that a message names is, or was, that of the person. History copies and old envelopes are
 * opened with the named key, so that whoever can write a message into the server's database could otherwise
 * speak as anybody. For the time before this device knew the person, the key directory is asked: the date of a
 * message, too, is only what the server says.
 */
export async function isKnownKey(
  me: number,
  personId: number,
  key: string,
  createdAt: string,
): Promise<boolean> {
  if (personId === me) return privateKeyFor(key) !== null;
  const pin = await getPeerIdentityPin(me, personId);
  const writtenAt = timeOf(createdAt);
  // The key as it stands: one that cannot be normalised must count as changed, not as missing.
  const standing = pin && classifySenderIdentity(pin, key, writtenAt);
  if (standing === 'current' || standing === 'superseded') return true;
  if (pin !== undefined && writtenAt >= pin.firstSeenAt) return false;
  return isListedKey(me, personId, key, writtenAt, pin !== undefined);
}
