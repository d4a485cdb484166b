import { expect, test } from 'vitest';
import type { RatchetState } from '@/crypto/protocol/direct/ratchet';
import { vaultRequest, vaultStores } from '@/storage/localVault';
import { openOtherTab } from '@/testing/otherTab';
import {
  archiveSession,
  deleteAccountSessions,
  loadSession,
  protectLegacySessions,
  readStoredSession,
  type SessionRecord,
  saveSession,
  saveSessionSoon,
  withPairLock,
} from './sessionStore';

const sessionWith = (peerUserId: number, userId = 7): SessionRecord => ({
  id: `${userId}:${peerUserId}`,
  userId,
  peerUserId,
  peerIdentityKey: `key of ${peerUserId}`,
  peerSigningKey: '',
  establishedFromEk: null,
  state: { rk: 'secret' } as RatchetState,
  createdAt: 1,
  updatedAt: 1,
});

const loadAfresh = (peerUserId: number) =>
  withPairLock(7, peerUserId, () => loadSession(7, peerUserId));
const readRow = (id: string) =>
  vaultRequest(vaultStores.ratchetSessions, 'readonly', (store) => store.get(id));
const putRow = (row: object) =>
  vaultRequest(vaultStores.ratchetSessions, 'readwrite', (store) => store.put(row));

test('a session is stored sealed, for one pair only', async () => {
  await withPairLock(7, 8, () => saveSession(sessionWith(8)));
  expect(await loadAfresh(8)).toMatchObject({
    peerIdentityKey: 'key of 8',
    state: { rk: 'secret' },
  });
  const row = await readRow('7:8');
  expect(Object.keys(row).sort()).toEqual([
    'ciphertext',
    'createdAt',
    'id',
    'iv',
    'peerUserId',
    'updatedAt',
    'userId',
    'version',
  ]);
  await putRow({ ...row, id: '7:9', peerUserId: 9 });
  await expect(loadAfresh(9)).rejects.toThrow('Local-vault authentication failed');
  await putRow({ ...row, id: '7:9' });
  await expect(loadAfresh(9)).rejects.toThrow('OMR1 session index binding is invalid');
});

test('seals sessions that were stored in the clear, at the first read or all at once', async () => {
  for (const peerUserId of [20, 21, 22]) await putRow(sessionWith(peerUserId));
  expect(await loadAfresh(20)).toEqual(sessionWith(20));
  expect(await readRow('7:20')).not.toHaveProperty('state');
  expect(await protectLegacySessions()).toBe(2);
  expect(await readRow('7:22')).not.toHaveProperty('state');
  expect(await loadAfresh(22)).toEqual(sessionWith(22));
});

test('keeps the four sessions that were replaced last', () => {
  let record = sessionWith(30);
  for (let i = 1; i <= 6; i += 1) {
    record = archiveSession({ ...sessionWith(30), establishedFromEk: `ek${i}` }, record);
  }
  expect(record.archived?.map((session) => session.establishedFromEk)).toEqual([
    'ek5',
    'ek4',
    'ek3',
    'ek2',
  ]);
});

test('forgets the sessions of one account', async () => {
  await saveSession(sessionWith(8));
  await saveSession(sessionWith(8, 70));
  await deleteAccountSessions(7);
  expect(await loadSession(7, 8)).toBeUndefined();
  expect(await loadSession(70, 8)).toBeDefined();
});

test('a text that cannot be stored takes back its own step, and none that has sealed a message', async () => {
  const step = (rk: string) => ({ ...sessionWith(50), state: { rk } as RatchetState });
  const stored = async () => {
    // Writes come in their order.
    await saveSession(sessionWith(51));
    return (await readStoredSession(7, 50))?.state.rk;
  };
  await saveSession(step('before'));
  await withPairLock(7, 50, async () => {
    saveSessionSoon(step('read'), Promise.reject(new Error('The disk is full')));
    await saveSession(step('sent'));
  });
  expect(await stored()).toBe('sent');
  await withPairLock(7, 50, async () => {
    saveSessionSoon(step('read later'), Promise.reject(new Error('The disk is full')));
  });
  expect(await stored()).toBe('sent');
});

test('another tab finds the state that this one has received with, although nobody waited for its write', async () => {
  const tab = openOtherTab();
  const other = await tab.load<typeof import('./sessionStore')>(
    '/src/crypto/direct/sessionStore.ts',
  );
  const receive = (rk: string) =>
    withPairLock(7, 40, async () => {
      saveSessionSoon({ ...sessionWith(40), state: { rk } as RatchetState });
    });
  const readThere = () => other.withPairLock(7, 40, () => other.loadSession(7, 40));
  for (const rk of ['first', 'second', 'third']) {
    await Promise.all([receive(`before ${rk}`), receive(rk)]);
    expect((await readThere())?.state.rk).toBe(rk);
  }
  tab.close();
});
