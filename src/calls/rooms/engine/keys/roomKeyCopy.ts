import type { GroupSecurityMember } from '@/contract/encryption';
import { getPeerIdentityPin, isPinnedIdentity } from '@/crypto/direct/peerPins';
import { encryptGroupKeyHistoryCopy, openGroupKeyHistoryCopy } from '@/crypto/group/keyHistory';
import type { OwnIdentity } from '@/crypto/protocol/direct/handshake';
import { isRecord } from '@/lib/isRecord';

/*
 * A direct message opens on one device of an account alone: the one that last spoke with the sender. Any device of the
 * recipient can open these copies. The server could send one again later, so they are good for a few minutes.
 */

const VALID_FOR = 5 * 60_000;

const bindingOf = (dialogId: number, senderId: number, recipientId: number) =>
  `room-key.v1:${dialogId}:${senderId}:${recipientId}`;

/** Null for somebody whose keys are not known well enough. */
export async function copyRoomKey(
  keys: OwnIdentity,
  userId: number,
  dialogId: number,
  { id, identityKey, pqPublicKey }: GroupSecurityMember,
  text: string,
): Promise<string | null> {
  if (!identityKey || !pqPublicKey) return null;
  const named = { p256PublicKey: identityKey, mlKem768PublicKey: pqPublicKey };
  if (!(await isPinnedIdentity(userId, id, named))) return null;
  const dated = JSON.stringify({ at: Date.now(), text });
  const binding = bindingOf(dialogId, userId, id);
  return encryptGroupKeyHistoryCopy(keys, dated, identityKey, pqPublicKey, binding);
}

export function isRoomKeyCopy(sealed: string): boolean {
  try {
    const value: unknown = JSON.parse(sealed);
    return isRecord(value) && value.kind === 'group-key-history';
  } catch {
    return false;
  }
}

export async function openRoomKeyCopy(
  keys: OwnIdentity,
  userId: number,
  dialogId: number,
  { id, identityKey }: GroupSecurityMember,
  copy: string,
): Promise<string> {
  const senderKey = (await getPeerIdentityPin(userId, id))?.p256PublicKey ?? identityKey ?? '';
  const binding = bindingOf(dialogId, id, userId);
  const dated: unknown = JSON.parse(await openGroupKeyHistoryCopy(keys, copy, senderKey, binding));
  const isDated = isRecord(dated) && typeof dated.at === 'number' && typeof dated.text === 'string';
  if (!isDated || Math.abs(Date.now() - Number(dated.at)) > VALID_FOR) {
    throw new Error('This copy of a room key is not of now');
  }
  return String(dated.text);
}
