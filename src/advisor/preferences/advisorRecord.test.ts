/*
 * Checks how the sealed advisor record is changed and read, against the real vault storage. The
 * tests write through changeAdvisorRecord or plant a row directly, then look at what
 * readAdvisorRecord returns. Each one runs under an account of its own, so no record is left over
 * from the test before.
 */
import { beforeEach, expect, test } from 'vitest';
import { getAppSecret, setAppSecret } from '@/crypto/vault/appSecrets';
import { vaultRequest, vaultStores } from '@/storage/localVault';
import { signInNewAccount } from '@/testing/people';
import { type AdvisorRecord, changeAdvisorRecord, readAdvisorRecord } from './advisorRecord';

/**
 * Has to be the name the module stores under, or the planted rows would not be the ones it reads.
 */
const NAME = 'advisor-memory-v1';
const known: AdvisorRecord = {
  history: [],
  style: 'Plain',
  facts: '',
  entities: '',
  scopes: [],
  sourceId: 'all',
};
let userId = 0;

beforeEach(async () => {
  userId = (await signInNewAccount()).id;
});

/** What another account sealed does not open here. */
async function makeUnreadable(): Promise<void> {
  const stranger = userId + 1000;
  await setAppSecret(stranger, NAME, '{}');
  // The row is sealed for the stranger and then copied under this account's key, so it is found
  // but fails to open.
  const row = await vaultRequest(vaultStores.appSecrets, 'readonly', (store) =>
    store.get(`${stranger}:${NAME}`),
  );
  await vaultRequest(vaultStores.appSecrets, 'readwrite', (store) =>
    store.put({ ...row, id: `${userId}:${NAME}`, userId }),
  );
}

test('two tabs that write at the same time lose nothing of each other', async () => {
  const turn = { role: 'user', content: 'What is open?' } as const;
  // The two changes touch different fields, so either order ends the same. The later one reads
  // what the earlier one stored, and that wins over its own `known`.
  await Promise.all([
    changeAdvisorRecord(userId, { fields: { facts: 'The gate is locked', style: 'Short' }, known }),
    changeAdvisorRecord(userId, { fields: { history: [turn], scopes: [4] }, known }),
  ]);
  expect(await readAdvisorRecord(userId)).toEqual({
    ...known,
    history: [turn],
    style: 'Short',
    facts: 'The gate is locked',
    scopes: [4],
  });
});

test('notes that cannot be read now are kept, until somebody saves or erases', async () => {
  await makeUnreadable();
  await expect(readAdvisorRecord(userId)).rejects.toThrow();
  const answer = { fields: { scopes: [4] }, known };
  await expect(changeAdvisorRecord(userId, answer)).rejects.toThrow();
  // Still failing here means that the refused change did not overwrite the row.
  await expect(getAppSecret(userId, NAME, true)).rejects.toThrow();
  await changeAdvisorRecord(userId, { ...answer, replacesUnreadable: true });
  expect(await readAdvisorRecord(userId)).toEqual({ ...known, scopes: [4] });
});

test.for([
  ['nothing', '', null],
  ['no JSON', '{"facts":', null],
  ['no object', '[]', null],
  ['an older record', '{"accessVersion":1,"facts":"a","scopes":[3,-1],"sourceId":"all"}', 'older'],
] as const)('%s is read for what it says', async ([, stored, result]) => {
  await setAppSecret(userId, NAME, stored);
  // Version 1 loses its source, -1 is no valid id, and the missing texts become empty.
  const older = { history: [], style: '', facts: 'a', entities: '', scopes: [3] };
  expect(await readAdvisorRecord(userId)).toEqual(result === 'older' ? older : result);
});
