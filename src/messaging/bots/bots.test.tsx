/*
 * Checks which words an error leads to, and when the avatar of a bot is a picture. The avatar is
 * rendered in a real browser, since only that can tell whether a JPEG decodes.
 */
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { ApiError } from '@/api/errors';
import type { BotAppearance } from '@/contract/bots';
import { BotAvatar, defaultBotAppearance } from './BotAvatar';
import { botErrorText } from './botTexts';

const unavailable = 'This bot is unavailable or you do not have access.';
const failed = 'Could not complete this action. Check your connection and retry.';

test.each([
  ['a code', new ApiError(404, { code: 'BOT_NOT_FOUND', error: 'x' }), unavailable],
  ['a code in the place of the words', new ApiError(404, { error: 'BOT_NOT_FOUND' }), unavailable],
  [
    'a refused body',
    new ApiError(422, { code: 'X' }),
    'Check the selected step’s fields and connections.',
  ],
  ['a name of every object', new ApiError(500, { code: 'constructor' }), failed],
  ['no network', new ApiError(0), failed],
  ['a fault of the app', new Error('BOT_NOT_FOUND'), failed],
])('an error with %s is explained', (_, error, expected) => {
  expect(botErrorText(error)).toBe(expected);
});

test('a bot shows its picture only if that is a JPEG of its own that can be drawn', async () => {
  // The colour gold is not in the table, hence the cast; the avatar is then drawn in blue.
  const withAvatar = (avatar: string) => ({
    name: 'Packing List',
    appearance: { ...defaultBotAppearance, avatar, color: 'gold' } as unknown as BotAppearance,
  });
  // An empty canvas is enough to get a small JPEG that really decodes, with the prefix that the
  // avatar asks for.
  const canvas = document.createElement('canvas');
  const picture = canvas.toDataURL('image/jpeg');
  const page = await render(<BotAvatar bot={withAvatar('https://tracker.example/a.jpg')} />);
  const images = () => page.container.querySelectorAll('img').length;
  expect(images()).toBe(0);
  await page.rerender(<BotAvatar bot={withAvatar('data:image/jpeg;base64,AAAA')} />);
  // These bytes have the right prefix but are no picture. The fallback comes with the error event,
  // some time after the render, so the count is polled.
  await expect.poll(images).toBe(0);
  // The same component still remembers the failed photo; this one differs from it and must be
  // tried.
  await page.rerender(<BotAvatar bot={withAvatar(picture)} />);
  await expect.element(page.getByRole('img', { name: 'Packing List' })).toBeVisible();
});
