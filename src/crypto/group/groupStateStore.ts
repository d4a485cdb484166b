import { onCryptoLockAcquired, withCryptoLock } from '@/crypto/cryptoLock';
import type { SeenMembership } from '@/crypto/protocol/group/membershipState';
import type { OwnSenderKey, ReceiverSenderKey } from '@/crypto/protocol/group/senderKey';
import { prepareStoredPlaintext, putPlaintextRows } from '@/crypto/vault/plaintextRows';
import { isPositiveId } from '@/lib/ids';
import { isRecord } from '@/lib/isRecord';
import { onPageEvent } from '@/lib/pageEvents';
import {
  type TransactionOptions,
  vaultRequest,
  vaultStores,
  vaultTransaction,
} from '@/storage/localVault';
import { sealedStore } from '@/storage/sealedStore';
import {
  type OpenReceiverKey,
  prepareReceiverKey,
  type ReceiverKeyPlace,
  readReceiverKey,
  rowsUnder,
  withSkippedKeys,
} from './receiverKeyStore';

const KEPT_OVERTAKEN = 8;

/** What this device holds of one group, apart from the keys of others. Every change of it needs the group's lock. */
export interface GroupKeyState {
  id: string;
  userId: number;
  dialogId: number;
  /** Changes only as part of a key exchange. */
  own: OwnSenderKey | null;
  /** The keys of others as earlier versions kept them. With the next change they become a row of their own. */
  receivers: ReceivedKeys;
  updatedAt: number;
  seenMembership?: SeenMembership;
  /** Nobody could join without an admin when the group was last looked at. */
  isClosed?: boolean;
  /** Own keys, newest first, that a copy of this device has gone on with. */
  overtaken?: string[];
}

/** `<memberId>`: the member's current key. `<memberId>:<distributionId>`: each key, the current one too. */
type ReceivedKeys = Record<string, ReceiverSenderKey>;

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
const openEarlierKeys = new Map<string, ReceivedKeys>();
/** Counts what makes a row outdated that somebody without the lock is still reading. */
let changes = 0;

export function invalidateGroupStateCache(userId?: number, dialogId?: number): void {
  changes += 1;
  for (const open of [openStates, openEarlierKeys]) {
    if (userId === undefined) open.clear();
    else if (dialogId !== undefined) open.delete(stateId(userId, dialogId));
    else for (const id of open.keys()) if (id.startsWith(`${userId}:`)) open.delete(id);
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

/** The keys that earlier versions wrote with every message. They are read where a newer row is missing. */
const earlierKeys = sealedStore<GroupKeyRow, ReceivedKeys, 'dialogId'>({
  store: vaultStores.groupKeys,
  purpose: 'ogs1-earlier-keys',
  id: ({ userId, dialogId }) => `${stateId(userId, dialogId)}:earlier`,
  context: ({ userId, dialogId }) => `account:${userId}\0dialog:${dialogId}`,
  isValid: (value): value is ReceivedKeys => isRecord(value),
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

async function loadEarlierKeys(userId: number, dialogId: number): Promise<ReceivedKeys> {
  const id = stateId(userId, dialogId);
  const open = openEarlierKeys.get(id);
  if (open !== undefined) return open;
  const readSince = changes;
  const found = (await earlierKeys.read({ userId, dialogId })) ?? {};
  if (readSince === changes) openEarlierKeys.set(id, found);
  return found;
}

interface SaveOptions extends Pick<TransactionOptions, 'durability'> {
  /** Rows of the store that go at the same time. */
  without?: IDBKeyRange;
  earlier?: ReceivedKeys;
}

async function saveState(
  state: GroupKeyState,
  { durability, without, earlier }: SaveOptions = {},
): Promise<void> {
  const { userId, dialogId, receivers } = state;
  const saved = { ...state, receivers: {}, updatedAt: Date.now() };
  const hasReceivers = Object.keys(receivers).length > 0;
  const moved =
    earlier ??
    (hasReceivers ? { ...(await loadEarlierKeys(userId, dialogId)), ...receivers } : undefined);
  // All is sealed before the transaction opens, since an await would end it.
  const [row, earlierRow] = await Promise.all([
    states.seal(rowOf(saved), saved),
    moved && earlierKeys.seal(rowOf(saved), moved),
  ]);
  await vaultTransaction(
    [vaultStores.groupKeys],
    'readwrite',
    (transaction) => {
      if (without) transaction.objectStore(vaultStores.groupKeys).delete(without);
      states.put(transaction, row);
      if (earlierRow) earlierKeys.put(transaction, earlierRow);
      transaction.commit();
      return () => undefined;
    },
    { durability, subject: 'Group state persistence' },
  );
  changes += 1;
  openStates.set(saved.id, saved);
  openEarlierKeys.delete(saved.id);
}

export async function saveOwnSenderKey(
  userId: number,
  dialogId: number,
  own: OwnSenderKey,
  options?: Pick<TransactionOptions, 'durability'>,
): Promise<void> {
  await saveState({ ...(await loadOrBegin(userId, dialogId)), own }, options);
}

/** The next message makes a new key, and what waits sealed with this one has to be sealed anew. */
export async function giveUpOwnKey(
  userId: number,
  dialogId: number,
  distributionId: string,
): Promise<void> {
  const state = await loadOrBegin(userId, dialogId);
  const { own } = state;
  const isCurrent = own?.distributionId === distributionId;
  await saveState({
    ...state,
    own: isCurrent ? { ...own, createdAt: 0 } : own,
    overtaken: [distributionId, ...(state.overtaken ?? [])].slice(0, KEPT_OVERTAKEN),
  });
}

/** Unless a later one has been seen. Until one is signed, the founder may still choose others. */
export async function saveSeenMembership(
  userId: number,
  dialogId: number,
  seenMembership: SeenMembership,
): Promise<void> {
  const state = await loadOrBegin(userId, dialogId);
  const seenEpoch = state.seenMembership?.epoch ?? 0;
  if (seenEpoch > 0 && seenEpoch >= seenMembership.epoch) return;
  await saveState({ ...state, seenMembership });
}

export async function saveIsClosed(
  userId: number,
  dialogId: number,
  isClosed: boolean,
): Promise<void> {
  await saveState({ ...(await loadOrBegin(userId, dialogId)), isClosed });
}

/** Whether this device has a key of the group: its own, or that of a member. */
export async function hasGroupKeys(userId: number, dialogId: number): Promise<boolean> {
  if ((await loadGroupState(userId, dialogId))?.own) return true;
  const received = rowsUnder(stateId(userId, dialogId));
  return (
    (await vaultRequest(vaultStores.groupKeys, 'readonly', (store) => store.count(received))) > 0
  );
}

/** Null when this device lacks the key. */
export async function loadReceiverKey(place: ReceiverKeyPlace): Promise<ReceiverSenderKey | null> {
  const { userId, dialogId, senderId, distributionId } = place;
  const stored = await readReceiverKey(place);
  if (stored !== undefined) return stored;
  const state = await loadGroupState(userId, dialogId);
  for (const keys of [state?.receivers ?? {}, await loadEarlierKeys(userId, dialogId)]) {
    const filed = keys[`${senderId}:${distributionId}`] ?? keys[senderId];
    if (filed?.distributionId === distributionId) return filed;
  }
  return null;
}

/** The key as message number `iteration` needs it; `open` is what the messages before have made of it. */
export async function openReceiverKey(
  place: ReceiverKeyPlace,
  iteration: number,
  open?: OpenReceiverKey,
): Promise<OpenReceiverKey | null> {
  if (open !== undefined) return withSkippedKeys(place, open, iteration);
  const key = await loadReceiverKey(place);
  return key && withSkippedKeys(place, { key, blocks: new Set() }, iteration);
}

/** The texts are written with the keys' steps or not at all: a key opens each message only once. */
export async function saveReceiverKeys(
  userId: number,
  dialogId: number,
  keys: readonly OpenReceiverKey[],
  messages: readonly DecryptedGroupMessage[] = [],
): Promise<void> {
  const prepareKeys = Promise.all(keys.map((key) => prepareReceiverKey(userId, dialogId, key)));
  const plaintexts = await Promise.all(
    messages.map(({ id, ...message }) =>
      prepareStoredPlaintext({ ...message, userId, dialogId, messageId: id }),
    ),
  );
  const putKeys = await prepareKeys;
  await vaultTransaction(
    [vaultStores.groupKeys, vaultStores.messagePlaintext],
    'readwrite',
    (transaction) => {
      for (const putKey of putKeys) putKey(transaction);
      if (plaintexts.length > 0) putPlaintextRows(transaction, plaintexts);
      else transaction.commit();
      return () => undefined;
    },
    { subject: 'Group message persistence' },
  );
}

/** Keys that this device has just received. */
export function saveNewReceiverKeys(
  userId: number,
  dialogId: number,
  keys: readonly ReceiverSenderKey[],
): Promise<void> {
  const open = keys.map((key) => ({ key, blocks: new Set<number>() }));
  return saveReceiverKeys(userId, dialogId, open);
}

export async function removeGroupReceiver(
  userId: number,
  dialogId: number,
  memberId: number,
): Promise<void> {
  const without = rowsUnder(`${stateId(userId, dialogId)}:${memberId}`);
  const state = await loadGroupState(userId, dialogId);
  const before = { ...(await loadEarlierKeys(userId, dialogId)), ...state?.receivers };
  const kept = Object.entries(before).filter(([name]) => name.split(':')[0] !== String(memberId));
  if (state !== undefined && kept.length < Object.keys(before).length) {
    await saveState(state, { without, earlier: Object.fromEntries(kept) });
    return;
  }
  await vaultRequest(vaultStores.groupKeys, 'readwrite', (store) => store.delete(without));
}

/**
 * Forgets all keys of a group. What has been seen of its membership stays: the server says when the account
 * has been removed, and could let anybody in whom an admin has signed out.
 */
export async function deleteGroupKeys(userId: number, dialogId: number): Promise<void> {
  const { seenMembership, isClosed } = (await states.readSound({ userId, dialogId })) ?? {};
  const kept = { ...withoutKeys(userId, dialogId), seenMembership, isClosed };
  await saveState(kept, { without: rowsUnder(stateId(userId, dialogId)) });
}

/** The same in every group of the account. */
export async function deleteAllGroupStates(userId: number): Promise<void> {
  const deleteKeys = (dialogId: number) =>
    withGroupLock(userId, dialogId, () => deleteGroupKeys(userId, dialogId));
  await Promise.all((await listDialogIds(userId)).map(deleteKeys));
}

/** The groups of which this device holds anything. */
async function listDialogIds(userId: number): Promise<number[]> {
  // The ids alone: there are thousands of keys beside the states.
  const ids = await vaultRequest(
    vaultStores.groupKeys,
    'readonly',
    (store) => store.index('userId').getAllKeys(userId),
    { subject: 'OGS1 account scan' },
  );
  return [...new Set(ids.map((id) => Number(String(id).split(':')[1])))];
}

/** All that can be read. */
export async function listGroupStates(userId: number): Promise<GroupKeyState[]> {
  const dialogIds = await listDialogIds(userId);
  const rows = await states.readRows(dialogIds.map((dialogId) => ({ userId, dialogId })));
  const opened = await Promise.allSettled(rows.map(states.open));
  return opened.flatMap((state) => (state.status === 'fulfilled' ? [state.value] : []));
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
