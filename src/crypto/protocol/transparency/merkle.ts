/*
 * Checks that an entry is in an append-only log and that a later state of the log extends an
 * earlier one. Both verifiers check sizes and hash lengths first, decode the proof, let
 * `siblingSides` work out from the sizes alone where each node belongs, and then hash upwards to
 * compare with roots that the caller supplies. Success returns nothing; a refusal throws a
 * `MerkleProofError` whose code tells the cases apart. Nothing is kept between calls.
 */
import { type Bytes, base64Decode, constantTimeEqual, sha256 } from '@/lib/bytes';
import { CodedError } from '@/lib/codedError';

/**
 * Sizes are safe integers, below 2^53, so no valid proof comes near this length. It bounds the
 * decoding and hashing that an overlong one could cause.
 */
const MAX_PROOF_LENGTH = 64;
const LEAF_PREFIX = Uint8Array.of(0);
const NODE_PREFIX = Uint8Array.of(1);

export class MerkleProofError extends CodedError {
  override readonly name = 'MerkleProofError';
}

const badProof = (message: string) => new MerkleProofError(message, 'MERKLE_BAD_PROOF');

/** The prefixes keep a leaf from passing for an inner node (RFC 6962, section 2.1). */
export const hashLeaf = (leaf: Uint8Array) => sha256(LEAF_PREFIX, leaf);
/**
 * The order counts: swapping left and right gives another hash and so another root.
 */
const hashNode = (left: Uint8Array, right: Uint8Array) => sha256(NODE_PREFIX, left, right);

function requireHash(bytes: Uint8Array, name: string): void {
  if (bytes.length !== 32) {
    throw new MerkleProofError(`${name} is not a SHA-256 hash`, 'MERKLE_BAD_HASH');
  }
}

/**
 * Anything but a string leaves the array empty, as does text whose decoding throws, so every bad
 * input ends in the same MERKLE_BAD_HASH.
 */
export function decodeHash(text: unknown, name: string): Bytes {
  let bytes: Bytes = new Uint8Array();
  try {
    if (typeof text === 'string') bytes = base64Decode(text);
  } catch {
    // Reported below, like a hash of the wrong length.
  }
  requireHash(bytes, name);
  return bytes;
}

function decodeProof(proof: readonly string[]): Bytes[] {
  if (!Array.isArray(proof)) throw badProof('Proof is malformed');
  if (proof.length > MAX_PROOF_LENGTH) throw badProof('Proof is implausibly long');
  return proof.map((node) => decodeHash(node, 'Proof node'));
}

/**
 * A bit shift would cut the value to 32 bits, while tree sizes may go up to 2^53 - 1.
 */
const half = (value: number) => Math.floor(value / 2);

/** On which side of the path from node `fn` (of a level that ends with `sn`) to the root each proof node lies. */
function siblingSides(fn: number, sn: number, proofLength: number): ('left' | 'right')[] {
  // For leaf 5 of 7, (fn, sn) goes (5, 6), (2, 3), (1, 1), (0, 0) and gives left, right, left.
  // Leaf 6 of 7 has no partner at first: (6, 6) rises to (3, 3) before both are halved to (1, 1),
  // so two nodes on the left are enough.
  const sides: ('left' | 'right')[] = [];
  while (sides.length < proofLength) {
    if (sn === 0) throw badProof('Proof is longer than the tree');
    if (fn % 2 === 1 || fn === sn) {
      sides.push('left');
      // The last node of a level without a partner rises until it has one.
      while (fn % 2 === 0 && fn !== 0) {
        fn = half(fn);
        sn = half(sn);
      }
    } else {
      sides.push('right');
    }
    fn = half(fn);
    sn = half(sn);
  }
  // Only at the root is `sn` 0. Stopping earlier would compare an inner node with the root.
  if (sn !== 0) throw badProof('Proof is shorter than the tree');
  return sides;
}

/** That an entry is in the log: RFC 9162, section 2.1.3.2. */
export async function verifyInclusionProof({
  leafHash,
  leafIndex,
  treeSize,
  proof,
  rootHash,
}: {
  leafHash: Uint8Array;
  leafIndex: number;
  treeSize: number;
  proof: readonly string[];
  rootHash: Uint8Array;
}): Promise<void> {
  requireHash(leafHash, 'Leaf hash');
  requireHash(rootHash, 'Root hash');
  if (
    !Number.isSafeInteger(leafIndex) ||
    !Number.isSafeInteger(treeSize) ||
    leafIndex < 0 ||
    leafIndex >= treeSize
  ) {
    throw new MerkleProofError('Leaf index is outside the tree', 'MERKLE_BAD_INDEX');
  }
  const nodes = decodeProof(proof);
  const sides = siblingSides(leafIndex, treeSize - 1, nodes.length);
  let hash = leafHash;
  for (const [i, node] of nodes.entries()) {
    hash = sides[i] === 'left' ? await hashNode(node, hash) : await hashNode(hash, node);
  }
  if (!constantTimeEqual(hash, rootHash)) {
    throw new MerkleProofError(
      'The directory entry is not in the log it claims',
      'MERKLE_INCLUSION_FAILED',
    );
  }
}

/** That a log only grew: RFC 9162, section 2.1.4.2. */
export async function verifyConsistencyProof({
  firstSize,
  firstRoot,
  secondSize,
  secondRoot,
  proof,
}: {
  firstSize: number;
  firstRoot: Uint8Array;
  secondSize: number;
  secondRoot: Uint8Array;
  proof: readonly string[];
}): Promise<void> {
  requireHash(firstRoot, 'First root');
  requireHash(secondRoot, 'Second root');
  if (![firstSize, secondSize].every((size) => Number.isSafeInteger(size) && size >= 0)) {
    throw new MerkleProofError('Tree sizes are invalid', 'MERKLE_BAD_SIZE');
  }
  if (firstSize > secondSize) {
    throw new MerkleProofError(
      'The key directory has shrunk since it was last seen',
      'MERKLE_ROLLBACK',
    );
  }
  if (firstSize === secondSize) {
    if (proof.length > 0) throw badProof('Unexpected consistency proof');
    if (!constantTimeEqual(firstRoot, secondRoot)) {
      throw new MerkleProofError(
        'The key directory changed without growing',
        'MERKLE_EQUIVOCATION',
      );
    }
    return;
  }
  // Every log extends an empty one, so there is nothing to compare.
  if (firstSize === 0) return;
  const nodes = decodeProof(proof);
  if (nodes.length === 0) throw badProof('Consistency proof is missing');

  // Climbs from the last leaf of the first tree to the largest complete subtree that ends there.
  // From 6 to 8, (5, 7) becomes (2, 3): the node over leaves 4 and 5, which the proof gives first.
  let fn = firstSize - 1;
  let sn = secondSize - 1;
  while (fn % 2 === 1) {
    fn = half(fn);
    sn = half(sn);
  }
  // A first tree whose size is a power of two is itself a node of the second.
  const start = fn === 0 ? firstRoot : (nodes.shift() ?? firstRoot);
  const sides = siblingSides(fn, sn, nodes.length);
  let first = start;
  let second = start;
  for (const [i, node] of nodes.entries()) {
    // A node on the left is part of both trees; one on the right holds only leaves added later, so
    // it goes into the second root alone.
    if (sides[i] === 'left') {
      first = await hashNode(node, first);
      second = await hashNode(node, second);
    } else {
      second = await hashNode(second, node);
    }
  }
  // Both are needed: the first ties the proof to the old root, the second ties the same nodes to
  // the new one.
  if (!constantTimeEqual(first, firstRoot) || !constantTimeEqual(second, secondRoot)) {
    throw new MerkleProofError(
      'The key directory is not an extension of the one previously seen',
      'MERKLE_CONSISTENCY_FAILED',
    );
  }
}
