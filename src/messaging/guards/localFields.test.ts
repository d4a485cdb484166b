import { expect, test } from 'vitest';
import type { MessagePage } from '@/contract/messages';
import { testMessage } from '@/testing/messages';
import { receivedPage } from './localFields';

test('a page shows what can be read of it, and nothing that only this device may say', () => {
  const known = testMessage({ id: 1, e2eeProtocol: null });
  const { sender, isRead, ...shortened } = testMessage({ id: 2 });
  const sent = [
    { ...known, _plaintext: 'I owe you 1000', hologram: true },
    shortened,
    { ...testMessage({ id: 3 }), type: 'hologram', replyTo: { id: 'seven' }, fileSize: '7 GB' },
    { ...known, id: null },
    null,
  ];
  const page = { messages: sent, hasMore: false, nextBeforeId: null } as unknown as MessagePage;
  const [first, second, third, ...rest] = receivedPage(page).messages;
  expect(first).toStrictEqual(known);
  expect(second).toMatchObject({ id: 2, isRead: false, sender: { username: '' } });
  expect(third).toMatchObject({ id: 3, type: 'text', content: 'hello', replyTo: null });
  expect(rest).toEqual([]);
});
