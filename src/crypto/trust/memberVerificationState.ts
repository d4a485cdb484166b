import type { GroupSecurity } from '../keyServer';

export type MemberVerificationState = 'verified' | 'changed' | 'unverified' | 'not-ready';

/** Pins the member's keys when they are seen for the first time. */
export async function memberVerificationState(
  _myUserId: number,
  _member: GroupSecurity['members'][number],
): Promise<MemberVerificationState> {
  throw new Error('not built yet');
}
