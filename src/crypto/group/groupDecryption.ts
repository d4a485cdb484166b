import type { OwnIdentity } from '../direct/handshake';

/** With a message id, the text is stored for this revision of the message and read from there again. */
export function decryptGroupMessage(
  _keys: OwnIdentity,
  _userId: number,
  _dialogId: number,
  _senderId: number,
  _wire: string,
  _messageId?: number | null,
  _revision = 1,
): Promise<{ plaintext: string }> {
  throw new Error('not built yet');
}
