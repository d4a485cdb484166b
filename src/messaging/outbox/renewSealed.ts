import { isApiError } from '@/api/errors';
import { useE2eeStore } from '@/crypto/identity/e2eeStore';
import { whenKeysAreOpen } from '@/crypto/identity/ownKeys';
import { getUserPublicKey } from '@/crypto/keyServer';
import { normalizeP256Key } from '@/crypto/protocol/p256';
import { onPageEvent } from '@/lib/pageEvents';
import { getDialog } from '@/messaging/api/dialogs';
import { requireProtection } from '@/messaging/guards/downgrade';
import { isSealedWithOvertakenKey, ownMessagesKnown } from '@/messaging/send/overtakenKeys';
import { type SealWording, type SendTarget, sealOutgoing } from '@/messaging/send/sealOutgoing';
import type { OutboxItem } from './outboxItem';
import { ownTextOf } from './ownText';

/** Nobody reads it: the message shows that it has failed, and the conversation why. */
const wording: SealWording = { offline: '', keysLocked: '', groupFailed: '' };

interface Readers extends SendTarget {
  /** The present key of the account itself: another device may have replaced it. */
  ownPublicKey?: string | null;
}

/** Who reads the conversations, as the server has told since this page could last have missed new keys. */
const readers = new Map<number, Promise<Readers>>();
const forgetReaders = () => readers.clear();
onPageEvent('osmire:connected', forgetReaders);
onPageEvent('osmire:e2ee-epoch-changed', forgetReaders);
// A connection may outlive a time without a network.
window.addEventListener('online', forgetReaders);

async function askForReaders({ userId, dialogId, dialogType }: OutboxItem): Promise<Readers> {
  if (dialogType !== 'direct') {
    return { dialogId, dialogType, ownPublicKey: (await getUserPublicKey(userId)).publicKey };
  }
  const { savedMessages, participant, participants } = await getDialog(dialogId);
  return {
    dialogId,
    dialogType,
    peerUserId: savedMessages ? userId : participant?.id,
    peerPublicKey: participant?.publicKey,
    peerPqPublicKey: participant?.pqPublicKey,
    ownPublicKey: participants?.find((each) => each.userId === userId)?.publicKey,
  };
}

function readersOf(item: OutboxItem, { afresh = false } = {}): Promise<Readers> {
  const { dialogId } = item;
  const known = afresh ? undefined : readers.get(dialogId);
  const asked = known ?? askForReaders(item);
  readers.set(dialogId, asked);
  asked.catch(() => readers.delete(dialogId));
  return asked;
}

function isReplaced(used: string | null | undefined, listed: string | null | undefined): boolean {
  const present = normalizeP256Key(listed);
  return present !== null && present !== normalizeP256Key(used);
}

/** Whether author or reader have other keys by now than those that the message was sealed with. */
function hasOldKeys(
  { dialogType, payload, sealedBy }: OutboxItem,
  { peerPublicKey, ownPublicKey }: Readers,
): boolean {
  // Earlier versions did not note it.
  if (dialogType !== 'direct') return sealedBy !== undefined && isReplaced(sealedBy, ownPublicKey);
  const { e2eePeerPublicKey, e2eeSenderPublicKey } = payload;
  return (
    isReplaced(e2eePeerPublicKey, peerPublicKey) || isReplaced(e2eeSenderPublicKey, ownPublicKey)
  );
}

/**
 * The message as it may leave now. What was sealed with keys that its reader or its author have replaced, or with one
 * that a copy of this device has used since, is sealed anew. That fails for as long as the reader's new keys wait for the
 * user's approval, or this device for the account's own.
 */
export async function sealedForToday(item: OutboxItem): Promise<OutboxItem> {
  const { userId, tempId, payload, optimistic } = item;
  await ownMessagesKnown(userId);
  let target: Readers;
  try {
    target = await readersOf(item);
  } catch (error) {
    // Whoever may not write there any more is told so when they try.
    if (isApiError(error) && !error.isRetryable) return item;
    throw error;
  }
  const isOvertaken = () => isSealedWithOvertakenKey(userId, target, payload.content);
  if (!hasOldKeys(item, target) && !(await isOvertaken())) return item;
  target = await readersOf(item, { afresh: true });
  await whenKeysAreOpen(userId);
  if (isReplaced(useE2eeStore.getState().publicKeyB64, target.ownPublicKey)) {
    throw new Error('The present keys are not on this device');
  }
  const protocol = await requireProtection(userId, target, wording);
  const body = await ownTextOf(item);
  if (protocol === null || body === null) throw new Error('The message cannot be sealed anew');
  const sealed = await sealOutgoing(protocol, userId, target, body, tempId, wording, {
    isQueued: true,
  });
  const renewed = {
    ...item,
    payload: { ...payload, ...sealed.payload },
    optimistic: { ...optimistic, ...sealed.row },
    sealedBy: sealed.sealedBy,
  };
  if (hasOldKeys(renewed, target)) throw new Error('The present keys are not on this device');
  return renewed;
}
