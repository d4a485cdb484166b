/*
 * Runs audits of a peer's keys against a test server's key directory and checks what each ends in:
 * confirmed, unpublished, unavailable, or an error that accuses the directory. Registering a
 * person or changing keys adds entries to the log, an audit then compares the latest entry with
 * the expected keys, and the head it accepted stays pinned for the auditing user id. Tests use
 * separate user ids, because a head pinned for one would be held against the next.
 */
import { expect, test, vi } from 'vitest';
import { getPrekeyStatus } from '@/crypto/keyServer';
import { readCanonicalLeaf } from '@/crypto/protocol/transparency/directoryAnswer';
import { normalizeDirectoryLeaf } from '@/crypto/protocol/transparency/directoryLeaf';
import { base64Decode, base64Encode } from '@/lib/bytes';
import {
  type EncryptedAccount,
  publishIdentity,
  registerPerson,
  registerTestAccount,
} from '@/testing/people';
import { controlServer } from '@/testing/world';
import { auditPeerDirectory, lookupDirectoryEntry } from './directoryAudit';
import { loadTrustedHead, pinTrustedHead } from './trustedHead';

/**
 * Brings an account into the shape an audit compares with a directory entry, so one account object
 * serves for both publishing and expecting.
 */
const expected = ({ userId, identity, signingKeyB64, pqPublicKeyB64 }: EncryptedAccount) => ({
  userId,
  identityKey: identity.publicKeyB64,
  signingKey: signingKeyB64,
  mlKemKey: pqPublicKeyB64,
});

/**
 * The key id is asked for anew at each change, so two changes in a row do not publish under the
 * same one.
 */
const changeKeys = async (account: EncryptedAccount) =>
  publishIdentity(account.userId, (await getPrekeyStatus()).nextKeyId);

// The log ends up with three entries for one peer, read newest first as third, second, first. The
// third key is the present one, so the keys after it in that list, second and then first, are the
// history.
test('confirms the keys of a peer and every signing key before them', async () => {
  const first = await registerPerson();
  const second = await changeKeys(first);
  const third = await changeKeys(first);
  // Read after the last change, so this is the third entry, and its issue time is when the present
  // signing key took over.
  const { leaf } = readCanonicalLeaf((await lookupDirectoryEntry(first.userId)).leafData);
  const { userId } = await registerPerson();
  const audit = await auditPeerDirectory(userId, expected(third), { includeSigningHistory: true });
  expect(audit).toMatchObject({
    status: 'confirmed',
    historicalSigningKeys: [second.signingKeyB64, first.signingKeyB64],
    signingKeySince: leaf.issuedAt,
  });
  // The second keys are genuine but replaced. The latest entry names the third, so expecting the
  // second counts as a contradiction, not as an outage.
  await expect(auditPeerDirectory(userId, expected(second))).rejects.toMatchObject({
    name: 'DirectoryContradictionError',
    code: 'OKT1_WRONG_IDENTITY',
  });
});

// An answer fetched before the log grew may reach the lock after another audit has pinned the
// larger tree. The audit then looks the entry up again, where comparing the old answer would look
// like a rollback.
test('audits that overlap while the directory grows accuse nobody', async () => {
  const peer = await registerPerson();
  const { userId } = await registerPerson();
  // Pins a first head, so the overlapping audits have something to be compared with.
  await auditPeerDirectory(userId, expected(peer));
  const audits = Array.from({ length: 8 }, () => auditPeerDirectory(userId, expected(peer)));
  const grown = registerPerson();
  for (const audit of await Promise.all(audits)) expect(audit.status).toBe('confirmed');
  await grown;
  const { treeSize } = await lookupDirectoryEntry(peer.userId);
  expect(await auditPeerDirectory(userId, expected(peer))).toEqual({
    status: 'confirmed',
    treeSize,
  });
});

test('a directory that was rolled back or rewritten is caught, and its head is not taken over', async () => {
  const peer = await registerPerson();
  const { treeSize } = await lookupDirectoryEntry(peer.userId);
  const otherRoot = base64Encode(new Uint8Array(32));
  // With a real tree of 5 entries, a pinned size of 6 makes the answer a rollback, 5 with another
  // root means two trees of one size, and 4 calls for a consistency proof that cannot fit the
  // pinned root.
  for (const [userId, seen, code] of [
    [101, treeSize + 1, 'MERKLE_ROLLBACK'],
    [102, treeSize, 'MERKLE_EQUIVOCATION'],
    [103, treeSize - 1, 'MERKLE_CONSISTENCY_FAILED'],
  ] as const) {
    const head = { treeSize: seen, rootHash: otherRoot };
    await pinTrustedHead(userId, head);
    await expect(auditPeerDirectory(userId, expected(peer))).rejects.toMatchObject({ code });
    // Pinning comes after verification, so a failed audit leaves the earlier head as it was.
    expect(await loadTrustedHead(userId)).toEqual(head);
  }
  // The pin itself also refuses a smaller tree, without any audit before it.
  await expect(pinTrustedHead(101, { treeSize: 1, rootHash: otherRoot })).rejects.toMatchObject({
    code: 'KT_HEAD_ROLLBACK',
  });
});

test('a server in trouble and a peer without keys are no contradiction', async () => {
  const nobody = await registerTestAccount();
  const peer = await registerPerson();
  expect(await auditPeerDirectory(7, { userId: nobody.id })).toEqual({ status: 'unpublished' });
  // An error answer from the server still counts as an answer: its code becomes the reason, and it
  // does not add to the unanswered requests.
  await controlServer({
    fault: { path: '/api/e2ee/kt/lookup', times: 1, kind: 'refuse', status: 503, code: 'BUSY' },
  });
  expect(await auditPeerDirectory(7, expected(peer))).toEqual({
    status: 'unavailable',
    reason: 'BUSY',
  });
  // Both audits failed at the lookup, before anything could be pinned.
  expect(await loadTrustedHead(7)).toBeNull();
});

test('one lost answer silences nobody; a directory that never answers is not waited for', async () => {
  const peer = await registerPerson();
  const audit = () => auditPeerDirectory(9, expected(peer));
  const auditInVain = async (times: number) => {
    await controlServer({ fault: { path: '/api/e2ee/kt', times, kind: 'delay', ms: 1000 } });
    // Bound before the spy replaces it, or the mock would call itself.
    const timeout = AbortSignal.timeout.bind(AbortSignal);
    // Gives up after 100 ms, well before the delayed answer comes at 1000 ms.
    vi.spyOn(AbortSignal, 'timeout').mockImplementation(() => timeout(100));
    for (let i = 0; i < times; i += 1) expect(await audit()).toEqual(unavailable);
    vi.restoreAllMocks();
  };
  const unavailable = { status: 'unavailable', reason: 'lookup failed' };
  // The clock stands still unless it is set, so the 30 seconds of silence cannot run out during
  // the test.
  vi.useFakeTimers({ toFake: ['Date'] });
  await auditInVain(1);
  expect(await audit()).toMatchObject({ status: 'confirmed' });
  await auditInVain(3);
  // The three delays are used up, so this failure comes from the silence alone and no request is
  // sent.
  expect(await audit()).toEqual(unavailable);
  // Silence holds while the time is less than its end, so exactly 30 seconds later the directory
  // is asked again.
  vi.setSystemTime(Date.now() + 30_000);
  expect(await audit()).toMatchObject({ status: 'confirmed' });
  vi.useRealTimers();
});

test('accepts an entry in its one encoding only', async () => {
  const peer = await registerPerson();
  const bytes = base64Decode((await lookupDirectoryEntry(peer.userId)).leafData);
  const { leaf } = readCanonicalLeaf(base64Encode(bytes));
  expect(leaf).toMatchObject({ v: 1, userId: peer.userId, seq: 1 });
  // Returns a function, since the throw has to happen inside the expectation.
  const read = (changed: Uint8Array) => () => readCanonicalLeaf(base64Encode(changed));
  // Each `with` copies the bytes, so every case differs from the valid entry in one place only.
  expect(read(bytes.with(0, 79))).toThrow('The directory entry is not canonically encoded');
  expect(read(bytes.with(44, 1))).toThrow('The directory entry is not canonically encoded');
  expect(read(bytes.with(23, 2))).toThrow('Unsupported leaf version');
  expect(read(bytes.with(45, 5))).toThrow('Identity key is not a P-256 point');
  expect(read(bytes.slice(1))).toThrow('Directory entry has the wrong size');
  expect(() => normalizeDirectoryLeaf({ ...leaf, note: 1 })).toThrow(
    'Directory leaf has unknown fields',
  );
  expect(() => normalizeDirectoryLeaf({ ...leaf, seq: -1 })).toThrow('seq is out of range');
});
