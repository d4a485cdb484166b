/*
 * Computes Merkle tree roots and proofs by plain recursion, as a reference for tests. Leaves are
 * expected to be hashed already, since a single leaf is its own root. Every function splits the
 * list at the same place, and the proofs list their hashes from the bottom up, encoded as base64.
 */
import { type Bytes, base64Encode, concatBytes, sha256 } from '@/lib/bytes';

/**
 * The leading byte 1 marks an inner node, which keeps it distinct from a leaf hash.
 */
const hashNode = (left: Bytes, right: Bytes) => sha256(concatBytes(Uint8Array.of(1), left, right));

/** The largest power of two below `size`: where RFC 6962 splits a tree. */
const splitOf = (size: number) => 2 ** Math.ceil(Math.log2(size) - 1);

/** The tree of RFC 6962, 2.1, word for word from its recursive definitions. */
export async function treeRoot(leaves: readonly Bytes[]): Promise<Bytes> {
  const [only] = leaves;
  if (only === undefined) return sha256();
  if (leaves.length === 1) return only;
  const k = splitOf(leaves.length);
  return hashNode(await treeRoot(leaves.slice(0, k)), await treeRoot(leaves.slice(k)));
}

/**
 * Collects the root of the half not entered at each split. Index 2 of three leaves a, b, c: k is
 * 2, the right half is c alone, and the proof is [hash of a and b].
 */
async function path(m: number, leaves: readonly Bytes[]): Promise<Bytes[]> {
  if (leaves.length <= 1) return [];
  const k = splitOf(leaves.length);
  const [left, right] = [leaves.slice(0, k), leaves.slice(k)];
  return m < k
    ? [...(await path(m, left)), await treeRoot(right)]
    : [...(await path(m - k, right)), await treeRoot(left)];
}

/**
 * `isWhole` holds while the first m leaves are still the entire old tree, whose root the verifier
 * knows and which is therefore left out. Going right ends that: for 3 of the leaves a, b, c, d the
 * proof is c, d, then the hash of a and b.
 */
async function subproof(m: number, leaves: readonly Bytes[], isWhole: boolean): Promise<Bytes[]> {
  if (m === leaves.length) return isWhole ? [] : [await treeRoot(leaves)];
  const k = splitOf(leaves.length);
  const [left, right] = [leaves.slice(0, k), leaves.slice(k)];
  return m <= k
    ? [...(await subproof(m, left, isWhole)), await treeRoot(right)]
    : [...(await subproof(m - k, right, false)), await treeRoot(left)];
}

export const inclusionProof = async (index: number, leaves: readonly Bytes[]) =>
  (await path(index, leaves)).map(base64Encode);

/**
 * `firstSize` must lie between 1 and the number of leaves; equal sizes give an empty proof.
 */
export const consistencyProof = async (firstSize: number, leaves: readonly Bytes[]) =>
  (await subproof(firstSize, leaves, true)).map(base64Encode);
