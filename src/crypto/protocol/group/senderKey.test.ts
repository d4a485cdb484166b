/*
 * Exercises sender keys through a writer and a reader that start from the same seed. The tests
 * cover reading out of order, refusing altered messages without moving the reader, the limits on
 * skipped messages, malformed seeds, and rotation by count and age. Encrypting and decrypting
 * return the next key, so the helper replaces its keys after each success, and a failed read
 * leaves the old one in place.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { base64Decode, base64Encode, utf8Decode, utf8Encode } from '@/lib/bytes';
import {
  createSenderKey,
  type GroupEnvelope,
  importSenderKeyDistribution,
  type OwnSenderKey,
  type ReceiverSenderKey,
  senderKeyDecrypt,
  senderKeyDistributionOf,
  senderKeyEncrypt,
  senderKeyNeedsRotation,
  senderKeySeedForRequest,
  senderKeySeedOf,
} from './senderKey';

// Gives the real clock back after the test that fakes `Date`, even when that test fails.
afterEach(() => void vi.useRealTimers());

/** A chain with its reader, both moving on. */
async function startChain() {
  let own = await createSenderKey('7', 3);
  let receiver = importSenderKeyDistribution(own.seed);
  return {
    // A function, because both variables are replaced as the chain moves; plain properties would
    // keep the first keys.
    state: () => ({ own, receiver }),
    async write(text: string, iteration = own.iteration) {
      // Seals empty messages to reach the wanted iteration. They are thrown away, so the reader
      // has to skip them.
      while (own.iteration < iteration) own = (await senderKeyEncrypt(own, utf8Encode(''))).key;
      const { key, envelope } = await senderKeyEncrypt(own, utf8Encode(text));
      own = key;
      return envelope;
    },
    async read(envelope: GroupEnvelope) {
      const { key, plaintext } = await senderKeyDecrypt(receiver, envelope);
      receiver = key;
      return utf8Decode(plaintext);
    },
  };
}

test('messages are read once each, in any order', async () => {
  const chain = await startChain();
  const [first, second] = [await chain.write('first'), await chain.write('second')];
  expect([first.i, second.i]).toEqual([0, 1]);
  expect(await chain.read(second)).toBe('second');
  // Reading message 1 first leaves the key of message 0 waiting. Reading message 0 uses it up,
  // after which both count as replays.
  expect(Object.keys(chain.state().receiver.skipped)).toEqual(['0']);
  expect(await chain.read(first)).toBe('first');
  expect(chain.state().receiver.skipped).toEqual({});
  for (const again of [first, second]) {
    await expect(chain.read(again)).rejects.toMatchObject({ code: 'SENDER_KEY_REPLAY' });
  }
});

test('a message that is not what was sent moves nothing', async () => {
  const chain = await startChain();
  const other = await startChain();
  const envelope = await chain.write('hello');
  // A deep copy, so that a change made inside the receiver would show in the comparison at the
  // end.
  const before = structuredClone(chain.state().receiver);
  const flipped = (text: string) => {
    const bytes = base64Decode(text);
    // Flips the lowest bit of the first byte. `with` returns a new array and keeps the length, so
    // the signature is what fails and not the form.
    return base64Encode(bytes.with(0, (bytes[0] ?? 0) ^ 1));
  };
  const foreign = await other.write('hello');
  // Each case differs from the good envelope in one respect, except `foreign`, which comes whole
  // from another chain with the same group and sender and so shows that the distribution id tells
  // them apart. The cast `2 as 1` is there only to get a wrong version past the type checker.
  const cases: [string, GroupEnvelope][] = [
    ['SENDER_KEY_BAD_SIGNATURE', { ...envelope, c: flipped(envelope.c) }],
    ['SENDER_KEY_BAD_SIGNATURE', { ...envelope, s: foreign.s }],
    ['SENDER_KEY_BAD_SIGNATURE', { ...envelope, i: 1 }],
    ['SENDER_KEY_BAD_ENVELOPE', { ...envelope, i: -1 }],
    ['SENDER_KEY_UNKNOWN_DISTRIBUTION', foreign],
    ['SENDER_KEY_BAD_VERSION', { ...envelope, v: 2 as 1 }],
  ];
  for (const [code, changed] of cases) {
    await expect(chain.read(changed), code).rejects.toMatchObject({ code });
  }
  expect(chain.state().receiver).toEqual(before);
  // The same envelope still reads, so none of the refused variants used up its key.
  expect(await chain.read(envelope)).toBe('hello');
});

test('a message may pass over 2000 others, not more', { timeout: 30_000 }, async () => {
  const chain = await startChain();
  // The reader at iteration 0, kept for use with `senderKeyDecrypt` directly, so that each attempt
  // starts from the same place.
  const { receiver } = chain.state();
  // Messages 0 to 1999 are sealed and dropped, so this one has index 2000 and the next 2001. From
  // iteration 0 the first passes over exactly 2000 messages, the second over 2001.
  const last = await chain.write('far', 2000);
  const tooFar = await chain.write('too far');
  const code = 'SENDER_KEY_SKIP_LIMIT';
  await expect(senderKeyDecrypt(receiver, tooFar)).rejects.toMatchObject({ code });
  const { key } = await senderKeyDecrypt(receiver, last);
  expect(Object.keys(key.skipped)).toHaveLength(2000);
  // The oldest go when more than 4000 wait.
  const crowded: ReceiverSenderKey = { ...receiver, iteration: 2001, chainKey: key.chainKey };
  // The keys run from 9000 to 13001, which is 4002 entries. The reader already stands at 2001, so
  // reading `tooFar` adds none, and trimming to 4000 drops 9000 and 9001. The empty values are
  // never used as keys here.
  crowded.skipped = Object.fromEntries(Array.from({ length: 4002 }, (_, i) => [i + 9000, '']));
  const kept = Object.keys((await senderKeyDecrypt(crowded, tooFar)).key.skipped);
  expect([kept.length, kept[0]]).toEqual([4000, '9002']);
});

test('a key that cannot be right is refused', async () => {
  const { seed } = await createSenderKey('7', 3);
  const bytes = (length: number) => base64Encode(new Uint8Array(length));
  const cases: object[] = [
    ...[{ distributionId: bytes(15) }, { chainKey: bytes(31) }, { signingPublicKey: bytes(64) }],
    ...[{ groupId: '7a' }, { groupId: 7 }, { senderId: 0 }, { senderId: 2 ** 32 }],
    ...[{ iteration: 16_777_216 }, { iteration: -1 }, { chainKey: '!' }, { chainKey: null }],
  ];
  // Each change is laid over a valid seed, so one wrong field alone has to cause the refusal. The
  // change is given as the message to show which case failed.
  for (const change of cases) {
    const malformed = () => importSenderKeyDistribution({ ...seed, ...change });
    expect(malformed, JSON.stringify(change)).toThrow(/^Malformed sender key/);
  }
});

test('a key serves 2000 messages or a week, and gives its beginning to late readers', async () => {
  // Only `Date` is faked; timers keep running as usual.
  vi.useFakeTimers({ toFake: ['Date'] });
  const own = await createSenderKey('7', 3);
  const week = 7 * 24 * 3600_000;
  // Both limits are tested on either side: 1999 messages against 2000, and one millisecond short
  // of a week against the full week.
  expect(senderKeyNeedsRotation({ ...own, iteration: 1999 })).toBe(false);
  expect(senderKeyNeedsRotation({ ...own, iteration: 2000 })).toBe(true);
  vi.setSystemTime(own.createdAt + week - 1);
  expect(senderKeyNeedsRotation(own)).toBe(false);
  vi.setSystemTime(own.createdAt + week);
  expect(senderKeyNeedsRotation(own)).toBe(true);

  const { key } = await senderKeyEncrypt(own, utf8Encode('hello'));
  // `key` has moved on by one message, yet its seed still describes the beginning, as `own` did
  // before sending.
  expect(senderKeySeedOf(key)).toEqual(senderKeyDistributionOf(own));
  expect(senderKeySeedForRequest(key, own.distributionId)).toEqual(own.seed);
  // A seed from another distribution does not belong to this key. `senderKeySeedOf` then falls
  // back to the key's present position, and a request for the old distribution gets null.
  const foreign: OwnSenderKey = { ...key, seed: (await createSenderKey('7', 3)).seed };
  expect(senderKeySeedOf(foreign)).toEqual(senderKeyDistributionOf(key));
  expect(senderKeySeedForRequest(foreign, own.distributionId)).toBeNull();
});
