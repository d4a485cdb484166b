/*
 * Exercises the expression picker in a real browser: sending by press, keyboard and preview, the
 * outcomes a send can have, tab and search keys, importing a pack, and the list of recent ones.
 * `openPicker` renders it beside a toast stack, because some results are told only there. The send
 * and close callbacks are shared mocks, and storage is cleared before each test, so a test that
 * needs a stored tab writes it before opening. The last test works on the stored list alone,
 * without a picker.
 */
import '@/appearance/styles.css';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { ToastStack } from '@/ui/overlays/ToastStack';
import { ExpressionPicker, type ExpressionPickerProps } from './ExpressionPicker';
import { readExpressionRecents, recordExpressionRecent } from './expressionSettings';

beforeEach(async () => {
  localStorage.clear();
  await page.viewport(900, 800);
});

const onSend = vi.fn<ExpressionPickerProps['onSend']>();
const onClose = vi.fn();
/**
 * Exact names matter: otherwise "Delete" would also match "Delete Cats".
 */
const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true });
const tab = (name: string) => page.getByRole('tab', { name });

async function openPicker(props: Partial<ExpressionPickerProps> = {}) {
  // Resetting also drops queued one-time results, so a test must queue its own outcome after
  // calling `openPicker`. Without one, every send succeeds.
  onSend.mockReset().mockResolvedValue(true);
  onClose.mockReset();
  return render(
    <>
      <ExpressionPicker onEmoji={vi.fn()} onSend={onSend} onClose={onClose} {...props} />
      <ToastStack />
    </>,
  );
}

test('a press on a sticker sends it, and it is there for the next time', async () => {
  const screen = await openPicker();
  await tab('Stickers').click();
  await button('Send Fire').click();
  await expect.element(page.getByText('Sent', { exact: true })).toBeVisible();
  const [file, name, tag] = onSend.mock.lastCall ?? [];
  expect(file).toMatchObject({ type: 'image/webp' });
  expect(name).toMatch(/^sticker_\d+\.webp$/);
  // A built-in sticker is named in the tag by its emoji, not by its label.
  expect(tag).toEqual({ k: 'sticker', n: '🔥', a: true });
  await screen.unmount();

  // Storage is not cleared between the two openings, so both the tab and the recent sticker must
  // come from there.
  await openPicker();
  await expect.element(tab('Stickers')).toHaveAttribute('aria-selected', 'true');
  await expect.element(page.getByRole('heading', { name: 'Recently used' })).toBeVisible();
});

test('a sticker is sent once, however often it is pressed', async () => {
  await openPicker();
  await tab('Stickers').click();
  // Slowly enough for the first one to be on its way.
  await button('Send Happy').dblClick({ delay: 150 });
  await expect.element(page.getByText('Sent', { exact: true })).toBeVisible();
  // The double press counts for one call and this later press for the second: presses are ignored
  // only while a send is under way.
  await button('Send Happy').click();
  await expect.poll(() => onSend.mock.calls.length).toBe(2);
});

test('whoever sends by keyboard goes on where they were', async () => {
  await openPicker();
  await tab('Stickers').click();
  // Afterwards it is among the recent ones as well.
  const fire = button('Send Fire').last();
  (fire.element() as HTMLElement).focus();
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByText('Sent', { exact: true })).toBeVisible();
  // The button is disabled during the send and loses the focus; `run` in `useExpressionActions`
  // gives it back once the send has ended.
  await expect.element(fire).toHaveFocus();
});

test('what waits in the conversation to be tried again is not covered', async () => {
  await openPicker();
  await tab('GIFs').click();
  // With `kept`, the message in the conversation reports the failure itself, so the picker closes
  // and says neither "Sent" nor "Not sent".
  onSend.mockResolvedValueOnce('kept');
  await button('Send Laugh').click();
  await expect.poll(() => onClose).toHaveBeenCalledOnce();
  expect(document.body.textContent).not.toMatch(/Not sent|Sent/);
});

test('what could not be sent is said, and can be sent again', async () => {
  await openPicker();
  await tab('GIFs').click();
  onSend.mockResolvedValueOnce(false);
  await button('Send Laugh').click();
  await expect.element(page.getByText('Not sent. Try again.')).toBeVisible();
  // Only a successful send is recorded as recent.
  expect(readExpressionRecents()).toEqual([]);
  // A rejected send differs from one that resolves to false: it also raises a toast. The tile must
  // be usable again after both.
  onSend.mockRejectedValueOnce(new Error('offline'));
  await button('Send Laugh').click();
  await expect.element(page.getByText('Could not send expression')).toBeVisible();
  await expect.element(button('Send Laugh')).toBeEnabled();
});

test('a gift is shown before it is sent', async () => {
  await openPicker();
  await tab('Gifts').click();
  await button('Send Rose').click();
  // The press on a gift has only opened the preview; the send comes from the button inside it.
  expect(onSend).not.toHaveBeenCalled();
  await button('Add to favorites').click();
  await expect.element(button('Remove from favorites')).toBeVisible();
  await button('Send gift').click();
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  expect(onSend.mock.lastCall?.[2]).toEqual({ k: 'gift', n: '🌹', a: true });
  await expect.element(page.getByRole('heading', { name: 'Favorites' })).toBeVisible();
});

test('a long press shows the sticker large and does not send it', async () => {
  await openPicker();
  await tab('Stickers').click();
  const tile = button('Send Happy').element();
  const press = (type: string, clientX = 10) =>
    tile.dispatchEvent(
      new PointerEvent(type, { bubbles: true, pointerId: 1, isPrimary: true, clientX }),
    );
  press('pointerdown');
  // The pointer shifts from 10 to 21, and those 11 pixels call off the hold, so no preview may
  // open during the wait.
  press('pointermove', 21);
  await new Promise((resolve) => setTimeout(resolve, 500));
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  press('pointerdown');
  await expect.element(page.getByRole('dialog', { name: 'Preview' })).toBeVisible();
  press('pointerup');
  // A browser fires a click when the finger lifts after a hold. That click must not send the
  // sticker.
  (tile as HTMLElement).click();
  expect(onSend).not.toHaveBeenCalled();
});

test('while a message is edited there are only plain emoji', async () => {
  // The stored tab is one that needs media, so the picker has to fall back to Emoji instead of
  // opening a disabled tab.
  localStorage.setItem('osmire.expression.tab', 'gifts');
  await openPicker({ allowMedia: false });
  await expect.element(tab('Emoji')).toHaveAttribute('aria-selected', 'true');
  await expect.element(tab('Gifts')).toBeDisabled();
  await expect.element(button('Animated emoji')).toBeDisabled();
  (tab('Emoji').element() as HTMLElement).focus();
  await userEvent.keyboard('{ArrowRight}');
  await expect.element(tab('Emoji')).toHaveAttribute('aria-selected', 'true');
});

test('keys choose the tab, search and close', async () => {
  await openPicker();
  (tab('Emoji').element() as HTMLElement).focus();
  // From Emoji, three steps back wrap around the end: Gifts, GIFs, Stickers.
  await userEvent.keyboard('{ArrowLeft}{ArrowLeft}{ArrowLeft}');
  await expect.element(tab('Stickers')).toHaveFocus();
  const search = page.getByRole('textbox');
  await search.fill('coffee');
  await expect.element(page.getByText('No matching expressions')).toBeVisible();
  // The label of one, and what the emoji search finds for the word.
  await search.fill('happy');
  await expect.element(button('Send Happy')).toBeVisible();
  await expect.element(button('Send Laugh')).toBeVisible();
  await button('Animation credits').click();
  await expect.element(page.getByRole('dialog')).toBeVisible();
  // Escape closes the innermost layer first: here just the credits dialog, and only the next
  // press, from the search field, closes the picker.
  await userEvent.keyboard('{Escape}');
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  expect(onClose).not.toHaveBeenCalled();
  (search.element() as HTMLElement).focus();
  await userEvent.keyboard('{Escape}');
  expect(onClose).toHaveBeenCalledOnce();
});

test('own files become a pack, and the pack can go', async () => {
  await openPicker();
  await tab('Stickers').click();
  // Real art is needed because the import checks that a file can be shown. The second file has
  // nothing but a GIF signature and must be refused without stopping the first.
  const art = await (await fetch('/expressions/noto/1f618.webp')).blob();
  const chooser = document.querySelector('input[type="file"]') as HTMLInputElement;
  await userEvent.upload(chooser, [
    new File([art], 'cat.webp', { type: 'image/webp' }),
    new File(['GIF89a'], 'bad.gif', { type: 'image/gif' }),
  ]);
  await page.getByRole('textbox', { name: /Pack name/ }).fill('Cats');
  await page.getByRole('dialog').getByRole('button', { name: 'Add pack' }).click();
  await expect.element(page.getByText('1 file could not be imported.')).toBeVisible();
  await expect
    .element(page.getByText('The file is damaged, or this browser cannot show it.'))
    .toBeVisible();
  await button('Send cat').click();
  // An own sticker has no emoji, so the tag carries its name, taken from the file name without its
  // ending.
  await expect.poll(() => onSend.mock.lastCall?.[2]).toEqual({ k: 'sticker', n: 'cat', a: true });

  // The first button asks for confirmation, and the second, named just "Delete", confirms.
  await button('Delete Cats').click();
  await button('Delete').click();
  await expect.element(page.getByText('Deleted')).toBeVisible();
  await expect.element(button('Send cat')).not.toBeInTheDocument();
});

test('the same sticker is one recent, and the oldest of 25 is forgotten', () => {
  for (let at = 0; at < 25; at += 1) {
    recordExpressionRecent({ kind: 'sticker', emoji: `${at}`, name: '' });
  }
  // After 25 entries, "0" has dropped out and 24 to 1 remain. Sticker "5" then moves to the front
  // without changing the length. The GIF "5" is another kind, so it is added and pushes out "1".
  recordExpressionRecent({ kind: 'sticker', emoji: '5', name: '' });
  recordExpressionRecent({ kind: 'gif', emoji: '5', name: '' });
  const recents = readExpressionRecents();
  expect(recents).toHaveLength(24);
  expect(recents.slice(0, 3).map(({ kind, emoji }) => [kind, emoji])).toEqual([
    ['gif', '5'],
    ['sticker', '5'],
    ['sticker', '24'],
  ]);
});
