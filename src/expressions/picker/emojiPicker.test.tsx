/*
 * Runs the emoji picker in a real browser and checks what it remembers, how it bears damaged
 * settings, how the arrow keys move and how a search is shown. Settings go through the real local
 * storage, which is emptied before each test, and the language returns to English after each. Most
 * checks read the emoji in page order from their `data-emoji` attributes.
 */
import '@/appearance/styles.css';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { loadPersian, setLanguage } from '@/i18n/translate';
import { EmojiPicker } from './EmojiPicker';
import { readSkinTone } from './emojiSettings';

beforeEach(() => localStorage.clear());
afterEach(() => setLanguage('en'));

const shown = () =>
  [...document.querySelectorAll<HTMLElement>('[data-emoji]')].map(({ dataset }) => dataset.emoji);
const focused = () => (document.activeElement as HTMLElement).dataset.emoji;

test('it remembers the tone and what was picked', async () => {
  const onPick = vi.fn();
  const screen = await render(<EmojiPicker onPick={onPick} />);
  const tone = page.getByRole('combobox', { name: 'Skin tone' });
  await userEvent.selectOptions(tone, 'Medium');
  // The category is opened first so that the waving hand is on the page to be found by its label.
  await page.getByRole('button', { name: 'Gestures & Body' }).click();
  const wave = page.getByRole('button', { name: 'Choose waving hand: medium skin tone' });
  await wave.click();
  await page.getByRole('button', { name: 'Food & Drink' }).click();
  await page.getByRole('button', { name: 'Choose hot beverage' }).click();
  await userEvent.selectOptions(tone, 'Dark');
  await screen.unmount();

  await render(<EmojiPicker onPick={onPick} />);
  await expect
    .element(page.getByRole('button', { name: 'Recently used' }))
    .toHaveAttribute('aria-pressed', 'true');
  // The recent ones keep the tone that they had.
  expect(shown()).toEqual(['☕', '👋🏽']);
  // The tone is now Dark, so this medium hand is found among the recent ones. Picking it again
  // moves it to the front instead of adding a second entry.
  await wave.click();
  expect(shown()).toEqual(['👋🏽', '☕']);
  expect(onPick.mock.calls.flat()).toEqual(['👋🏽', '☕', '👋🏽']);
  expect(readSkinTone()).toBe(5);
});

// In turn: a tone outside 0 to 5, a tone that is not a single digit, JSON that is not a list, and
// JSON that is cut short. Each must fall back to the default.
test.each([
  ['osmire.emoji.tone', '7'],
  ['osmire.emoji.tone', '2.5'],
  ['osmire.emoji.recents', '{"0":"😀"}'],
  ['osmire.emoji.recents', '["<b>", 5'],
])('a damaged %s (%s) does no harm', async (key, value) => {
  localStorage.setItem(key, value);
  await render(<EmojiPicker onPick={vi.fn()} />);
  await expect.element(page.getByText('Smileys & People')).toBeVisible();
  expect(readSkinTone()).toBe(0);
});

test.each(['en', 'fa'] as const)('the arrows move through the grid in %s', async (language) => {
  await loadPersian();
  setLanguage(language);
  await render(<EmojiPicker onPick={vi.fn()} />);
  await expect.poll(() => shown().length).toBeGreaterThan(100);
  const emoji = shown();
  document.querySelector<HTMLElement>('[data-emoji]')?.focus();
  const [ahead, back] =
    language === 'fa' ? ['{ArrowLeft}', '{ArrowRight}'] : ['{ArrowRight}', '{ArrowLeft}'];
  // Two steps ahead and one back lead from 0 to index 1; a row down then lands on 9, so the grid
  // has eight columns.
  await userEvent.keyboard(`${ahead}${ahead}${back}{ArrowDown}`);
  expect(focused()).toBe(emoji[9]);
  await userEvent.keyboard('{End}{ArrowDown}');
  expect(focused()).toBe(emoji.at(-1));
  await userEvent.keyboard('{Home}{ArrowUp}');
  expect(focused()).toBe(emoji[0]);
});

test('a search shows its results in portions', async () => {
  const screen = await render(<EmojiPicker query="a" onPick={vi.fn()} />);
  const more = page.getByRole('button', { name: 'Show more' });
  await more.click();
  // The total after one press of the button, not the size of the added portion.
  expect(shown()).toHaveLength(320);
  // The interface is in English here, yet the Persian word for coffee has to find the cup.
  await screen.rerender(<EmojiPicker query="قهوه" onPick={vi.fn()} />);
  await expect.poll(shown).toContain('☕');
  await expect.element(more).not.toBeInTheDocument();
  await screen.rerender(<EmojiPicker query="qqq" onPick={vi.fn()} />);
  await expect.element(page.getByRole('status')).toHaveTextContent('No emoji found');
});
