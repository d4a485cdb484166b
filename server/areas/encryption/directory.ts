/*
 * Keeps an append-only log of the public keys of accounts and proves its contents with a Merkle
 * tree. Rows in the table are the lasting record; the tree holds only their hashes and is rebuilt
 * from them when a world has none yet. Publishing adds to both in step, and the routes read the
 * entry from the table and the proofs from the tree, for the current size or an earlier one.
 */
import type { DirectoryAnswer } from '../../../src/contract/encryption.ts';
import { type Api, answer, idParam, Refusal, requireUserId } from '../../http.ts';
import { type AccountKeys, hasFullIdentity } from '../../rows/accountKeys.ts';
import { defineTable, type Index } from '../../tables.ts';
import type { World } from '../../world.ts';
import { fromBase64, joinBytes, u32, u64 } from './bytes.ts';
import { leafHash, MerkleTree } from './merkleTree.ts';

interface LeafRow {
  index: number;
  userId: number;
  data: string;
}

/** Never a row is changed or removed, also when its account goes: clients remember the head of the tree. */
const leavesTable = defineTable<LeafRow>('directoryLeaves');
const byUser: Index<LeafRow> = (leaf) => leaf.userId;

/**
 * Keyed weakly, so a tree can be collected together with its world.
 */
const trees = new WeakMap<World, MerkleTree>();

function treeOf(world: World): MerkleTree {
  let tree = trees.get(world);
  if (tree === undefined) {
    tree = new MerkleTree();
    // The order of the rows decides the hashes: the row with index 0 must be appended first,
    // because a row's index is also its place in the tree.
    for (const { data } of world.table(leavesTable).all()) tree.append(leafHash(fromBase64(data)));
    trees.set(world, tree);
  }
  return tree;
}

/** To be called whenever one of the account's three public keys has changed. */
export function publishToDirectory(world: World, keys: AccountKeys): void {
  // An account without its full identity gets no entry yet, and its lookup answers
  // KT_NOT_PUBLISHED.
  if (!hasFullIdentity(keys)) return;
  const tree = treeOf(world);
  const table = world.table(leavesTable);
  const earlier = table.where(byUser, keys.userId);
  const previous = earlier.at(-1);
  // This layout is hashed and read by clients, so fields cannot be moved or resized freely. The
  // number after the user id counts the account's own entries from 1: with two earlier ones it is
  // 3. The last 32 bytes chain the entry to the one before, and are zeros for the first.
  const data = joinBytes(
    'osmire/okt1/leaf/v1',
    null,
    u32(1),
    u32(keys.userId),
    u32(earlier.length + 1),
    u32(keys.capabilities?.seq ?? 0),
    u64(world.now()),
    null,
    fromBase64(keys.publicKey),
    fromBase64(keys.signingKey),
    fromBase64(keys.pqPublicKey),
    previous === undefined ? Buffer.alloc(32) : leafHash(fromBase64(previous.data)),
  );
  // The size before appending is the index of the new leaf. Row and leaf must be added together,
  // or later proofs would belong to the wrong row.
  const index = tree.size;
  table.set(index, { index, userId: keys.userId, data: data.toString('base64') });
  tree.append(leafHash(data));
}

function sizeParam(text: string | undefined, fallback: number, largest: number): number {
  // A missing or empty parameter takes the fallback, whereas the text "0" is not empty and really
  // means size 0.
  const size = text ? Number(text) : fallback;
  if (Number.isInteger(size) && size >= 0 && size <= largest) return size;
  throw new Refusal(400, 'The directory has no such size.');
}

const toTexts = (hashes: Buffer[]) => hashes.map((hash) => hash.toString('base64'));

export function addDirectoryRoutes(api: Api): void {
  api.get('/api/e2ee/kt/lookup/:userId', (call) => {
    requireUserId(call);
    const world = call.get('world');
    const tree = treeOf(world);
    const treeSize = sizeParam(call.req.query('treeSize'), tree.size, tree.size);
    // Takes the account's latest entry that the asked tree already contains. With entries at 2 and
    // 7, size 5 gives entry 2 and size 8 gives entry 7.
    const leaf = world
      .table(leavesTable)
      .where(byUser, idParam(call, 'userId'))
      .findLast(({ index }) => index < treeSize);
    if (leaf === undefined) {
      throw new Refusal(404, 'This account is not in the directory.', 'KT_NOT_PUBLISHED');
    }
    return answer<DirectoryAnswer>(call, {
      leafData: leaf.data,
      leafIndex: leaf.index,
      treeSize,
      proof: toTexts(tree.inclusionProof(leaf.index, treeSize)),
      rootHash: tree.rootHash(treeSize).toString('base64'),
    });
  });

  api.get('/api/e2ee/kt/consistency', (call) => {
    requireUserId(call);
    const tree = treeOf(call.get('world'));
    // The second size is read first because it is the upper limit for the first one.
    const second = sizeParam(call.req.query('second'), tree.size, tree.size);
    const first = sizeParam(call.req.query('first'), 0, second);
    return answer(call, { proof: toTexts(tree.consistencyProof(first, second)) });
  });
}
