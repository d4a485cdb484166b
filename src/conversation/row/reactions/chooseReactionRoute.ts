/*
 * Chooses how a reaction travels, with the server as the answer wherever encryption does not
 * apply. The checks on the conversation and the account come first, so the lookup of the contact's
 * capability runs only when its answer matters.
 */
import type { DialogType } from '@/contract/dialogs';
import { requireSendSecurityLevel } from '@/crypto/securityLevels';
import { currentSession } from '@/session/session';
import { hasVerifiedCapability } from './verifiedCapabilities';

type ReactionRoute = 'server' | 'encrypted';

export interface ReactionTarget {
  dialogId: number;
  dialogType: DialogType;
  myId: number;
  /**
   * Null leads to the server route, even in a direct conversation.
   */
  peerUserId: number | null;
}

/** Whether the server learns of a reaction, or only the other person. */
export async function chooseReactionRoute({
  dialogId,
  dialogType,
  myId,
  peerUserId,
}: ReactionTarget): Promise<ReactionRoute> {
  if (dialogType !== 'direct' || peerUserId === null) return 'server';
  if (currentSession(myId)?.user.encryptionMode === 'standard') return 'server';
  if ((await requireSendSecurityLevel(dialogId, dialogType)) === 'off') return 'server';
  return (await hasVerifiedCapability(myId, peerUserId, 'omp1-ctrl')) ? 'encrypted' : 'server';
}
