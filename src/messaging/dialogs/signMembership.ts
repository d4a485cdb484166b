import { PAUSES } from '@/api/askAgain';
import { isApiError } from '@/api/errors';
import { queryClient } from '@/api/queryClient';
import { loadGroupState } from '@/crypto/group/groupStateStore';
import {
  latestGroupState,
  type PublishResult,
  publishGroupState,
  publishGroupStateAfterChange,
  type RosterChange,
} from '@/crypto/group/membershipPublishing';
import { membersOf } from '@/messaging/api/groups';
import { dialogQuery, rosterQuery } from '@/messaging/api/queries';
import { requireSession } from '@/session/session';
import { toast } from '@/ui/overlays/toast';

/** Nothing in a channel is encrypted. What cannot be read is taken for a group. */
async function isChannel(dialogId: number): Promise<boolean> {
  const dialog = await queryClient.fetchQuery(dialogQuery(dialogId)).catch(() => null);
  return dialog?.type === 'channel';
}

/** A busy server answers like one that keeps no signed lists. */
async function hasSignedList(userId: number, dialogId: number): Promise<boolean> {
  if ((await loadGroupState(userId, dialogId))?.seenMembership?.epoch) return true;
  return (await latestGroupState(dialogId).catch(() => null)) !== null;
}

/** Why the signature is missing; null where it is not, or nobody waits for one of this device. */
function failureOf(signed: PublishResult): unknown {
  if (signed.published || !('error' in signed)) return null;
  const { error } = signed;
  return isApiError(error) && error.serverCode === 'FEATURE_DISABLED' ? null : error;
}

/** Answers whether this device has signed it just now. Throws when it could not, however often it was tried. */
async function untilSigned(
  userId: number,
  dialogId: number,
  sign: () => Promise<PublishResult>,
): Promise<boolean> {
  for (let tries = 0; ; tries += 1) {
    requireSession(userId);
    const signed = await sign();
    const error = failureOf(signed);
    if (error === null) {
      // Only the answer to an earlier try was lost.
      return signed.published || (tries > 0 && signed.reason === 'unchanged');
    }
    const pause = PAUSES[tries];
    if (pause === undefined || !isApiError(error) || !error.isRetryable) {
      const mayBeOff = !signed.published && signed.reason === 'disabled';
      if (mayBeOff && !(await hasSignedList(userId, dialogId))) return false;
      throw error;
    }
    await new Promise((resolve) => setTimeout(resolve, pause));
  }
}

/** Those who write ask the signed list who may read: nobody is in a group before they are in there. */
export function signNewGroup(userId: number, dialogId: number, members: readonly number[]) {
  const signed = { members, admins: [userId] };
  return untilSigned(userId, dialogId, () => publishGroupState(userId, dialogId, signed));
}

export async function signMembership(
  userId: number,
  dialogId: number,
  change: RosterChange,
): Promise<boolean> {
  if (await isChannel(dialogId)) return false;
  // Without the list, the signed history says who is in the group.
  const answer = await queryClient.fetchQuery(rosterQuery(dialogId)).catch(() => []);
  return untilSigned(userId, dialogId, () =>
    publishGroupStateAfterChange(userId, dialogId, membersOf(answer), change),
  );
}

export function warnOfMissingSignature(): void {
  toast.error(
    'Signed membership record not updated',
    'Other members may refuse to send until an admin retries.',
  );
}

/** For what the server has done already. */
export async function signOrWarn(
  userId: number,
  dialogId: number,
  change: RosterChange,
): Promise<void> {
  try {
    await signMembership(userId, dialogId, change);
  } catch {
    requireSession(userId);
    warnOfMissingSignature();
  }
}
