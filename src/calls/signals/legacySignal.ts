/*
 * Seals and opens call signals as direct messages, with the keys of the conversation and without a
 * `CallSession`. The rules are those of the other form: the shape is checked before sealing, and
 * stamp, age, shape and context after opening.
 */
import { decryptDirectMessage, encryptDirectMessage } from '@/crypto/direct/directMessages';
import { text } from '@/i18n/text';
import { ownMessagesKnown } from '@/messaging/send/overtakenKeys';
import { requireSession } from '@/session/session';
import { isSomebodyElse, requireCallIdentity, requireIdentityKey } from './callIdentity';
import {
  type CallSignalContent,
  type CallSignalKind,
  requireContext,
  requireSealedLength,
  type SignalContext,
  type SignalOf,
  stampSignal,
  validateCallSignal,
  validateCallSignalShape,
} from './callSignal';
import { authenticated, CallSignalError } from './callSignalError';

/** The form that older versions of the app understand: a direct message, sealed with the keys of the conversation. */
export async function sealLegacyCallSignal(
  peerUserId: number,
  signal: CallSignalContent,
): Promise<string> {
  validateCallSignalShape(signal);
  const { userId, keys } = requireCallIdentity();
  if (!isSomebodyElse(peerUserId, userId)) {
    throw new CallSignalError(text('The call recipient is invalid.'));
  }
  await ownMessagesKnown(userId);
  // The account may have changed during the wait above, so the same user is required again before
  // the signal is stamped in their name.
  requireSession(userId);
  // Not queued: the step of the keys is on the disk before the signal leaves.
  const content = stampSignal(signal, userId, peerUserId);
  return (await encryptDirectMessage(keys, userId, peerUserId, content)).wire;
}

export async function openLegacyCallSignal<Kind extends CallSignalKind>(
  senderUserId: number,
  sealed: string,
  context: SignalContext<Kind>,
): Promise<SignalOf<Kind>> {
  requireSealedLength(sealed);
  const { kind, peerIdentityKey } = context;
  // Offers and answers must come with the sender's key. For the other kinds it may be missing and
  // is passed on to the decryption as it is.
  if (kind === 'offer' || kind === 'answer') requireIdentityKey(peerIdentityKey);
  const { userId, keys } = requireCallIdentity();
  const opened = await authenticated(
    text('The call signal failed authentication.'),
    async (): Promise<unknown> => {
      const { plaintext } = await decryptDirectMessage(
        keys,
        userId,
        senderUserId,
        sealed,
        peerIdentityKey,
      );
      // Parsed within the step, so text that isn't JSON also counts as failed authentication.
      return JSON.parse(plaintext);
    },
  );
  return requireContext(validateCallSignal(opened), context, senderUserId, userId);
}
