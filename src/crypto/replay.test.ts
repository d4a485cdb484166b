/*
 * Notes forty opened messages of one sender, then asks whether their copies may be shown again
 * under the same or a changed description. The steps build on each other, since an accepted copy
 * is noted too.
 */
import { expect, test } from 'vitest';
import { forgetOpened, noteOpenedCopy, noteOpenedMessage, type OpenedFor } from './replay';

/**
 * Padding to 32 characters puts the text into the last 16 bytes, the part by which a copy is
 * recognised.
 */
const copyOf = (text: string) => JSON.stringify({ content: btoa(text.padStart(32)) });

test('what was read among many that had waited does not come back as something else', async () => {
  const place = { userId: 5, dialogId: 1, senderId: 7 };
  for (let messageId = 1; messageId <= 40; messageId += 1) {
    const along = { copy: copyOf(`text ${messageId}`), operationId: `operation-${messageId}` };
    noteOpenedMessage({ ...place, messageId }, along);
  }
  const comesBack = (lie: Partial<OpenedFor>, text = 'text 3', operationId = 'operation-3') =>
    noteOpenedCopy({ ...place, messageId: 3, ...lie }, { copy: copyOf(text), operationId });
  expect(await comesBack({})).toBe(true);
  expect(await comesBack({ dialogId: 2 })).toBe(false);
  expect(await comesBack({ revision: 2 })).toBe(false);
  expect(await comesBack({ revision: 2 }, 'edited')).toBe(true);
  // The line before has noted this copy for revision 2, so a later revision cannot have it.
  expect(await comesBack({ revision: 3 }, 'edited')).toBe(false);
  // One of both may have been a lie when the message first came.
  const asNew = { messageId: 99 };
  expect(await comesBack(asNew, 'text 4', 'operation-99')).toBe(false);
  expect(await comesBack(asNew, 'never seen', 'operation-4')).toBe(false);
  await forgetOpened(5, 1);
  expect(await comesBack(asNew)).toBe(true);
});
