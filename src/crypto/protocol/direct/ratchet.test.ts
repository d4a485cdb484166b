/*
 * Runs whole sessions between two in-memory ends and checks what the ratchet promises: equal
 * secrets, delivery in any order, bounded storage of skipped keys, post-quantum epochs, and a
 * state that a failed message leaves untouched. Most tests begin with `startTalking`, and some
 * then edit envelopes or the stored state directly to reach cases that normal traffic does not.
 */
import { expect, test } from 'vitest';
import { base64Decode, base64Encode } from '@/lib/bytes';
import { createSessionPair, SessionEnd } from '@/testing/ratchetSessions';
import {
  decodeRatchetHeader,
  encodeRatchetHeader,
  type RatchetEnvelope,
  type RatchetHeader,
} from './envelope';

/**
 * After this, message number 0 is used up and Bob has made one DH step, so both ends can write.
 * Alice has read nothing yet and still sends her prologue.
 */
async function startTalking(options?: { oneTime?: boolean }) {
  const { initiator, responder } = await createSessionPair(options);
  const ends = { alice: new SessionEnd(initiator), bob: new SessionEnd(responder) };
  expect(await ends.bob.read(await ends.alice.write('hello'))).toBe('hello');
  return ends;
}

const headerOf = (envelope: RatchetEnvelope) => decodeRatchetHeader(base64Decode(envelope.h));

/**
 * The ciphertext stays as it was, so a changed header that passes the earlier checks must still
 * fail authentication.
 */
function withHeader(envelope: RatchetEnvelope, change: object): RatchetEnvelope {
  const text = JSON.stringify({ ...headerOf(envelope), ...change });
  return { ...envelope, h: btoa(text) };
}

test.each([true, false])(
  'both sides derive the same secrets (one-time prekeys: %s)',
  async (oneTime) => {
    const { initiator, responder } = await createSessionPair({ oneTime });
    const { opk, kopk, koct } = initiator.pending ?? {};
    expect([opk, kopk, koct !== undefined]).toEqual(
      oneTime ? [13, 14, true] : [undefined, undefined, false],
    );
    // The root keys cannot be compared here, since the initiator has already turned hers once for
    // the first sending chain.
    expect(responder.pqSendRoot).toBe(initiator.pqSendRoot);

    const alice = new SessionEnd(initiator);
    const bob = new SessionEnd(responder);
    await expect(bob.write('too early')).rejects.toMatchObject({
      code: 'RATCHET_NO_SENDING_CHAIN',
    });
    const first = await alice.write('one');
    const second = await alice.write('two');
    expect(headerOf(second).x3).toEqual(headerOf(first).x3);
    expect(await bob.read(first)).toBe('one');
    expect(await bob.read(second)).toBe('two');
    expect(await alice.read(await bob.write('three'))).toBe('three');
    // Reading Bob's reply cleared `pending`, so the prologue is no longer sent.
    expect(headerOf(await alice.write('four')).x3).toBeUndefined();
  },
);

test('messages open once each, in whatever order they come', async () => {
  const { alice, bob } = await startTalking();
  const sent = [await alice.write('0'), await alice.write('1'), await alice.write('2')] as const;
  // The three carry numbers 1 to 3. Reading number 3 first stores the keys of 1 and 2, which then
  // open from `skipped`.
  for (const i of [2, 0, 1] as const) expect(await bob.read(sent[i])).toBe(String(i));
  // Used keys are gone by now: a replay is tried with the chain's next key and fails.
  for (const envelope of sent) {
    await expect(bob.read(envelope)).rejects.toThrow('Ratchet message failed authentication');
  }
});

test('keeps the keys of a thousand missing messages, no more', async () => {
  const { alice, bob } = await startTalking();
  const missed = await alice.write('late');
  for (let i = 0; i < 999; i += 1) await alice.write('lost');
  // Bob expects number 1. This message is number 1001 and skips exactly 1000, while the next one
  // skips 1001 and crosses the limit.
  const thousandAhead = await alice.write('here');
  const tooFar = await alice.write('beyond');
  await expect(bob.read(tooFar)).rejects.toMatchObject({ code: 'RATCHET_SKIP_LIMIT' });
  expect(Object.keys(bob.state.skipped)).toHaveLength(0);

  // 1500 old entries and 1000 new ones make 2500, so the oldest 500 are dropped and `older|500`
  // comes first. The key of `late` is among the new ones and survives.
  const older = Array.from({ length: 1500 }, (_, i) => [`older|${i}`, `0:${btoa('x')}`] as const);
  bob.state = { ...bob.state, skipped: Object.fromEntries(older) };
  expect(await bob.read(thousandAhead)).toBe('here');
  expect(Object.keys(bob.state.skipped)).toHaveLength(2000);
  expect(Object.keys(bob.state.skipped)[0]).toBe('older|500');
  expect(await bob.read(missed)).toBe('late');
});

test('every fourth turn brings a post-quantum epoch, repeated until it is acknowledged', async () => {
  const { alice, bob } = await startTalking();
  const headers: RatchetHeader[] = [];
  for (let turn = 0; turn < 5; turn += 1) {
    // Bob has made one DH step before turn 0 and makes another at the end of each turn. The fourth
    // falls at the end of turn 2, so the reply of turn 3 is the first in epoch 1.
    const reply = await bob.write('reply');
    headers.push(headerOf(reply));
    await alice.read(reply);
    await bob.read(await alice.write('on'));
  }
  // Bob's first DH step was for the first message, so his fourth comes before his fourth reply.
  expect(headers.map(({ pe }) => pe)).toEqual([0, 0, 0, 1, 1]);
  // Alice's answer to that reply carries `pa` 1, which clears the advance before Bob writes again.
  expect(headers.map(({ pq }) => pq?.epoch)).toEqual([
    undefined,
    undefined,
    undefined,
    1,
    undefined,
  ]);
  expect(alice.state.pqRecvEpoch).toBe(1);
  expect(headerOf(await alice.write('ack')).pa).toBe(1);
});

/**
 * `applyPqAdvance` checks epoch and target before it decodes the ciphertext, so the rows using
 * this need no real one.
 */
const advance = { epoch: 1, ct: '', pk: '', to: '' };

test.each<[string, (envelope: RatchetEnvelope) => unknown, string]>([
  ['another version', (it) => ({ ...it, v: 2 }), 'RATCHET_BAD_VERSION'],
  ['a header that is no text', (it) => ({ ...it, h: '*' }), 'RATCHET_BAD_ENVELOPE'],
  ['a header that is no JSON', (it) => ({ ...it, h: btoa('{') }), 'RATCHET_BAD_HEADER'],
  ['a negative counter', (it) => withHeader(it, { n: -1 }), 'RATCHET_BAD_HEADER'],
  ['an empty advance', (it) => withHeader(it, { pq: null }), 'RATCHET_BAD_HEADER'],
  ['an empty prologue', (it) => withHeader(it, { x3: null }), 'RATCHET_BAD_HEADER'],
  [
    'an advance from the future',
    (it) => withHeader(it, { pq: { ...advance, epoch: 2 } }),
    'RATCHET_PQ_EPOCH_GAP',
  ],
  [
    'an advance for a foreign key',
    (it) => withHeader(it, { pq: advance }),
    'RATCHET_PQ_TARGET_UNKNOWN',
  ],
  ['an unknown epoch', (it) => withHeader(it, { pe: 3 }), 'RATCHET_PQ_EPOCH_UNKNOWN'],
  ['a ratchet key that is none', (it) => withHeader(it, { dh: btoa('x') }), 'RATCHET_BAD_KEY'],
  ['another number', (it) => withHeader(it, { n: 5 }), 'RATCHET_DECRYPT_FAILED'],
  ['an added field', (it) => withHeader(it, { note: 1 }), 'RATCHET_DECRYPT_FAILED'],
  [
    'another text',
    (it) => ({ ...it, c: `${it.c.startsWith('x') ? 'y' : 'x'}${it.c.slice(1)}` }),
    'RATCHET_DECRYPT_FAILED',
  ],
])('an envelope with %s fails and moves nothing', async (_, tamper, code) => {
  const { alice, bob } = await startTalking();
  // Reading the reply gives Alice a new ratchet key. Bob therefore has a DH step to make for her
  // next message, and a failure after it must not leave that step in his state.
  await alice.read(await bob.write('reply'));
  const envelope = await alice.write('secret');
  const before = JSON.stringify(bob.state);
  await expect(bob.read(tamper(envelope) as RatchetEnvelope)).rejects.toMatchObject({ code });
  expect(JSON.stringify(bob.state)).toBe(before);
  // The genuine envelope still opens, so the failed attempt used up no key.
  expect(await bob.read(envelope)).toBe('secret');
});

test('a stored key does not open a message of an earlier epoch, and old plain keys still open theirs', async () => {
  const { alice, bob } = await startTalking();
  const late = await alice.write('late');
  // Skipping over `late` leaves its key as the one stored entry, marked with epoch 0.
  await bob.read(await alice.write('early'));
  const [[key, value] = ['', '']] = Object.entries(bob.state.skipped);
  const state = bob.state;
  // The header of `late` says epoch 0, which is below the 2 now claimed for its key, so it is
  // refused before decryption.
  bob.state = { ...state, skipped: { [key]: value.replace('0:', '2:') } };
  await expect(bob.read(late)).rejects.toMatchObject({ code: 'RATCHET_PQ_EPOCH_MISMATCH' });
  // A value without a prefix is read as epoch 0, which skips the epoch check.
  bob.state = { ...state, skipped: { [key]: value.replace('0:', '') } };
  expect(await bob.read(late)).toBe('late');
});

test('writes the header in the one order of its keys', () => {
  // The fields are given in reverse to show that the encoder sets the order itself and leaves out
  // undefined ones.
  const header = { x3: undefined, pq: undefined, pa: 4, pe: 3, n: 2, pn: 1, dh: 'key' };
  expect(atob(base64Encode(encodeRatchetHeader(header)))).toBe(
    '{"dh":"key","pn":1,"n":2,"pe":3,"pa":4}',
  );
});
