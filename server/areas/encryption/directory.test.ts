/*
 * Checks the key directory with the client's own verification code against the answers of the
 * server. The first test grows a tree to nine entries and verifies inclusion and consistency
 * across its sizes. The second replaces a signing key and checks how the new entry is linked to
 * the old one.
 */
import { expect, test } from 'vitest';
import { apiGet, apiPost } from '@/api/client';
import type { DirectoryAnswer } from '@/contract/encryption';
import {
  readCanonicalLeaf,
  type TreeHead,
  verifyDirectoryAnswer,
} from '@/crypto/protocol/transparency/directoryAnswer';
import { hashLeaf } from '@/crypto/protocol/transparency/merkle';
import { base64Encode } from '@/lib/bytes';
import { registerTestAccount } from '@/testing/people';
import { createIdentity, createSigner } from '@/testing/signedKeys';

/**
 * Without a size the parameter is empty, and the server answers for the tree as it is now.
 */
const lookUp = (userId: number, treeSize: number | string = '') =>
  apiGet<DirectoryAnswer>(`/api/e2ee/kt/lookup/${userId}?treeSize=${treeSize}`);

test('every entry is proven in every later tree, and every tree extends the earlier ones', async () => {
  const { id: stranger } = await registerTestAccount();
  await expect(lookUp(stranger)).rejects.toMatchObject({ serverCode: 'KT_NOT_PUBLISHED' });

  const users = [];
  // Each account adds one entry, so the sizes run from 1 to 9, provided the directory was empty
  // before. That covers full trees such as 4 and 8 as well as lopsided ones such as 7 and 9.
  for (let count = 0; count < 9; count += 1) {
    const { id } = await registerTestAccount();
    const identity = await createIdentity(await createSigner());
    await apiPost('/api/e2ee/public-key', identity);
    const { publicKey, pqPublicKey, signingKey } = identity;
    users.push({ userId: id, identityKey: publicKey, mlKemKey: pqPublicKey, signingKey });
  }

  const heads: TreeHead[] = [];
  for (let size = 1; size <= users.length; size += 1) {
    // At a given size only the first that many accounts have an entry. This makes 1 + 2 + ... + 9
    // = 45 lookups.
    for (const expected of users.slice(0, size)) {
      const answer = await lookUp(expected.userId, size);
      const { head } = await verifyDirectoryAnswer({ answer, expected });
      // The first account sets the head for this size, and the others must be given the same one.
      heads[size - 1] ??= head;
      expect(head).toEqual(heads[size - 1]);
    }
  }
  // The first account is in the tree from size 1 on, so it can be looked up at each size.
  const expected = users[0] as (typeof users)[number];
  for (const second of heads) {
    const answer = await lookUp(expected.userId, second.treeSize);
    // The slice ends at the second size itself, so a tree is also checked against an equal one.
    for (const trustedHead of heads.slice(0, second.treeSize)) {
      const sizes = `first=${trustedHead.treeSize}&second=${second.treeSize}`;
      const { proof } = await apiGet<{ proof: string[] }>(`/api/e2ee/kt/consistency?${sizes}`);
      await verifyDirectoryAnswer({ answer, expected, trustedHead, consistencyProof: proof });
    }
  }
});

test('a changed key adds an entry that names the one before it', async () => {
  const { id } = await registerTestAccount();
  await apiPost('/api/e2ee/public-key', await createIdentity(await createSigner()));
  const first = await lookUp(id);
  const { publicKey: signingKey } = await createSigner();
  await apiPost('/api/e2ee/signing-key', { signingKey, allowRotation: true });
  const second = await lookUp(id);
  expect(readCanonicalLeaf(second.leafData).leaf).toMatchObject({
    seq: 2,
    signingKey,
    previousLeafHash: base64Encode(await hashLeaf(readCanonicalLeaf(first.leafData).bytes)),
  });
  // An old size still gives the old entry and proof, although the account has a newer one by now.
  expect(await lookUp(id, first.treeSize)).toEqual(first);
});
