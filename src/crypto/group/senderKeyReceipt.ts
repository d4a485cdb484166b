import type { GroupSecurity, SenderKeyDistributionRow } from '@/contract/encryption';
import { decryptDirectMessage, isSessionOrRatchetError } from '@/crypto/direct/directMessages';
import {
  getPeerIdentityPin,
  isPreviousP256Key,
  observePeerIdentity,
} from '@/crypto/direct/peerPins';
import { pendingIdentityChanges } from '@/crypto/identity/identityChangeStore';
import { isSelfSealed, openSelfSealed } from '@/crypto/identity/selfSeal';
import {
  acknowledgeSenderKeyDistributions,
  getGroupSecurity,
  getUserPublicKey,
  listSenderKeyDistributions,
} from '@/crypto/keyServer';
import { IdentityChangedError } from '@/crypto/protocol/direct/errors';
import type { OwnIdentity } from '@/crypto/protocol/direct/handshake';
import {
  importSenderKeyDistribution,
  type ReceiverSenderKey,
} from '@/crypto/protocol/group/senderKey';
import { normalizeP256Key } from '@/crypto/protocol/p256';
import { findReplacement } from '@/crypto/transparency/directoryHistory';
import { safeStorage } from '@/lib/storage';
import { requireSession } from '@/session/session';
import { Cooldowns } from './cooldowns';
import { logGroupEncryptionFailure } from './diagnostics';
import {
  loadReceiverKey,
  markMemberUndelivered,
  saveNewReceiverKeys,
  withGroupLock,
  withKeyExchange,
} from './groupStateStore';
import { groupKeyHistoryBinding, openGroupKeyHistoryCopy, sealerOfKeyCopy } from './keyHistory';
import { isDistributionOf } from './senderKeyDistribution';
import { requestSenderKeyResendOnce } from './senderKeyRequests';

const PAGE = 200;
const HOUR = 60 * 60 * 1000;

/** When a missing key was last looked for on the server, by `<userId>:<dialogId>:…`. */
export const fetchCooldowns = new Cooldowns();

export function clearSenderKeyFetchCooldowns(userId: number, dialogId?: number): void {
  fetchCooldowns.endAll(dialogId === undefined ? `${userId}:` : `${userId}:${dialogId}:`);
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
  let hasNewPrekeys = false;
  if (error instanceof IdentityChangedError) {
    pendingIdentityChanges.record(senderId);
    // Not awaited: it waits for the end of this very exchange.
    markMemberUndelivered(userId, senderId).catch(() => undefined);
  } else if (!isSessionOrRatchetError(error)) {
    return;
  } else if (error.code === 'RATCHET_DECRYPT_FAILED' && claimForcedRepair(userId, id)) {
    await repairPrekeys(userId, { force: true });
  } else if (error.code === 'SESSION_PREKEY_EXPIRED') {
    hasNewPrekeys = await repairPrekeys(userId, { repairMissingPublishedKeys: true });
  }
  requestSenderKeyResendOnce(userId, dialogId, senderId, distributionId, {
    evenIfRecent: hasNewPrekeys,
  });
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

/** The text of a distribution, and what it says of its sender's identity. */
interface OpenedDistribution extends Pick<ReceiverSenderKey, 'sealedBy' | 'sealerReplacedAt'> {
  text: string;
}

/** The identity key of a member or, once they have left the group, of the person. */
async function listedKey(senderId: number, readSecurity: ReadSecurity): Promise<string | null> {
  const member = (await readSecurity()).members.find(({ id }) => id === senderId);
  return normalizeP256Key(member?.identityKey ?? (await getUserPublicKey(senderId)).publicKey);
}

/** Copies outlast the keys of those who sealed them: devices that come later read old messages with them. */
async function openCopy(
  keys: OwnIdentity,
  userId: number,
  { dialogId, senderId, distributionId }: SenderKeyDistributionRow,
  copy: string,
  readSecurity: ReadSecurity,
): Promise<OpenedDistribution> {
  const sealedBy = sealerOfKeyCopy(copy) ?? '';
  const pin = await getPeerIdentityPin(userId, senderId);
  const present = pin?.p256PublicKey ?? (await listedKey(senderId, readSecurity)) ?? '';
  let sealerReplacedAt: number | undefined;
  if (sealedBy !== present && !isPreviousP256Key(pin, sealedBy)) {
    const replacedAt = await findReplacement(userId, senderId, sealedBy, present);
    if (replacedAt === null) throw new Error('Nobody vouches for the key of this copy');
    sealerReplacedAt = replacedAt;
  }
  const binding = groupKeyHistoryBinding(dialogId, senderId, userId, distributionId);
  const text = await openGroupKeyHistoryCopy(keys, copy, sealedBy, binding);
  // Whoever only reads would else believe any key that the server lists next.
  if (pin === undefined) await observePeerIdentity(userId, senderId, { p256PublicKey: present });
  return { text, sealedBy, sealerReplacedAt };
}

/** Null for an own row that no device of the account can open alone. */
async function openDistribution(
  keys: OwnIdentity,
  userId: number,
  row: SenderKeyDistributionRow,
  readSecurity: ReadSecurity,
): Promise<OpenedDistribution | null> {
  const { senderId, ciphertext, historyCiphertext } = row;
  if (senderId === userId) {
    if (!isSelfSealed(ciphertext)) return null;
    return { text: await openSelfSealed(keys.privateKey, keys.publicKeyB64, ciphertext) };
  }
  if (historyCiphertext) {
    try {
      return await openCopy(keys, userId, row, historyCiphertext, readSecurity);
    } catch {
      // The same key came over the pairwise channel too.
    }
  }
  const { plaintext } = await decryptDirectMessage(keys, userId, senderId, ciphertext, undefined, {
    oneShot: true,
  });
  const pin = await getPeerIdentityPin(userId, senderId);
  return { text: plaintext, sealedBy: pin?.p256PublicKey };
}

/** Answers how many keys were imported. Part of a key exchange. */
export async function processSenderKeyDistributions(
  keys: OwnIdentity,
  userId: number,
  dialogId: number,
  rows: readonly SenderKeyDistributionRow[],
): Promise<number> {
  // The rows may be those of the next account, which would never be offered them again.
  requireSession(userId);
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
      const place = { userId, dialogId, senderId, distributionId };
      if (!(await loadReceiverKey(place))) {
        const opened = await openDistribution(keys, userId, row, readSecurity);
        if (opened === null) continue;
        const { text, ...sealer } = opened;
        const distribution: unknown = JSON.parse(text);
        if (!isDistributionOf(distribution, { ...row, dialogId })) continue;
        imported.push({ ...importSenderKeyDistribution(distribution), ...sealer });
      }
      collected.push(id);
    } catch (error) {
      failures.push([row, error]);
    }
  }
  if (imported.length > 0) {
    await withGroupLock(userId, dialogId, () => saveNewReceiverKeys(userId, dialogId, imported));
    fetchCooldowns.endAll();
  }
  // Not awaited: the messages of other senders wait for their keys behind this. What is not acknowledged is offered again.
  if (collected.length > 0) acknowledgeSenderKeyDistributions(collected).catch(() => undefined);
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
