/*
 * Replaces the text of an own message on the server and then on this device. The new text is
 * sealed first where the conversation is protected, sent over REST with the revision it is based
 * on, and only after the answer written to the local store of texts and shown. When the answer is
 * lost or the revision no longer fits, the message is fetched again to see whether the new words
 * are there already. Each step after a wait has to allow for a session that has ended meanwhile.
 */
import { describeApiError, isApiError } from '@/api/errors';
import type { ChatMessage, MessageEdit } from '@/contract/messages';
import { encodePrivateTextPayload } from '@/crypto/protocol/privatePayload';
import { noteOpenedCopy } from '@/crypto/replay';
import { writePlaintext } from '@/crypto/vault/plaintextStore';
import { text } from '@/i18n/text';
import { editMessageRest, getMessage } from '@/messaging/api/messages';
import { readMessage } from '@/messaging/decrypt/messageText';
import { requireProtection } from '@/messaging/guards/downgrade';
import { useMessageStore } from '@/messaging/store/messageStore';
import { currentSession, type Session } from '@/session/session';
import { toast } from '@/ui/overlays/toast';
import { type SendTarget, sealOutgoing } from './sealOutgoing';
import { isUnanswered, lengthProblem, SendError } from './sendError';
import { untilAnswered } from './untilAnswered';

interface EditTextRequest extends SendTarget {
  /** An own text message that the server has. */
  message: ChatMessage;
  text: string;
}

const wording = {
  offline: text('Reconnect and try again.'),
  keysLocked: text('Unlock your encryption keys first.'),
  groupFailed: text('The encrypted edit could not be saved.'),
};

/** The message with its new text; what it answers, forwards and carries stays. */
async function withBody(message: ChatMessage, me: number, body: string): Promise<string> {
  // The old payload is opened first because the edit replaces it as a whole; sealing only the new
  // words would drop its other fields.
  const { privatePayload } = await readMessage(message, me);
  return encodePrivateTextPayload({ ...privatePayload, body });
}

/** What the server gets, and the text inside it when that is encrypted. */
async function protect(
  { userId }: Session,
  { message, text: body, ...target }: EditTextRequest,
): Promise<{ payload: Omit<MessageEdit, 'expectedRevision'>; inner?: string }> {
  const protocol = await requireProtection(userId, target, wording);
  // Without a protocol the words leave as they are. `inner` stays undefined, which later keeps
  // `saveEdit` from storing a private text.
  if (protocol === null) return { payload: { content: body } };
  // Only the words count, not the payload around them: 5000 characters pass, 5001 throw before
  // anything is sealed.
  const problem = lengthProblem(body);
  if (problem !== null) throw new SendError(text('Cannot edit'), problem, 'TEXT_TOO_LONG');
  const inner = await withBody(message, userId, body);
  const operationId = message.operationId ?? '';
  // No `isQueued` here, since an edit does not go through the outbox. Sealing therefore waits for
  // the account's own messages and for the key's step to reach the disk.
  const sealed = await sealOutgoing(protocol, userId, target, inner, operationId, wording);
  return { payload: sealed.payload, inner };
}

async function saveEdit(session: Session, request: EditTextRequest): Promise<void> {
  const { message, dialogId } = request;
  const patience = { isUnanswered, ended: session.ended, isWatched: true };
  // Only the sealing is handed over for another try. The request that saves stands outside, so it
  // is made once per call.
  const { payload, inner } = await untilAnswered(() => protect(session, request), patience);
  // A message without a revision counts as the first. If another device has moved it on to 2, an
  // edit based on 1 does not overwrite that.
  const expectedRevision = message.revision ?? 1;
  const { message: edited } = await editMessageRest(message.id, { ...payload, expectedRevision });
  const { id, content, revision } = edited;
  if (inner !== undefined) {
    // It is saved on the server, whatever happens here.
    const me = session.userId;
    const origin = { userId: me, dialogId, messageId: id, senderId: me, revision };
    await noteOpenedCopy(origin, { copy: payload.e2eeSelfCopy, operationId: edited.operationId });
    // Stored under the content and revision of the answer, so the text belongs to what the server
    // now holds. A failed write is swallowed: thrown, it would report a saved edit as failed.
    await writePlaintext(me, dialogId, id, inner, content, revision, me).catch(() => null);
  }
  // The text above is kept even after the session has ended, but the message store may serve
  // another account by now.
  if (session.ended.aborted) return;
  useMessageStore.getState().upsertIncoming(dialogId, { ...edited, _plaintext: inner });
}

/** Shows the message as it is now. True when it has the new words: only the answer was lost. */
async function isSavedAlready(session: Session, request: EditTextRequest): Promise<boolean> {
  const { message, dialogId, text: body } = request;
  const current = await getMessage(message.id);
  if (session.ended.aborted) return false;
  useMessageStore.getState().upsertIncoming(dialogId, current);
  // Compares the opened words, because the same text sealed twice gives different content.
  return (await readMessage(current, session.userId)).text === body;
}

function reportFailure(error: unknown): void {
  const code = isApiError(error) ? error.code : null;
  if (code === 'CONFLICT') {
    toast.error('Edit failed', 'It was changed on another device. Save again to replace that.');
  } else if (code === 'NOT_FOUND') {
    toast.error('Edit failed', 'It has been deleted. Your words are in the message field.');
  } else if (code === 'FORBIDDEN') {
    toast.error('Edit failed', describeApiError(error));
  } else if (!(error instanceof SendError)) {
    // Past this branch the error is known to be a `SendError`, so its `code` and `detail` can be
    // used below.
    toast.error('Edit failed', code === 'OFFLINE' ? wording.offline : undefined);
  } else if (error.code === 'PROTECTION_UNAVAILABLE') toast.error('Edit failed', error.detail);
  else if (error.isUnanswered) toast.error('Edit failed', wording.offline);
  else toast.error('Cannot edit', error.detail);
}

/** `outdated`: the message is another one by now, or gone. */
type EditOutcome = 'saved' | 'outdated' | 'failed';

/** Replaces the text of an own message. A failure has been reported by the time this resolves. */
export async function editTextMessage(request: EditTextRequest): Promise<EditOutcome> {
  const session = currentSession();
  if (session === null) {
    toast.error('Cannot edit', 'Sign in again to edit this message.');
    return 'failed';
  }
  try {
    await saveEdit(session, request);
    return 'saved';
  } catch (error) {
    const code = isApiError(error) ? error.code : '';
    const isOutdated = ['CONFLICT', 'NOT_FOUND'].includes(code);
    // A conflict can come from an own earlier attempt: it turned revision 1 into 2, its answer was
    // lost, and saving again with 1 is refused although the words are there.
    const mayBeSaved = isOutdated || code === 'OFFLINE';
    // If looking fails too, the first error is the one to report.
    if (mayBeSaved && (await isSavedAlready(session, request).catch(() => false))) return 'saved';
    // After a sign-out nobody is left to tell, so this failure is silent.
    if (session.ended.aborted) return 'failed';
    reportFailure(error);
    return isOutdated ? 'outdated' : 'failed';
  }
}
