import { bindServerEvents, connectSocket } from '@/api/socket';
import type { MessageAck, OperationFailure } from '@/contract/events';
import type { ChatMessage, SendMessagePayload } from '@/contract/messages';
import { decodePrivatePayload } from '@/crypto/protocol/privatePayload';
import { writePlaintext } from '@/crypto/vault/plaintextStore';
import { text } from '@/i18n/text';
import { translate } from '@/i18n/translate';
import { isPositiveId } from '@/lib/ids';
import { requireSameReaders } from '@/messaging/guards/audience';
import { currentSession, type Session } from '@/session/session';
import { ownMessagesKnown } from './overtakenKeys';
import { type SendTarget, sealForPeer } from './sealOutgoing';
import { SendError } from './sendError';

const PATIENCE = 15_000;

class ControlSendError extends Error {
  override readonly name = 'ControlSendError';
}

export interface ControlEvent extends SendTarget {
  myId: number;
  /** The private payload of the event. */
  plaintext: string;
}

interface PendingEvent {
  session: Session;
  dialogId: number;
  plaintext: string;
}

/** By operation id, from just before an event leaves until its wait is over. */
const pendingEvents = new Map<string, PendingEvent>();

/**
 * The plaintext of an own event whose echo arrives before its wait is over: this device could not decrypt
 * what it has encrypted for somebody else.
 */
export function getPendingControlPlaintext(
  userId: number,
  dialogId: number,
  tempId: string | null | undefined,
): string | undefined {
  const event = tempId ? pendingEvents.get(tempId) : undefined;
  const isAsked = event?.dialogId === dialogId && currentSession(userId) === event.session;
  return isAsked ? event.plaintext : undefined;
}

function requireSameAccount(session: Session): void {
  if (session.ended.aborted) throw new ControlSendError(translate('Account changed'));
}

async function seal(
  { myId, plaintext, ...target }: ControlEvent,
  tempId: string,
): Promise<SendMessagePayload> {
  try {
    await ownMessagesKnown(myId);
    const { payload } = await sealForPeer(myId, target, plaintext, tempId);
    await requireSameReaders(myId, target);
    return { ...payload, dialogId: target.dialogId, type: 'text', tempId };
  } catch (error) {
    const reason =
      error instanceof SendError
        ? error.title
        : text('Control events require an encrypted session');
    throw new ControlSendError(translate(reason), { cause: error });
  }
}

/** Sends the event and gives the message that the server made of it. */
function deliver(payload: SendMessagePayload, myId: number): Promise<ChatMessage> {
  const { tempId, dialogId } = payload;
  const socket = connectSocket();
  const listening = new AbortController();
  return new Promise((resolve, reject) => {
    function settle(end: () => void): void {
      clearTimeout(timer);
      listening.abort();
      end();
    }
    function onMessage(message: ChatMessage): void {
      const isEcho =
        message.operationId === tempId &&
        message.senderId === myId &&
        message.dialogId === dialogId &&
        isPositiveId(message.id);
      if (isEcho) settle(() => resolve(message));
    }
    function onAck(ack: MessageAck): void {
      if (ack.tempId === tempId) onMessage({ ...ack.message, operationId: tempId });
    }
    function onFail(failure: OperationFailure): void {
      if (failure.operationId !== tempId) return;
      settle(() => reject(new ControlSendError(failure.message)));
    }
    const timer = setTimeout(() => {
      const reason = translate('Reaction delivery could not be confirmed');
      settle(() => reject(new ControlSendError(reason)));
    }, PATIENCE);
    const send = () => socket.emit('send_message', payload);
    const handlers = {
      message_ack: onAck,
      new_message: onMessage,
      operation_failed: onFail,
      // The connection before may have broken with the event on its way; the server takes it only once.
      connect: send,
    };
    bindServerEvents(handlers, listening.signal);
    if (socket.connected) send();
  });
}

/**
 * Sends an encrypted event that shows no message, such as a reaction. It is sent once, past the outbox:
 * done means that the server has taken it and this device has kept its plaintext.
 */
export async function sendControlEvent(event: ControlEvent): Promise<void> {
  const { myId, dialogId, dialogType, plaintext } = event;
  if (dialogType !== 'direct') {
    throw new ControlSendError(translate('Control events are supported only in direct dialogs'));
  }
  if (decodePrivatePayload(plaintext)?.type !== 'ctrl') {
    throw new ControlSendError(translate('Invalid control event'));
  }
  const session = currentSession(myId);
  if (session === null) throw new ControlSendError(translate('Account changed'));
  const tempId = crypto.randomUUID();
  const payload = await seal(event, tempId);
  requireSameAccount(session);
  pendingEvents.set(tempId, { session, dialogId, plaintext });
  try {
    const { id, content, revision } = await deliver(payload, myId);
    requireSameAccount(session);
    await writePlaintext(myId, dialogId, id, plaintext, content, revision);
  } finally {
    pendingEvents.delete(tempId);
  }
}
