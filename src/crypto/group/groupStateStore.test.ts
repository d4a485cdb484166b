import { expect, test } from 'vitest';
import {
  createSenderKey,
  type GroupEnvelope,
  importSenderKeyDistribution,
  type ReceiverSenderKey,
  senderKeyDecrypt,
  senderKeyEncrypt,
} from '@/crypto/protocol/group/senderKey';
import { utf8Decode, utf8Encode } from '@/lib/bytes';
import { sealLocalJson, vaultRequest, vaultStores } from '@/storage/localVault';
import { sealedBytesOf } from '@/testing/disk';
import { openOtherTab } from '@/testing/otherTab';
import {
  deleteGroupKeys,
  type GroupKeyState,
  invalidateGroupStateCache,
  listGroupStates,
  loadGroupState,
  loadReceiverKey,
  markMemberUndelivered,
  openReceiverKey,
  protectLegacyGroupStates,
  removeGroupReceiver,
  saveNewReceiverKeys,
  saveOwnSenderKey,
  saveReceiverKeys,
  withGroupLock,
} from './groupStateStore';
import type { OpenReceiverKey } from './receiverKeyStore';

const receiverKey = async (senderId: number) =>
  importSenderKeyDistribution((await createSenderKey('7', senderId)).seed);

const put = (row: object) =>
  vaultRequest(vaultStores.groupKeys, 'readwrite', (store) => store.put(row));

test('a tab that gets the lock works with what the other one has written', async () => {
  const tab = openOtherTab();
  const other = await tab.load<typeof import('./groupStateStore')>(
    '/src/crypto/group/groupStateStore.ts',
  );
  const own = await createSenderKey('7', 1);
  await withGroupLock(1, 7, () => saveOwnSenderKey(1, 7, own));
  const step = (store: typeof other) =>
    store.withGroupLock(1, 7, async () => {
      const key = (await store.loadGroupState(1, 7))?.own;
      if (key) await store.saveOwnSenderKey(1, 7, { ...key, iteration: key.iteration + 1 });
    });
  const here = { withGroupLock, loadGroupState, saveOwnSenderKey } as typeof other;
  await Promise.all(Array.from({ length: 20 }, (_, i) => step(i % 2 ? here : other)));
  const { own: last } = (await withGroupLock(1, 7, () => loadGroupState(1, 7))) ?? {};
  expect(last?.iteration).toBe(20);
  tab.close();
});

test.each(['in rows of their own', 'as earlier versions kept them'])(
  'every key of a member stays until the member goes, %s',
  async (way) => {
    const [first, second, other] = [
      await receiverKey(2),
      await receiverKey(2),
      await receiverKey(22),
    ];
    const dialogId = way.startsWith('in') ? 8 : 9;
    const keyOf = ({ senderId, distributionId }: ReceiverSenderKey) => {
      invalidateGroupStateCache();
      return loadReceiverKey({ userId: 1, dialogId, senderId, distributionId });
    };
    if (dialogId === 8) {
      await saveNewReceiverKeys(1, 8, [first]);
      await saveNewReceiverKeys(1, 8, [second, other]);
    } else {
      const filed = [first, second, other].map((key) => [
        `${key.senderId}:${key.distributionId}`,
        key,
      ]);
      // The oldest versions filed a current key under its member alone.
      const receivers = { ...Object.fromEntries(filed.slice(0, 2)), 2: second, 22: other };
      const state = { id: '1:9', userId: 1, dialogId, own: null, receivers, updatedAt: 1 };
      const context = 'account:1\0dialog:9';
      const sealed = await sealLocalJson(1, 'ogs1-group-state', context, state);
      await put({ id: '1:9', userId: 1, dialogId, updatedAt: 1, ...sealed });
      expect(await keyOf(first)).toEqual(first);
      await saveOwnSenderKey(1, 9, await createSenderKey('9', 1));
      expect((await loadGroupState(1, 9))?.receivers).toEqual({});
    }
    for (const key of [first, second, other]) expect(await keyOf(key)).toEqual(key);
    await removeGroupReceiver(1, dialogId, 2);
    expect(await Promise.all([first, second, other].map(keyOf))).toEqual([null, null, other]);
    await deleteGroupKeys(1, dialogId);
    expect(await keyOf(other)).toBeNull();
  },
);

test('a message that is passed over opens later, once, and whatever was left unread weighs nothing', async () => {
  let key = await createSenderKey('12', 2);
  await saveNewReceiverKeys(1, 12, [importSenderKeyDistribution(key.seed)]);
  const envelopes: GroupEnvelope[] = [];
  for (let i = 0; i < 700; i += 1) {
    const sealed = await senderKeyEncrypt(key, utf8Encode(String(i)));
    key = sealed.key;
    envelopes.push(sealed.envelope);
  }
  const place = { userId: 1, dialogId: 12, senderId: 2, distributionId: key.distributionId };
  const read = async (...numbers: number[]) => {
    const texts: string[] = [];
    let open: OpenReceiverKey | undefined;
    for (const number of numbers) {
      const envelope = envelopes[number] as GroupEnvelope;
      const found = await openReceiverKey(place, number, open);
      if (found === null) throw new Error('The key is gone.');
      const opened = await senderKeyDecrypt(found.key, envelope);
      open = { ...found, key: opened.key };
      texts.push(utf8Decode(opened.plaintext));
    }
    if (open) await saveReceiverKeys(1, 12, [open]);
    return texts;
  };
  expect(await read(650, 649)).toEqual(['650', '649']);
  expect(await sealedBytesOf(() => read(651))).toBeLessThan(8000);
  expect(await sealedBytesOf(() => read(640))).toBeLessThan(8000);
  expect(await read(0, 699, 64, 652, 63)).toEqual(['0', '699', '64', '652', '63']);
  for (const used of [650, 649, 651, 640, 0, 64, 652, 63, 699]) {
    await expect(read(used)).rejects.toMatchObject({ code: 'SENDER_KEY_REPLAY' });
  }
  const left = envelopes.map((_, i) => i).filter((i) => i > 64 && i < 640);
  expect(await read(...left)).toEqual(left.map(String));
});

test('a message writes the same in a group that is new and in one that is two years old', async () => {
  const own = await createSenderKey('13', 1);
  const write = () => sealedBytesOf(() => saveOwnSenderKey(1, 13, own));
  const whenNew = await write();
  for (let i = 0; i < 20; i += 1) {
    await saveNewReceiverKeys(1, 13, await Promise.all([2, 3, 4, 5].map(receiverKey)));
  }
  expect(await write()).toBe(whenNew);
});

test('a member lacks the key of every group, once', async () => {
  for (const dialogId of [10, 11]) {
    await saveOwnSenderKey(3, dialogId, await createSenderKey(String(dialogId), 3));
  }
  for (const memberId of [5, 5, 3, 0, 1.5]) await markMemberUndelivered(3, memberId);
  const states = await listGroupStates(3);
  expect(states.map(({ own }) => own?.undelivered)).toEqual([[5], [5]]);
});

test('states of earlier versions are sealed, and a state opens in its own place only', async () => {
  const state = (dialogId: number): GroupKeyState => ({
    id: `4:${dialogId}`,
    userId: 4,
    dialogId,
    own: null,
    receivers: {},
    updatedAt: 1,
  });
  await put(state(1));
  await put(state(2));
  expect(await loadGroupState(4, 1)).toEqual(state(1));
  expect(await protectLegacyGroupStates()).toBe(1);
  invalidateGroupStateCache();
  expect(await loadGroupState(4, 2)).toEqual(state(2));

  const { id, userId, dialogId, updatedAt } = state(3);
  const context = `account:4\0dialog:3`;
  const foreign = await sealLocalJson(4, 'ogs1-group-state', context, state(9));
  await put({ id, userId, dialogId, updatedAt, ...foreign });
  await expect(loadGroupState(4, 3)).rejects.toThrow('Protected OGS1 state binding is invalid');
  expect(await listGroupStates(4)).toHaveLength(2);
});
