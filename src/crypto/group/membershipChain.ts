import { answerField } from '@/api/answerField';
import { apiGet } from '@/api/client';
import type { GroupStateEntry } from '@/contract/encryption';
import { getPeerIdentityPin, observePeerIdentity } from '@/crypto/direct/peerPins';
import { pendingIdentityChanges } from '@/crypto/identity/identityChangeStore';
import { loadIdentity } from '@/crypto/identity/keystore';
import {
  brokenChain,
  checkGroupStateTransition,
  decodeGroupState,
  encodeGroupState,
  type GroupMembershipState,
  GroupStateError,
  groupStateHash,
  parseGroupState,
  type SeenMembership,
  seenMembershipOf,
  wrongGroup,
} from '@/crypto/protocol/group/membershipState';
import { normalizeP256Key } from '@/crypto/protocol/p256';
import { signingPublicKeyFromJwk } from '@/crypto/protocol/prekeys';
import { verifyBytes } from '@/crypto/protocol/signatures';
import { auditPeerDirectory } from '@/crypto/transparency/directoryAudit';
import { text } from '@/i18n/text';
import { strictGroupVerification } from '@/lib/buildSettings';

export interface SignedGroupState {
  state: GroupMembershipState;
  signature: string;
}

/** A member as the server lists them. */
export interface RosterMember {
  id: number;
  signingKey: string | null;
  identityKey: string | null;
}

export type GroupMembership =
  | { verified: false; epoch: null; members: number[] }
  | {
      verified: true;
      epoch: number;
      members: number[];
      /** Listed by the server, but not signed in by any admin. */
      unauthorisedRosterIds: number[];
      /** With `includeHistory`: members in every state since the first. */
      continuousMembers?: number[];
      seen: SeenMembership;
    };

export interface MembershipOptions {
  includeHistory?: boolean;
  seen?: SeenMembership;
}

const DAY = 24 * 3_600_000;

type SigningKeys = string | readonly string[] | null | undefined;
type SigningKeyResolver = (userId: number, at: number) => SigningKeys | Promise<SigningKeys>;

/** The whole history, oldest first. */
export function fetchGroupStateChain(dialogId: number): Promise<GroupStateEntry[]> {
  const path = `/api/e2ee/groups/${dialogId}/state-chain?since=0`;
  return answerField(apiGet(path), 'chain');
}

export function decodeChain(chain: readonly GroupStateEntry[]): SignedGroupState[] {
  return chain.map(({ state, signature }) => ({ state: decodeGroupState(state), signature }));
}

function badSignature(): GroupStateError {
  return new GroupStateError(
    text('The group membership record is not correctly signed'),
    'GROUP_STATE_BAD_SIGNATURE',
  );
}

async function verifySignedGroupState(
  signingKeyB64: string,
  entry: { state: unknown; signature: string },
): Promise<GroupMembershipState> {
  try {
    const state = parseGroupState(entry.state);
    if (await verifyBytes(signingKeyB64, encodeGroupState(state), entry.signature)) return state;
  } catch {
    // What cannot be encoded was never signed.
  }
  throw badSignature();
}

async function isSignedByAny(keys: readonly string[], entry: SignedGroupState): Promise<boolean> {
  for (const key of keys) {
    if (await verifySignedGroupState(key, entry).catch(() => null)) return true;
  }
  return false;
}

/** Answers the last state. What this device has seen before, up to `seenEpoch`, is known by its hash. */
export async function verifyGroupStateChain(
  entries: readonly SignedGroupState[],
  resolveSigningKeys: SigningKeyResolver,
  seenEpoch = 0,
): Promise<GroupMembershipState> {
  let previous: GroupMembershipState | null = null;
  let at = 0;
  for (const entry of Array.isArray(entries) ? entries : []) {
    // Before anybody looks for keys: a forged author is a break of the rules, not an unknown signer.
    await checkGroupStateTransition(previous, entry.state);
    // No state is older than the one before, or a stolen key could date itself back to when it was in use.
    // A date that has not come yet would end what the replaced keys of every other admin have signed since.
    if (entry.state.at < Date.now() + DAY) at = Math.max(at, entry.state.at);
    const keys = [await resolveSigningKeys(entry.state.changedBy, at)].flat().filter(Boolean);
    // Nobody may know the key any more of somebody who has left.
    if (keys.length === 0 && entry.state.epoch > seenEpoch) {
      throw new GroupStateError(
        text('A membership change was signed by an account with no known identity'),
        'GROUP_STATE_UNKNOWN_SIGNER',
      );
    }
    if (keys.length > 0 && !(await isSignedByAny(keys as string[], entry))) throw badSignature();
    previous = entry.state;
  }
  if (previous !== null) return previous;
  throw new GroupStateError(text('The group has no membership record'), 'GROUP_STATE_EMPTY_CHAIN');
}

/** The own entry as it has to be. Of this account, this device knows better than the server. */
async function ownEntry(userId: number): Promise<RosterMember | undefined> {
  try {
    const { publicKeyB64, signingJwk } = (await loadIdentity(userId)) ?? {};
    if (!publicKeyB64 || !signingJwk) return undefined;
    const signingKey = await signingPublicKeyFromJwk(signingJwk);
    return { id: userId, identityKey: publicKeyB64, signingKey };
  } catch {
    return undefined;
  }
}

/** The present key first. The others count for what was signed before it came into use. */
interface KnownKeys {
  keys: string[];
  since?: number;
}

async function peerSigningKeys(
  userId: number,
  signerId: number,
  listed: RosterMember | undefined,
  includeSigningHistory: boolean,
): Promise<KnownKeys> {
  const confirm = (identityKey: string, signingKey: string) =>
    auditPeerDirectory(
      userId,
      { userId: signerId, identityKey, signingKey },
      { includeSigningHistory },
    );
  const pin = await getPeerIdentityPin(userId, signerId);
  if (pin?.signingPublicKey) {
    const keys = [pin.signingPublicKey, ...(pin.previousSigningKeys ?? [])];
    const known = { keys, since: pin.replacedAt };
    if (!includeSigningHistory) return known;
    const audit = await confirm(pin.p256PublicKey, pin.signingPublicKey).catch(() => null);
    if (audit?.status !== 'confirmed') return known;
    const { historicalSigningKeys = [], signingKeySince: since } = audit;
    return { keys: [...keys, ...historicalSigningKeys], since };
  }
  if (!listed?.signingKey || !listed.identityKey) return { keys: [] };
  const { identityKey, signingKey } = listed;
  try {
    const audit = await confirm(identityKey, signingKey);
    if (audit.status !== 'confirmed') return { keys: [] };
    await observePeerIdentity(userId, signerId, {
      p256PublicKey: identityKey,
      signingPublicKey: signingKey,
    });
    const { historicalSigningKeys = [], signingKeySince: since } = audit;
    return { keys: [signingKey, ...historicalSigningKeys], since };
  } catch {
    // Another identity is pinned, or the directory contradicts itself: nothing vouches for the key.
    return { keys: [] };
  }
}

/** The keys that may have signed for somebody. What the server alone says is never among them. */
export function makeSigningKeyResolver(
  userId: number,
  roster: ReadonlyMap<number, RosterMember>,
  includeHistory: boolean,
): (signerId: number, at: number) => Promise<string[]> {
  const answers = new Map<number, Promise<KnownKeys>>();
  const resolve = async (signerId: number) => {
    const own = signerId === userId ? await ownEntry(userId) : undefined;
    const listed = signerId === userId ? own : roster.get(signerId);
    const { keys, since } = await peerSigningKeys(userId, signerId, listed, includeHistory);
    return { keys: [...new Set(own?.signingKey ? [own.signingKey, ...keys] : keys)], since };
  };
  return async (signerId, at) => {
    const answer = answers.get(signerId) ?? resolve(signerId);
    answers.set(signerId, answer);
    // Pins of earlier versions tell the replaced keys, but not since when.
    const { keys, since = Number.POSITIVE_INFINITY } = await answer;
    return at < since ? keys : keys.slice(0, 1);
  };
}

const byId = (roster: readonly RosterMember[]) => new Map(roster.map((each) => [each.id, each]));

async function continues(
  entries: readonly SignedGroupState[],
  { epoch, hash }: SeenMembership,
): Promise<boolean> {
  if (epoch === 0) return true;
  const entry = entries[epoch - 1];
  return entry !== undefined && (await groupStateHash(entry.state)) === hash;
}

/** With the keys that are trusted now and, if they don't do, with those that the directory vouches were used before. */
export async function verifyTrustedChain(
  userId: number,
  roster: readonly RosterMember[],
  entries: readonly SignedGroupState[],
  seen?: SeenMembership,
): Promise<GroupMembershipState> {
  const members = byId(roster);
  const seenEpoch = seen && (await continues(entries, seen)) ? seen.epoch : 0;
  const verify = (includeHistory: boolean) =>
    verifyGroupStateChain(
      entries,
      makeSigningKeyResolver(userId, members, includeHistory),
      seenEpoch,
    );
  try {
    return await verify(false);
  } catch (error) {
    const mayBeAnOldKey =
      error instanceof GroupStateError &&
      ['GROUP_STATE_BAD_SIGNATURE', 'GROUP_STATE_UNKNOWN_SIGNER'].includes(error.code);
    if (!mayBeAnOldKey) throw error;
    return verify(true);
  }
}

/** Somebody whose entry only the key verifies that the server lists now, not the one that was pinned. */
async function findSignerWithNewKeys(
  userId: number,
  roster: readonly RosterMember[],
  entries: readonly SignedGroupState[],
): Promise<number | undefined> {
  const members = byId(roster);
  for (const entry of entries) {
    const signerId = entry.state.changedBy;
    const listed = members.get(signerId);
    if (signerId === userId || !listed?.signingKey || !listed.identityKey) continue;
    const pin = await getPeerIdentityPin(userId, signerId);
    if (!pin?.signingPublicKey || pin.signingPublicKey === normalizeP256Key(listed.signingKey)) {
      continue;
    }
    const pinned = [pin.signingPublicKey, ...(pin.previousSigningKeys ?? [])];
    if (await isSignedByAny(pinned, entry)) continue;
    if (await isSignedByAny([listed.signingKey], entry)) return signerId;
  }
  return undefined;
}

async function explainFailure(
  error: unknown,
  userId: number,
  roster: readonly RosterMember[],
  entries: readonly SignedGroupState[],
): Promise<GroupStateError> {
  if (!(error instanceof GroupStateError)) {
    return new GroupStateError(
      text('The group membership record could not be verified'),
      'GROUP_STATE_UNVERIFIABLE',
    );
  }
  if (error.code !== 'GROUP_STATE_BAD_SIGNATURE') return error;
  const signerId = await findSignerWithNewKeys(userId, roster, entries);
  if (signerId === undefined) return error;
  pendingIdentityChanges.record(signerId);
  return new GroupStateError(
    text(
      'A group admin’s security code changed. Confirm their new security code above, then send again.',
    ),
    'GROUP_STATE_IDENTITY_CHANGED',
  );
}

const unavailable = () =>
  new GroupStateError(
    text('Group membership could not be checked. Try again when connected.'),
    'GROUP_STATE_UNAVAILABLE',
  );

export const noVerifiedHistory = () =>
  new GroupStateError(
    text('This group has no verified membership history.'),
    'GROUP_STATE_EMPTY_CHAIN',
  );

const softFailures = [
  'GROUP_STATE_UNKNOWN_SIGNER',
  'GROUP_STATE_UNVERIFIABLE',
  'GROUP_STATE_UNAVAILABLE',
];

/** Fails when a history lacks what this device has seen of it: everybody removed since would be back. */
export async function requireContinuation(
  seen: SeenMembership | undefined,
  entries: readonly SignedGroupState[],
): Promise<void> {
  if (seen !== undefined && !(await continues(entries, seen))) throw brokenChain();
}

/**
 * Whoever has seen a signed list lets nobody else in because the server keeps it back or forges one. Whom a founder has
 * chosen is none: some servers keep no lists, and others add people there.
 */
function acceptUnchecked(
  failure: GroupStateError,
  named: readonly number[],
  seen: SeenMembership | undefined,
): void {
  const hasNewNames = seen?.epoch && named.some((id) => !seen.members.includes(id));
  if (strictGroupVerification || hasNewNames) throw failure;
}

/**
 * The last state of a history; null where nobody knows the key of a signer any more. That is accepted unless it would let
 * somebody in: one of those who are `named`, and new to this device.
 */
export async function judgeChain(
  userId: number,
  dialogId: number,
  roster: readonly RosterMember[],
  entries: readonly SignedGroupState[],
  { named, seen }: { named: readonly number[]; seen?: SeenMembership },
): Promise<GroupMembershipState | null> {
  if (entries.at(-1)?.state.dialogId !== dialogId) throw wrongGroup();
  let last: GroupMembershipState;
  try {
    last = await verifyTrustedChain(userId, roster, entries, seen);
  } catch (error) {
    const failure = await explainFailure(error, userId, roster, entries);
    if (!softFailures.includes(failure.code)) throw failure;
    acceptUnchecked(failure, named, seen);
    return null;
  }
  await requireContinuation(seen, entries);
  return last;
}

/** Who may have the account's keys of a group: of those whom the server lists, the ones signed in by an admin. */
export async function verifyGroupMembership(
  userId: number,
  dialogId: number,
  roster: readonly RosterMember[],
  { includeHistory = false, seen }: MembershipOptions = {},
): Promise<GroupMembership> {
  const rosterIds = roster.map(({ id }) => id);
  const unverified = { verified: false, epoch: null, members: rosterIds } as const;

  const chain = await fetchGroupStateChain(dialogId).catch(() => null);
  if (!Array.isArray(chain) || chain.length === 0) {
    acceptUnchecked(chain?.length === 0 ? noVerifiedHistory() : unavailable(), rosterIds, seen);
    return unverified;
  }
  const entries = decodeChain(chain);
  const last = await judgeChain(userId, dialogId, roster, entries, { named: rosterIds, seen });
  if (last === null) return unverified;

  const listed = new Set(rosterIds);
  const signed = new Set(last.members);
  const members = last.members.filter((id) => listed.has(id));
  const membership: GroupMembership = {
    verified: true,
    epoch: last.epoch,
    members,
    unauthorisedRosterIds: rosterIds.filter((id) => !signed.has(id)),
    seen: await seenMembershipOf(last),
  };
  if (includeHistory) {
    const memberSets = entries.map(({ state }) => new Set(state.members));
    membership.continuousMembers = members.filter((id) => memberSets.every((set) => set.has(id)));
  }
  return membership;
}
