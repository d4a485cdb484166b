import type { ChatMessage, MessageSender } from '@/contract/messages';
import { translate } from '@/i18n/translate';
import { isRoomRecording } from './placement';

const nobody: MessageSender = {
  username: '',
  displayName: '',
  avatarUrl: null,
  publicKey: null,
  platformRole: 'user',
};

/** Rows are drawn anew for another object. */
const recordings = new WeakMap<ChatMessage, ChatMessage>();

/** The message as people may see it: the recording of a room is nobody's words, whoever the server names. */
export function withProvenSender(message: ChatMessage): ChatMessage {
  if (!isRoomRecording(message)) return message;
  const displayName = translate('Room recording');
  const known = recordings.get(message);
  if (known?.sender.displayName === displayName) return known;
  const shown = { ...message, senderId: 0, sender: { ...nobody, displayName } };
  recordings.set(message, shown);
  return shown;
}
