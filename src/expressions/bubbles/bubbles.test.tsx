/*
 * Checks in a real browser how expressions look and respond in a conversation, from counting large
 * emoji to the one-line label. The components are rendered for themselves and found by role, title
 * or alternative text, so the names given to screen readers are tested along with the behaviour.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import type { ExpressionKind } from '@/contract/expressions';
import { loadPersian, setLanguage } from '@/i18n/translate';
import { AnimatedEmojiMessage } from './AnimatedEmojiMessage';
import { ExpressionMessage } from './ExpressionMessage';
import { expressionLabel } from './expressionLabel';
import { countJumboEmoji } from './jumboEmoji';

// The language is shared by the whole module, so a test that switches to Persian must not pass it
// on.
afterEach(() => setLanguage('en'));

// Joined people, flags, skin tones and keycaps count as one emoji each, and spaces do not count.
// Seven emoji exceed the limit of six. The five couples stay below it, but at 15 code units each
// they come to 75, over the limit of 60.
test.each([
  ['🎉🎉', 2],
  ['  👍🏽 ', 1],
  ['👨‍👩‍👧', 1],
  ['🇮🇷🇺🇸', 2],
  ['🏴󠁧󠁢󠁥󠁮󠁧󠁿 1️⃣', 2],
  ['❤', 1],
  ['👁️‍🗨️🏳️‍🌈🙆🏿‍♀️', 3],
  ['1234', 0],
  ['#', 0],
  ['😀 hi', 0],
  ['😀😀😀😀😀😀😀', 0],
  ['👩🏻‍❤️‍💋‍👩🏿'.repeat(5), 0],
  ['', 0],
])('"%s" shows %i large emoji', (text, count) => {
  expect(countJumboEmoji(text)).toBe(count);
});

test('only a press on a large emoji replays it, and celebrates where there is a reason', async () => {
  const [onRow, onCelebrate] = [vi.fn(), vi.fn()];
  await render(
    // biome-ignore lint/a11y/noStaticElementInteractions: stands for the row of the message
    // biome-ignore lint/a11y/useKeyWithClickEvents: stands for the row of the message
    <div onClick={onRow}>
      <AnimatedEmojiMessage text="🎉🤓" count={2} onCelebrate={onCelebrate} />
    </div>,
  );
  // There is art for one of them.
  await expect.element(page.getByAltText('🎉')).toBeInTheDocument();
  // This emoji has no art in the catalogue, so it is found as text and not as an image.
  await expect.element(page.getByText('🤓')).toBeInTheDocument();
  await page.getByRole('button', { name: 'Replay emoji animation' }).click();
  expect(onCelebrate).toHaveBeenCalledOnce();
  // The press must end at the button.
  expect(onRow).not.toHaveBeenCalled();
});

test('a gift is closed until it is opened', async () => {
  await render(
    <ExpressionMessage url="/expressions/noto/1f339.webp" kind="gift" name="🌹" animated />,
  );
  const closed = page.getByRole('button', { name: 'Open gift: rose' });
  await expect.element(closed).toHaveAttribute('aria-expanded', 'false');
  // The art is not even mounted while the gift is closed.
  expect(document.querySelector('img')).toBeNull();
  await closed.click();
  const opened = page.getByRole('button', { name: 'rose — tap to replay' });
  await expect.element(opened).toHaveAttribute('aria-expanded', 'true');
  await expect.element(page.getByAltText('rose')).toBeVisible();
});

test('an expression is named in the language of the reader', async () => {
  await loadPersian();
  setLanguage('fa');
  await render(
    <>
      <ExpressionMessage url="/expressions/noto/1f602.webp" kind="sticker" name="😂" />
      <ExpressionMessage url="/expressions/noto/1f600.webp" kind="sticker" name="My cat" />
    </>,
  );
  // The name comes from the catalogue, while My cat is not in it and stays as it is.
  await expect.element(page.getByTitle('صورت با اشک شادی')).toBeVisible();
  await expect.element(page.getByTitle('My cat')).toBeVisible();
  // GIF is not translated, even with Persian switched on.
  expect(expressionLabel({ k: 'gif', n: '😂' })).toBe('GIF 😂');
  expect(expressionLabel({ k: 'sticker', n: '😀' })).toBe('استیکر 😀');
  // A kind that is not known is called a sticker, and without a name no space is left at the end.
  expect(expressionLabel({ k: 'hologram' as ExpressionKind })).toBe('استیکر');
  expect(expressionLabel(undefined)).toBeUndefined();
});
