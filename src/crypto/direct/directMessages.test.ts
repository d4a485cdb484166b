import { expect, test } from 'vitest';
import { getPrekeyStatus } from '@/crypto/keyServer';
import { decodeRatchetHeader, parseRatchetEnvelope } from '@/crypto/protocol/direct/envelope';
import { base64Decode } from '@/lib/bytes';
import { openOtherTab } from '@/testing/otherTab';
import { type EncryptedAccount, publishIdentity, registerPerson } from '@/testing/people';
import { chooseSeed, seededRandom } from '@/testing/random';
import { controlServer } from '@/testing/world';
import { decryptDirectMessage, type EncryptOptions, encryptDirectMessage } from './directMessages';
import { loadSession, type SessionRecord, saveSession, withPairLock } from './sessionStore';
import { resetPeerSession } from './sessions';

/** What a person holds of the session with a peer, read as another tab would. */
const sessionOf = (own: EncryptedAccount, peer: EncryptedAccount) =>
  withPairLock(own.userId, peer.userId, () => loadSession(own.userId, peer.userId));

const changeSession = (
  own: EncryptedAccount,
  peer: EncryptedAccount,
  change: Partial<SessionRecord>,
) =>
  withPairLock(own.userId, peer.userId, async () => {
    const record = await loadSession(own.userId, peer.userId);
    if (record) await saveSession({ ...record, ...change });
  });

async function write(
  from: EncryptedAccount,
  to: EncryptedAccount,
  text: string,
  options?: EncryptOptions,
) {
  const { wire } = await encryptDirectMessage(from.identity, from.userId, to.userId, text, options);
  return wire;
}

async function read(
  by: EncryptedAccount,
  from: EncryptedAccount,
  wire: string,
  options?: { senderKey?: string; oneShot?: boolean },
) {
  const { identity, userId } = by;
  const { plaintext } = await decryptDirectMessage(
    identity,
    userId,
    from.userId,
    wire,
    options?.senderKey,
    options,
  );
  return plaintext;
}

const headerOf = (wire: string) => decodeRatchetHeader(base64Decode(parseRatchetEnvelope(wire).h));

async function registerPair() {
  const alice = await registerPerson();
  const bob = await registerPerson();
  return { alice, bob };
}

async function startTalking() {
  const { alice, bob } = await registerPair();
  await read(bob, alice, await write(alice, bob, 'hello'));
  await read(alice, bob, await write(bob, alice, 'hello'));
  return { alice, bob };
}

const seed = chooseSeed();

test(`a hundred turns over a bad line (VITE_SEED=${seed})`, { timeout: 60_000 }, async () => {
  const random = seededRandom(seed);
  const { alice, bob } = await registerPair();
  const ends = [alice, bob] as const;
  let onTheWay: { to: 0 | 1; text: string; wire: string; due: number }[] = [];
  let delivered = 0;

  for (let turn = 0; turn <= 100; turn += 1) {
    const writer = (turn % 2) as 0 | 1;
    const reader = (1 - writer) as 0 | 1;
    for (let i = Math.floor(random() * 4); i >= 0 && turn < 100; i -= 1) {
      const text = `turn ${turn}, ${i} more`;
      const wire = await write(ends[writer], ends[reader], text);
      if (random() < 0.1) continue;
      const due = random() < 0.7 ? turn : turn + random() * 12;
      onTheWay.push({ to: reader, text, wire, due });
    }
    const arriving = onTheWay.filter(({ due }) => turn === 100 || due <= turn);
    onTheWay = onTheWay.filter((message) => !arriving.includes(message));
    arriving.sort(() => random() - 0.5);
    for (const { to, text, wire } of arriving) {
      expect(await read(ends[to], ends[to === 0 ? 1 : 0], wire)).toBe(text);
      delivered += 1;
    }
  }
  expect(delivered).toBeGreaterThan(150);
  for (const [own, peer] of [
    [alice, bob],
    [bob, alice],
  ] as const) {
    const state = (await sessionOf(own, peer))?.state;
    expect(state?.pqSendEpoch).toBeGreaterThan(3);
    expect(state?.pqRecvEpoch).toBeGreaterThan(3);
  }
});

test('both write first, and one of them in two tabs at once, of which one is reloaded', async () => {
  const { alice, bob } = await registerPair();
  const wires: string[] = [];
  for (let round = 0; round < 4; round += 1) {
    const tab = openOtherTab();
    const other = await tab.load<typeof import('./directMessages')>(
      '/src/crypto/direct/directMessages.ts',
    );
    const writeInOtherTab = async (text: string) =>
      (await other.encryptDirectMessage(alice.identity, alice.userId, bob.userId, text)).wire;
    const texts = [`a${round}`, `b${round}`, `c${round}`, `d${round}`];
    const [a = '', b = '', c = '', d = ''] = texts;
    const sent = await Promise.all([
      write(alice, bob, a),
      writeInOtherTab(b),
      write(alice, bob, c),
      write(bob, alice, d),
    ]);
    wires.push(...sent);
    const [first, second, third, reply] = sent;
    const received = await Promise.all([
      read(bob, alice, first),
      read(bob, alice, second),
      read(bob, alice, third),
      read(alice, bob, reply),
    ]);
    expect(received).toEqual(texts);
    tab.close();
  }
  const keys = wires.map((wire) => `${headerOf(wire).dh} ${headerOf(wire).n}`);
  expect(new Set(keys).size).toBe(keys.length);
});

test('two who began at the same moment agree on new keys like everybody else', async () => {
  const { alice, bob } = await registerPair();
  const [fromAlice, fromBob] = [await write(alice, bob, 'hi'), await write(bob, alice, 'hi')];
  await read(bob, alice, fromAlice);
  await read(alice, bob, fromBob);
  for (let turn = 0; turn < 12; turn += 1) {
    expect(await read(bob, alice, await write(alice, bob, 'you first'))).toBe('you first');
    expect(await read(alice, bob, await write(bob, alice, 'no, you'))).toBe('no, you');
  }
  expect((await sessionOf(alice, bob))?.state.pqSendEpoch).toBeGreaterThan(1);
  expect((await sessionOf(bob, alice))?.state.pqSendEpoch).toBeGreaterThan(1);
});

test('a message that is not what was sent ends in its named error, and no state moves', async () => {
  const { alice, bob } = await startTalking();
  const mallory = await registerPerson();
  const wire = await write(alice, bob, 'once');
  expect(await read(bob, alice, wire)).toBe('once');
  const next = await write(alice, bob, 'next');
  const { v, h, c } = parseRatchetEnvelope(next);
  const before = [await sessionOf(bob, alice), await sessionOf(bob, mallory)];

  const asMallory = await write(mallory, bob, 'I am Alice');
  const other = atob(c).startsWith('x') ? 'y' : 'x';
  const changed = JSON.stringify({ v, h, c: btoa(`${other}${atob(c).slice(1)}`) });
  const aliceKey = alice.identity.publicKeyB64;
  const malloryKey = mallory.identity.publicKeyB64;
  const attempts: [string, () => Promise<string>][] = [
    ['RATCHET_DECRYPT_FAILED', () => read(bob, alice, wire)],
    ['RATCHET_DECRYPT_FAILED', () => read(bob, alice, changed)],
    ['RATCHET_BAD_ENVELOPE', () => read(bob, alice, 'hello')],
    ['SESSION_IDENTITY_CHANGED', () => read(bob, alice, next, { senderKey: malloryKey })],
    ['SESSION_IDENTITY_CHANGED', () => read(bob, alice, asMallory)],
    ['SESSION_SENDER_MISMATCH', () => read(bob, mallory, asMallory, { senderKey: aliceKey })],
    ['SESSION_MISSING', () => read(bob, mallory, next)],
  ];
  for (const [code, attempt] of attempts) await expect(attempt()).rejects.toMatchObject({ code });
  expect([await sessionOf(bob, alice), await sessionOf(bob, mallory)]).toEqual(before);
  expect(await read(bob, alice, next)).toBe('next');
});

test('a first message that is delivered again begins no session, even when the first has been replaced', async () => {
  const { alice, bob } = await registerPair();
  const first = await write(alice, bob, 'first', {
    forceNewSession: true,
    omitOneTimePrekeys: true,
  });
  expect(await read(bob, alice, first)).toBe('first');
  expect(await read(bob, alice, await write(alice, bob, 'anew', { forceNewSession: true }))).toBe(
    'anew',
  );
  const before = await sessionOf(bob, alice);
  expect(before?.archived).toHaveLength(1);
  await expect(read(bob, alice, first)).rejects.toMatchObject({ code: 'RATCHET_DECRYPT_FAILED' });
  expect(await sessionOf(bob, alice)).toEqual(before);
});

test('a message for a key distribution leaves the conversation on both sides as it was', async () => {
  const { alice, bob } = await startTalking();
  const late = await write(alice, bob, 'late');
  const before = [await sessionOf(alice, bob), await sessionOf(bob, alice)];
  const oneShot = {
    forceNewSession: true,
    preserveExistingSession: true,
    omitOneTimePrekeys: true,
  };
  const wire = await write(alice, bob, 'a room key', oneShot);
  expect(headerOf(wire).x3).not.toHaveProperty('opk');
  expect(await read(bob, alice, wire, { oneShot: true })).toBe('a room key');
  expect([await sessionOf(alice, bob), await sessionOf(bob, alice)]).toEqual(before);
  expect(await read(bob, alice, late)).toBe('late');
  expect(await read(alice, bob, await write(bob, alice, 'still here'))).toBe('still here');
});

test('whoever knows a peer only from a key distribution begins a session of their own to answer', async () => {
  const { alice, bob } = await registerPair();
  await write(alice, bob, 'lost on the way');
  const oneShot = {
    forceNewSession: true,
    preserveExistingSession: true,
    omitOneTimePrekeys: true,
  };
  const wire = await write(alice, bob, 'a room key', oneShot);
  expect(await read(bob, alice, wire, { oneShot: true })).toBe('a room key');
  expect(await read(alice, bob, await write(bob, alice, 'got it'))).toBe('got it');
});

test('a session that nobody answers for five days is replaced, unless the server is out of reach', async () => {
  const { alice, bob } = await registerPair();
  const { ek } = headerOf(await write(alice, bob, 'anybody there?')).x3 ?? {};
  const handshakeOf = (wire: string) => headerOf(wire).x3?.ek;
  expect(handshakeOf(await write(alice, bob, 'hello?'))).toBe(ek);

  await changeSession(alice, bob, { createdAt: Date.now() - 5 * 24 * 3600_000 });
  const path = '/api/e2ee/prekeys/bundle';
  await controlServer({ fault: { path, times: 1, kind: 'refuse', status: 503 } });
  expect(handshakeOf(await write(alice, bob, 'hello??'))).toBe(ek);
  const fresh = await write(alice, bob, 'hello???');
  expect(handshakeOf(fresh)).not.toBe(ek);
  expect(await read(bob, alice, fresh)).toBe('hello???');
});

test('new keys of a peer stop the conversation until they are accepted; old messages stay readable', async () => {
  const { alice, bob } = await startTalking();
  const late = await write(bob, alice, 'from my old phone');
  await controlServer({ actAs: bob.userId });
  const newBob = await publishIdentity(bob.userId, (await getPrekeyStatus()).nextKeyId);
  const expectedPeerIdentityKey = newBob.identity.publicKeyB64;
  const before = await sessionOf(alice, bob);

  const changed = { code: 'SESSION_IDENTITY_CHANGED', newIdentityKey: expectedPeerIdentityKey };
  await expect(write(alice, bob, 'hi', { expectedPeerIdentityKey })).rejects.toMatchObject(changed);
  await expect(write(alice, bob, 'hi', { forceNewSession: true })).rejects.toMatchObject(changed);
  expect(await sessionOf(alice, bob)).toEqual(before);
  expect(await read(alice, bob, late, { senderKey: bob.identity.publicKeyB64 })).toBe(
    'from my old phone',
  );
});

test('messages that waited while new keys were accepted are held against the new ones', async () => {
  const { alice, bob } = await startTalking();
  await controlServer({ actAs: bob.userId });
  const newBob = await publishIdentity(bob.userId, (await getPrekeyStatus()).nextKeyId);
  const first = await write(newBob, alice, 'it is me', { forceNewSession: true });
  const [before, , after] = await Promise.allSettled([
    read(alice, newBob, first),
    resetPeerSession(alice.identity, alice.userId, bob.userId),
    read(alice, newBob, first),
  ]);
  expect(before).toMatchObject({ reason: { code: 'SESSION_IDENTITY_CHANGED' } });
  expect(after).toEqual({ status: 'fulfilled', value: 'it is me' });
});

test('an account with new keys writes in a new session', async () => {
  const { alice, bob } = await startTalking();
  await controlServer({ actAs: alice.userId });
  const newAlice = await publishIdentity(alice.userId, (await getPrekeyStatus()).nextKeyId);
  const wire = await write(newAlice, bob, 'new phone');
  expect(headerOf(wire).x3?.ik).toBe(newAlice.identity.publicKeyB64);
});
