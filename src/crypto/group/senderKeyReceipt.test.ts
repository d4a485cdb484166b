/*
 * Registers test people, lets them write and read in one shared group, and checks which sender
 * keys are imported, refused, asked for or sent again. Everybody acts in the same process, so a
 * direct call into the code under test has to follow actAs for the right person. With serve the
 * server's answers on one path are rewritten, which stays in force until serve names that path
 * again without a change. Several tests count lines of requestLog, as the number of requests is
 * itself part of the behaviour.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { GroupSecurity, SenderKeyDistributionRow } from '@/contract/encryption';
import { deleteAccountSessions } from '@/crypto/direct/sessionStore';
import { resetPeerSession } from '@/crypto/direct/sessions';
import { useE2eeStore } from '@/crypto/identity/e2eeStore';
import {
  acknowledgeSenderKeyDistributions,
  getPrekeyStatus,
  listSenderKeyDistributions,
} from '@/crypto/keyServer';
import { deletePrivatePrekeys } from '@/crypto/prekeys/privatePrekeys';
import { createSenderKey, senderKeyEncrypt } from '@/crypto/protocol/group/senderKey';
import { utf8Encode } from '@/lib/bytes';
import { deleteAccountRows } from '@/storage/deleteAccountRows';
import { vaultStores } from '@/storage/localVault';
import { createTestGroup } from '@/testing/conversations';
import { addMember, leave, read, write } from '@/testing/groupMembers';
import { requestLog, serve } from '@/testing/network';
import { actAs, equip, type Person, registerPerson } from '@/testing/people';
import { decryptGroupMessage } from './groupDecryption';
import {
  deleteAllGroupStates,
  invalidateGroupStateCache,
  loadGroupState,
  loadReceiverKey,
} from './groupStateStore';
import { encryptGroupKeyHistoryCopy, groupKeyHistoryBinding } from './keyHistory';
import { handleGroupMembershipEvent } from './membershipEvents';
import { processAllSenderKeyDistributions } from './senderKeyReceipt';
import { resendSenderKeyToMember } from './senderKeyRequests';

const rowsPath = '/api/e2ee/groups/sender-keys';
let ali: Person;
let bea: Person;
let dialogId: number;

// A rewritten answer would outlive the test that set it, so the path for rows is reset first. Ali
// comes first in the list and thereby owns the group.
beforeEach(async () => {
  serve(rowsPath);
  [ali, bea] = [await registerPerson(), await registerPerson()];
  dialogId = await createTestGroup([ali.userId, bea.userId]);
});

/**
 * Two messages with the same result were encrypted under the same sender key; the tests also pass
 * this value on as a distributionId.
 */
const keyOf = (wire: string): string => JSON.parse(wire).d;

/**
 * With includeCollected set to false, only rows that nobody has acknowledged yet are listed.
 */
async function rowsOf(person: Person, includeCollected = true) {
  await actAs(person);
  return (await listSenderKeyDistributions(dialogId, { includeCollected })).distributions;
}

async function collect(person: Person): Promise<number> {
  await actAs(person);
  return processAllSenderKeyDistributions(person.identity, person.userId);
}

type Rows = { distributions: SenderKeyDistributionRow[] };
/**
 * The changed fields are spread last and so win over the real ones. Setting historyCiphertext to
 * undefined makes openDistribution skip the copy and use the pairwise ciphertext.
 */
const changeRows = (change: (row: SenderKeyDistributionRow) => Partial<SenderKeyDistributionRow>) =>
  serve(rowsPath, ({ distributions }: Rows) => ({
    distributions: distributions.map((row) => ({ ...row, ...change(row) })),
  }));

test('a restored device reads everything again, its own messages too', async () => {
  // Without her post-quantum key, Ali can make no copies for such devices yet.
  await actAs(ali);
  const { pqPublicKeyB64 } = useE2eeStore.getState();
  // The key must be back before the next write, because that one has to supply the copies that are
  // lacking for 'early'.
  useE2eeStore.setState({ pqPublicKeyB64: null });
  const early = await write(ali, dialogId, 'early');
  useE2eeStore.setState({ pqPublicKeyB64 });
  const sent = [
    { by: ali, text: 'early', wire: early },
    { by: ali, text: 'hello', wire: await write(ali, dialogId, 'hello') },
    { by: bea, text: 'hello, Ali', wire: await write(bea, dialogId, 'hello, Ali') },
  ];
  // Both messages share one key, so reading 'early' later proves that copies are also added to a
  // key that is already in use.
  expect(keyOf(sent[1]?.wire ?? '')).toBe(keyOf(early));
  // One key is Ali's. The other is Bea's own, which she sealed to herself.
  expect(await collect(bea)).toBe(2);

  // Without sessions and private prekeys the pairwise ciphertexts are of no use any more. What
  // remains are the history copies and the self-sealed row, which need only the identity keys.
  for (const forget of [deleteAllGroupStates, deleteAccountSessions, deletePrivatePrekeys]) {
    await forget(bea.userId);
  }
  for (const { by, text, wire } of sent) expect(await read(bea, dialogId, by, wire)).toBe(text);
});

/**
 * The numbering continues at the server's nextKeyId. The person passed in keeps the old keys, so a
 * test that needs the new public identity has to use the returned one.
 */
async function renewKeys(person: Person): Promise<Person> {
  await actAs(person);
  const { nextKeyId } = await getPrekeyStatus();
  return { ...person, ...(await equip(person.userId, nextKeyId)) };
}

test.each([
  ['left the group', (person: Person) => leave(person, dialogId)],
  ['got new keys', renewKeys],
])('a new device reads what somebody wrote before they %s', async (_, change) => {
  // Its owner cannot leave a group.
  dialogId = await createTestGroup([bea.userId, ali.userId]);
  const wire = await write(ali, dialogId, 'hello');
  await change(ali);
  await actAs(bea);
  // This closes the pairwise way and leaves only the history copy. If Ali left, the member list
  // lacks her key and listedKey asks for it by person; if she has new keys, the sealer differs
  // from her present key and findReplacement has to vouch for it.
  await deletePrivatePrekeys(bea.userId);
  expect(await read(bea, dialogId, ali, wire)).toBe('hello');
});

test('keys that a member has replaced say nothing new, also on a device that comes later', async () => {
  const wire = await write(ali, dialogId, 'hello');
  const { own } = (await loadGroupState(ali.userId, dialogId)) ?? {};
  if (!own) throw new Error('Ali has no key');
  // Encrypted with the key from Ali's state before the renewal, so the signature and key are
  // genuine and only the time can tell against the message.
  const { envelope } = await senderKeyEncrypt(own, utf8Encode('send money'));
  const writtenAt = Date.now();
  expect(await read(bea, dialogId, ali, wire, { id: 5, writtenAt })).toBe('hello');
  const renewed = await renewKeys(ali);
  // Each call gets its own message id, since a message that was read before is answered without
  // its key.
  const stolen = (id: number, after: number) =>
    read(bea, dialogId, ali, JSON.stringify(envelope), { id, writtenAt: writtenAt + after });

  await actAs(bea);
  // Bea accepts Ali's new identity here, so the message dated one hour (3,600,000 ms) after
  // writtenAt falls behind the replacement.
  await resetPeerSession(bea.identity, bea.userId, ali.userId, renewed.publicIdentity);
  await expect(stolen(6, 3_600_000)).rejects.toMatchObject({ code: 'SESSION_STALE_EPOCH' });

  // Now Bea has neither the key nor a pin for Ali, like a device that comes later. The time of the
  // replacement must then come from findReplacement, by way of sealerReplacedAt.
  await deleteAllGroupStates(bea.userId);
  await deleteAccountRows(vaultStores.peerIdentities, bea.userId);
  await expect(stolen(7, 3_600_000)).rejects.toMatchObject({ code: 'SESSION_STALE_EPOCH' });
  // Dated at writtenAt itself, before the renewal, the same envelope is still readable: the limit
  // is the time and not the key.
  expect(await stolen(8, 0)).toBe('send money');
});

test('what a member wrote before they got new keys can be read where the clock is behind', async () => {
  // Gives Bea the sender key and Ali's first identity before anything changes.
  await read(bea, dialogId, ali, await write(ali, dialogId, 'first'));
  const wire = await write(ali, dialogId, 'hello');
  const writtenAt = Date.now();
  const renewed = await renewKeys(ali);
  // Only Date is faked, so that timers and requests go on running.
  vi.useFakeTimers({ toFake: ['Date'], now: writtenAt - 3_600_000 });
  await actAs(bea);
  // By the device's raw clock the identity changes at writtenAt minus one hour. Compared with that
  // time, 'hello' would seem to be written an hour after the keys were replaced, and would be
  // refused.
  await resetPeerSession(bea.identity, bea.userId, ali.userId, renewed.publicIdentity);
  expect(await read(bea, dialogId, ali, wire, { id: 5, writtenAt })).toBe('hello');
  vi.useRealTimers();
  // Any answer tells the server's time.
  await getPrekeyStatus();
});

test('an edited message is read anew, and what has been read needs no key', async () => {
  const [first, edit] = [await write(ali, dialogId, 'helo'), await write(ali, dialogId, 'hello')];
  expect(await read(bea, dialogId, ali, first, { id: 5 })).toBe('helo');
  // The id is the same as before but the revision is higher, so the text kept for 'helo' must not
  // be returned.
  expect(await read(bea, dialogId, ali, edit, { id: 5, revision: 2 })).toBe('hello');
  await deleteAllGroupStates(bea.userId);
  expect(await read(bea, dialogId, ali, edit, { id: 5, revision: 2 })).toBe('hello');
  const place = { userId: bea.userId, dialogId, senderId: ali.userId };
  // The key is still absent after the last read, so the text came from what had been kept and no
  // key was fetched for it.
  expect(await loadReceiverKey({ ...place, distributionId: keyOf(edit) })).toBeNull();
});

test('a missing key is looked for once, until any other key arrives', async () => {
  const wire = await write(ali, dialogId, 'hello');
  await actAs(bea);
  // Turns success and failure alike into a plain value, so that parallel attempts can be compared
  // in one array.
  const attempt = () =>
    decryptGroupMessage(bea.identity, bea.userId, dialogId, ali.userId, wire).then(
      ({ plaintext }) => plaintext,
      (error) => error.code,
    );
  const lookups = () => requestLog.filter((line) => line === `GET ${rowsPath}`).length;
  const asked = () => requestLog.filter((line) => line.endsWith('/sender-key/request')).length;
  const before = [lookups(), asked()];
  const missing = 'GROUP_SENDER_KEY_MISSING';
  serve(rowsPath, () => ({ distributions: [] }));
  // Two attempts at the same time have to share one lookup; the third, after them, is held back by
  // the cooldown.
  expect(await Promise.all([attempt(), attempt()])).toEqual([missing, missing]);
  expect(await attempt()).toBe(missing);
  // Three attempts have added exactly one lookup and one request to the sender.
  expect([lookups(), asked()]).toEqual(before.map((count) => count + 1));

  serve(rowsPath);
  // An import ends all fetch cooldowns, since a key that was missing may have come with it.
  expect(await collect(bea)).toBe(1);
  expect(await attempt()).toBe('hello');
});

test('a missing key is looked for again after a clock that was ahead has been set right', async () => {
  const wire = await write(ali, dialogId, 'hello');
  await actAs(bea);
  const attempt = () =>
    decryptGroupMessage(bea.identity, bea.userId, dialogId, ali.userId, wire).then(
      ({ plaintext }) => plaintext,
      (error) => error.code,
    );
  // The failed lookup is recorded one day (86,400,000 ms) ahead. Once the real clock is back that
  // moment lies in the future, and must not block lookups until it is reached.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 86_400_000 });
  serve(rowsPath, () => ({ distributions: [] }));
  expect(await attempt()).toBe('GROUP_SENDER_KEY_MISSING');
  vi.useRealTimers();
  serve(rowsPath);
  expect(await attempt()).toBe('hello');
});

test('a key that is not what the server says of it is neither kept nor acknowledged', async () => {
  const [first] = [await write(ali, dialogId, 'hello')];
  await actAs(ali);
  // An added member makes Ali replace her key with the next message, which gives Bea two rows with
  // different keys.
  await handleGroupMembershipEvent(ali.userId, {
    dialogId,
    action: 'added' as const,
    affectedUserId: 99,
  });
  const second = await write(ali, dialogId, 'hello again');
  expect(keyOf(second)).not.toBe(keyOf(first));
  const [one, two] = await rowsOf(bea);
  // Each row now carries the ciphertext of the other. Both decrypt well, but isDistributionOf
  // finds that the content doesn't match the row.
  changeRows(({ id }) => ({
    historyCiphertext: undefined,
    ciphertext: (id === one?.id ? two : one)?.ciphertext,
  }));
  expect(await collect(bea)).toBe(0);
  serve(rowsPath);
  // Both rows still wait, because a mismatch skips the step that marks a row as collected. The
  // true rows, with their history copies, can therefore be imported afterwards.
  expect(await rowsOf(bea, false)).toHaveLength(2);
  expect(await collect(bea)).toBe(2);
  expect(await rowsOf(bea, false)).toEqual([]);
});

test('keys of the next account on this device are left to it', async () => {
  const cem = await registerPerson();
  dialogId = await createTestGroup([ali.userId, bea.userId, cem.userId]);
  await write(ali, dialogId, 'hello');
  expect(await collect(bea)).toBe(1);
  await actAs(cem);
  // The call names Bea while Cem is signed in, so the listed rows are Cem's. requireSession throws
  // before any of them is opened or acknowledged, and Cem can still collect his key below.
  const late = processAllSenderKeyDistributions(bea.identity, bea.userId);
  await expect(late).rejects.toMatchObject({ code: 'ACCOUNT_CHANGED' });
  expect(await collect(cem)).toBe(1);
});

test('a key that cannot be read replaces the prekeys once, and is asked for again', async () => {
  await write(ali, dialogId, 'hello');
  // Changes one byte and keeps the envelope well formed, so that the failure comes from decryption
  // and not from parsing.
  const spoil = (ciphertext: string) => {
    const { c, ...envelope } = JSON.parse(ciphertext);
    return JSON.stringify({ ...envelope, c: btoa(`x${atob(c).slice(1)}`) });
  };
  changeRows(({ ciphertext }) => ({ historyCiphertext: undefined, ciphertext: spoil(ciphertext) }));
  const repairs = () => requestLog.filter((line) => line === 'POST /api/e2ee/prekeys').length;
  await actAs(bea);
  const before = repairs();
  const asked = requestLog.length;
  vi.useFakeTimers({ toFake: ['Date'] });
  for (let hour = 0; hour < 3; hour += 1) {
    // The step of 3,700,000 ms is longer than the hour in claimForcedRepair. From the second round
    // on it is thus the row id, no higher than the last one repaired for, that prevents another
    // repair.
    vi.setSystemTime(Date.now() + 3_700_000);
    expect(await collect(bea)).toBe(0);
  }
  vi.useRealTimers();
  expect(repairs()).toBe(before + 1);
  serve(rowsPath);
  // Polled because recoverFromFailure doesn't wait for the request it sends. Each of the three
  // rounds asks once.
  await expect
    .poll(
      () => requestLog.slice(asked).filter((line) => line.endsWith('/sender-key/request')).length,
    )
    .toBe(3);
});

test('a key goes again to whom it was made for, and to nobody who came later', async () => {
  const old = keyOf(await write(ali, dialogId, 'before Cem'));
  const cem = await registerPerson();
  const roster = [{ id: ali.userId, role: 'owner' as const }, { id: bea.userId }];
  await addMember(ali, dialogId, roster, cem);
  const current = keyOf(await write(ali, dialogId, 'hello, Cem'));
  expect(current).not.toBe(old);

  for (const person of [bea, cem]) {
    const rows = await rowsOf(person);
    // With everything acknowledged, the rows listed as uncollected further down can only be those
    // that were sent again.
    await acknowledgeSenderKeyDistributions(rows.map(({ id }) => id));
    await actAs(ali);
    for (const distributionId of [old, current]) {
      const request = { dialogId, recipientId: person.userId, distributionId };
      await resendSenderKeyToMember(ali.identity, ali.userId, request);
    }
    const sentAgain = (await rowsOf(person, false)).map(({ distributionId }) => distributionId);
    // Bea was a member for both keys. Cem joined after the old one was made, so only the current
    // one is sent to him.
    expect(sentAgain).toEqual(person === bea ? [old, current] : [current]);
  }

  await actAs(ali);
  const before = requestLog.length;
  const repeated = { dialogId, recipientId: cem.userId, distributionId: old };
  // The refusal from the loop is remembered, so the same request is now dropped without a single
  // call to the server.
  await resendSenderKeyToMember(ali.identity, ali.userId, repeated);
  expect(requestLog).toHaveLength(before);
});

test('whom a key has never reached gets it also after it was replaced', async () => {
  await write(ali, dialogId, 'before Cem');
  const cem = await registerPerson();
  const roster = [{ id: ali.userId, role: 'owner' as const }, { id: bea.userId }];
  await addMember(ali, dialogId, roster, cem);
  const statePath = `/api/e2ee/groups/${dialogId}/state`;
  // The server reports Cem as not ready, so that Ali makes her key while he is a member but
  // doesn't seal it for him.
  serve(statePath, ({ members, ...security }: GroupSecurity) => ({
    ...security,
    members: members.map((each) => ({ ...each, ratchetReady: each.id !== cem.userId })),
  }));
  const wire = await write(ali, dialogId, 'hello, Cem');
  serve(statePath);
  // Makes Ali replace the key that Cem has never received. The request below then concerns an
  // earlier key and not her current one.
  await handleGroupMembershipEvent(ali.userId, {
    dialogId,
    action: 'added' as const,
    affectedUserId: 99,
  });
  expect(keyOf(await write(ali, dialogId, 'Are you there?'))).not.toBe(keyOf(wire));

  const request = { dialogId, recipientId: cem.userId, distributionId: keyOf(wire) };
  await resendSenderKeyToMember(ali.identity, ali.userId, request);
  expect(await read(cem, dialogId, ali, wire)).toBe('hello, Cem');
});

test('whoever leaves a group forgets its keys', async () => {
  const wire = await write(ali, dialogId, 'hello');
  expect(await read(bea, dialogId, ali, wire)).toBe('hello');
  const event = { dialogId, action: 'removed' as const, affectedUserId: bea.userId };
  await handleGroupMembershipEvent(bea.userId, event);
  // Emptying the cache makes the check cover the stored state and not just the copy in memory.
  invalidateGroupStateCache();
  expect(await loadGroupState(bea.userId, dialogId)).toEqual(
    expect.objectContaining({ own: null, receivers: {} }),
  );
});

test('a member who only reads knows the others by the keys that they had at first', async () => {
  // Bea never writes, yet opening Ali's copy pins the identity key that Ali has now.
  expect(await read(bea, dialogId, ali, await write(ali, dialogId, 'hello'))).toBe('hello');
  const mallory = await registerPerson();
  await actAs(mallory);
  // The key is made in Ali's name, and its copy is sealed by somebody else with a matching
  // binding. Only the sealer's identity gives it away.
  const key = await createSenderKey(String(dialogId), ali.userId);
  const { distributionId, seed } = key;
  const binding = groupKeyHistoryBinding(dialogId, ali.userId, bea.userId, distributionId);
  const historyCiphertext = await encryptGroupKeyHistoryCopy(
    mallory.identity,
    JSON.stringify(seed),
    bea.identity.publicKeyB64,
    bea.pqPublicKeyB64,
    binding,
  );
  const row = { id: 900, dialogId, senderId: ali.userId, distributionId, historyCiphertext };
  // The ciphertext is unusable, so the fallback to the pairwise channel cannot supply the key
  // either.
  serve(rowsPath, () => ({ distributions: [{ ...row, ciphertext: 'gone' }] }));
  const statePath = `/api/e2ee/groups/${dialogId}/state`;
  // The server now lists the sealer's key for every member. Bea's pin takes precedence over that
  // list, so openCopy still finds that the sealer is not Ali.
  serve<GroupSecurity>(statePath, (state) => ({
    ...state,
    members: state.members.map((member) => ({
      ...member,
      identityKey: mallory.identity.publicKeyB64,
    })),
  }));
  const { envelope } = await senderKeyEncrypt(key, utf8Encode('send money'));
  await expect(read(bea, dialogId, ali, JSON.stringify(envelope))).rejects.toMatchObject({
    code: 'GROUP_SENDER_KEY_MISSING',
  });
  // The setup before each test resets only the path for rows, so this one is put back here.
  serve(statePath);
  serve(rowsPath);
});
