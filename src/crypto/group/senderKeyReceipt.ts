import type { OwnIdentity } from '../direct/handshake';
import type { SenderKeyRequest } from '../keyServer';

export interface GroupMembershipEvent {
  dialogId: number;
  /** `removed`, `left` or another change. */
  action: string;
  affectedUserId: number;
}

/** Answers how many keys were imported. */
export async function processAllSenderKeyDistributions(
  _keys: OwnIdentity,
  _userId: number,
  _dialogId?: number,
): Promise<number> {
  return 0;
}

export function clearSenderKeyFetchCooldowns(_userId: number, _dialogId?: number): void {}

export async function resendSenderKeyToMember(
  _keys: OwnIdentity,
  _userId: number,
  _request: SenderKeyRequest,
): Promise<void> {
  throw new Error('not built yet');
}

export async function handleGroupMembershipEvent(
  _userId: number,
  _event: GroupMembershipEvent,
): Promise<void> {}
