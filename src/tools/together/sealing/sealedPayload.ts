import type { SealedTogetherPayload, TogetherItem } from '@/contract/together';
import { privateKeyFor, useE2eeStore } from '@/crypto/identity/e2eeStore';
import { decryptMessage, encryptMessage } from '@/crypto/protocol/envelopes/staticEnvelope';
import { text } from '@/i18n/text';
import { findPeerId } from '@/messaging/guards/placement';
import { isKnownKey } from '@/messaging/guards/sender';
import { currentUserId } from '@/session/authStore';
import { TogetherError } from './togetherError';

/** Encrypts a JSON value for the two people of a conversation. The caller has checked the other person's keys. */
export async function sealTogetherPayload(
  value: unknown,
  peerPublicKey: string | null | undefined,
  peerPqPublicKey: string | null | undefined,
): Promise<SealedTogetherPayload> {
  const { privateKey, publicKeyB64, pqPublicKeyB64 } = useE2eeStore.getState();
  const missing = () =>
    new TogetherError(
      text('Unlock your encryption identity. Both people need encryption set up.'),
      'KEYS_MISSING',
    );
  if (!privateKey || !publicKeyB64 || !pqPublicKeyB64) throw missing();
  if (!peerPublicKey || !peerPqPublicKey) throw missing();
  const sealed = await encryptMessage(JSON.stringify(value), privateKey, peerPublicKey, {
    senderPublicKeyB64: pqPublicKeyB64,
    peerPublicKeyB64: peerPqPublicKey,
  });
  const { content, iv, hmac, pqEnvelope } = sealed;
  if (!pqEnvelope) throw missing();
  return {
    encrypted: true,
    content,
    iv,
    hmac,
    pqEnvelope,
    senderPublicKey: publicKeyB64,
    peerPublicKey,
    senderPqPublicKey: pqPublicKeyB64,
    peerPqPublicKey,
  };
}

/** The recorded keys as this account sees them. */
function partiesOf(
  { senderPublicKey, peerPublicKey }: SealedTogetherPayload & { encrypted: true },
  isCreator: boolean,
) {
  return isCreator
    ? ({ role: 'sender', ownKey: senderPublicKey, otherKey: peerPublicKey } as const)
    : ({ role: 'peer', ownKey: peerPublicKey, otherKey: senderPublicKey } as const);
}

/** Says nothing about who wrote it: `openPayloadOf` does. */
export async function openTogetherPayload(
  sealed: SealedTogetherPayload,
  creatorId: number,
): Promise<unknown> {
  if (!sealed.encrypted) return JSON.parse(sealed.content);
  const { iv, hmac, pqEnvelope } = sealed;
  const { role, ownKey, otherKey } = partiesOf(sealed, creatorId === currentUserId());
  // Without a name, the present key would be given.
  const privateKey = ownKey ? privateKeyFor(ownKey) : null;
  const { pqSecretKeyB64: secretKeyB64 } = useE2eeStore.getState();
  if (!privateKey || !secretKeyB64 || !otherKey || !iv || !hmac || !pqEnvelope) {
    throw new TogetherError(
      text('Unlock your encryption identity to read this.'),
      'TOGETHER_LOCKED',
    );
  }
  const pq = { envelope: pqEnvelope, role, secretKeyB64 };
  return JSON.parse(await decryptMessage(sealed, privateKey, otherKey, pq));
}

/**
 * Opens what belongs to an item, once the other recorded key is known to be the other person's. Whoever can write into
 * the server's database could otherwise seal words with a key of their own and have them shown in that person's name.
 */
export async function openPayloadOf(
  item: Pick<TogetherItem, 'dialogId' | 'creatorId' | 'createdAt'>,
  sealed: SealedTogetherPayload & { encrypted: true },
): Promise<unknown> {
  const { dialogId, creatorId, createdAt } = item;
  const me = currentUserId() ?? 0;
  const isCreator = creatorId === me;
  const peerId = await findPeerId(dialogId, me);
  // Without a peer, the account is gone that the conversation was with.
  const otherId = isCreator ? peerId : creatorId;
  const isInPlace = isCreator || peerId === undefined || peerId === creatorId;
  const { otherKey } = partiesOf(sealed, isCreator);
  const isKnown = otherId === undefined || (await isKnownKey(me, otherId, otherKey, createdAt));
  if (!isInPlace || !isKnown) {
    throw new TogetherError('It was sealed with a key that is not theirs.', 'UNKNOWN_KEYS');
  }
  return openTogetherPayload(sealed, creatorId);
}
