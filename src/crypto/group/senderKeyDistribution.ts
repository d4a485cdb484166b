import { type ApiError, isApiError } from '@/api/errors';
import type { SenderKeyUpload } from '@/contract/encryption';
import { encryptDirectMessage } from '@/crypto/direct/directMessages';
import { getPeerIdentityPin, isPinnedIdentity, isPreviousP256Key } from '@/crypto/direct/peerPins';
import { loadSession, withPairLock } from '@/crypto/direct/sessionStore';
import { useE2eeStore } from '@/crypto/identity/e2eeStore';
import { pendingIdentityChanges } from '@/crypto/identity/identityChangeStore';
import { isSelfSealed, openSelfSealed, sealForSelf } from '@/crypto/identity/selfSeal';
import { listSenderKeyDistributions, postSenderKeyDistributions } from '@/crypto/keyServer';
import { IdentityChangedError } from '@/crypto/protocol/direct/errors';
import type { OwnIdentity } from '@/crypto/protocol/direct/handshake';
import {
  isSenderKeyDistribution,
  type OwnSenderKey,
  type SenderKeyDistribution,
  senderKeySeedForRequest,
  senderKeySeedOf,
} from '@/crypto/protocol/group/senderKey';
import { normalizeP256Key } from '@/crypto/protocol/p256';
import { requireSession } from '@/session/session';
import { markMemberUndelivered } from './groupStateStore';
import { encryptGroupKeyHistoryCopy, groupKeyHistoryBinding } from './keyHistory';

/** For each member the server is asked for keys, and most of the time goes into waiting for it. */
const WORKERS = 8;
/** Writing hundreds of sealed keys into one request holds up the page. */
const BATCH = 20;
/** How long a busy server gets before it is asked again. */
const PAUSES = [500, 2000];

type SenderKeyEntry = SenderKeyUpload['entries'][number];

export interface DistributionOutcome {
  delivered: number[];
  /** Who still lacks the key. */
  blocked: number[];
  identityChanged: number[];
  /** What the server said last that may pass: it need not be the members who cannot be reached. */
  unanswered: ApiError | null;
}

/** A member as a key is sealed for them. */
export interface Recipient {
  id: number;
  identityKey?: string | null;
  pqPublicKey?: string | null;
}

export async function sealSenderKey(
  keys: OwnIdentity,
  userId: number,
  dialogId: number,
  distributionId: string,
  seed: string,
  { id, identityKey, pqPublicKey }: Recipient,
): Promise<SenderKeyEntry> {
  if (id === userId) {
    return {
      recipientId: id,
      ciphertext: await sealForSelf(keys.privateKey, keys.publicKeyB64, seed),
    };
  }
  const { wire } = await encryptDirectMessage(keys, userId, id, seed, {
    expectedPeerIdentityKey: identityKey,
    forceNewSession: true,
    preserveExistingSession: true,
    omitOneTimePrekeys: true,
  });
  const entry: SenderKeyEntry = { recipientId: id, ciphertext: wire };
  if (!identityKey || !pqPublicKey || !useE2eeStore.getState().pqPublicKeyB64) return entry;
  const named = { p256PublicKey: identityKey, mlKem768PublicKey: pqPublicKey };
  if (!(await isPinnedIdentity(userId, id, named))) return entry;
  const binding = groupKeyHistoryBinding(dialogId, userId, id, distributionId);
  const historyCiphertext = await encryptGroupKeyHistoryCopy(
    keys,
    seed,
    identityKey,
    pqPublicKey,
    binding,
  );
  return { ...entry, historyCiphertext };
}

/** The server files a key under whoever is signed in by then, and a large group takes its time. */
export function uploadSenderKey(
  userId: number,
  dialogId: number,
  upload: SenderKeyUpload,
): Promise<{ skipped?: number[] }> {
  requireSession(userId);
  return postSenderKeyDistributions(dialogId, upload);
}

/** What the account itself uploaded of a distribution, perhaps from another device. */
export async function findOwnUpload(
  keys: OwnIdentity,
  userId: number,
  dialogId: number,
  distributionId: string,
  current: OwnSenderKey | null,
): Promise<string | null> {
  const query = { includeCollected: true, distributionId };
  const { distributions } = await listSenderKeyDistributions(dialogId, query);
  const row = distributions.find(
    (each) =>
      each.senderId === userId &&
      each.dialogId === dialogId &&
      each.distributionId === distributionId &&
      isSelfSealed(each.ciphertext),
  );
  if (row === undefined) return null;
  const seed = await openSelfSealed(keys.privateKey, keys.publicKeyB64, row.ciphertext);
  const distribution: unknown = JSON.parse(seed);
  const belongs =
    isDistributionOf(distribution, { dialogId, senderId: userId, distributionId }) &&
    (current?.distributionId !== distributionId ||
      (distribution.signingPublicKey === current.signingPublicKey &&
        distribution.iteration <= current.iteration));
  return belongs ? seed : null;
}

/** Whether a distribution says of itself what the server says of it. */
export function isDistributionOf(
  value: unknown,
  expected: { dialogId: number; senderId: number; distributionId: string },
): value is SenderKeyDistribution {
  return (
    isSenderKeyDistribution(value) &&
    value.distributionId === expected.distributionId &&
    value.senderId === expected.senderId &&
    value.groupId === String(expected.dialogId)
  );
}

/** The earliest place of the chain that can still be found. */
async function senderKeySeedForDistribution(
  keys: OwnIdentity,
  userId: number,
  dialogId: number,
  key: OwnSenderKey,
): Promise<string> {
  const { distributionId } = key;
  const stored = senderKeySeedForRequest(key, distributionId);
  if (stored !== null) return JSON.stringify(stored);
  const uploaded = await findOwnUpload(keys, userId, dialogId, distributionId, key).catch(
    () => null,
  );
  return uploaded ?? JSON.stringify(senderKeySeedOf(key));
}

/** One try for each of them. Answers whom it has left without the key for a reason that may pass. */
async function handOut(
  keys: OwnIdentity,
  userId: number,
  dialogId: number,
  { distributionId, seed }: { distributionId: string; seed: string },
  recipients: readonly Recipient[],
  outcome: DistributionOutcome,
): Promise<Recipient[]> {
  const { delivered, blocked, identityChanged } = outcome;
  const waiting = [...recipients];
  const missed: number[] = [];
  const fail = (ids: readonly number[], error: unknown) => {
    const mayPass = isApiError(error) && error.isRetryable;
    if (mayPass) outcome.unanswered = error;
    (mayPass ? missed : blocked).push(...ids);
  };

  const seal = async (recipient: Recipient) => {
    try {
      return await sealSenderKey(keys, userId, dialogId, distributionId, seed, recipient);
    } catch (error) {
      const { id } = recipient;
      fail([id], error);
      if (!(error instanceof IdentityChangedError)) return null;
      identityChanged.push(id);
      pendingIdentityChanges.record(id);
      // Not awaited: it waits for the end of this very exchange.
      markMemberUndelivered(userId, id).catch(() => undefined);
      return null;
    }
  };
  const upload = async (entries: SenderKeyEntry[]) => {
    const ids = entries.map(({ recipientId }) => recipientId);
    // Whoever has signed out gets nobody's key, and nothing more is tried.
    requireSession(userId);
    try {
      const { skipped } = await uploadSenderKey(userId, dialogId, { distributionId, entries });
      for (const id of ids) (skipped?.includes(id) ? blocked : delivered).push(id);
    } catch (error) {
      fail(ids, error);
    }
  };

  const sealed: SenderKeyEntry[] = [];
  const worker = async () => {
    for (let next = waiting.shift(); next !== undefined; next = waiting.shift()) {
      const entry = await seal(next);
      if (entry !== null) sealed.push(entry);
      if (sealed.length >= BATCH) await upload(sealed.splice(0));
    }
  };
  await Promise.all(Array.from({ length: WORKERS }, worker));
  if (sealed.length > 0) await upload(sealed);
  return recipients.filter(({ id }) => missed.includes(id));
}

/**
 * To the account's own devices too. A key that does not reach one member still goes to the others. Whom only a failed
 * request has cost it is tried again at once: the next message may be days away.
 */
export async function distributeSenderKey(
  keys: OwnIdentity,
  userId: number,
  dialogId: number,
  key: OwnSenderKey,
  recipients: readonly Recipient[],
): Promise<DistributionOutcome> {
  const { distributionId } = key;
  const seed = await senderKeySeedForDistribution(keys, userId, dialogId, key);
  const outcome: DistributionOutcome = {
    delivered: [],
    blocked: [],
    identityChanged: [],
    unanswered: null,
  };
  const tryFor = (members: readonly Recipient[]) =>
    handOut(keys, userId, dialogId, { distributionId, seed }, members, outcome);

  let missed = await tryFor([...recipients.filter(({ id }) => id !== userId), { id: userId }]);
  for (const pause of PAUSES) {
    if (missed.length === 0) break;
    await new Promise((resolve) => setTimeout(resolve, pause));
    missed = await tryFor(missed);
  }
  outcome.blocked.push(...missed.map(({ id }) => id));
  return outcome;
}

/** Pinned keys as the server lists them. A key that a member leaves behind later counts as no change either. */
const familiarKeys = new Set<string>();

/** Members whom the server lists with another identity than the one this device knows. */
export async function findMembersWithChangedIdentity(
  userId: number,
  members: readonly Recipient[],
): Promise<number[]> {
  const hasChanged = async ({ id, identityKey }: Recipient) => {
    const name = `${userId}:${id}:${identityKey}`;
    if (familiarKeys.has(name)) return false;
    const listed = normalizeP256Key(identityKey);
    if (listed === null) return false;
    const pin = await getPeerIdentityPin(userId, id);
    if (pin?.p256PublicKey === listed || isPreviousP256Key(pin, listed)) {
      familiarKeys.add(name);
      return false;
    }
    const session = await withPairLock(userId, id, () => loadSession(userId, id));
    if (session === undefined) return pin !== undefined;
    return normalizeP256Key(session.peerIdentityKey) !== listed;
  };
  const changed = await Promise.all(members.map(hasChanged));
  return members.filter((_, i) => changed[i]).map(({ id }) => id);
}
