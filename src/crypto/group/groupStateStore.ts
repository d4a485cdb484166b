import { onCryptoLockAcquired, withCryptoLock } from '@/crypto/cryptoLock';
import { prepareStoredPlaintext, putPlaintextRow } from '@/crypto/vault/plaintextStore';
import { isPositiveId, isRecord } from '@/lib/ids';
import { deleteAccountRows } from '@/storage/deleteAccountRows';
import { type LegacyRows, sealAllLegacyRows, sealLegacyRows } from '@/storage/legacyRows';
import {
  openLocalJson,
  sealLocalJson,
  type VaultSealedRecord,
  vaultRequest,
  vaultStores,
  vaultTransaction,
} from '@/storage/localVault';
import type { SeenMembership } from './membershipState';
import { type OwnSenderKey, type ReceiverSenderKey, rewindSenderKey } from './senderKey';

const STORE = vaultStores.groupKeys;
const PURPOSE = 'ogs1-group-state';
/** By then everybody writes with other keys. */
const KEPT_STEPS = 30 * 24 * 60 * 60 * 1000;

/** The sender keys that this device holds for one group. Every change of it needs the group's lock. */
export interface GroupKeyState {
  id: string;
  userId: number;
  dialogId: number;
  /** Changes only as part of a key exchange. */
  own: OwnSenderKey | null;
  /** `<memberId>`: the member's current key. `<memberId>:<distributionId>`: each key, the current one too. */
  receivers: Record<string, ReceiverSenderKey>;
  updatedAt: number;
  seenMembership?: SeenMembership;
  /** Nobody could join without an admin when the group was last looked at. */
  isClosed?: boolean;
}

interface GroupKeyRow extends VaultSealedRecord {
  id: string;
  userId: number;
  dialogId: number;
  updatedAt: number;
}

/** A text that came with the step of the key, and the `content` it was sealed in. */
export interface DecryptedGroupMessage {
  id: number;
  text: string;
  content: string;
  revision?: number;
  senderId?: number;
}

const stateId = (userId: number, dialogId: number) => `${userId}:${dialogId}`;

/**
 * Work on the stored keys of one group at a time, in all tabs. Every message that is opened waits for its turn,
 * so that nothing in here may wait for the server.
 */
export function withGroupLock<T>(
  userId: number,
  dialogId: number,
  work: () => Promise<T>,
): Promise<T> {
  return withCryptoLock(`ogs1:${stateId(userId, dialogId)}`, work);
}

/**
 * Hands out or collects keys of one group at a time, in all tabs. That takes as long as the server and the
 * number of members want it to; the group's lock is taken only to store what has come of it.
 */
export function withKeyExchange<T>(
  userId: number,
  dialogId: number,
  work: () => Promise<T>,
): Promise<T> {
  return withCryptoLock(`ogs1-exchange:${stateId(userId, dialogId)}`, work);
}

const openStates = new Map<string, GroupKeyState>();
/** Counts what makes a row outdated that somebody without the lock is still reading. */
let changes = 0;

export function invalidateGroupStateCache(userId?: number, dialogId?: number): void {
  changes += 1;
  if (userId === undefined) openStates.clear();
  else if (dialogId !== undefined) openStates.delete(stateId(userId, dialogId));
  else {
    for (const id of openStates.keys()) if (id.startsWith(`${userId}:`)) openStates.delete(id);
  }
}

onCryptoLockAcquired((key) => {
  // Another tab may have moved the keys on.
  const [, userId, dialogId] = /^ogs1(?:-exchange)?:(\d+):(\d+)$/.exec(key) ?? [];
  if (dialogId !== undefined) invalidateGroupStateCache(Number(userId), Number(dialogId));
});
if (typeof window !== 'undefined') {
  window.addEventListener('osmire:e2ee-epoch-changed', () => invalidateGroupStateCache());
}

const sealContext = (userId: number, dialogId: number) => `account:${userId}\0dialog:${dialogId}`;

async function sealState(state: GroupKeyState): Promise<GroupKeyRow> {
  const { id, userId, dialogId, updatedAt } = state;
  const sealed = await sealLocalJson(userId, PURPOSE, sealContext(userId, dialogId), state);
  return { id, userId, dialogId, updatedAt, ...sealed };
}

const legacyStates: LegacyRows<GroupKeyState> = {
  storeName: STORE,
  subject: 'Legacy OGS1 state',
  isLegacy: (row): row is GroupKeyState =>
    isRecord(row) && Object.hasOwn(row, 'own') && isRecord(row.receivers),
  seal: sealState,
};

async function openRow(row: GroupKeyRow): Promise<GroupKeyState> {
  const { id, userId, dialogId } = row;
  const state = await openLocalJson(
    userId,
    PURPOSE,
    sealContext(userId, dialogId),
    row,
    'Protected OGS1 state is corrupt',
  );
  if (
    !legacyStates.isLegacy(state) ||
    state.id !== id ||
    state.id !== stateId(userId, dialogId) ||
    state.userId !== userId ||
    state.dialogId !== dialogId
  ) {
    throw new Error('Protected OGS1 state binding is invalid');
  }
  return state;
}

export async function loadGroupState(
  userId: number,
  dialogId: number,
): Promise<GroupKeyState | undefined> {
  const id = stateId(userId, dialogId);
  const open = openStates.get(id);
  if (open !== undefined) return open;
  const readSince = changes;
  const row: GroupKeyRow | GroupKeyState | undefined = await vaultRequest(
    STORE,
    'readonly',
    (store) => store.get(id),
  );
  if (row === undefined) return undefined;
  if (row.id !== id || row.userId !== userId || row.dialogId !== dialogId) {
    throw new Error('OGS1 state index binding is invalid');
  }
  let state: GroupKeyState;
  if (legacyStates.isLegacy(row)) {
    state = row;
    await sealLegacyRows(legacyStates, [row]);
  } else {
    state = await openRow(row);
  }
  if (readSince === changes) openStates.set(id, state);
  return state;
}

function withoutKeys(userId: number, dialogId: number): GroupKeyState {
  const id = stateId(userId, dialogId);
  return { id, userId, dialogId, own: null, receivers: {}, updatedAt: Date.now() };
}

async function loadOrBegin(userId: number, dialogId: number): Promise<GroupKeyState> {
  return (await loadGroupState(userId, dialogId)) ?? withoutKeys(userId, dialogId);
}

/** The texts are written with the keys' steps or not at all: a key opens each message only once. */
async function saveState(
  state: GroupKeyState,
  messages: readonly DecryptedGroupMessage[] = [],
): Promise<void> {
  const saved = { ...state, updatedAt: Date.now() };
  const { userId, dialogId } = saved;
  // All is sealed before the transaction opens, since an await would end it.
  const [row, ...plaintexts] = await Promise.all([
    sealState(saved),
    ...messages.map(({ id, text, content, revision, senderId }) =>
      prepareStoredPlaintext(userId, dialogId, id, text, content, revision, senderId),
    ),
  ]);
  await vaultTransaction(
    plaintexts.length > 0 ? [STORE, vaultStores.messagePlaintext] : [STORE],
    'readwrite',
    (transaction) => {
      transaction.objectStore(STORE).put(row);
      for (const plaintext of plaintexts) putPlaintextRow(transaction, plaintext);
      return () => undefined;
    },
    { subject: 'Group message persistence' },
  );
  changes += 1;
  openStates.set(saved.id, saved);
}

export async function saveOwnSenderKey(
  userId: number,
  dialogId: number,
  own: OwnSenderKey,
): Promise<void> {
  await saveState({ ...(await loadOrBegin(userId, dialogId)), own });
}

/** Unless a later one has been seen. */
export async function saveSeenMembership(
  userId: number,
  dialogId: number,
  seenMembership: SeenMembership,
): Promise<void> {
  const state = await loadOrBegin(userId, dialogId);
  if ((state.seenMembership?.epoch ?? 0) >= seenMembership.epoch) return;
  await saveState({ ...state, seenMembership });
}

export async function saveIsClosed(
  userId: number,
  dialogId: number,
  isClosed: boolean,
): Promise<void> {
  await saveState({ ...(await loadOrBegin(userId, dialogId)), isClosed });
}

/** Otherwise every write would hold the keys of all messages that were ever left unread. */
function withoutOldSteps(receivers: GroupKeyState['receivers']): GroupKeyState['receivers'] {
  const isOld = ({ createdAt }: ReceiverSenderKey) => Date.now() - createdAt > KEPT_STEPS;
  const entries = Object.entries(receivers);
  return Object.fromEntries(
    entries.map(([name, key]) => [name, isOld(key) ? rewindSenderKey(key) : key]),
  );
}

/** Keys of members, each of which becomes the member's current one. */
export async function saveGroupReceiverKeys(
  userId: number,
  dialogId: number,
  keys: readonly ReceiverSenderKey[],
  messages?: readonly DecryptedGroupMessage[],
): Promise<void> {
  const state = await loadOrBegin(userId, dialogId);
  const isKnown = ({ senderId, distributionId }: ReceiverSenderKey) =>
    state.receivers[`${senderId}:${distributionId}`] !== undefined;
  // Not while old messages are being read, which takes one step after the other.
  const receivers = keys.every(isKnown) ? { ...state.receivers } : withoutOldSteps(state.receivers);
  for (const key of keys) {
    const { senderId, distributionId } = key;
    const replaced = receivers[senderId];
    if (replaced !== undefined) receivers[`${senderId}:${replaced.distributionId}`] = replaced;
    receivers[`${senderId}:${distributionId}`] = key;
    receivers[senderId] = key;
  }
  await saveState({ ...state, receivers }, messages);
}

export async function removeGroupReceiver(
  userId: number,
  dialogId: number,
  memberId: number,
): Promise<void> {
  const state = await loadGroupState(userId, dialogId);
  if (state?.receivers[memberId] === undefined) return;
  const receivers = Object.fromEntries(
    Object.entries(state.receivers).filter(([name]) => name.split(':')[0] !== String(memberId)),
  );
  await saveState({ ...state, receivers });
}

/**
 * Forgets all keys of a group. What has been seen of its membership stays: the server says when the account
 * has been removed, and could let anybody in whom an admin has signed out.
 */
export async function deleteGroupKeys(userId: number, dialogId: number): Promise<void> {
  const state = await loadGroupState(userId, dialogId).catch(() => undefined);
  const { seenMembership, isClosed } = state ?? {};
  await saveState({ ...withoutKeys(userId, dialogId), seenMembership, isClosed });
}

export async function deleteAllGroupStates(userId: number): Promise<void> {
  invalidateGroupStateCache(userId);
  await deleteAccountRows(STORE, userId);
}

/** All that can be read. */
export async function listGroupStates(userId: number): Promise<GroupKeyState[]> {
  const rows = await vaultTransaction(
    [STORE],
    'readonly',
    (transaction) => {
      const request: IDBRequest<(GroupKeyRow | GroupKeyState)[]> = transaction
        .objectStore(STORE)
        .index('userId')
        .getAll(userId);
      return () => request.result;
    },
    { subject: 'OGS1 account scan' },
  );
  const states = rows.map(async (row) => (legacyStates.isLegacy(row) ? row : openRow(row)));
  return (await Promise.allSettled(states)).flatMap((state) =>
    state.status === 'fulfilled' ? [state.value] : [],
  );
}

/** In every group, the next message hands this member the account's key again. */
export async function markMemberUndelivered(userId: number, memberId: number): Promise<void> {
  if (!isPositiveId(userId) || !isPositiveId(memberId) || userId === memberId) return;
  const states = await listGroupStates(userId);
  const markIn = async (dialogId: number) => {
    const own = (await loadGroupState(userId, dialogId))?.own;
    if (!own || own.undelivered?.includes(memberId)) return;
    const undelivered = [...(own.undelivered ?? []), memberId];
    await saveOwnSenderKey(userId, dialogId, { ...own, undelivered });
  };
  await Promise.all(
    states.map(({ dialogId }) =>
      withKeyExchange(userId, dialogId, () =>
        withGroupLock(userId, dialogId, () => markIn(dialogId)),
      ),
    ),
  );
}

/** Seals what earlier versions stored in the clear, and answers how many records that were. */
export function protectLegacyGroupStates(): Promise<number> {
  return sealAllLegacyRows(legacyStates);
}
