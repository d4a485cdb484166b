/*
 * Runs both Merkle verifiers on proofs built by the tree helper. Two tests go through every size
 * from 1 to 17 and pair each proof that must pass with an altered claim that must fail. Two tables
 * then change one field of a good claim and expect a particular message or code.
 */
import { expect, test } from 'vitest';
import { type Bytes, base64Encode, randomBytes } from '@/lib/bytes';
import { consistencyProof, inclusionProof, treeRoot } from '@/testing/merkleTree';
import { hashLeaf, verifyConsistencyProof, verifyInclusionProof } from './merkle';

/**
 * Seventeen is one past a power of two, so the last leaf of the largest tree has no partner until
 * just below the root.
 */
const leaves: Bytes[] = await Promise.all(
  Array.from({ length: 17 }, (_, i) => hashLeaf(Uint8Array.of(i))),
);
const rootOf = (size: number) => treeRoot(leaves.slice(0, size));
const leaf = (index: number) => leaves[index] ?? new Uint8Array();

test('every leaf of every tree is included, and nothing else is', async () => {
  for (let treeSize = 1; treeSize <= leaves.length; treeSize += 1) {
    const rootHash = await rootOf(treeSize);
    for (let leafIndex = 0; leafIndex < treeSize; leafIndex += 1) {
      const proof = await inclusionProof(leafIndex, leaves.slice(0, treeSize));
      const claim = { leafHash: leaf(leafIndex), leafIndex, treeSize, proof, rootHash };
      await verifyInclusionProof(claim);
      // The neighbour is a real hash of the right length, so only the recomputed root can give it
      // away. At index 16 the modulo wraps to leaf 0.
      await expect(
        verifyInclusionProof({ ...claim, leafHash: leaf((leafIndex + 1) % 17) }),
      ).rejects.toMatchObject({ code: 'MERKLE_INCLUSION_FAILED' });
    }
  }
});

test('every tree extends every smaller one, and no other', async () => {
  for (let secondSize = 1; secondSize <= leaves.length; secondSize += 1) {
    const secondRoot = await rootOf(secondSize);
    for (let firstSize = 1; firstSize <= secondSize; firstSize += 1) {
      const proof = await consistencyProof(firstSize, leaves.slice(0, secondSize));
      const claim = {
        firstSize,
        firstRoot: await rootOf(firstSize),
        secondSize,
        secondRoot,
        proof,
      };
      await verifyConsistencyProof(claim);
      // Random bytes of this length get past the length check. Where a first size of 4 meets a
      // larger tree, they also become the starting node, and it is the second root that no longer
      // matches.
      await expect(
        verifyConsistencyProof({ ...claim, firstRoot: randomBytes(32) }),
      ).rejects.toMatchObject({
        code: firstSize === secondSize ? 'MERKLE_EQUIVOCATION' : 'MERKLE_CONSISTENCY_FAILED',
      });
    }
  }
});

const node = base64Encode(new Uint8Array(32));

test.each([
  [{ leafIndex: 7 }, 'Leaf index is outside the tree'],
  [{ proof: null }, 'Proof is malformed'],
  [{ proof: Array(65).fill(node) }, 'Proof is implausibly long'],
  [{ proof: ['AAAA'] }, 'Proof node is not a SHA-256 hash'],
  [{ proof: [node, node] }, 'Proof is shorter than the tree'],
  [{ proof: Array(4).fill(node) }, 'Proof is longer than the tree'],
  [{ leafHash: new Uint8Array(31) }, 'Leaf hash is not a SHA-256 hash'],
])('an inclusion proof with %o fails', async (change, message) => {
  // Leaf 5 of 7 needs exactly three nodes, on the left, right and left, so two are too few and
  // four too many.
  const proof = await inclusionProof(5, leaves.slice(0, 7));
  const claim = { leafHash: leaf(5), leafIndex: 5, treeSize: 7, proof, rootHash: await rootOf(7) };
  await verifyInclusionProof(claim);
  await expect(verifyInclusionProof({ ...claim, ...change } as typeof claim)).rejects.toThrow(
    message,
  );
});

test.each([
  [{ firstSize: 9 }, 'MERKLE_ROLLBACK'],
  [{ firstSize: -1 }, 'MERKLE_BAD_SIZE'],
  [{ proof: [] }, 'MERKLE_BAD_PROOF'],
  [{ firstSize: 8 }, 'MERKLE_BAD_PROOF'],
])('a consistency proof with %o fails', async (change, code) => {
  // This proof has four nodes. A first size of 8 therefore fails, since equal sizes accept only an
  // empty proof.
  const proof = await consistencyProof(3, leaves.slice(0, 8));
  const sizes = {
    firstSize: 3,
    firstRoot: await rootOf(3),
    secondSize: 8,
    secondRoot: await rootOf(8),
  };
  await expect(verifyConsistencyProof({ ...sizes, proof, ...change })).rejects.toMatchObject({
    code,
  });
});
