/*
 * Checks in a real browser that a language is switched only if the choice can be stored. One test
 * goes through a refused write and then a successful one on the same page, so it also covers the
 * alert going away.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { getLanguage, setLanguage } from '@/i18n/translate';
import { LanguageSettings } from './LanguageSettings';

test('a language that cannot be kept is not chosen', async () => {
  await render(<LanguageSettings />);
  const persian = page.getByRole('radio', { name: 'فارسی' });
  // Spying on the prototype catches writes to local and session storage alike, and the error is
  // the one browsers throw when storage is full.
  const full = vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
    throw new DOMException('full', 'QuotaExceededError');
  });
  await persian.click({ force: true });
  await expect.element(page.getByRole('alert')).toBeVisible();
  expect(getLanguage()).toBe('en');
  await expect.element(persian).not.toBeChecked();

  full.mockRestore();
  await persian.click({ force: true });
  await expect.element(persian).toBeChecked();
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument();
  // The language outlives the rendered page, so it is put back for whatever runs next.
  setLanguage('en');
});
