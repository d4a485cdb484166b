/*
 * Checks against the real database which row stays when a key is taken, by an earlier call or
 * within the same one, and what is answered about it.
 */
import { beforeEach, expect, test } from 'vitest';
import { addRows } from './addRows';
import { vaultRequest, vaultStores } from './localVault';

const STORE = vaultStores.messagePlaintext;
const row = (id: string, revision: number, text: string) => ({ id, revision, text });
const storedTexts = async () => {
  const rows: { text: string }[] = await vaultRequest(STORE, 'readonly', (store) => store.getAll());
  return rows.map(({ text }) => text);
};

beforeEach(async () => {
  await vaultRequest(STORE, 'readwrite', (store) => store.clear());
});

test.each([
  ['keeps the later revision', true, ['a2', 'b2', 'c1']],
  ['keeps what came first', false, ['a2', 'b1', 'c1']],
])(
  'where places are taken, adding %s, also within one call',
  async (_, replacesOlder, expected) => {
    await addRows({ store: STORE, rows: [row('a', 2, 'a2')] });
    // Sorted by revision, `b2` comes last either way: it finds `b1`, and replaces it only with
    // `replacesOlder`. `a1` never replaces the later `a2`.
    const rows = [row('a', 1, 'a1'), row('b', 1, 'b1'), row('c', 1, 'c1'), row('b', 2, 'b2')];
    const taken = await addRows({ store: STORE, rows, replacesOlder });
    // The keys are indexes into `rows`, not places in the sorted order.
    expect(taken).toEqual(
      new Map([
        [0, row('a', 2, 'a2')],
        [3, row('b', 1, 'b1')],
      ]),
    );
    expect(await storedTexts()).toEqual(expected);
  },
);
