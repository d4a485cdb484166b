import type {
  AgreementOption,
  CreateTogetherRequest,
  MemoryCategoryId,
  UnlockRule,
} from '@/contract/together';
import { isPinnedIdentity } from '@/crypto/direct/peerPins';
import { text } from '@/i18n/text';
import { requireProtection } from '@/messaging/guards/downgrade';
import { ownMessagesKnown } from '@/messaging/send/overtakenKeys';
import type { SendTarget } from '@/messaging/send/sealOutgoing';
import { requireSession } from '@/session/session';
import type { OpenedContent } from '@/tools/together/memories/memoryContent';
import { sealConditionalText } from './conditionalText';
import { sealTogetherPayload } from './sealedPayload';
import { TogetherError } from './togetherError';

/** What a form gives: nothing in it is sealed yet. */
export type NewTogetherItem =
  | {
      kind: 'memory';
      category: MemoryCategoryId;
      sourceMessageId: number | null;
      payloadInput: OpenedContent;
    }
  | {
      kind: 'agreement';
      title: string;
      currency: string;
      options: AgreementOption[];
      memberIds: number[];
      expiresAt: string;
    }
  | { kind: 'conditional'; rule: UnlockRule; textInput: string };

const wording = {
  offline: text('Your message was not sent. Reconnect and try again.'),
  keysLocked: text('Unlock your keys in Settings → Security to send.'),
  groupFailed: text('Your message was not sent.'),
};

/**
 * The server names the other person's keys and how the conversation is protected. So nothing is sealed for keys that
 * this device has not pinned, nor where no message could be sent either.
 */
async function requireKnownReader(userId: number, target: SendTarget): Promise<void> {
  const protocol = await requireProtection(userId, target, wording);
  const { peerUserId, peerPublicKey, peerPqPublicKey } = target;
  const isPinned =
    protocol === 'OMR1' &&
    peerUserId &&
    peerPublicKey &&
    peerPqPublicKey &&
    (await isPinnedIdentity(userId, peerUserId, {
      p256PublicKey: peerPublicKey,
      mlKem768PublicKey: peerPqPublicKey,
    }));
  if (!isPinned) {
    throw new TogetherError('These keys are not known to be theirs.', 'UNKNOWN_KEYS');
  }
  await ownMessagesKnown(userId);
  requireSession(userId);
}

/** The request that creates an item. Sent again as it is, it creates no second one. */
export async function prepareTogetherBody(
  userId: number,
  form: NewTogetherItem,
  target: SendTarget,
  operationId: string,
): Promise<CreateTogetherRequest> {
  const { dialogId, peerPublicKey, peerPqPublicKey } = target;
  // The server has to compare its options with the answers.
  if (form.kind === 'agreement') return { ...form, dialogId, operationId };
  await requireKnownReader(userId, target);
  if (form.kind === 'memory') {
    const { payloadInput, ...others } = form;
    const payload = await sealTogetherPayload(payloadInput, peerPublicKey, peerPqPublicKey);
    return { ...others, dialogId, operationId, payload };
  }
  const { kind, rule, textInput } = form;
  const keys = [peerPublicKey, peerPqPublicKey] as const;
  const sealed = await sealConditionalText(textInput, dialogId, operationId, ...keys);
  return { kind, rule, dialogId, operationId, ...sealed };
}
