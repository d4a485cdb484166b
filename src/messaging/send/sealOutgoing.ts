import { isApiError } from '@/api/errors';
import type { ChatMessage, SendMessagePayload } from '@/contract/messages';
import { encryptOutgoingMessage } from '@/crypto/direct/outgoing';
import { encryptGroupMessage } from '@/crypto/group/groupMessages';
import { useE2eeStore } from '@/crypto/identity/e2eeStore';
import { ownKeys, whenKeysAreOpen } from '@/crypto/identity/ownKeys';
import { GroupKeyError } from '@/crypto/protocol/group/groupKeyError';
import { GroupStateError } from '@/crypto/protocol/group/membershipState';
import { text } from '@/i18n/text';
import { translate } from '@/i18n/translate';
import type { Audience } from '@/messaging/guards/audience';
import { currentSession, requireSession } from '@/session/session';
import { isStorageFull } from '@/storage/storageFailure';
import { toast } from '@/ui/overlays/toast';
import { ownMessagesKnown } from './overtakenKeys';
import { deviceFull, notVerified, SendError } from './sendError';

/** A conversation as the ways of sending need it. */
export interface SendTarget extends Audience {
  peerPublicKey?: string | null;
  peerPqPublicKey?: string | null;
}

/** What people read when something that only time or they themselves can change stands in the way. */
export interface SealWording {
  offline: string;
  keysLocked: string;
  groupFailed: string;
}

export interface SealedMessage {
  payload: Pick<SendMessagePayload, 'content'> & Partial<SendMessagePayload>;
  row: Partial<ChatMessage>;
  /** The account's public key that a message of a group was sealed with, which names none itself. */
  sealedBy?: string;
  /** Members who cannot read it before the user has confirmed their new security code. */
  skippedMembers: number;
}

const savedMessagesDetails: Readonly<Partial<Record<string, string>>> = {
  SIGNING_KEY_CONFLICT: text(
    'This device’s encryption identity needs recovery. Open Settings → Security and restore your encryption keys before saving messages.',
  ),
  SESSION_FAILED: text(
    'Could not prepare your encrypted Saved Messages session. Reconnect and try again.',
  ),
};

interface SealOptions {
  /**
   * The message leaves through the outbox, which takes the step of the key to the disk together with the message.
   * Whatever leaves another way waits for the disk here: after a power cut, the key would seal a second message.
   */
  isQueued?: boolean;
}

/** The account's own are those of this moment: whoever writes right after a start had none to hand over yet. */
function keysOfReader(userId: number, target: SendTarget) {
  const { peerUserId, peerPublicKey = null, peerPqPublicKey = null } = target;
  if (peerUserId !== userId) return { peerPublicKey, peerPqPublicKey };
  const { publicKeyB64, pqPublicKeyB64 } = useE2eeStore.getState();
  return { peerPublicKey: publicKeyB64, peerPqPublicKey: pqPublicKeyB64 };
}

export async function sealForPeer(
  userId: number,
  target: SendTarget,
  body: string,
  operationId: string,
  { isQueued }: SealOptions = {},
): Promise<SealedMessage> {
  const { peerUserId = null } = target;
  const result = await encryptOutgoingMessage({
    level: 'ratchet',
    body,
    userId,
    peerUserId,
    ...keysOfReader(userId, target),
    historyBinding: operationId,
    isQueued,
  });
  if (!result.ok) {
    const { title, detail, code, isUnanswered } = result;
    const ownDetail = peerUserId === userId ? savedMessagesDetails[code] : undefined;
    throw new SendError(title, ownDetail ?? detail, code, isUnanswered);
  }
  const { content, protocol, senderPublicKey, peerPublicKey: sealedFor } = result.envelope;
  const { selfCopy, recipientCopy } = result.envelope;
  if (protocol !== 'OMR1') throw new Error('A private message came out of encryption unprotected');
  return {
    payload: {
      content,
      e2eeProtocol: protocol,
      e2eeSenderPublicKey: senderPublicKey,
      e2eePeerPublicKey: sealedFor,
      e2eeSelfCopy: selfCopy,
      e2eeRecipientCopy: recipientCopy,
    },
    row: {
      content,
      e2eeEncrypted: true,
      e2eeProtocol: protocol,
      e2eeSenderPublicKeyAtSend: senderPublicKey ?? null,
      e2eePeerPublicKeyAtSend: sealedFor ?? null,
    },
    skippedMembers: 0,
  };
}

function groupFailure(error: unknown, { offline, groupFailed }: SealWording): SendError {
  // Who may read a group is asked before each message.
  if (isApiError(error) && error.isRetryable) return notVerified(offline, true);
  if (isStorageFull(error)) return deviceFull();
  const keyCode = error instanceof GroupKeyError ? error.code : null;
  const isIdentityChange = keyCode === 'GROUP_MEMBER_IDENTITY_CHANGED';
  const speaksForItself =
    isIdentityChange || keyCode === 'GROUP_DISTRIBUTION_FAILED' || error instanceof GroupStateError;
  let detail = groupFailed;
  if (keyCode === 'GROUP_MEMBERS_NOT_READY') {
    detail = text('Some members have not finished setting up encryption yet.');
  } else if (speaksForItself) {
    detail = (error as Error).message;
  }
  const title = isIdentityChange ? text('Security code changed') : text('Encryption failed');
  return new SendError(title, detail, 'GROUP_ENCRYPTION_FAILED');
}

async function sealForGroup(
  userId: number,
  dialogId: number,
  body: string,
  wording: SealWording,
  options: SealOptions,
): Promise<SealedMessage> {
  const keys = ownKeys(currentSession(userId));
  if (keys === null) {
    throw new SendError(text('Encryption locked'), wording.keysLocked, 'KEYS_LOCKED');
  }
  try {
    const { wire, skippedBecauseIdentityChanged } = await encryptGroupMessage(
      keys,
      userId,
      dialogId,
      body,
      options,
    );
    return {
      payload: { content: wire, e2eeProtocol: 'OGS1' },
      row: { content: wire, e2eeEncrypted: true, e2eeProtocol: 'OGS1' },
      sealedBy: keys.publicKeyB64,
      skippedMembers: skippedBecauseIdentityChanged.length,
    };
  } catch (error) {
    throw groupFailure(error, wording);
  }
}

/** Encrypts the body of a message for everybody who may read the conversation. */
export async function sealOutgoing(
  protocol: 'OMR1' | 'OGS1',
  userId: number,
  target: SendTarget,
  body: string,
  operationId: string,
  wording: SealWording,
  options: SealOptions = {},
): Promise<SealedMessage> {
  await whenKeysAreOpen(userId);
  // What is queued is looked at when it leaves.
  if (!options.isQueued) await ownMessagesKnown(userId);
  // The keys that are open by now may be those of the next account.
  requireSession(userId);
  return protocol === 'OMR1'
    ? sealForPeer(userId, target, body, operationId, options)
    : sealForGroup(userId, target.dialogId, body, wording, options);
}

export function warnOfSkippedMembers(count: number): void {
  if (count === 0) return;
  toast.warning(
    'Sent without some members',
    translate(
      '{0} member(s) changed their security code. Confirm the new code above so they can read new messages.',
      [count],
    ),
  );
}
