/*
 * Checks what the bot screens rely on: the words for an error, the common order of people and
 * bots, the form in which names are searched, and when a bot's picture is shown. The first three
 * call plain functions with tables or small made-up records; the last renders `BotAvatar` and
 * swaps its picture.
 */
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { ApiError } from '@/api/errors';
import type { BotAppearance, BotInboxEntry } from '@/contract/bots';
import type { DialogSummary } from '@/contract/dialogs';
import { BotAvatar } from './BotAvatar';
import { defaultBotAppearance } from './botAppearance';
import { botErrorText } from './botErrorText';
import { mergeInboxEntries, normalizeSearchText } from './botInbox';

const unavailable = 'This bot is unavailable or you do not have access.';
const failed = 'Could not complete this action. Check your connection and retry.';

// A known code counts in either field of an `ApiError`, but not as the message of an ordinary
// `Error`. "constructor" makes sure that a name inherited by every object is not taken for a known
// code.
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

const day = (date: number) => new Date(Date.UTC(2026, 0, date)).toISOString();
/**
 * Holds just the fields that the sorting reads; the cast covers the rest.
 */
const dialog = (dialogId: number, fields: Partial<DialogSummary>) =>
  ({
    dialogId,
    savedMessages: false,
    pinnedAt: null,
    lastMessage: null,
    ...fields,
  }) as DialogSummary;
const bot = (id: string, activityAt: string, pinnedAt: string | null = null) =>
  ({ id, activityAt, pinnedAt }) as BotInboxEntry;

test('people and bots stand in one order', () => {
  const dialogs = [
    dialog(1, { createdAt: day(9) }),
    dialog(2, { createdAt: day(1), pinnedAt: day(3) }),
    dialog(3, { createdAt: day(1), savedMessages: true }),
    dialog(4, { createdAt: day(1), lastMessage: { createdAt: day(8) } as never }),
  ];
  const bots = [bot('9', day(8)), bot('10', day(8)), bot('7', day(2), day(4))];
  const order = mergeInboxEntries(dialogs, bots).map((entry) =>
    entry.kind === 'bot' ? entry.bot.id : entry.dialog.dialogId,
  );
  // Saved Messages lead despite their age, then the pinned by day 4 and day 3, then day 9. The
  // last three tie on day 8, so their keys decide: "b:10", "b:9", "d:4", compared as text, which
  // puts 10 before 9.
  expect(order).toEqual([3, '7', 2, 1, '10', '9', 4]);
});

// Spaces are trimmed before the @ goes, so "@ x" keeps its inner space. Arabic yeh and kaf become
// the Persian letters, and the zero-width non-joiner is dropped.
test.each([
  [' @News_Bot ', 'news_bot'],
  ['@ x', ' x'],
  ['علي كريم', 'علی کریم'],
  ['می\u200cروم', 'میروم'],
])('%j is searched as %j', (typed, expected) => {
  expect(normalizeSearchText(typed)).toBe(expected);
});

test('a bot shows its picture only if that is a JPEG of its own that can be drawn', async () => {
  const withAvatar = (avatar: string) => ({
    name: 'Packing List',
    appearance: { ...defaultBotAppearance, avatar, color: 'gold' } as unknown as BotAppearance,
  });
  const canvas = document.createElement('canvas');
  const picture = canvas.toDataURL('image/jpeg');
  const page = await render(<BotAvatar bot={withAvatar('https://tracker.example/a.jpg')} />);
  const images = () => page.container.querySelectorAll('img').length;
  expect(images()).toBe(0);
  // The right beginning, but no image that can be decoded: the initials have to take over.
  await page.rerender(<BotAvatar bot={withAvatar('data:image/jpeg;base64,AAAA')} />);
  await expect.poll(images).toBe(0);
  // The same component now gets a good picture, which the earlier failure must not hold back.
  await page.rerender(<BotAvatar bot={withAvatar(picture)} />);
  await expect.element(page.getByRole('img', { name: 'Packing List' })).toBeVisible();
});
