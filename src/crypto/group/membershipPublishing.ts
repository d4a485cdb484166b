import { apiPost } from '@/api/client';
import { isApiError } from '@/api/errors';
import { signingTime } from '@/api/serverTime';
import type { GroupStateEntry } from '@/contract/encryption';
import type { GroupRole } from '@/contract/groups';
import { type AccountIdentity, loadIdentity } from '@/crypto/identity/keystore';
import { getGroupSecurity } from '@/crypto/keyServer';
import {
  chosenMembership,
  encodeGroupState,
  GENESIS_PREV,
  type GroupMembershipState,
  GroupStateError,
  groupStateHash,
  normalizeGroupIdList,
  type SeenMembership,
  seenMembershipOf,
  wrongGroup,
} from '@/crypto/protocol/group/membershipState';
import { signBytes } from '@/crypto/protocol/signatures';
import { text } from '@/i18n/text';
import { base64Encode } from '@/lib/bytes';
import { isPositiveId } from '@/lib/ids';
import { loadGroupState, saveSeenMembership, withGroupLock } from './groupStateStore';
import {
  decodeChain,
  fetchGroupStateChain,
  judgeChain,
  noVerifiedHistory,
  type RosterMember,
  requireContinuation,
  type SignedGroupState,
  verifyTrustedChain,
} from './membershipChain';
import { isOpenToAll } from './membershipCheck';

export type PublishResult =
  | { published: true; epoch: number }
  | { published: false; reason: 'no_identity' | 'not_admin' | 'unchanged' }
  | { published: false; reason: 'error' | 'conflict' | 'disabled'; error: unknown };

export interface RosterEntry extends Partial<Omit<RosterMember, 'id'>> {
  id: number;
  /** Missing: `member`. */
  role?: GroupRole;
}

export interface RosterChange {
  kind: 'add' | 'remove' | 'role';
  memberId: number;
  role?: GroupRole;
}

interface WantedMembership {
  members: readonly number[];
  admins: readonly number[];
}

const MAX_RETRIES = 4;
const ARRIVAL_TIME = 60_000;

function refused(reason: 'no_identity' | 'not_admin' | 'unchanged'): PublishResult {
  return { published: false, reason };
}

function failed(error: unknown, { posting = false } = {}): PublishResult {
  if (isApiError(error)) {
    const { status, serverCode } = error;
    if (serverCode === 'FEATURE_DISABLED' || status === 503) {
      return { published: false, reason: 'disabled', error };
    }
    if (posting && (status === 409 || status === 403)) {
      return { published: false, reason: 'conflict', error };
    }
  }
  return { published: false, reason: 'error', error };
}

interface History {
  entries: SignedGroupState[];
  seen?: SeenMembership;
}

/** Unverified, but with everything that this device has seen of it. */
async function readHistory(userId: number, dialogId: number): Promise<History> {
  // Read first: what is seen from here on may be newer than the answer.
  const seen = (await loadGroupState(userId, dialogId))?.seenMembership;
  const entries = decodeChain(await fetchGroupStateChain(dialogId));
  await requireContinuation(seen, entries);
  return { entries, seen };
}

/** Unverified: it only serves to build the next link. */
export async function latestGroupState(dialogId: number): Promise<GroupMembershipState | null> {
  return decodeChain(await fetchGroupStateChain(dialogId)).at(-1)?.state ?? null;
}

export async function signGroupState(
  signingJwk: JsonWebKey,
  state: GroupMembershipState,
): Promise<SignedGroupState> {
  const normalized = {
    ...state,
    members: normalizeGroupIdList(state.members, 'members'),
    admins: normalizeGroupIdList(state.admins, 'admins'),
  };
  return {
    state: normalized,
    signature: await signBytes(signingJwk, encodeGroupState(normalized)),
  };
}

function postGroupState(dialogId: number, entry: GroupStateEntry): Promise<{ epoch: number }> {
  return apiPost(`/api/e2ee/groups/${dialogId}/state`, entry);
}

/** What has been done is done, even if this device does not remember it. */
function remember(userId: number, dialogId: number, seen: SeenMembership): Promise<void> {
  const save = () => saveSeenMembership(userId, dialogId, seen);
  return withGroupLock(userId, dialogId, save).catch(() => undefined);
}

const hasSameIds = (a: readonly number[], b: readonly number[]) =>
  a.length === b.length && new Set([...a, ...b]).size === a.length;

/** `history` is read from the server when it is not given. */
async function publishNext(
  userId: number,
  dialogId: number,
  wanted: WantedMembership,
  history?: History,
): Promise<PublishResult> {
  let identity: AccountIdentity | undefined;
  let previous: GroupMembershipState | null;
  try {
    identity = await loadIdentity(userId);
    if (!identity?.signingJwk) return refused('no_identity');
    const { entries } = history ?? (await readHistory(userId, dialogId));
    previous = entries.at(-1)?.state ?? null;
  } catch (error) {
    return failed(error);
  }
  const members = [...new Set(wanted.members)].filter(isPositiveId);
  const admins = [...new Set(wanted.admins)].filter((id) => members.includes(id));
  const mayPublish = previous === null ? admins.includes(userId) : previous.admins.includes(userId);
  if (!mayPublish) return refused('not_admin');
  if (previous && hasSameIds(members, previous.members) && hasSameIds(admins, previous.admins)) {
    return refused('unchanged');
  }
  try {
    const { state, signature } = await signGroupState(identity.signingJwk, {
      v: 1,
      dialogId,
      epoch: (previous?.epoch ?? 0) + 1,
      members,
      admins,
      prev: previous === null ? GENESIS_PREV : await groupStateHash(previous),
      changedBy: userId,
      // Others would refuse what an admin signed on a later day than their keys were replaced.
      at: signingTime(),
    });
    const encoded = base64Encode(encodeGroupState(state));
    const { epoch } = await postGroupState(dialogId, { state: encoded, signature });
    await remember(userId, dialogId, await seenMembershipOf(state));
    return { published: true, epoch };
  } catch (error) {
    return failed(error, { posting: true });
  }
}

/** Signs the wanted membership. Reports failures through `reason`, and never throws. */
export function publishGroupState(
  userId: number,
  dialogId: number,
  wanted: WantedMembership,
): Promise<PublishResult> {
  return publishNext(userId, dialogId, wanted);
}

const isAdmin = (role: GroupRole | undefined) => role === 'owner' || role === 'admin';
const adminIds = (roster: readonly RosterEntry[]) =>
  roster.filter(({ role }) => isAdmin(role)).map(({ id }) => id);

/** Whether an admin has let somebody in so lately that the server may not list them yet. */
function isArriving(entries: readonly SignedGroupState[], memberId: number): boolean {
  const lastWithout = entries.findLastIndex(({ state }) => !state.members.includes(memberId));
  const arrival = lastWithout < 0 ? undefined : entries[lastWithout + 1];
  return arrival !== undefined && signingTime() - arrival.state.at < ARRIVAL_TIME;
}

interface ReconcileOptions {
  /** Whether anyone may join without being let in. */
  openJoin?: boolean;
}

/**
 * Brings the signed state in line with the server's list: those who left go. Nobody comes in by that, nor back in: the
 * server could undo every removal. Whoever follows that list does so in a key exchange: two runs at once would sign the
 * same change.
 */
export async function reconcileGroupState(
  userId: number,
  dialogId: number,
  roster: readonly RosterEntry[],
  { openJoin = false }: ReconcileOptions = {},
): Promise<PublishResult> {
  if (!isAdmin(roster.find(({ id }) => id === userId)?.role)) return refused('not_admin');
  const rosterIds = roster.map(({ id }) => id);
  let history: History;
  let last: GroupMembershipState;
  try {
    history = await readHistory(userId, dialogId);
    const { entries, seen } = history;
    if (entries.length === 0) {
      const isChosen = (id: number) => openJoin || !seen || seen.members.includes(id);
      const first = { members: rosterIds.filter(isChosen), admins: adminIds(roster) };
      return await publishNext(userId, dialogId, first, history);
    }
    // Whom an unchecked history names would be signed from here on.
    last = await verifyTrustedChain(userId, roster.map(asRosterMember), entries, seen);
  } catch (error) {
    return failed(error);
  }
  if (last.dialogId !== dialogId) return failed(wrongGroup());
  if (!last.admins.includes(userId)) return refused('not_admin');

  const isKept = (id: number) => rosterIds.includes(id) || isArriving(history.entries, id);
  const kept = last.members.filter(isKept);
  const added = openJoin ? rosterIds.filter((id) => !last.members.includes(id)) : [];
  if (kept.length === last.members.length && added.length === 0) return refused('unchanged');
  const admins = last.admins.filter((id) => kept.includes(id));
  const next = { members: [...kept, ...added], admins: admins.length > 0 ? admins : [userId] };
  return publishNext(userId, dialogId, next, history);
}

function asRosterMember({ id, signingKey = null, identityKey = null }: RosterEntry): RosterMember {
  return { id, signingKey, identityKey };
}

function applyChange(
  roster: readonly RosterEntry[],
  { kind, memberId, role = 'member' }: RosterChange,
): RosterEntry[] {
  const roles = new Map(roster.map((each) => [each.id, each.role]));
  if (kind === 'remove') roles.delete(memberId);
  else roles.set(memberId, role);
  return [...roles].map(([id, each]) => ({ id, role: each }));
}

/** Those who are signed in, in the roles that they were given there: the server could name an admin of its own. */
function signedRoster({ members, admins }: GroupMembershipState): RosterEntry[] {
  return members.map((id) => ({ id, role: admins.includes(id) ? 'admin' : 'member' }));
}

const notApproved = () =>
  new GroupStateError(
    text('No admin has approved this person yet. Approve them first.'),
    'GROUP_STATE_UNAUTHORISED',
  );

async function publishChange(
  userId: number,
  dialogId: number,
  roster: readonly RosterEntry[],
  change: RosterChange,
): Promise<PublishResult> {
  let history: History;
  let signed: RosterEntry[];
  try {
    history = await readHistory(userId, dialogId);
    if (history.entries.length === 0) {
      if (history.seen && change.kind !== 'role') {
        // The server may keep no list today, and the first one names only whom people here have chosen.
        const chosen = applyChange(
          history.seen.members.map((id) => ({ id })),
          change,
        );
        await remember(userId, dialogId, chosenMembership(chosen.map(({ id }) => id)));
      }
      const first = await reconcileGroupState(userId, dialogId, roster);
      if (!first.published && first.reason !== 'unchanged') return first;
      history = await readHistory(userId, dialogId);
    }
    const { entries, seen } = history;
    const last = entries.at(-1)?.state;
    if (last === undefined) return failed(noVerifiedHistory());
    // Whom it names is signed in by this admin, too, from here on.
    const security = await getGroupSecurity(dialogId);
    const { members: named } = last;
    await judgeChain(userId, dialogId, security.members, entries, { named, seen });
    const isSigned = change.kind !== 'role' || named.includes(change.memberId);
    // Another role lets nobody in: only the server says that they are there.
    if (!isSigned && !(await isOpenToAll(userId, dialogId, security))) {
      return isAdmin(change.role) ? failed(notApproved()) : refused('unchanged');
    }
    signed = signedRoster(last);
  } catch (error) {
    return failed(error);
  }
  // The admin signs this one change. The list may name strangers, and lack whom another admin has just let in.
  const changed = applyChange(signed, change);
  const next = { members: changed.map(({ id }) => id), admins: adminIds(changed) };
  return publishNext(userId, dialogId, next, history);
}

function wasOvertaken(result: PublishResult): boolean {
  const error = !result.published && result.reason === 'conflict' ? result.error : null;
  return isApiError(error) && error.status === 409;
}

/** `roster` as it was before the change. Reports failures through `reason`, and never throws. */
export async function publishGroupStateAfterChange(
  userId: number,
  dialogId: number,
  roster: readonly RosterEntry[],
  change: RosterChange,
): Promise<PublishResult> {
  let result = await publishChange(userId, dialogId, roster, change);
  // Nobody else would sign this change later, and a new member would never get a key.
  for (let retries = 0; retries < MAX_RETRIES && wasOvertaken(result); retries += 1) {
    result = await publishChange(userId, dialogId, roster, change);
  }
  return result;
}

/** The server's date in milliseconds; null when it names none. */
export function membershipTime(membershipChangedAt: string | null | undefined): number | null {
  const time = membershipChangedAt ? Date.parse(membershipChangedAt) : Number.NaN;
  return Number.isNaN(time) ? null : time;
}
