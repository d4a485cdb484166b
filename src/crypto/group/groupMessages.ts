import type { OwnIdentity } from '../direct/handshake';

export interface GroupMessage {
  /** The message's `content`. */
  wire: string;
  /** Members who still lack the account's key. */
  skippedUserIds: number[];
  skippedBecauseIdentityChanged: number[];
}

export function encryptGroupMessage(
  _keys: OwnIdentity,
  _userId: number,
  _dialogId: number,
  _plaintext: string,
): Promise<GroupMessage> {
  throw new Error('not built yet');
}
