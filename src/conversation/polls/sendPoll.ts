/*
 * Creates a poll on the server, then sends the message that carries its id and choices. If the
 * message is reported as not sent, the poll is withdrawn again.
 */
import type { ChatArtifact } from '@/conversation/row/chatArtifact';
import type { SendText } from '@/messaging/send/sendText';
import { currentSession } from '@/session/session';
import { pollsApi } from './pollsApi';

/** Asks a conversation. The server is told how many choices there are, and no more. */
export async function sendPoll(
  dialogId: number,
  question: string,
  options: string[],
  sendText: SendText,
): Promise<boolean> {
  const session = currentSession();
  const operationId = crypto.randomUUID();
  const { id: pollId } = await pollsApi.create(dialogId, operationId, options.length);
  // The session may have ended while the poll was being created, and nothing is sent after that.
  if (session === null || session.ended.aborted) return false;
  const payload: ChatArtifact = { v: 1, kind: 'chat_poll', pollId, options };
  const isSent = await sendText(question, { operationId, payload });
  // A failed withdrawal is passed over: the caller still learns that the message was not sent.
  if (!isSent && !session.ended.aborted) await pollsApi.discard(pollId).catch(() => undefined);
  return isSent;
}
