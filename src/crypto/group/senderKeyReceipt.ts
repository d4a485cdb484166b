import { decryptDirectMessage, isSessionOrRatchetError } from '@/crypto/direct/directMessages';
import { IdentityChangedError } from '@/crypto/direct/errors';
import type { OwnIdentity } from '@/crypto/direct/handshake';
import { getPeerIdentityPin, observePeerIdentity } from '@/crypto/direct/peerPins';
import { isSelfSealed, openSelfSealed } from '@/crypto/envelopes/selfSeal';
import { pendingIdentityChanges } from '@/crypto/identity/identityChangeStore';
import { requireSignedIn } from '@/crypto/identity/signedIn';
import {
  acknowledgeSenderKeyDistributions,
  type GroupSecurity,
  getGroupSecurity,
  listSenderKeyDistributions,
  requestSenderKeyResend,
  type SenderKeyDistributionRow,
  type SenderKeyRequest,
} from '@/crypto/keyServer';
import { strictGroupVerification } from '@/lib/buildSettings';
import { safeStorage } from '@/lib/storage';
import { logGroupEncryptionFailure } from './diagnostics';
import {
  deleteGroupKeys,
  loadGroupState,
  markMemberUndelivered,
  removeGroupReceiver,
  saveGroupReceiverKeys,
  saveOwnSenderKey,
  withGroupLock,
  withKeyExchange,
} from './groupStateStore';
import { groupKeyHistoryBinding, openGroupKeyHistoryCopy } from './keyHistory';
import type { GroupMembership } from './membershipChain';
import { checkGroupMembership, isOpenToAll } from './membershipCheck';
import { membershipTime, reconcileWithServer } from './membershipPublishing';
import {
  importSenderKeyDistribution,
  type OwnSenderKey,
  type ReceiverSenderKey,
  senderKeySeedForRequest,
} from './senderKey';
import {
  findOwnUpload,
  isDistributionOf,
  sealSenderKey,
  uploadSenderKey,
} from './senderKeyDistribution';

export interface GroupMembershipEvent {
  dialogId: number;
  /** `removed`, `left` or another change. */
  action: string;
  affectedUserId: number;
}

const PAGE = 200;
const HOUR = 60 * 60 * 1000;

export async function getReceiverSenderKey(
  userId: number,
  dialogId: number,
  senderId: number,
  distributionId: string,
): Promise<ReceiverSenderKey | null> {
  const receivers = (await loadGroupState(userId, dialogId))?.receivers;
  const filed = receivers?.[`${senderId}:${distributionId}`];
  if (filed !== undefined) return filed;
  const current = receivers?.[senderId];
  return current?.distributionId === distributionId ? current : null;
}

/** Things that are not done again for a while. */
class Cooldowns {
  private static readonly limit = 256;
  private readonly until = new Map<string, number>();

  constructor(private readonly length = 15_000) {}

  isResting(key: string): boolean {
    return Date.now() < (this.until.get(key) ?? 0);
  }

  start(key: string): void {
    if (this.until.size >= Cooldowns.limit) this.until.clear();
    this.until.set(key, Date.now() + this.length);
  }

  end(key: string): void {
    this.until.delete(key);
  }

  endAll(prefix = ''): void {
    for (const key of this.until.keys()) if (key.startsWith(prefix)) this.until.delete(key);
  }
}

/** When a missing key was last looked for on the server, by `<userId>:<dialogId>:…`. */
export const fetchCooldowns = new Cooldowns();

export function clearSenderKeyFetchCooldowns(userId: number, dialogId?: number): void {
  fetchCooldowns.endAll(dialogId === undefined ? `${userId}:` : `${userId}:${dialogId}:`);
}

const requestCooldowns = new Cooldowns();

/** Asks a member to send a key again. A request that fails may be made anew at once. */
export async function requestSenderKeyResendOnce(
  userId: number,
  dialogId: number,
  senderId: number,
  distributionId: string,
): Promise<void> {
  const request = `${userId}:${dialogId}:${senderId}:${distributionId}`;
  if (requestCooldowns.isResting(request)) return;
  requestCooldowns.start(request);
  try {
    await requestSenderKeyResend(dialogId, senderId, distributionId);
  } catch {
    requestCooldowns.end(request);
  }
}

/**
 * A forced repair replaces all published prekeys. A row that nobody can read stays on the server, and would
 * force one at every visit.
 */
function claimForcedRepair(userId: number, rowId: number): boolean {
  const key = `osmire.forced-prekey-repair.user-${userId}`;
  const [repairedAt = 0, lastRowId = 0] = (safeStorage.get(key) ?? '').split(' ').map(Number);
  const isRecent = Math.abs(Date.now() - repairedAt) < HOUR;
  return !isRecent && rowId > lastRowId && safeStorage.set(key, `${Date.now()} ${rowId}`);
}

async function recoverFromFailure(
  userId: number,
  { id, dialogId, senderId, distributionId, ciphertext }: SenderKeyDistributionRow,
  error: unknown,
): Promise<void> {
  logGroupEncryptionFailure(userId, dialogId, senderId, 'receive', error, ciphertext);
  if (error instanceof IdentityChangedError) {
    pendingIdentityChanges.record(senderId);
    // Not awaited: it waits for the end of this very exchange.
    markMemberUndelivered(userId, senderId).catch(() => undefined);
  } else if (!isSessionOrRatchetError(error)) {
    return;
  } else if (error.code === 'RATCHET_DECRYPT_FAILED' && claimForcedRepair(userId, id)) {
    await repairPrekeys(userId, { force: true });
  } else if (error.code === 'SESSION_PREKEY_EXPIRED') {
    const repaired = await repairPrekeys(userId, { repairMissingPublishedKeys: true });
    if (repaired) requestCooldowns.end(`${userId}:${dialogId}:${senderId}:${distributionId}`);
  }
  requestSenderKeyResendOnce(userId, dialogId, senderId, distributionId);
}

async function repairPrekeys(
  userId: number,
  options: { force?: boolean; repairMissingPublishedKeys?: boolean },
): Promise<boolean> {
  try {
    const { repairPrekeyCollision } = await import('@/crypto/prekeys/repair');
    return await repairPrekeyCollision(userId, options);
  } catch {
    return false;
  }
}

type ReadSecurity = () => Promise<GroupSecurity>;

/** The text of a distribution; null for an own row that no device of the account can open alone. */
async function openDistribution(
  keys: OwnIdentity,
  userId: number,
  { dialogId, senderId, distributionId, ciphertext, historyCiphertext }: SenderKeyDistributionRow,
  readSecurity: ReadSecurity,
): Promise<string | null> {
  if (senderId === userId) {
    if (!isSelfSealed(ciphertext)) return null;
    return openSelfSealed(keys.privateKey, keys.publicKeyB64, ciphertext);
  }
  if (historyCiphertext) {
    try {
      const pin = await getPeerIdentityPin(userId, senderId);
      const listed = async () =>
        (await readSecurity()).members.find(({ id }) => id === senderId)?.identityKey;
      const senderKey = pin?.p256PublicKey ?? (await listed()) ?? '';
      const binding = groupKeyHistoryBinding(dialogId, senderId, userId, distributionId);
      const opened = await openGroupKeyHistoryCopy(keys, historyCiphertext, senderKey, binding);
      // Whoever only reads would else believe any key that the server lists next.
      if (pin === undefined) {
        await observePeerIdentity(userId, senderId, { p256PublicKey: senderKey });
      }
      return opened;
    } catch {
      // The same key came over the pairwise channel too.
    }
  }
  const { plaintext } = await decryptDirectMessage(keys, userId, senderId, ciphertext, undefined, {
    oneShot: true,
  });
  return plaintext;
}

/** Answers how many keys were imported. Part of a key exchange. */
export async function processSenderKeyDistributions(
  keys: OwnIdentity,
  userId: number,
  dialogId: number,
  rows: readonly SenderKeyDistributionRow[],
): Promise<number> {
  // The rows may be those of the next account, which would never be offered them again.
  requireSignedIn(userId);
  const collected: number[] = [];
  const imported: ReceiverSenderKey[] = [];
  const failures: [SenderKeyDistributionRow, unknown][] = [];
  let security: Promise<GroupSecurity> | undefined;
  const readSecurity = () => {
    security ??= getGroupSecurity(dialogId);
    return security;
  };

  for (const row of rows) {
    const { id, senderId, distributionId } = row;
    try {
      if (!(await getReceiverSenderKey(userId, dialogId, senderId, distributionId))) {
        const opened = await openDistribution(keys, userId, row, readSecurity);
        const distribution: unknown = opened && JSON.parse(opened);
        if (!isDistributionOf(distribution, { ...row, dialogId })) continue;
        imported.push(importSenderKeyDistribution(distribution));
      }
      collected.push(id);
    } catch (error) {
      failures.push([row, error]);
    }
  }
  if (imported.length > 0) {
    // All at once: each write seals everything that is known of the group.
    await withGroupLock(userId, dialogId, () => saveGroupReceiverKeys(userId, dialogId, imported));
    fetchCooldowns.endAll();
  }
  // What is not acknowledged is offered again.
  if (collected.length > 0) await acknowledgeSenderKeyDistributions(collected).catch(() => null);
  for (const [row, error] of failures) await recoverFromFailure(userId, row, error);
  return imported.length;
}

/** Collects the keys that wait on the server, for one group or for all. Answers how many were imported. */
export async function processAllSenderKeyDistributions(
  keys: OwnIdentity,
  userId: number,
  dialogId?: number,
): Promise<number> {
  let imported = 0;
  let afterId = 0;
  for (;;) {
    const query = { afterId: afterId || undefined };
    const { distributions } = await listSenderKeyDistributions(dialogId, query);
    for (const group of new Set(distributions.map((row) => row.dialogId))) {
      const rows = distributions.filter((row) => row.dialogId === group);
      imported += await withKeyExchange(userId, group, () =>
        processSenderKeyDistributions(keys, userId, group, rows),
      );
    }
    const highestId = Math.max(0, ...distributions.map(({ id }) => id));
    if (highestId <= afterId || distributions.length < PAGE) return imported;
    afterId = highestId;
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
  if (key?.memberIds?.includes(recipientId)) return true;
  // Keys of older versions don't say for whom they were made.
  if (isCurrent && own.memberIds === undefined) {
    if (changedAt === null || changedAt <= own.createdAt) return true;
  }
  const since = membership.verified ? (membership.continuousMembers ?? []) : [];
  return since.includes(userId) && since.includes(recipientId);
}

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
  if (!membership.members.includes(recipientId)) return;
  const own = (await loadGroupState(userId, dialogId))?.own ?? null;
  const changedAt = membershipTime(security.membershipChangedAt);
  if (!mayHaveKey(userId, request, own, membership, changedAt)) {
    // Without a signed history the next answer may be another one.
    if (membership.verified) refusals.start(nameOf(userId, request));
    return;
  }

  const stored = senderKeySeedForRequest(own, distributionId);
  const seed = stored
    ? JSON.stringify(stored)
    : await findOwnUpload(keys, userId, dialogId, distributionId, own);
  if (seed === null) return;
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
  const running = answers.get(name);
  if (running !== undefined) return running;
  const answer = withKeyExchange(userId, dialogId, () => answerRequest(keys, userId, request))
    .catch((error: unknown) => {
      logGroupEncryptionFailure(userId, dialogId, recipientId, 'recover', error);
      if (error instanceof IdentityChangedError) pendingIdentityChanges.record(recipientId);
      throw error;
    })
    .finally(() => answers.delete(name));
  answers.set(name, answer);
  return answer;
}

const hasGone = (action: string) => action === 'removed' || action === 'left';

async function followMembership(
  userId: number,
  { dialogId, action, affectedUserId }: GroupMembershipEvent,
): Promise<void> {
  const isGone = hasGone(action);
  if (isGone && affectedUserId === userId) {
    return withGroupLock(userId, dialogId, () => deleteGroupKeys(userId, dialogId));
  }
  await withGroupLock(userId, dialogId, async () => {
    if (isGone) await removeGroupReceiver(userId, dialogId, affectedUserId);
    const own = (await loadGroupState(userId, dialogId))?.own;
    // The next message makes a new key, for those who belong to the group by then.
    if (own) await saveOwnSenderKey(userId, dialogId, { ...own, createdAt: 0 });
  });
  const security = await getGroupSecurity(dialogId);
  if (security.level !== 'senderkey') return;
  const openJoin = await isOpenToAll(userId, dialogId, security);
  await reconcileWithServer(userId, dialogId, security, openJoin);
}

/** Never fails. */
export async function handleGroupMembershipEvent(
  userId: number,
  event: GroupMembershipEvent,
): Promise<void> {
  await withKeyExchange(userId, event.dialogId, () => followMembership(userId, event)).catch(
    () => undefined,
  );
}
