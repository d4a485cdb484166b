/*
 * Seals the seed of a group sender key for another person's identity key, and opens such copies
 * again. A copy is JSON text that names the identity keys of both sides. Opening compares both
 * names with the keys the caller expects before anything is decrypted, and the same binding string
 * goes into sealing and opening. The post-quantum keys come from the identity store, so both
 * directions fail while it holds none.
 */
import { useE2eeStore } from '@/crypto/identity/e2eeStore';
import type { OwnIdentity } from '@/crypto/protocol/direct/handshake';
import {
  decryptHistoryCopy,
  encryptHistoryCopy,
  type HistoryCopy,
} from '@/crypto/protocol/envelopes/historyCopy';
import { normalizeP256Key } from '@/crypto/protocol/p256';
import { isRecord } from '@/lib/isRecord';

interface GroupKeyHistoryCopy extends HistoryCopy {
  v: 1;
  kind: 'group-key-history';
  senderPublicKey: string;
  recipientPublicKey: string;
}

/** Ties a copy of a sender key to its group, its two people and its distribution. */
export function groupKeyHistoryBinding(
  dialogId: number,
  senderId: number,
  recipientId: number,
  distributionId: string,
): string {
  // Both Base64 alphabets give one binding: `a+b/c==` and `a-b_c` end up as `a-b_c`.
  const urlSafeId = distributionId.replaceAll('+', '-').replaceAll('/', '_').replaceAll('=', '');
  return `group-key-history.v1:${dialogId}:${senderId}:${recipientId}:${urlSafeId}`;
}

/** A copy of a sender key for devices of the recipient that have no session with this one. */
export async function encryptGroupKeyHistoryCopy(
  keys: OwnIdentity,
  seed: string,
  recipientPublicKey: string,
  recipientPqPublicKey: string,
  binding: string,
): Promise<string> {
  const { pqPublicKeyB64 } = useE2eeStore.getState();
  if (pqPublicKeyB64 === null) throw new Error('Post-quantum identity is locked');
  const { content, iv, hmac, pqEnvelope } = await encryptHistoryCopy(
    seed,
    keys.privateKey,
    recipientPublicKey,
    keys.publicKeyB64,
    recipientPublicKey,
    pqPublicKeyB64,
    recipientPqPublicKey,
    binding,
  );
  const copy: GroupKeyHistoryCopy = {
    v: 1,
    kind: 'group-key-history',
    senderPublicKey: keys.publicKeyB64,
    recipientPublicKey,
    content,
    iv,
    hmac,
    pqEnvelope,
  };
  return JSON.stringify(copy);
}

const isSameKey = (a: unknown, b: string | null) =>
  b !== null && typeof a === 'string' && normalizeP256Key(a) === normalizeP256Key(b);

function isCopyFor(
  value: unknown,
  senderKey: string,
  ownKey: string,
): value is GroupKeyHistoryCopy {
  // An unreadable key normalises to null, and two nulls would count as the same key, so the
  // expected sender key has to be readable first.
  return (
    isRecord(value) &&
    value.v === 1 &&
    value.kind === 'group-key-history' &&
    normalizeP256Key(senderKey) !== null &&
    isSameKey(value.senderPublicKey, senderKey) &&
    isSameKey(value.recipientPublicKey, ownKey)
  );
}

/** The identity key that a copy says it was sealed with; null when it says none. */
export function sealerOfKeyCopy(copyText: string): string | null {
  // Text that is not JSON throws here; null is only for JSON without a usable key.
  const copy: unknown = JSON.parse(copyText);
  if (!isRecord(copy) || typeof copy.senderPublicKey !== 'string') return null;
  // This is the copy's own claim, unproven until openGroupKeyHistoryCopy has succeeded with it.
  return normalizeP256Key(copy.senderPublicKey);
}

export async function openGroupKeyHistoryCopy(
  keys: OwnIdentity,
  copyText: string,
  expectedSenderKey: string,
  binding: string,
): Promise<string> {
  const copy: unknown = JSON.parse(copyText);
  const { pqSecretKeyB64 } = useE2eeStore.getState();
  // A locked identity and a copy for other keys end in the same error.
  if (pqSecretKeyB64 === null || !isCopyFor(copy, expectedSenderKey, keys.publicKeyB64)) {
    throw new Error('Group history identity binding is invalid');
  }
  return decryptHistoryCopy(
    copy,
    keys.privateKey,
    copy.senderPublicKey,
    copy.recipientPublicKey,
    pqSecretKeyB64,
    binding,
  );
}
