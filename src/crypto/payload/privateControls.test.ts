import { expect, test } from 'vitest';
import {
  encodePrivateControlPayload,
  encodePrivateTextPayload,
} from '@/crypto/protocol/privatePayload';
import { vaultRequest, vaultStores } from '@/storage/localVault';
import { openOtherTab } from '@/testing/otherTab';
import { consumePrivateControl } from './privateControls';
import { onPrivateReactionsChanged, readPrivateReactions } from './privateReactions';

let dialogId = 0;

/** One conversation, in which `from` reacts to message 5. */
function openDialog() {
  dialogId += 1;
  const here = dialogId;
  return {
    react: async (from: number, emoji: string, at: number, active = true) => {
      const context = { myId: 1, dialogId: here, authenticatedSenderId: from };
      const control = { kind: 'reaction', targetMessageId: 5, emoji, active, at } as const;
      const result = await consumePrivateControl(context, encodePrivateControlPayload(control));
      return result.consumed && result.outcome.status === 'applied' && result.outcome.changed;
    },
    reactions: async () => (await readPrivateReactions(1, here))[5],
  };
}

test('the latest event of a person for an emoji counts', async () => {
  const { react, reactions } = openDialog();
  const changes: number[] = [];
  const stop = onPrivateReactionsChanged((_, changed) => changes.push(changed));
  expect(await react(2, '👍', 10)).toBe(true);
  expect(await react(3, '👍', 10)).toBe(true);
  expect(await reactions()).toEqual({ '👍': { count: 2, userIds: [2, 3] } });
  expect(await react(2, '👍', 10, false)).toBe(false);
  expect(await react(2, '👍', 12, false)).toBe(true);
  expect(await react(2, '👍', 11)).toBe(false);
  stop();
  expect(await reactions()).toEqual({ '👍': { count: 1, userIds: [3] } });
  expect(changes).toEqual([dialogId, dialogId, dialogId]);
});

test('a reaction that another tab has opened shows in this one', async () => {
  const changes: number[] = [];
  const stop = onPrivateReactionsChanged((_, changed) => changes.push(changed));
  const tab = openOtherTab();
  const { storePrivateReaction } = await tab.load<typeof import('./privateReactions')>(
    '/src/crypto/payload/privateReactions.ts',
  );
  const place = { userId: 1, dialogId: 900, messageId: 5, reactorId: 2 };
  await storePrivateReaction({ ...place, emoji: '👍', active: true, at: 1 });
  await expect.poll(() => changes).toEqual([900]);
  stop();
  tab.close();
});

test('events that arrive together leave the latest one', async () => {
  const { react, reactions } = openDialog();
  await Promise.all([20, 23, 21, 22].map((at) => react(2, '👍', at, at === 23)));
  expect(await reactions()).toEqual({ '👍': { count: 1, userIds: [2] } });
});

test('any text may stand for an emoji', async () => {
  const { react, reactions } = openDialog();
  const emojis = [':-)', '__proto__', 'constructor'];
  for (const emoji of emojis) expect(await react(2, emoji, 1)).toBe(true);
  expect(Object.keys((await reactions()) ?? {}).sort()).toEqual(emojis.sort());
});

test('keeps the latest delivery token of a peer, and leaves texts to others', async () => {
  const context = { myId: 1, dialogId: 1, authenticatedSenderId: 9 };
  for (const filling of ['a', 'b']) {
    const token = btoa(filling.repeat(32));
    const payload = encodePrivateControlPayload({ kind: 'delivery-token', token });
    expect(await consumePrivateControl(context, payload)).toMatchObject({ consumed: true });
  }
  const rows = await vaultRequest(vaultStores.peerSecrets, 'readonly', (store) => store.getAll());
  expect(rows).toMatchObject([{ id: '1:9:delivery-token', userId: 1 }]);
  const text = encodePrivateTextPayload({ body: 'hi' });
  expect(await consumePrivateControl(context, text)).toEqual({ consumed: false });
});
