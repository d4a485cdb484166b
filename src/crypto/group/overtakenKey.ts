import type { GroupEnvelope } from '@/crypto/protocol/group/senderKey';
import { giveUpOwnKey, loadGroupState, withGroupLock, withKeyExchange } from './groupStateStore';

/*
 * A restored backup and a copied browser profile hold a key whose messages have gone on without them. The others would
 * refuse what it seals as long used up, and the server could compare two texts under one key.
 */

const placeOf = (wire: string): Pick<GroupEnvelope, 'd' | 'i'> => JSON.parse(wire);

/** Whether two messages were sealed with the same key and nonce. */
export function isSealedAlike(a: string, b: string): boolean {
  const [one, other] = [placeOf(a), placeOf(b)];
  return one.d === other.d && one.i === other.i;
}

/**
 * Looks at a message of the account itself: when it gives the key away, the next one makes another. `isUsedTwice`:
 * another one waits here that was sealed alike.
 */
export async function noticeOwnGroupMessage(
  userId: number,
  dialogId: number,
  wire: string,
  isUsedTwice = false,
): Promise<void> {
  const { d, i } = placeOf(wire);
  const isOvertaken = async () => {
    const { own, overtaken } = (await loadGroupState(userId, dialogId)) ?? {};
    if (overtaken?.includes(d)) return false;
    return isUsedTwice || (own?.distributionId === d && i >= own.iteration);
  };
  // What is in memory may be behind another tab, which the locks tell.
  if (!(await isOvertaken())) return;
  if (!(await withGroupLock(userId, dialogId, isOvertaken))) return;
  await withKeyExchange(userId, dialogId, () =>
    withGroupLock(userId, dialogId, async () => {
      if (await isOvertaken()) await giveUpOwnKey(userId, dialogId, d);
    }),
  );
}

/** Whether a message that has not left yet was sealed with such a key. */
export async function isOvertakenGroupKey(
  userId: number,
  dialogId: number,
  wire: string,
): Promise<boolean> {
  const state = await withGroupLock(userId, dialogId, () => loadGroupState(userId, dialogId));
  return state?.overtaken?.includes(placeOf(wire).d) ?? false;
}
