import { onCryptoLockAcquired, withCryptoLock } from '@/crypto/cryptoLock';
import { prepareStoredPlaintext, putPlaintextRow } from '@/crypto/vault/plaintextStore';
import { isPositiveId, isRecord } from '@/lib/ids';
import { onPageEvent } from '@/lib/pageEvents';
import { type TransactionOptions, vaultStores, vaultTransaction } from '@/storage/localVault';
import { sealedStore } from '@/storage/sealedStore';
import type { SeenMembership } from './membershipState';
import { type OwnSenderKey, type ReceiverSenderKey, rewindSenderKey } from './senderKey';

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

interface GroupKeyRow {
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
  onPageEvent('osmire:e2ee-epoch-changed', () => invalidateGroupStateCache());
}

const rowOf = ({ userId, dialogId, updatedAt }: GroupKeyState): GroupKeyRow => ({
  userId,
  dialogId,
  updatedAt,
});

const isState = (value: unknown): value is GroupKeyState =>
  isRecord(value) && Object.hasOwn(value, 'own') && isRecord(value.receivers);

const states = sealedStore<GroupKeyRow, GroupKeyState, 'dialogId', GroupKeyState>({
  store: vaultStores.groupKeys,
  purpose: 'ogs1-group-state',
  id: ({ userId, dialogId }) => stateId(userId, dialogId),
  context: ({ userId, dialogId }) => `account:${userId}\0dialog:${dialogId}`,
  isValid: (value, { userId, dialogId }): value is GroupKeyState =>
    isState(value) &&
    value.id === stateId(userId, dialogId) &&
    value.userId === userId &&
    value.dialogId === dialogId,
  legacy: {
    subject: 'Legacy OGS1 state',
    isLegacy: isState,
    read: (state) => ({ row: rowOf(state), value: state }),
  },
  errors: {
    misplaced: 'OGS1 state index binding is invalid',
    corrupt: 'Protected OGS1 state is corrupt',
    invalid: 'Protected OGS1 state binding is invalid',
  },
});

export async function loadGroupState(
  userId: number,
  dialogId: number,
): Promise<GroupKeyState | undefined> {
  const id = stateId(userId, dialogId);
  const open = openStates.get(id);
  if (open !== undefined) return open;
  const readSince = changes;
  const state = await states.read({ userId, dialogId });
  if (state !== undefined && readSince === changes) openStates.set(id, state);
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
  options?: Pick<TransactionOptions, 'durability'>,
): Promise<void> {
  const saved = { ...state, updatedAt: Date.now() };
  const { userId, dialogId } = saved;
  // All is sealed before the transaction opens, since an await would end it.
  const [row, ...plaintexts] = await Promise.all([
    states.seal(rowOf(saved), saved),
    ...messages.map(({ id, text, content, revision, senderId }) =>
      prepareStoredPlaintext(userId, dialogId, id, text, content, revision, senderId),
    ),
  ]);
  await vaultTransaction(
    plaintexts.length > 0
      ? [vaultStores.groupKeys, vaultStores.messagePlaintext]
      : [vaultStores.groupKeys],
    'readwrite',
    (transaction) => {
      states.put(transaction, row);
      for (const plaintext of plaintexts) putPlaintextRow(transaction, plaintext);
      return () => undefined;
    },
    { ...options, subject: 'Group message persistence' },
  );
  changes += 1;
  openStates.set(saved.id, saved);
}

export async function saveOwnSenderKey(
  userId: number,
  dialogId: number,
  own: OwnSenderKey,
  options?: Pick<TransactionOptions, 'durability'>,
): Promise<void> {
  await saveState({ ...(await loadOrBegin(userId, dialogId)), own }, [], options);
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
  await states.deleteAll(userId);
}

/** All that can be read. */
export async function listGroupStates(userId: number): Promise<GroupKeyState[]> {
  const entries = await states.readAll(userId, { subject: 'OGS1 account scan' });
  return entries.map(({ value }) => value);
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
  return states.protectAll();
}
