import { isApiError } from '@/api/errors';
import { getSocket } from '@/api/socket';
import { normalizeP256Key } from '@/crypto/p256';
import { getDialog } from '@/messaging/api/dialogs';
import { requireProtection } from '@/messaging/guards/downgrade';
import { isSealedWithOvertakenKey, ownMessagesKnown } from '@/messaging/send/overtakenKeys';
import { type SealWording, type SendTarget, sealOutgoing } from '@/messaging/send/sealOutgoing';
import type { OutboxItem } from './outboxItem';
import { ownTextOf } from './ownText';

/** Nobody reads it: the message shows that it has failed, and the conversation why. */
const wording: SealWording = { offline: '', keysLocked: '', groupFailed: '' };

/** Who reads the direct conversations, as the server has told since the page was last connected. */
let readers = new Map<number, Promise<SendTarget>>();
let connection: string | undefined;

async function askForReaders({ userId, dialogId, dialogType }: OutboxItem): Promise<SendTarget> {
  const { savedMessages, participant } = await getDialog(dialogId);
  return {
    dialogId,
    dialogType,
    peerUserId: savedMessages ? userId : participant?.id,
    peerPublicKey: participant?.publicKey,
    peerPqPublicKey: participant?.pqPublicKey,
  };
}

function readersOf(item: OutboxItem, { afresh = false } = {}): Promise<SendTarget> {
  const { dialogId, dialogType } = item;
  if (dialogType !== 'direct') return Promise.resolve({ dialogId, dialogType });
  if (connection !== getSocket().id) readers = new Map();
  connection = getSocket().id;
  const known = afresh ? undefined : readers.get(dialogId);
  const asked = known ?? askForReaders(item);
  readers.set(dialogId, asked);
  asked.catch(() => readers.delete(dialogId));
  return asked;
}

/** Whether the contact has other keys by now than those that the message was sealed for. */
function isForOldKeys({ payload }: OutboxItem, { peerPublicKey }: SendTarget): boolean {
  const listed = normalizeP256Key(peerPublicKey);
  return listed !== null && listed !== normalizeP256Key(payload.e2eePeerPublicKey);
}

/**
 * The message as it may leave now. What was sealed for keys that its reader has replaced, or with a key that a copy of
 * this device has used since, is sealed anew; that fails for as long as the new keys wait for the user's approval.
 */
export async function sealedForToday(item: OutboxItem): Promise<OutboxItem> {
  const { userId, tempId, payload, optimistic } = item;
  await ownMessagesKnown(userId);
  let target: SendTarget;
  try {
    target = await readersOf(item);
  } catch (error) {
    // Whoever may not write there any more is told so when they try.
    if (isApiError(error) && !error.isRetryable) return item;
    throw error;
  }
  const hasNewReader = item.dialogType === 'direct' && isForOldKeys(item, target);
  if (!hasNewReader && !(await isSealedWithOvertakenKey(userId, target, payload.content))) {
    return item;
  }
  target = await readersOf(item, { afresh: true });
  const protocol = await requireProtection(userId, target, wording);
  const body = await ownTextOf(item);
  if (protocol === null || body === null) throw new Error('The message cannot be sealed anew');
  const sealed = await sealOutgoing(protocol, userId, target, body, tempId, wording, {
    isQueued: true,
  });
  return {
    ...item,
    payload: { ...payload, ...sealed.payload },
    optimistic: { ...optimistic, ...sealed.row },
  };
}
