/*
 * Plays the whole exchange through the interface: copying fails once and then works, a nonsense
 * code is refused, and the copied code brings the look back. The four notices are compared as one
 * ordered list, which proves each step took its expected branch.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { useThemeStore } from '@/appearance/themeStore';
import { setNoticeDisplay } from '@/ui/overlays/toast';
import { ThemeCodeButtons } from './ThemeCodeButtons';

test('a look is copied, and comes back when its code is pasted', async () => {
  const notices: string[] = [];
  setNoticeDisplay(({ title }) => notices.push(title));
  // The first copy is refused and the second, queued below, succeeds. The real clipboard is thus
  // not needed for either click.
  const copy = vi.spyOn(navigator.clipboard, 'writeText').mockRejectedValueOnce(new Error('no'));
  const theme = useThemeStore;
  theme.getState().setFont('mono');
  await render(<ThemeCodeButtons />);
  const copyButton = page.getByRole('button', { name: 'Copy theme code' });
  copy.mockResolvedValueOnce();
  await copyButton.click();
  await copyButton.click();
  // Puts the font back to its default, so that 'mono' at the end can only come from the pasted
  // code.
  theme.getState().reset();

  const dialog = page.getByRole('dialog', { name: 'Import theme' });
  // The second code is what the last copy handed to the clipboard.
  for (const code of ['nonsense', copy.mock.lastCall?.[0] ?? '']) {
    await page.getByRole('button', { name: 'Import theme' }).click();
    await dialog.getByRole('textbox').fill(code);
    await dialog.getByRole('button', { name: 'Import theme' }).click();
    // Waits until the dialog is gone, since its submit button has the same name as the button that
    // opens it in the next round.
    await expect.element(dialog).not.toBeInTheDocument();
  }
  expect(notices).toEqual([
    'Could not copy the theme code',
    'Theme code copied',
    'That doesn’t look like a valid theme code',
    'Theme imported ✨',
  ]);
  expect(theme.getState().font).toBe('mono');
  theme.getState().reset();
});
