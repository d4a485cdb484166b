import { utf8Encode } from '@/lib/bytes';
import type { BenchmarkRow } from '@/testing/benchmark';
import { createTestGroup } from '@/testing/conversations';
import { actAs, type EncryptedAccount, registerPerson } from '@/testing/people';
import { decryptGroupMessage } from './groupDecryption';
import { encryptGroupMessage } from './groupMessages';
import { saveGroupReceiverKeys, withGroupLock } from './groupStateStore';
import { createSenderKey, importSenderKeyDistribution, senderKeyEncrypt } from './senderKey';

const MEMBERS = 200;
const MESSAGES = 10;

interface Cost {
  milliseconds: number;
  sealedKilobytes: number;
}

/** What `work` takes, and what it writes to the sealed storage. */
async function costOf(work: () => Promise<unknown>): Promise<Cost> {
  const { put } = IDBObjectStore.prototype;
  let bytes = 0;
  IDBObjectStore.prototype.put = function (value, key) {
    bytes += value?.ciphertext?.byteLength ?? 0;
    return put.call(this, value, key);
  };
  const start = performance.now();
  try {
    await work();
    return { milliseconds: performance.now() - start, sealedKilobytes: bytes / 1000 };
  } finally {
    IDBObjectStore.prototype.put = put;
  }
}

/** As if every member had written once: the device holds a key of each. */
async function receiveKeysOf(own: EncryptedAccount, dialogId: number, members: EncryptedAccount[]) {
  for (const { userId } of members) {
    const { seed } = await createSenderKey(String(dialogId), userId);
    await withGroupLock(own.userId, dialogId, () =>
      saveGroupReceiverKeys(own.userId, dialogId, [importSenderKeyDistribution(seed)]),
    );
  }
}

/** The longest that a message of another member waits to be read while `work` goes on. */
async function longestRead(
  own: EncryptedAccount,
  dialogId: number,
  sender: EncryptedAccount,
  work: () => Promise<unknown>,
): Promise<number> {
  const { identity, userId } = own;
  let key = await createSenderKey(String(dialogId), sender.userId);
  await withGroupLock(userId, dialogId, () =>
    saveGroupReceiverKeys(userId, dialogId, [importSenderKeyDistribution(key.seed)]),
  );
  let isOver = false;
  const working = work().finally(() => {
    isOver = true;
  });
  let longest = 0;
  while (!isOver) {
    const sealed = await senderKeyEncrypt(key, utf8Encode('Hello!'));
    key = sealed.key;
    const start = performance.now();
    const wire = JSON.stringify(sealed.envelope);
    await decryptGroupMessage(identity, userId, dialogId, sender.userId, wire);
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
  const send = () => encryptGroupMessage(own.identity, own.userId, dialogId, 'Hello, everybody!');

  const first = await costOf(send);
  const renewed = await createTestGroup(people.map(({ userId }) => userId));
  const read = await longestRead(own, renewed, people[1] as EncryptedAccount, () =>
    encryptGroupMessage(own.identity, own.userId, renewed, 'Hello, everybody!'),
  );
  await receiveKeysOf(own, dialogId, people);
  const later = await costOf(async () => {
    for (let i = 0; i < MESSAGES; i += 1) await send();
  });
  const group = `Group of ${members}`;
  return [
    { name: `${group}: first message`, value: first.milliseconds, unit: 'ms' },
    { name: '… sealed storage written', value: first.sealedKilobytes, unit: 'kB' },
    { name: '… another message read meanwhile', value: read, unit: 'ms' },
    { name: `${group}: next message`, value: later.milliseconds / MESSAGES, unit: 'ms' },
    {
      name: '… sealed storage written',
      value: later.sealedKilobytes / MESSAGES,
      unit: 'kB',
    },
  ];
}
