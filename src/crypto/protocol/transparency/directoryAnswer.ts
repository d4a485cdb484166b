/*
 * Checks an answer of the key directory before its entry is used. The leaf is decoded and must
 * encode back to the same bytes; those bytes are hashed and proven to be in the tree under the
 * answer's root. After that the entry must match the expected identity, and a consistency proof
 * must link the new root to the earlier head, if there is one. The head returned is what a caller
 * passes as `trustedHead` next time.
 */
import type { DirectoryAnswer } from '@/contract/encryption';
import { type Bytes, base64Decode, constantTimeEqual } from '@/lib/bytes';
import {
  type DirectoryLeaf,
  DirectoryLeafError,
  decodeDirectoryLeaf,
  type ExpectedIdentity,
  encodeDirectoryLeaf,
  leafMatchesIdentity,
  normalizeDirectoryLeaf,
} from './directoryLeaf';
import {
  decodeHash,
  hashLeaf,
  MerkleProofError,
  verifyConsistencyProof,
  verifyInclusionProof,
} from './merkle';

export interface TreeHead {
  treeSize: number;
  rootHash: string;
}

/** Only the one canonical encoding is accepted: two texts of one entry would have two hashes. */
export function readCanonicalLeaf(leafData: string): { leaf: DirectoryLeaf; bytes: Bytes } {
  let bytes: Bytes;
  try {
    bytes = base64Decode(leafData);
  } catch {
    throw new DirectoryLeafError('Directory leaf is malformed', 'OKT1_MALFORMED');
  }
  const leaf = normalizeDirectoryLeaf(decodeDirectoryLeaf(bytes));
  // Encoding writes the label and separators afresh, so this comparison also catches wrong bytes
  // there, which decodeDirectoryLeaf does not look at.
  if (!constantTimeEqual(encodeDirectoryLeaf(leaf), bytes)) {
    throw new DirectoryLeafError(
      'The directory entry is not canonically encoded',
      'OKT1_NON_CANONICAL',
    );
  }
  return { leaf, bytes };
}

/** Fails unless the entry is the expected identity and its log extends the one that was trusted last. */
export async function verifyDirectoryAnswer({
  answer,
  expected,
  trustedHead,
  consistencyProof,
}: {
  answer: DirectoryAnswer;
  expected: ExpectedIdentity;
  trustedHead?: TreeHead | null;
  consistencyProof?: readonly string[] | null;
}): Promise<{ leaf: DirectoryLeaf; head: TreeHead }> {
  const { leaf, bytes } = readCanonicalLeaf(answer.leafData);
  const { leafIndex, treeSize, proof, rootHash } = answer;
  const root = decodeHash(rootHash, 'Hash');
  await verifyInclusionProof({
    leafHash: await hashLeaf(bytes),
    leafIndex,
    treeSize,
    proof,
    rootHash: root,
  });
  if (!leafMatchesIdentity(leaf, expected)) {
    throw new DirectoryLeafError(
      'The directory returned an entry for a different identity',
      'OKT1_WRONG_IDENTITY',
    );
  }
  // Without an earlier head there is nothing to compare, and the answer's own root is accepted as
  // the starting point.
  if (trustedHead) {
    // Only null or undefined counts as missing. An empty array goes on to verifyConsistencyProof,
    // which decides whether it suffices.
    if (!consistencyProof) {
      throw new MerkleProofError(
        'The directory did not prove it extends the log previously seen',
        'MERKLE_PROOF_MISSING',
      );
    }
    await verifyConsistencyProof({
      firstSize: trustedHead.treeSize,
      firstRoot: decodeHash(trustedHead.rootHash, 'Hash'),
      secondSize: treeSize,
      secondRoot: root,
      proof: consistencyProof,
    });
  }
  return { leaf, head: { treeSize, rootHash } };
}
