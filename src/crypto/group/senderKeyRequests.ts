/*
 * Covers both sides of sending a sender key again: asking another member for a key that is missing
 * or unreadable, and answering such requests for the account's own keys. An answer passes the
 * checks on group level, membership and the right to that key before the seed is sealed and
 * uploaded. Cooldowns and running answers are kept in memory for the whole module, under names
 * that begin with the user id, so accounts don't get in each other's way.
 */
import type { SenderKeyRequest } from '@/contract/encryption';
import { pendingIdentityChanges } from '@/crypto/identity/identityChangeStore';
import { getGroupSecurity, requestSenderKeyResend } from '@/crypto/keyServer';
import { IdentityChangedError } from '@/crypto/protocol/direct/errors';
import type { OwnIdentity } from '@/crypto/protocol/direct/handshake';
import { type OwnSenderKey, senderKeySeedForRequest } from '@/crypto/protocol/group/senderKey';
import { strictGroupVerification } from '@/lib/buildSettings';
import { Cooldowns } from './cooldowns';
import { logGroupEncryptionFailure } from './diagnostics';
import { loadGroupState, withKeyExchange } from './groupStateStore';
import type { GroupMembership } from './membershipChain';
import { checkGroupMembership } from './membershipCheck';
import { membershipTime } from './membershipPublishing';
import { findOwnUpload, sealSenderKey, uploadSenderKey } from './senderKeyDistribution';

const HOUR = 60 * 60 * 1000;

const requestCooldowns = new Cooldowns();

/** Asks a member to send a key again. A request that fails may be made anew at once. */
export async function requestSenderKeyResendOnce(
  userId: number,
  dialogId: number,
  senderId: number,
  distributionId: string,
  { evenIfRecent = false } = {},
): Promise<void> {
  const request = `${userId}:${dialogId}:${senderId}:${distributionId}`;
  // The receipt code sets evenIfRecent once expired prekeys have been replaced, as the answer to
  // an earlier request may have been sealed for the old ones.
  if (requestCooldowns.isResting(request) && !evenIfRecent) return;
  // Starts before the request is sent, so that a parallel call for the same key stops at the check
  // above.
  requestCooldowns.start(request);
  try {
    await requestSenderKeyResend(dialogId, senderId, distributionId);
  } catch {
    requestCooldowns.end(request);
  }
}

/** Whether a key was meant for whoever asks for it. */
function mayHaveKey(
  userId: number,
  { recipientId, distributionId }: SenderKeyRequest,
  own: OwnSenderKey | null,
  membership: GroupMembership,
  changedAt: number | null,
): boolean {
  const isCurrent = own?.distributionId === distributionId;
  const key = isCurrent
    ? own
    : own?.earlier?.find((each) => each.distributionId === distributionId);
  // The list belongs to the key itself, so it also holds for earlier keys and needs no membership
  // history.
  if (key?.memberIds?.includes(recipientId)) return true;
  // Keys of older versions don't say for whom they were made.
  if (isCurrent && own.memberIds === undefined) {
    // Membership that last changed at 1000 is the same as when a key was created at 2000, so every
    // present member was meant to have it. A change at 3000 proves nothing and leaves the decision
    // to the history below.
    if (changedAt === null || changedAt <= own.createdAt) return true;
  }
  // An unverified membership yields an empty list and therefore a refusal.
  const since = membership.verified ? (membership.continuousMembers ?? []) : [];
  return since.includes(userId) && since.includes(recipientId);
}

/**
 * Unmet conditions end without an error. Only a refusal by mayHaveKey under a verified membership
 * is remembered; the others, such as a requester who isn't ready yet, are checked afresh next
 * time.
 */
async function answerRequest(
  keys: OwnIdentity,
  userId: number,
  request: SenderKeyRequest,
): Promise<void> {
  const { dialogId, recipientId, distributionId } = request;
  const security = await getGroupSecurity(dialogId);
  if (security.level !== 'senderkey') return;
  const history = { includeHistory: true };
  const membership = await checkGroupMembership(userId, dialogId, security, history);
  const requester = security.members.find(({ id }) => id === recipientId);
  if (strictGroupVerification && !membership.verified) return;
  if (!requester?.identityKey || !requester.ratchetReady) return;
  // Being in the server's member list is not enough: the checked membership has to name the
  // requester too.
  if (!membership.members.includes(recipientId)) return;
  const own = (await loadGroupState(userId, dialogId))?.own ?? null;
  const changedAt = membershipTime(security.membershipChangedAt);
  if (!mayHaveKey(userId, request, own, membership, changedAt)) {
    // Without a signed history the next answer may be another one.
    if (membership.verified) refusals.start(nameOf(userId, request));
    return;
  }

  // The seed comes from the local state if it is still there, and otherwise from the account's own
  // upload.
  const stored = senderKeySeedForRequest(own, distributionId);
  const seed = stored
    ? JSON.stringify(stored)
    : await findOwnUpload(keys, userId, dialogId, distributionId, own);
  if (seed === null) return;
  // The account gets an entry of its own as well, unless it is the requester, who would then be
  // listed twice.
  const recipients = recipientId === userId ? [requester] : [requester, { id: userId }];
  const entries = await Promise.all(
    recipients.map((each) => sealSenderKey(keys, userId, dialogId, distributionId, seed, each)),
  );
  await uploadSenderKey(userId, dialogId, { distributionId, entries });
}

const nameOf = (userId: number, { dialogId, recipientId, distributionId }: SenderKeyRequest) =>
  `${userId}:${dialogId}:${recipientId}:${distributionId}`;

/** The server repeats each request for a day, and newcomers ask for every key of the messages before them. */
const refusals = new Cooldowns(HOUR);
/**
 * Holds an answer only while it runs, so that repeated requests share one upload.
 */
const answers = new Map<string, Promise<void>>();

/** Sends the account's key again to a member for whom it was made; any other request stays unanswered. */
export function resendSenderKeyToMember(
  keys: OwnIdentity,
  userId: number,
  request: SenderKeyRequest,
): Promise<void> {
  const { dialogId, recipientId } = request;
  const name = nameOf(userId, request);
  if (refusals.isResting(name)) return Promise.resolve();
  // Nothing is awaited between this lookup and the set below, so two calls cannot both start an
  // answer.
  const running = answers.get(name);
  if (running !== undefined) return running;
  const answer = withKeyExchange(userId, dialogId, () => answerRequest(keys, userId, request))
    .catch((error: unknown) => {
      logGroupEncryptionFailure(userId, dialogId, recipientId, 'recover', error);
      if (error instanceof IdentityChangedError) pendingIdentityChanges.record(recipientId);
      // Thrown on so that every caller sharing this answer learns of the failure. The entry is
      // removed either way, and a later request tries again.
      throw error;
    })
    .finally(() => answers.delete(name));
  answers.set(name, answer);
  return answer;
}
