import type { ReceiverSenderKey } from '@/crypto/protocol/group/senderKey';
import { isRecord } from '@/lib/isRecord';
import { vaultStores } from '@/storage/localVault';
import { sealedStore } from '@/storage/sealedStore';

/*
 * The keys of other members, each in a row of its own, and the keys of messages that were passed over in rows of a
 * few more: a message writes what it has changed, however many keys a group has seen and however much is unread.
 */

/** Whose key of which group. */
export interface ReceiverKeyPlace {
  userId: number;
  dialogId: number;
  senderId: number;
  distributionId: string;
}

interface ReceiverKeyRow extends ReceiverKeyPlace {
  updatedAt: number;
}

interface SkippedRow extends ReceiverKeyRow {
  block: number;
}

/** A key, with those of its passed messages that stand in `blocks`. */
export interface OpenReceiverKey {
  key: ReceiverSenderKey;
  blocks: ReadonlySet<number>;
}

type SkippedKeys = ReceiverSenderKey['skipped'];

const BLOCK_SIZE = 64;
/** As many as one key ever needs: its owner makes a new one after 2,000 messages. */
const KEPT_BLOCKS = 64;

const blockOf = (iteration: number) => Math.floor(iteration / BLOCK_SIZE);

const keyId = ({ userId, dialogId, senderId, distributionId }: ReceiverKeyPlace) =>
  `${userId}:${dialogId}:${senderId}:${distributionId}`;
const contextOf = ({ userId, dialogId, senderId, distributionId }: ReceiverKeyPlace) =>
  `account:${userId}\0dialog:${dialogId}\0sender:${senderId}\0key:${distributionId}`;
/** Of equal length, so that they stand in their order. */
const skippedId = (place: ReceiverKeyPlace & { block: number }) =>
  `${keyId(place)}:${String(place.block).padStart(6, '0')}`;

const keys = sealedStore<
  ReceiverKeyRow,
  ReceiverSenderKey,
  'dialogId' | 'senderId' | 'distributionId'
>({
  store: vaultStores.groupKeys,
  purpose: 'ogs1-receiver-key',
  id: keyId,
  context: contextOf,
  isValid: (value, { senderId, distributionId }): value is ReceiverSenderKey =>
    isRecord(value) && value.senderId === senderId && value.distributionId === distributionId,
});

const skippedKeys = sealedStore<
  SkippedRow,
  SkippedKeys,
  'dialogId' | 'senderId' | 'distributionId' | 'block'
>({
  store: vaultStores.groupKeys,
  purpose: 'ogs1-skipped-keys',
  id: skippedId,
  context: (row) => `${contextOf(row)}\0block:${row.block}`,
  isValid: (value): value is SkippedKeys => isRecord(value),
});

/** Everything whose id goes on after `start`, such as all keys of a group or of one of its members. */
export function rowsUnder(start: string): IDBKeyRange {
  // In the order of characters, the semicolon follows the colon.
  return IDBKeyRange.bound(`${start}:`, `${start};`, false, true);
}

export function readReceiverKey(place: ReceiverKeyPlace): Promise<ReceiverSenderKey | undefined> {
  return keys.read(place);
}

/** Adds what message number `iteration` may need of the passed messages. */
export async function withSkippedKeys(
  place: ReceiverKeyPlace,
  { key, blocks }: OpenReceiverKey,
  iteration: number,
): Promise<OpenReceiverKey> {
  // What is passed over now joins the block that the chain stands in.
  const block = blockOf(Math.min(iteration, key.iteration));
  if (blocks.has(block)) return { key, blocks };
  const stored = await skippedKeys.read({ ...place, block });
  const skipped = { ...stored, ...key.skipped };
  return { key: { ...key, skipped }, blocks: new Set(blocks).add(block) };
}

function splitSkipped({ key, blocks }: OpenReceiverKey): Map<number, SkippedKeys> {
  const split = new Map([...blocks].map((block): [number, SkippedKeys] => [block, {}]));
  for (const [iteration, messageKey] of Object.entries(key.skipped)) {
    const block = blockOf(Number(iteration));
    const skipped = split.get(block) ?? {};
    skipped[iteration] = messageKey;
    split.set(block, skipped);
  }
  return split;
}

type Change = (transaction: IDBTransaction) => void;

/** Seals a key for a transaction on the store of group keys. */
export async function prepareReceiverKey(
  userId: number,
  dialogId: number,
  open: OpenReceiverKey,
): Promise<Change> {
  const { senderId, distributionId, iteration } = open.key;
  const place = { userId, dialogId, senderId, distributionId };
  const row = { ...place, updatedAt: Date.now() };
  const split = [...splitSkipped(open)];
  const [sealedKey, ...sealedBlocks] = await Promise.all([
    keys.seal(row, { ...open.key, skipped: {} }),
    ...split
      .filter(([, skipped]) => Object.keys(skipped).length > 0)
      .map(([block, skipped]) => skippedKeys.seal({ ...row, block }, skipped)),
  ]);
  const emptied = split.filter(([, skipped]) => Object.keys(skipped).length === 0);
  return (transaction) => {
    const store = transaction.objectStore(vaultStores.groupKeys);
    keys.put(transaction, sealedKey);
    for (const block of sealedBlocks) skippedKeys.put(transaction, block);
    for (const [block] of emptied) store.delete(skippedId({ ...place, block }));
    const oldest = blockOf(iteration) - KEPT_BLOCKS;
    if (oldest <= 0) return;
    const dropped = [`${keyId(place)}:`, skippedId({ ...place, block: oldest })];
    store.delete(IDBKeyRange.bound(...(dropped as [string, string]), false, true));
  };
}
