import type { GroupRole } from '@/messaging/records';

export type PublishResult =
  | { published: true; epoch: number }
  | { published: false; reason: 'no_identity' | 'not_admin' | 'unchanged' }
  | { published: false; reason: 'disabled' | 'error' | 'conflict'; error?: unknown };

export interface RosterEntry {
  id: number;
  /** Missing: `member`. */
  role?: GroupRole;
}

export interface MembershipChange {
  kind: 'add' | 'remove' | 'role';
  memberId: number;
  role?: GroupRole;
}

/** Signs the wanted membership. Reports failures through `reason`, and never throws. */
export async function publishGroupState(
  _userId: number,
  _dialogId: number,
  _wanted: { members: readonly number[]; admins: readonly number[] },
): Promise<PublishResult> {
  throw new Error('not built yet');
}

/** `roster` as it was before the change. Reports failures through `reason`, and never throws. */
export async function publishGroupStateAfterChange(
  _userId: number,
  _dialogId: number,
  _roster: readonly RosterEntry[],
  _change: MembershipChange,
): Promise<PublishResult> {
  throw new Error('not built yet');
}
