import { useCallback } from 'react';
import { queryClient } from '@/api/queryClient';
import { queryKeys } from '@/api/queryKeys';
import { connectSocket } from '@/api/socket';
import { confettiBurst } from '@/appearance/celebrate';
import { playSendTone } from '@/appearance/sounds';
import type { ChatMessage, SendMessagePayload } from '@/contract/messages';
import { encodePrivateTextPayload } from '@/crypto/protocol/privatePayload';
import { text } from '@/i18n/text';
import { translate } from '@/i18n/translate';
import { applyMessageToDialogList } from '@/messaging/dialogs/dialogList';
import { textsAreTakenUp } from '@/messaging/drafts/unsentText';
import { requireProtection } from '@/messaging/guards/downgrade';
import { enqueueOutgoingMessage } from '@/messaging/outbox/outbox';
import { createLocalMessage } from '@/messaging/store/localMessage';
import { useMessageStore } from '@/messaging/store/messageStore';
import { uploadControllers } from '@/messaging/uploads/uploadRegistry';
import { useAuthStore } from '@/session/authStore';
import { currentSession, type Session } from '@/session/session';
import { toast } from '@/ui/overlays/toast';
import { type SendTarget, sealOutgoing, warnOfSkippedMembers } from './sealOutgoing';
import { isUnanswered, lengthProblem, SendError } from './sendError';
import { untilAnswered } from './untilAnswered';

/** In the language of the app. */
export interface SendFailure {
  title: string;
  detail: string;
  code: string;
}

export interface SendTextOptions {
  replyToMessageId?: number;
  /** Application data of the message, such as a card; a record travels as JSON text. */
  payload?: string | Record<string, unknown>;
  operationId?: string;
  onFailure?: (failure: SendFailure) => void;
  /** Without a connection the message waits for it, where only the server can tell how to seal it. */
  waitsForConnection?: boolean;
}

interface SendTextRequest extends SendTarget, SendTextOptions {
  text: string;
  forwardedFrom?: { id: number; senderUsername?: string | null };
  /** When it was sent in a page that is closed by now. */
  leftAt?: number;
  /** Asked when it can leave, where the keys of its reader are not known. */
  findTarget?: () => Promise<SendTarget>;
}

const wording = {
  offline: text('Your message was not sent. Reconnect and try again.'),
  keysLocked: text('Unlock your keys in Settings → Security to send.'),
  groupFailed: text('Your message was not sent.'),
};

interface Place {
  dialogId: number;
  writtenAt: number;
}

/** Texts on their way to the outbox, each with what settles at the end of it. */
const waiting = new Map<Place, Promise<unknown>>();

/** They arrive as they were written, also those that another page has left only now. */
async function whenFirst({ dialogId, writtenAt }: Place): Promise<void> {
  const isEarlier = ([other]: [Place, unknown]) =>
    other.dialogId === dialogId && other.writtenAt < writtenAt;
  for (
    let earlier = [...waiting].find(isEarlier);
    earlier;
    earlier = [...waiting].find(isEarlier)
  ) {
    await earlier[1].catch(() => undefined);
  }
}

function notPrepared(detail: string = text('Your message was not sent. Try again.')): SendError {
  return new SendError(text('Could not prepare message'), detail, 'MESSAGE_PREPARATION_FAILED');
}

function reportFailure(error: unknown, onFailure: SendTextOptions['onFailure']): void {
  const { title, detail, code } = error instanceof SendError ? error : notPrepared();
  onFailure?.({ title: translate(title), detail: translate(detail), code });
  toast.error(title, detail);
}

interface TextMessage {
  row: ChatMessage;
  payload: SendMessagePayload;
  /** What is encrypted in a private conversation. */
  inner: string;
}

/** Everything about a private message travels inside its encrypted body, and is shown from there. */
function preparePrivate(request: SendTextRequest, body: string, appData?: string) {
  const problem = lengthProblem(body);
  if (problem !== null) throw notPrepared(problem);
  const { replyToMessageId, forwardedFrom } = request;
  const inner = encodePrivateTextPayload({
    body,
    replyToMessageId,
    forwardedFrom,
    payload: appData,
  });
  return {
    row: { e2eeEncrypted: true, _plaintext: inner },
    payload: { content: '' },
    inner,
  };
}

function preparePlain(request: SendTextRequest, body: string, appData?: string) {
  const { replyToMessageId, forwardedFrom = null } = request;
  return {
    row: {
      content: body,
      payload: appData ?? null,
      forwardedFrom: forwardedFrom && { senderUsername: null, ...forwardedFrom },
      _plaintext: body,
    },
    payload: {
      content: body,
      payload: appData,
      replyToMessageId,
      forwardedFromMessageId: forwardedFrom?.id,
    },
    inner: body,
  };
}

function prepare({ user }: Session, request: SendTextRequest, body: string): TextMessage {
  const { dialogId, dialogType, payload, operationId = crypto.randomUUID() } = request;
  const appData = typeof payload === 'object' ? JSON.stringify(payload) : payload;
  const prepareFor = dialogType === 'channel' ? preparePlain : preparePrivate;
  const prepared = prepareFor(request, body, appData);
  const type = 'text';
  return {
    row: createLocalMessage(user, operationId, { dialogId, type, ...prepared.row }),
    payload: { dialogId, type, tempId: operationId, ...prepared.payload },
    inner: prepared.inner,
  };
}

/** Encrypts and queues, unless the account has been left meanwhile, or the message taken back. */
async function protectAndQueue(
  { userId, ended }: Pick<Session, 'userId' | 'ended'>,
  target: SendTarget,
  { row, payload, inner }: TextMessage,
): Promise<void> {
  const { dialogId, dialogType } = target;
  const { tempId } = payload;
  const protocol = await requireProtection(userId, target, wording);
  const sealed =
    protocol &&
    (await sealOutgoing(protocol, userId, target, inner, tempId, wording, { isQueued: true }));
  if (ended.aborted) return;
  const optimistic = { ...row, ...sealed?.row };
  useMessageStore.getState().addOptimistic(dialogId, optimistic);
  queryClient.setQueryData(queryKeys.dialogs, (dialogs) =>
    applyMessageToDialogList(dialogs, optimistic),
  );
  await enqueueOutgoingMessage({
    userId,
    sessionVersion: useAuthStore.getState().sessionVersion,
    tempId,
    dialogId,
    dialogType,
    payload: { ...payload, ...sealed?.payload },
    optimistic,
    sealedBy: sealed?.sealedBy,
  });
  warnOfSkippedMembers(sealed?.skippedMembers ?? 0);
}

/** True when the message is queued, or its author has taken it back; a failure has been reported by then. */
export async function sendTextMessage(request: SendTextRequest): Promise<boolean> {
  const { dialogId, leftAt, findTarget, onFailure } = request;
  const body = request.text.trim();
  const session = currentSession();
  if (body === '' || session === null) return false;
  connectSocket();
  const { userId } = session;
  const takenBack = new AbortController();
  const ended = AbortSignal.any([session.ended, takenBack.signal]);
  let operationId = '';
  try {
    const message = prepare(session, request, body);
    operationId = message.payload.tempId;
    useMessageStore.getState().addOptimistic(dialogId, message.row);
    // Whoever deletes the row takes it back, as they do a file.
    uploadControllers.set(operationId, takenBack);
    const place = { dialogId, writtenAt: leftAt ?? -message.row.id };
    const protect = async () => {
      await textsAreTakenUp();
      await whenFirst(place);
      const target = (await findTarget?.()) ?? request;
      await protectAndQueue({ userId, ended }, target, message);
    };
    // Who may read a group is asked before each message, and with which keys somebody reads before the first one to them.
    const isWatched = !request.waitsForConnection;
    const queued = untilAnswered(protect, { isUnanswered, ended, isWatched });
    waiting.set(place, queued);
    await queued.finally(() => waiting.delete(place));
    ended.throwIfAborted();
  } catch (error) {
    if (ended.aborted) return !session.ended.aborted;
    if (operationId) useMessageStore.getState().removeOptimistic(dialogId, operationId);
    reportFailure(error, onFailure);
    return false;
  } finally {
    uploadControllers.delete(operationId);
  }
  playSendTone();
  if (body === '🎉') confettiBurst();
  return true;
}

export type SendText = (text: string, options?: SendTextOptions) => Promise<boolean>;

/** `sendTextMessage` for one conversation; the same function while the conversation stays the same. */
export function useComposerSend({
  dialogId,
  dialogType,
  peerPublicKey,
  peerPqPublicKey,
  peerUserId,
}: SendTarget): SendText {
  return useCallback(
    (text, options) =>
      sendTextMessage({
        ...options,
        dialogId,
        dialogType,
        peerPublicKey,
        peerPqPublicKey,
        peerUserId,
        text,
      }),
    [dialogId, dialogType, peerPublicKey, peerPqPublicKey, peerUserId],
  );
}
