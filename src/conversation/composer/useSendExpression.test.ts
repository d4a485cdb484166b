/*
 * Follows one repeated choice through a refused upload, its retry and a fresh send, comparing the
 * hook's answers with the statuses in the message store.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { getMessages } from '@/messaging/api/messages';
import type { SendTarget } from '@/messaging/send/sealOutgoing';
import { useMessageStore } from '@/messaging/store/messageStore';
import { createDirect } from '@/testing/conversations';
import { meetPeople, part } from '@/testing/device';
import { controlServer } from '@/testing/world';
import { useSendExpression } from './useSendExpression';

let target: SendTarget;

beforeEach(async () => {
  target = await createDirect(...(await meetPeople()));
});
afterEach(part);

test('a sticker that failed is sent once by the press that chooses it again, and then anew', async () => {
  const { result } = await renderHook(() => useSendExpression(target));
  // Just the file name differs between presses. The hook compares the tag, type and size, so all
  // three count as the same choice.
  const send = (place: number) =>
    result.current(new Blob(['tea']), `sticker_${place}.png`, { k: 'sticker', n: '🍵' });
  const shown = () =>
    useMessageStore.getState().byDialog[target.dialogId]?.items.map(({ _status }) => _status);
  const path = `/api/chat/dialogs/${target.dialogId}/upload`;
  await controlServer({ fault: { path, kind: 'refuse', status: 500, times: 1 } });
  expect(await send(1)).toBe('kept');
  expect(shown()).toEqual(['failed']);
  // This retries the message of `sticker_1.png`, which is why one status remains instead of two.
  expect(await send(2)).toBe(true);
  await expect.poll(shown).toEqual(['sent']);
  // The earlier message is no longer failed, so the same choice now makes a second one.
  expect(await send(3)).toBe(true);
  await expect.poll(shown).toEqual(['sent', 'sent']);
  expect((await getMessages(target.dialogId)).messages).toHaveLength(2);
});
