/*
 * Runs the upkeep, the repair and the publishing of prekeys against a test server, and checks that
 * the device can answer to the keys that peers get. The sign-up helpers build an account in stages
 * and leave it in `user`, which other helpers read. Tests then move the clocks, drain the pool,
 * change the stored state or make requests fail, and run the upkeep again. `expectAllKnown`
 * compares the bundles that peers took with the private keys stored here. The server's clock
 * outlives a test, so `afterEach` turns it back.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { PrekeyBundle } from '@/contract/encryption';
import { type CurrentUser, toCurrentUser } from '@/contract/users';
import { publishRatchetIdentityNow } from '@/crypto/identity/activation';
import { useE2eeStore } from '@/crypto/identity/e2eeStore';
import { type AccountIdentity, loadIdentity, saveIdentity } from '@/crypto/identity/keystore';
import {
  getCapabilityStatement,
  getPrekeyBundle,
  getPrekeyStatus,
  publishPublicKey,
  putCapabilityStatement,
} from '@/crypto/keyServer';
import { signCapabilityStatement } from '@/crypto/protocol/capabilities';
import { generateIdentity, importPrivateKey } from '@/crypto/protocol/envelopes/identityKeys';
import { useAuthStore } from '@/session/authStore';
import { sealLocalJson, vaultRequest, vaultStores } from '@/storage/localVault';
import { openOtherTab } from '@/testing/otherTab';
import { registerTestAccount } from '@/testing/people';
import { controlServer } from '@/testing/world';
import {
  deletePrivatePrekeys,
  findKemOneTimePrekey,
  findKemPrekey,
  findOneTimePrekey,
  findSignedPrekey,
  loadPrivatePrekeys,
  type PrivatePrekeyState,
} from './privatePrekeys';
import { repairPrekeyCollision } from './repair';
import { ensureSigningIdentity, publishCapabilities, replenishPrekeys } from './upkeep';

const DAY = 24 * 60 * 60 * 1000;

/**
 * The sum of what `passDays` has added to the server's clock in this test; `afterEach` takes it
 * off again.
 */
let daysPassed = 0;
/**
 * The account of the latest `signUp`. A test that signs up twice works on the second one from then
 * on.
 */
let user: CurrentUser;

/**
 * Stops before the signing key, so that tests can watch `ensureSigningIdentity` succeed or be
 * refused.
 */
async function signUp(): Promise<AccountIdentity> {
  user = toCurrentUser(await registerTestAccount());
  useAuthStore.getState().setAuthenticated(user);
  const { publicKeyB64, privateJwk, pqSeedB64, pqPublicKeyB64 } = await generateIdentity();
  const { keyVersion } = await publishPublicKey(publicKeyB64, pqPublicKeyB64);
  const identity: AccountIdentity = {
    userId: user.id,
    privateKey: await importPrivateKey(privateJwk),
    privateJwk,
    pqSeedB64,
    publicKeyB64,
    keyVersion,
    createdAt: new Date().toISOString(),
  };
  await saveIdentity(identity);
  return identity;
}

async function signUpWithSigningKey(): Promise<AccountIdentity> {
  return ensureSigningIdentity(await signUp());
}

/**
 * The signing key has to come first, since it signs the prekeys.
 */
async function signUpWithPrekeys(): Promise<AccountIdentity> {
  const identity = await signUpWithSigningKey();
  await replenishPrekeys(identity);
  return identity;
}

/**
 * Writes past `privatePrekeys.ts`, straight into the vault. The purpose and the context must
 * therefore equal the ones used there, or the state could not be opened again. Fields that are not
 * in `changes` stay as stored.
 */
async function changePrivatePrekeys(changes: Partial<PrivatePrekeyState>): Promise<void> {
  const state = { ...(await loadPrivatePrekeys(user.id)), ...changes };
  const context = `account:${user.id}`;
  const sealed = await sealLocalJson(user.id, 'omr1-private-prekeys', context, state);
  const row = { userId: user.id, ...sealed };
  await vaultRequest(vaultStores.prekeys, 'readwrite', (store) => store.put(row));
}

async function takeBundles(count: number): Promise<PrekeyBundle[]> {
  const { bundles } = await controlServer({ takeBundles: { of: user.id, count } });
  return bundles ?? [];
}

/** Takes everything that peers could get now. */
async function drainPool(): Promise<PrekeyBundle[]> {
  const { available } = await getPrekeyStatus();
  // A bundle takes one key of each kind, so one more than the larger pool also yields a bundle
  // without one-time keys: 101 for two pools of 100.
  return takeBundles(Math.max(available.opk, available.kopk) + 1);
}

/** Peers write to the keys of these bundles: this device must hold the private half of each. */
async function expectAllKnown(bundles: PrekeyBundle[]): Promise<void> {
  const state = await loadPrivatePrekeys(user.id);
  if (state === undefined) throw new Error('This device has no private prekeys.');
  // The names are those of the bundle's fields, since the check below looks up both with the same
  // name.
  const finders = {
    signedPreKey: findSignedPrekey,
    kemPreKey: findKemPrekey,
    oneTimePreKey: findOneTimePrekey,
    kemOneTimePreKey: findKemOneTimePrekey,
  };
  const unknown = bundles.flatMap((bundle) =>
    Object.entries(finders).filter(([name, find]) => {
      const prekey = bundle[name as keyof typeof finders];
      // A bundle may come without a one-time key, which is no failure. The public key is compared
      // as well as the id, because another state of the device may have given the same number to a
      // different key.
      return prekey && find(state, prekey.keyId)?.pub !== prekey.publicKey;
    }),
  );
  expect(unknown).toEqual([]);
}

/** Lets days pass, here and on the server. */
async function passDays(days: number): Promise<void> {
  daysPassed += days;
  // Both clocks must move by the same amount: the device judges the age of its keys by its own,
  // the server by the other.
  vi.setSystemTime(Date.now() + days * DAY);
  await controlServer({ moveClock: days * DAY });
}

beforeEach(() => {
  // Only the date is faked. Real timers keep running, so requests and polling still finish, while
  // `Date.now()` stands still until a test moves it.
  vi.useFakeTimers({ toFake: ['Date'] });
  // The conflict and password flags live in this store and would otherwise carry over into the
  // next test.
  useE2eeStore.getState().clear();
});

afterEach(async () => {
  vi.useRealTimers();
  // Negative, to undo every `passDays` of the test at once. A bare `vi.setSystemTime` moves no
  // server clock and needs no undoing here.
  await controlServer({ clear: true, moveClock: -daysPassed * DAY });
  daysPassed = 0;
});

test('a new account publishes what others need to write to it', async () => {
  const identity = await signUpWithPrekeys();
  const { signingKey, available, nextKeyId } = await getPrekeyStatus();
  expect(signingKey).toBe((await loadIdentity(user.id))?.signingPublicKeyB64);
  // The signed pair takes the ids 1 and 2, and the 200 one-time keys take 3 to 202, so the next is
  // 203.
  expect([available, nextKeyId]).toEqual([{ opk: 100, kopk: 100 }, 203]);
  expect((await loadPrivatePrekeys(user.id))?.staged).toBeUndefined();
  await expectAllKnown([await getPrekeyBundle(user.id)]);
  // Nothing is due, so nothing is uploaded.
  await replenishPrekeys(identity);
  expect((await getPrekeyStatus()).nextKeyId).toBe(203);
});

test('low pools are filled up, an old pair is replaced, each without the other', async () => {
  const identity = await signUpWithPrekeys();
  const before = await getPrekeyStatus();
  await takeBundles(80);
  await replenishPrekeys(identity);
  const filled = await getPrekeyStatus();
  // 20 of each kind were left, and the refill adds 100.
  expect(filled.available).toEqual({ opk: 120, kopk: 120 });
  expect(filled.signedPreKey).toEqual(before.signedPreKey);

  const old = await getPrekeyBundle(user.id);
  await passDays(7);
  await replenishPrekeys(identity);
  const rotated = await getPrekeyStatus();
  // The bundle in `old` took one of each kind, 120 - 1 = 119, and the rotation added none.
  expect(rotated.available).toEqual({ opk: 119, kopk: 119 });
  // The new signed key takes the first free number, which shows that the upload was a new pair and
  // not the old one sent again.
  expect(rotated.signedPreKey?.keyId).toBe(filled.nextKeyId);
  // A message to the previous pair may still be on its way.
  await expectAllKnown([old, ...(await drainPool())]);
});

test('one-time keys are replaced before this device forgets their private halves', async () => {
  const identity = await signUpWithPrekeys();
  await passDays(20);
  await replenishPrekeys(identity);
  const [kept] = await drainPool();
  // Key 3 is the first one-time key of the first pool: after 20 days that pool is still on offer.
  expect(kept?.oneTimePreKey?.keyId).toBe(3);
  // The pool is empty now, so this adds keys that will be 36 hours old at the next upkeep, beside
  // a first pool of 21.5 days.
  await replenishPrekeys(identity);
  await passDays(1.5);
  await replenishPrekeys(identity);
  const since = Date.now();
  const bundles = await drainPool();
  await expectAllKnown(bundles);
  // A bundle without a one-time key counts as made now, so that it cannot lower the minimum.
  const times = bundles.map(({ oneTimePreKey }) => oneTimePreKey?.createdAt ?? since);
  // The refill from 36 hours ago would fail this, so the whole pool must have been replaced, not
  // just the oldest keys.
  expect(Math.min(...times)).toBeGreaterThan(since - DAY);
  // Counted from the replacement, not from a leftover of the pool before.
  await replenishPrekeys(identity);
  await passDays(20);
  const { nextKeyId } = await getPrekeyStatus();
  await replenishPrekeys(identity);
  // Two ids are enough for a new signed pair; another whole pool would have used 202.
  expect((await getPrekeyStatus()).nextKeyId).toBeLessThanOrEqual(nextKeyId + 2);
});

test('a first message opens after weeks, and its keys go when it no longer could', async () => {
  const identity = await signUpWithPrekeys();
  await passDays(27);
  // Taken on day 27, just before the server stops offering these keys after 28 days. This is the
  // message that waits.
  const waiting = await getPrekeyBundle(user.id);
  expect(waiting.oneTimePreKey?.keyId).toBe(3);
  await passDays(8);
  await replenishPrekeys(identity);
  // Day 35: the new signed pair has made that of day 0 the previous one. One-time keys from day 0
  // count until day 30, which is later than day 0, so they stay.
  await expectAllKnown([waiting]);
  await passDays(7);
  await replenishPrekeys(identity);
  const state = await loadPrivatePrekeys(user.id);
  // Day 42: the previous pair is now that of day 35. Key 3 counted until day 30, so it is dropped.
  expect(state?.oneTimePreKeys.map(({ keyId }) => keyId)).not.toContain(3);
  // These are the keys from day 35. They count until day 65 and outlast the rotation.
  expect(state?.oneTimePreKeys).toHaveLength(100);
});

test('prekeys from a day when the clock was wrong are replaced, and nothing else is lost with them', async () => {
  const today = Date.now();
  // Only the device is 60 days ahead; the server keeps its own time.
  vi.setSystemTime(today + 60 * DAY);
  const identity = await signUpWithPrekeys();
  const { nextKeyId } = await getPrekeyStatus();
  vi.setSystemTime(today);
  await replenishPrekeys(identity);
  // The pair dated in the future is replaced at once, without waiting for that date to pass.
  expect((await getPrekeyStatus()).signedPreKey?.keyId).toBe(nextKeyId);
  await expectAllKnown(await drainPool());
  await replenishPrekeys(identity);
  // The previous pair is dated 60 days ahead. `storeStagedPrekeys` caps that date at the present;
  // without the cap, keys made today, which count for 30 days, would look older than the pair and
  // be dropped as soon as they were stored.
  await expectAllKnown(await drainPool());
});

test('a device that has lost its private prekeys takes their public halves back', async () => {
  const identity = await signUpWithPrekeys();
  // This also forgets the local key counter. `publishPrekeySet` takes the larger of the local and
  // the server's number, so new keys do not reuse ids that peers may have seen.
  await deletePrivatePrekeys(user.id);
  // The page is closed before the upload, and leaves a staged set behind.
  await closeDuringRefill(false);
  expect((await loadPrivatePrekeys(user.id))?.staged?.oneTimePreKeys).toHaveLength(100);
  await replenishPrekeys(identity);
  await expectAllKnown(await drainPool());
});

test('two devices of an account never share a pool', async () => {
  const identity = await signUpWithPrekeys();
  // Kept to play the first device again after the second one has published.
  const here = await loadPrivatePrekeys(user.id);
  // The other device has restored the same identity, and made prekeys of its own.
  await deletePrivatePrekeys(user.id);
  await replenishPrekeys(identity);
  // Puts the first device's keys back, while the server still offers the pool of the other.
  await changePrivatePrekeys(here ?? {});
  await passDays(7);
  await replenishPrekeys(identity);
  // Rotating the signed pair alone would leave the other device's one-time keys on offer, and this
  // check would find them.
  await expectAllKnown(await drainPool());
});

test('an upload whose answer is lost is neither repeated nor forgotten', async () => {
  const identity = await signUpWithSigningKey();
  await controlServer({
    fault: { path: '/api/e2ee/prekeys', method: 'POST', times: 1, kind: 'lose-answer' },
  });
  // The server has accepted the set, but the device cannot know. A lost answer is no refusal, so
  // the set stays staged.
  await expect(replenishPrekeys(identity)).rejects.toThrow();
  const { nextKeyId } = await getPrekeyStatus();
  await replenishPrekeys(identity);
  // The same `nextKeyId` shows that no second set was sent: the staged one was recognised by the
  // signed key that the server now offers.
  expect(await getPrekeyStatus()).toMatchObject({ nextKeyId, available: { opk: 100 } });
  await expectAllKnown(await drainPool());
});

test('a refused set is dropped, and its numbers are not used again', async () => {
  const identity = await signUpWithSigningKey();
  const refuse = (code: string) =>
    controlServer({
      fault: {
        path: '/api/e2ee/prekeys',
        method: 'POST',
        times: 1,
        kind: 'refuse',
        status: 409,
        code,
      },
    });
  await refuse('PREKEY_SIGNATURE_MISMATCH');
  // This refusal does not throw. It ends in the conflict flag, unlike the one with an unknown code
  // further down.
  await replenishPrekeys(identity);
  expect(useE2eeStore.getState().signingKeyConflict).toBe(true);
  const state = await loadPrivatePrekeys(user.id);
  // The staged keys are gone, yet the counter stays at 203, past the ids 1 to 202 of the refused
  // set.
  expect([state?.nextKeyId, state?.staged, state?.oneTimePreKeys]).toEqual([203, undefined, []]);
  await refuse('SOMETHING_ELSE');
  await expect(replenishPrekeys(identity)).rejects.toMatchObject({ status: 409 });
  await replenishPrekeys(identity);
  // The second refused set used 203 to 404, so the accepted one starts at 405.
  expect((await getPrekeyStatus()).signedPreKey?.keyId).toBe(405);
});

test('a repair replaces what another state of the device has published', async () => {
  await signUpWithPrekeys();
  const own = await getPrekeyStatus();
  // Nothing collides and nothing is forced, so no upload happens and no rest begins.
  expect(await repairPrekeyCollision(user.id)).toBe(false);

  // The same identity on a device that counts from the same number.
  const state = await loadPrivatePrekeys(user.id);
  // The same id with a different public key is exactly what `collide` looks for.
  const signedPreKey = state?.signedPreKey && { ...state.signedPreKey, pub: 'another key' };
  await changePrivatePrekeys({ signedPreKey });
  expect(await repairPrekeyCollision(user.id)).toBe(true);
  // The fresh pool starts at the server's next number and so leaves the disputed ids behind.
  expect((await getPrekeyStatus()).signedPreKey?.keyId).toBe(own.nextKeyId);
  await expectAllKnown(await drainPool());

  // Seconds to wait, and whether a repair may then run. The unforced repair above rests for 60
  // seconds: refused at 59, allowed at 60. That one is forced and rests for only 5: refused at 3,
  // allowed at 5. The date stands still in between, so the limits are met exactly.
  const waits = [
    [59, false],
    [1, true],
    [3, false],
    [2, true],
  ] as const;
  for (const [seconds, repairs] of waits) {
    vi.setSystemTime(Date.now() + seconds * 1000);
    expect(await repairPrekeyCollision(user.id, { force: true })).toBe(repairs);
  }

  // One that fails has repaired nothing, and need not wait.
  vi.setSystemTime(Date.now() + 60_000);
  // A 503 is no refusal: the set stays staged, and since the error can be retried, the rest is
  // lifted for the next attempt.
  await controlServer({
    fault: { path: '/api/e2ee/prekeys', method: 'POST', times: 1, kind: 'refuse', status: 503 },
  });
  await expect(repairPrekeyCollision(user.id, { force: true })).rejects.toThrow();
  expect(await repairPrekeyCollision(user.id, { force: true })).toBe(true);
});

test('a repair leaves alone what another identity has published', async () => {
  const identity = await signUpWithPrekeys();
  const next = await generateIdentity();
  await publishPublicKey(next.publicKeyB64, next.pqPublicKeyB64, {
    allowRotation: true,
    acknowledgeRotationCap: true,
    acknowledgeRecentRotation: true,
  });
  // Forced, so only the comparison with the published identity can stop it. That comes before
  // `force` is looked at.
  expect(await repairPrekeyCollision(user.id, { force: true })).toBe(false);
  await ensureSigningIdentity(identity);
  expect(useE2eeStore.getState().signingKeyConflict).toBe(false);
});

test('a signing key that needs the password is published once that is confirmed', async () => {
  const identity = await signUp();
  const path = '/api/e2ee/signing-key';
  // Two refusals: one for `ensureSigningIdentity`, one for the first `publishRatchetIdentityNow`.
  await controlServer({
    fault: { path, times: 2, kind: 'refuse', status: 403, code: 'REAUTH_REQUIRED' },
  });
  // Does not throw when the password is needed, but leaves the flag for the user interface.
  await ensureSigningIdentity(identity);
  expect(useE2eeStore.getState().signingKeyNeedsReauth).toBe(true);
  await expect(publishRatchetIdentityNow(user.id)).rejects.toMatchObject({
    status: 403,
    serverCode: 'REAUTH_REQUIRED',
  });
  // Now the signing key gets through and the prekeys after it fail, which shows that the flag
  // follows the signing key alone.
  await controlServer({
    fault: { path: '/api/e2ee/prekeys', method: 'POST', times: 1, kind: 'refuse', status: 503 },
  });
  await expect(publishRatchetIdentityNow(user.id)).rejects.toMatchObject({ status: 503 });
  expect(useE2eeStore.getState().signingKeyNeedsReauth).toBe(false);
  // The rest needs nobody any more.
  await expect.poll(async () => (await getPrekeyStatus()).available.opk).toBe(100);

  await controlServer({
    fault: { path, times: 1, kind: 'refuse', status: 409, code: 'PREKEY_SIGNING_KEY_FIXED' },
  });
  const second = await signUp();
  await ensureSigningIdentity(second);
  expect(useE2eeStore.getState().signingKeyConflict).toBe(true);
  // A later success clears the conflict, so the flag does not outlast its cause.
  await ensureSigningIdentity(second);
  expect(useE2eeStore.getState().signingKeyConflict).toBe(false);
});

test('a capability statement is published once, and again when it is not the own one', async () => {
  const identity = await signUpWithSigningKey();
  const readSeq = async () => {
    const { capabilities } = await getCapabilityStatement(user.id);
    // Without a statement this parses `null` and answers undefined.
    return JSON.parse(capabilities?.statement ?? 'null')?.seq;
  };
  await publishCapabilities(identity);
  await publishCapabilities(identity);
  // Still 1 after two calls: the second found its own statement in place.
  expect(await readSeq()).toBe(1);
  const { signingJwk } = identity;
  if (signingJwk === undefined) throw new Error('No signing key');
  // Signed with the account's own key, so it differs from the own statement by its content and not
  // by its signer.
  const weaker = await signCapabilityStatement(signingJwk, {
    v: 1,
    userId: user.id,
    seq: 4,
    caps: [],
    minimum: 'legacy',
    issuedAt: Date.now(),
  });
  await putCapabilityStatement(JSON.stringify(weaker.statement), weaker.signature);
  await publishCapabilities(identity);
  // One above the 4 of the statement that it replaces; counting on from its own 1 would have given
  // 2.
  expect(await readSeq()).toBe(5);
});

/** Refills in a tab of its own, which is closed when it uploads the new keys. */
async function closeDuringRefill(arrives: boolean): Promise<void> {
  const tab = openOtherTab();
  const [{ useAuthStore: auth }, keystore, upkeep] = await Promise.all([
    tab.load<typeof import('@/session/authStore')>('/src/session/authStore.ts'),
    tab.load<typeof import('@/crypto/identity/keystore')>('/src/crypto/identity/keystore.ts'),
    tab.load<typeof import('./upkeep')>('/src/crypto/prekeys/upkeep.ts'),
  ]);
  // The tab has loaded modules of its own, so its session starts empty, while the identity comes
  // from the storage that both share.
  auth.getState().setAuthenticated(user);
  const identity = await keystore.loadIdentity(user.id);
  if (identity === undefined) throw new Error('The tab found no identity.');
  // Set up before the refill starts, or the upload could slip past it.
  const uploads = tab.cutAt('/api/e2ee/prekeys', arrives);
  // Not awaited: the tab is closed in the middle of it.
  void upkeep.replenishPrekeys(identity);
  await uploads;
  tab.close();
}

test.each<[string, () => Promise<AccountIdentity>]>([
  ['a first pool', signUpWithSigningKey],
  [
    'a low pool',
    async () => {
      const identity = await signUpWithPrekeys();
      await takeBundles(85);
      return identity;
    },
  ],
  [
    'a pool that is replaced for its age',
    async () => {
      const identity = await signUpWithPrekeys();
      // Makes the pool look far too old without moving a clock.
      await changePrivatePrekeys({ poolSince: 0 });
      return identity;
    },
  ],
])(
  'a page closed during a refill costs nobody a message: %s',
  { timeout: 60_000 },
  async (_, prepare) => {
    // The device cannot tell these two cases apart when it starts again, and must cope with both.
    for (const arrives of [false, true]) {
      const identity = await prepare();
      await closeDuringRefill(arrives);
      // What peers get before the next start, and after it.
      const early = (await getPrekeyStatus()).hasSignedPrekey ? await takeBundles(1) : [];
      await replenishPrekeys(identity);
      // A low pool had 15 left, so more than 20 proves that a refill has reached the server.
      expect((await getPrekeyStatus()).available.opk).toBeGreaterThan(20);
      // Includes the bundle taken between the closing and the next start, whose keys may have been
      // only staged at that moment.
      await expectAllKnown([...early, ...(await drainPool())]);
    }
  },
);
