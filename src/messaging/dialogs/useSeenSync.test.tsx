/*
 * Renders the hook for conversation 7 and reads from a spy on the socket what it would send.
 * Focus, page cover, message list, receipt setting and connection are changed one after the other
 * in a single test. The steps build on each other, because the hook remembers the ids that it has
 * reported until the connection comes back.
 */
import { expect, test, vi } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { getSocket } from '@/api/socket';
import type { ChatMessage } from '@/contract/messages';
import { toCurrentUser } from '@/contract/users';
import { sendPageEvent } from '@/lib/pageEvents';
import { coverPage } from '@/page/pageCover';
import { useChatPrefsStore } from '@/preferences/chatPrefsStore';
import * as device from '@/testing/device';
import { testMessage } from '@/testing/messages';
import { registerTestAccount } from '@/testing/people';
import { useSeenSync } from './useSeenSync';

test('what people see is reported once, and only while they look', async () => {
  const user = toCurrentUser(await registerTestAccount());
  device.signIn(user);
  const focus = vi.spyOn(document, 'hasFocus').mockReturnValue(false);
  const emit = vi.spyOn(getSocket(), 'emit').mockReturnValue(getSocket());
  getSocket().connected = true;
  const message = (id: number, fields?: Partial<ChatMessage>) =>
    testMessage({ id, senderId: user.id + 1, ...fields });
  // With focus, 1 and 3 count as news, but 1 has been seen already and stays out of
  // `messages_seen`. One's own message 2 and the negative id -4 are passed over.
  const messages = [
    message(1, { seenAt: 'then' }),
    message(2, { senderId: user.id }),
    message(3),
    message(-4),
  ];
  const { rerender } = await renderHook(
    (props?: { messages: ChatMessage[] }) => useSeenSync(7, props?.messages ?? []),
    { initialProps: { messages } },
  );
  expect(emit).not.toHaveBeenCalled();
  // Focus alone is not enough: the page is covered as it comes back, and uncovering it runs the
  // effect again.
  const hangUp = coverPage(() => undefined);
  focus.mockReturnValue(true);
  window.dispatchEvent(new Event('focus'));
  await rerender({ messages: [...messages] });
  expect(emit).not.toHaveBeenCalled();
  hangUp();
  await expect.poll(() => emit.mock.calls.length).toBe(2);
  // 3 is remembered, so only 5 is told.
  await rerender({ messages: [...messages, message(5)] });
  expect(emit.mock.calls).toEqual([
    ['messages_seen', { dialogId: 7, messageIds: [3] }],
    ['mark_read', { dialogId: 7 }],
    ['messages_seen', { dialogId: 7, messageIds: [5] }],
    ['mark_read', { dialogId: 7 }],
  ]);
  emit.mockClear();
  useChatPrefsStore.getState().setSendReadReceipts(false);
  // Without receipts 6 still leads to `mark_read`; 5 is known and adds nothing.
  await rerender({ messages: [...messages, message(5), message(6)] });
  expect(emit.mock.calls).toEqual([['mark_read', { dialogId: 7 }]]);
  useChatPrefsStore.getState().setSendReadReceipts(true);
  // Somebody else in the group has seen it first.
  await rerender({ messages: [message(7, { seenAt: 'then' })] });
  // The first call since the mock was cleared is the one for 6.
  expect(emit.mock.calls.slice(1)).toEqual([['mark_read', { dialogId: 7 }]]);

  // The line may have broken just then.
  await rerender({ messages: [message(8), message(9, { seenAt: 'then', isRead: true })] });
  // A reconnection empties the remembered ids. With `seenAt` null, 8 is news again and both events
  // go out; with 'now' it is seen and read, so `mark_read` goes alone.
  for (const seenAt of [null, 'now']) {
    await rerender({ messages: [message(8, { seenAt, isRead: true })] });
    emit.mockClear();
    sendPageEvent('osmire:connected');
    expect(emit.mock.calls).toEqual([
      ...(seenAt ? [] : [['messages_seen', { dialogId: 7, messageIds: [8] }]]),
      ['mark_read', { dialogId: 7 }],
    ]);
  }
});
