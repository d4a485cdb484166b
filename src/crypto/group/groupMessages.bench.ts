import type { BenchmarkRow } from '@/testing/benchmark';
import { createTestGroup } from '@/testing/conversations';
import type { EncryptedAccount } from '@/testing/encryptedAccounts';
import { actAs, registerPerson } from '@/testing/people';
import { encryptGroupMessage } from './groupMessages';
import { saveGroupReceiverKeys, withGroupLock } from './groupStateStore';
import { createSenderKey, importSenderKeyDistribution } from './senderKey';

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

export async function benchGroupMessages(members = MEMBERS): Promise<BenchmarkRow[]> {
  const people: EncryptedAccount[] = [];
  while (people.length < members) people.push(await registerPerson());
  const own = people[0] as EncryptedAccount;
  const dialogId = await createTestGroup(people.map(({ userId }) => userId));
  await actAs(own);
  const send = () => encryptGroupMessage(own.identity, own.userId, dialogId, 'Hello, everybody!');

  const first = await costOf(send);
  await receiveKeysOf(own, dialogId, people);
  const later = await costOf(async () => {
    for (let i = 0; i < MESSAGES; i += 1) await send();
  });
  const group = `Group of ${members}`;
  return [
    { name: `${group}: first message`, value: first.milliseconds, unit: 'ms' },
    { name: '… sealed storage written', value: first.sealedKilobytes, unit: 'kB' },
    { name: `${group}: next message`, value: later.milliseconds / MESSAGES, unit: 'ms' },
    {
      name: '… sealed storage written',
      value: later.sealedKilobytes / MESSAGES,
      unit: 'kB',
    },
  ];
}
