/*
 * Measures what group messages cost a single account, in milliseconds and in kilobytes written to
 * the sealed storage. The phases run in one group and build on each other: the first message makes
 * and hands out a key, the next ones reuse it, and the same batch is repeated once the store holds
 * two years of receiver keys. A second group, which has no key yet, serves to time reads while one
 * is going out. Reordering the phases changes what the rows mean, since state carries over from
 * one to the next.
 */
import {
  createSenderKey,
  importSenderKeyDistribution,
  senderKeyEncrypt,
} from '@/crypto/protocol/group/senderKey';
import { base64Encode, randomBytes, utf8Encode } from '@/lib/bytes';
import type { BenchmarkRow } from '@/testing/benchmark';
import { createTestGroup } from '@/testing/conversations';
import { sealedBytesOf } from '@/testing/disk';
import { actAs, type EncryptedAccount, registerPerson } from '@/testing/people';
import { decryptGroupMessage } from './groupDecryption';
import { encryptGroupMessage } from './groupMessages';
import { saveNewReceiverKeys, withGroupLock } from './groupStateStore';

const MEMBERS = 200;
const MESSAGES = 10;
const WEEKS = 104;
/**
 * The row names below spell out "1,000 unread" and "two years old", so a change here or to `WEEKS`
 * has to be made there too.
 */
const UNREAD = 1000;

interface Cost {
  milliseconds: number;
  sealedKilobytes: number;
}

/** What `work` takes, and what it writes to the sealed storage. */
async function costOf(work: () => Promise<unknown>): Promise<Cost> {
  // The clock also covers whatever `sealedBytesOf` itself does around `work`.
  const start = performance.now();
  const bytes = await sealedBytesOf(work);
  return { milliseconds: performance.now() - start, sealedKilobytes: bytes / 1000 };
}

/** As if every member had written in each week of two years, always with a new key. */
async function receiveKeysOf(own: EncryptedAccount, dialogId: number, members: EncryptedAccount[]) {
  // One seed serves for all the stored keys, which differ just in sender and distribution id. They
  // fill the store and never open a message, so 200 members over 104 weeks give 20,800 keys
  // without 20,800 calls of `createSenderKey`.
  const { seed } = await createSenderKey(String(dialogId), own.userId);
  for (let week = 0; week < WEEKS; week += 1) {
    const keys = members.map(({ userId }) =>
      importSenderKeyDistribution({
        ...seed,
        senderId: userId,
        distributionId: base64Encode(randomBytes(16)),
      }),
    );
    await withGroupLock(own.userId, dialogId, () =>
      saveNewReceiverKeys(own.userId, dialogId, keys),
    );
  }
}

/** A member whose messages `own` can read. */
async function meetWriter(own: EncryptedAccount, dialogId: number, { userId }: EncryptedAccount) {
  let key = await createSenderKey(String(dialogId), userId);
  await withGroupLock(own.userId, dialogId, () =>
    saveNewReceiverKeys(own.userId, dialogId, [importSenderKeyDistribution(key.seed)]),
  );
  const write = async () => {
    const sealed = await senderKeyEncrypt(key, utf8Encode('Hello!'));
    // The advanced key replaces the used one, or the next `write` would encrypt with the same
    // message key again.
    key = sealed.key;
    return JSON.stringify(sealed.envelope);
  };
  const read = (wire: string) =>
    decryptGroupMessage(own.identity, own.userId, dialogId, userId, wire);
  return { write, read };
}

/** The longest that a message of another member waits to be read while `work` goes on. */
async function longestRead(
  own: EncryptedAccount,
  dialogId: number,
  sender: EncryptedAccount,
  work: () => Promise<unknown>,
): Promise<number> {
  const { write, read } = await meetWriter(own, dialogId, sender);
  let isOver = false;
  // `finally` ends the loop below when `work` fails as well. It cannot run before the loop's first
  // check, so at least one read is timed.
  const working = work().finally(() => {
    isOver = true;
  });
  let longest = 0;
  while (!isOver) {
    const wire = await write();
    // Started after `write`, so that the writer's own encryption does not count as waiting.
    const start = performance.now();
    await read(wire);
    longest = Math.max(longest, performance.now() - start);
    await new Promise((resolve) => setTimeout(resolve, 100));
  }
  await working;
  return longest;
}

export async function benchGroupMessages(members = MEMBERS): Promise<BenchmarkRow[]> {
  const people: EncryptedAccount[] = [];
  while (people.length < members) people.push(await registerPerson());
  const own = people[0] as EncryptedAccount;
  const dialogId = await createTestGroup(people.map(({ userId }) => userId));
  await actAs(own);
  const send = () =>
    encryptGroupMessage(own.identity, own.userId, dialogId, 'Hello, everybody!', {
      isQueued: true,
    });

  const first = await costOf(send);
  // The first group already has a key, and sending there would hand out nothing. The same people
  // in a new group force a whole distribution.
  const renewed = await createTestGroup(people.map(({ userId }) => userId));
  const read = await longestRead(own, renewed, people[1] as EncryptedAccount, () =>
    encryptGroupMessage(own.identity, own.userId, renewed, 'Hello, everybody!'),
  );
  const writeTen = async () => {
    for (let i = 0; i < MESSAGES; i += 1) await send();
  };
  const next = await costOf(writeTen);
  await receiveKeysOf(own, dialogId, people);
  const later = await costOf(writeTen);
  const writer = await meetWriter(own, dialogId, people[1] as EncryptedAccount);
  const wires: string[] = [];
  // Everybody reads the newest messages first.
  for (let i = 0; i < UNREAD + MESSAGES; i += 1) wires.push(await writer.write());
  // Opening number 1000 first passes over 0 to 999, which stay unread. That long step is left out
  // of the cost; what is measured is 1001 to 1009, nine messages, hence `MESSAGES - 1`.
  await writer.read(wires[UNREAD] as string);
  const received = await costOf(async () => {
    for (const wire of wires.slice(UNREAD + 1)) await writer.read(wire);
  });
  const group = `Group of ${members}`;
  // Turns the total of a batch into the cost of one message: 50 ms for ten sends is shown as 5 ms.
  const each = ({ milliseconds, sealedKilobytes }: Cost, name: string, count = MESSAGES) => [
    { name, value: milliseconds / count, unit: 'ms' },
    { name: '… sealed storage written', value: sealedKilobytes / count, unit: 'kB' },
  ];
  return [
    ...each(first, `${group}: first message`, 1),
    { name: '… another message read meanwhile', value: read, unit: 'ms' },
    ...each(next, `${group}: next message`),
    ...each(later, `${group}, two years old: next message`),
    ...each(received, '… a message received, with 1,000 unread', MESSAGES - 1),
  ];
}
