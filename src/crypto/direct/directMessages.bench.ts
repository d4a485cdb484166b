/*
 * Measures direct messages at three depths: the ratchet alone, an exchange in which each message
 * answers the last, and the full path through the pair lock and session storage. `compare` runs
 * the kinds of work in turn, `timeOf` averages a round, and `fastest` condenses the rounds into
 * one time. For the ratchet, the Web Crypto calls of one message are recorded and replayed, which
 * shows what the code around them costs.
 */
import type { RatchetEnvelope } from '@/crypto/protocol/direct/envelope';
import type { BenchmarkRow } from '@/testing/benchmark';
import { registerPerson } from '@/testing/people';
import { createSessionPair, SessionEnd } from '@/testing/ratchetSessions';
import { decryptDirectMessage, encryptDirectMessage } from './directMessages';

const MESSAGES = 40;
const TEXT = 'The quick brown fox jumps over the lazy dog. '.repeat(4);

type Call = () => Promise<unknown>;

/**
 * The Web Crypto calls that `work` makes, ready to be made again: those that ran together stand together.
 */
async function recordCryptoCalls(work: () => Promise<unknown>): Promise<Call[][]> {
  // The wrappers sit on the shared prototype, so any call in this page is recorded until `finally`
  // puts the originals back. Nothing else may use Web Crypto meanwhile.
  const prototype = SubtleCrypto.prototype as unknown as Record<
    string,
    (...args: unknown[]) => unknown
  >;
  const names = ['importKey', 'sign', 'deriveBits', 'encrypt', 'decrypt'];
  const originals = names.map((name) => [name, prototype[name]] as const);
  const groups: Call[][] = [];
  let running = 0;
  for (const [name, original] of originals) {
    if (original === undefined) continue;
    prototype[name] = (...args) => {
      // Secrets are wiped after use, so the arguments are copied.
      const copies = structuredClone(args);
      const call = () => original.apply(crypto.subtle, copies) as Promise<unknown>;
      // A call that starts while none is running opens a group; one that overlaps joins the
      // latest. If B starts during A, and C after both have ended, the groups are [A, B] and [C].
      const group = running === 0 ? undefined : groups.at(-1);
      if (group === undefined) groups.push([call]);
      else group.push(call);
      running += 1;
      return (original.apply(crypto.subtle, args) as Promise<unknown>).finally(() => {
        running -= 1;
      });
    };
  }
  try {
    await work();
  } finally {
    for (const [name, original] of originals) if (original) prototype[name] = original;
  }
  return groups;
}

async function timeOf(work: (index: number) => Promise<unknown>): Promise<number> {
  const start = performance.now();
  // One after another, so the result is the mean time of a single call, in milliseconds.
  for (let i = 0; i < MESSAGES; i += 1) await work(i);
  return (performance.now() - start) / MESSAGES;
}

/** Milliseconds of the fastest tenth of the rounds: what else the machine does can only slow the others. */
function fastest(rounds: number[]): number {
  // Of 200 rounds this keeps 20, of 10 just one. Fewer than ten would keep none, and the division
  // below would give NaN.
  const kept = rounds.sort((a, b) => a - b).slice(0, rounds.length / 10);
  return kept.reduce((sum, time) => sum + time, 0) / kept.length;
}

/** Takes turns, so that a machine that grows busy slows every kind of work. */
async function compare(
  rounds: number,
  kinds: ((index: number) => Promise<unknown>)[],
): Promise<number[]> {
  const times = kinds.map((): number[] => []);
  for (let round = 0; round < rounds; round += 1) {
    // The order of `kinds` matters: a kind that reads must stand after the one that writes, whose
    // 40 messages it uses up in the same round.
    for (const [i, kind] of kinds.entries()) times[i]?.push(await timeOf(kind));
  }
  return times.map(fastest);
}

/** A message that answers another one brings new keys. */
async function benchAnswers(): Promise<BenchmarkRow[]> {
  const { initiator, responder } = await createSessionPair();
  const [a, b] = [new SessionEnd(initiator), new SessionEnd(responder)];
  const exchange = async () => {
    await b.read(await a.write(TEXT));
    await a.read(await b.write(TEXT));
  };
  // The time covers two messages written and two read, not one.
  const [time = 0] = await compare(20, [exchange]);
  return [{ name: 'Direct messages: a question and its answer', value: time, unit: 'ms' }];
}

async function benchRatchet(): Promise<BenchmarkRow[]> {
  const { initiator, responder } = await createSessionPair();
  const sender = new SessionEnd(initiator);
  const receiver = new SessionEnd(responder);
  // Both directions are used before anything is timed. From here on only `sender` writes, so no
  // timed message answers another.
  await receiver.read(await sender.write(TEXT));
  await sender.read(await receiver.write(TEXT));
  await receiver.read(await sender.write(TEXT));

  const sent: RatchetEnvelope[] = [];
  const encrypt = async () => {
    sent.push(await sender.write(TEXT));
  };
  const decrypt = async () => {
    const envelope = sent.shift();
    if (envelope === undefined) throw new Error('More was read than written.');
    await receiver.read(envelope);
  };
  const replay = (groups: Call[][]) => async () => {
    // Groups follow each other and the calls within one run together, as when recorded. Replaying
    // them in single file would make the bare calls look slower than they are.
    for (const group of groups) await Promise.all(group.map((call) => call()));
  };
  // Recording the encryption leaves one envelope in `sent`, which the recorded decryption takes,
  // so the timed rounds start with none left over.
  const encryptCalls = await recordCryptoCalls(encrypt);
  const decryptCalls = await recordCryptoCalls(decrypt);
  const [encryption = 0, bareEncryption = 0, decryption = 0, bareDecryption = 0] = await compare(
    200,
    [encrypt, replay(encryptCalls), decrypt, replay(decryptCalls)],
  );
  // Times are milliseconds per message: 0.5 ms gives 2000 messages/s. The ratios compare two
  // times, so 3 ms beside 2 ms of bare calls gives 1.5.
  return [
    { name: 'Direct messages: encryption', value: 1000 / encryption, unit: 'messages/s' },
    {
      name: '… beside its bare Web Crypto calls',
      value: encryption / bareEncryption,
      unit: '×',
      limit: 2,
    },
    { name: 'Direct messages: decryption', value: 1000 / decryption, unit: 'messages/s' },
    {
      name: '… beside its bare Web Crypto calls',
      value: decryption / bareDecryption,
      unit: '×',
      limit: 2,
    },
  ];
}

/** With everything that sending and receiving needs on the device: lock, sealed session, storage. */
async function benchStoredSessions(): Promise<BenchmarkRow[]> {
  const alice = await registerPerson();
  const bob = await registerPerson();
  const wires: string[] = [];
  const encrypt = async () => {
    // With `isQueued` the session is saved as one that may be lost, as for a message that leaves
    // through the outbox.
    const { wire } = await encryptDirectMessage(alice.identity, alice.userId, bob.userId, TEXT, {
      isQueued: true,
    });
    wires.push(wire);
  };
  const decrypt = () =>
    decryptDirectMessage(bob.identity, bob.userId, alice.userId, wires.shift() ?? '');
  // Of ten rounds only the fastest counts, so setting up the session in the first round hardly
  // ever shows.
  const [encryption = 0, decryption = 0] = await compare(10, [encrypt, decrypt]);
  return [
    { name: 'Direct messages: encrypted and saved', value: 1000 / encryption, unit: 'messages/s' },
    { name: 'Direct messages: decrypted and saved', value: 1000 / decryption, unit: 'messages/s' },
  ];
}

export async function benchDirectMessages(): Promise<BenchmarkRow[]> {
  // Run in sequence, so that they neither slow each other nor add foreign calls to the recording
  // in `benchRatchet`.
  return [...(await benchRatchet()), ...(await benchAnswers()), ...(await benchStoredSessions())];
}
