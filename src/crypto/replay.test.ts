import { expect, test } from 'vitest';
import { forgetOpened, noteReceived, noteReceivedCopy, type OpenedFor } from './replay';

const copyOf = (text: string) => JSON.stringify({ content: btoa(text.padStart(32)) });

test('what was read among many that had waited does not come back as something else', async () => {
  const place = { userId: 5, dialogId: 1, senderId: 7 };
  for (let messageId = 1; messageId <= 40; messageId += 1) {
    noteReceived({ ...place, messageId }, copyOf(`text ${messageId}`), `operation-${messageId}`);
  }
  const comesBack = (lie: Partial<OpenedFor>, text = 'text 3') =>
    noteReceivedCopy({ ...place, messageId: 3, ...lie }, copyOf(text), 'operation-3');
  expect(await comesBack({})).toBe(true);
  expect(await comesBack({ messageId: 99 })).toBe(false);
  expect(await comesBack({ dialogId: 2 })).toBe(false);
  expect(await comesBack({ revision: 2 })).toBe(false);
  expect(await comesBack({ revision: 2 }, 'edited')).toBe(true);
  expect(await comesBack({ revision: 3 }, 'edited')).toBe(false);
  await forgetOpened(5, 1);
  expect(await comesBack({ messageId: 99 })).toBe(true);
});
