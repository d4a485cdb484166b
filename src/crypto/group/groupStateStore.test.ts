import { expect, test } from 'vitest';
import { sealLocalJson, vaultRequest, vaultStores } from '@/storage/localVault';
import { openOtherTab } from '@/testing/otherTab';
import {
  type GroupKeyState,
  invalidateGroupStateCache,
  listGroupStates,
  loadGroupState,
  markMemberUndelivered,
  protectLegacyGroupStates,
  removeGroupReceiver,
  saveGroupReceiverKeys,
  saveOwnSenderKey,
  withGroupLock,
} from './groupStateStore';
import { createSenderKey, importSenderKeyDistribution } from './senderKey';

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

test('every key of a member stays until the member goes', async () => {
  const [first, second, other] = [
    await receiverKey(2),
    await receiverKey(2),
    await receiverKey(22),
  ];
  await saveGroupReceiverKeys(1, 8, [first]);
  await saveGroupReceiverKeys(1, 8, [second, other]);
  invalidateGroupStateCache();
  expect((await loadGroupState(1, 8))?.receivers).toEqual({
    2: second,
    [`2:${first.distributionId}`]: first,
    [`2:${second.distributionId}`]: second,
    22: other,
    [`22:${other.distributionId}`]: other,
  });
  await removeGroupReceiver(1, 8, 2);
  invalidateGroupStateCache();
  expect(Object.keys((await loadGroupState(1, 8))?.receivers ?? {})).toEqual([
    '22',
    `22:${other.distributionId}`,
  ]);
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
