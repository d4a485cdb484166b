import { startCall } from '@/calls/callScreens';
import type { CallType } from '@/calls/callStore';
import type { ConversationFacts } from './describeConversation';

/** Calls the other person of a conversation. Undefined where nobody can be called. */
export function callPerson(
  dialogId: number,
  { participant, isWithPerson, title }: ConversationFacts,
): ((type: CallType) => void) | undefined {
  if (!isWithPerson || participant === null) return;
  const { id, username, avatarUrl, publicKey, pqPublicKey } = participant;
  const peer = { id, name: title, username, avatarUrl, publicKey, pqPublicKey };
  return (type) => void startCall(dialogId, type, peer);
}
