/*
 * Checks in a real browser that settings still fit a phone when letters grow, in two ways: the
 * letters alone, and everything measured in rem. Both ways sign in a new account, set the
 * viewport, draw the page at the address of one section and wait for something in it, because its
 * code loads on demand and measuring earlier would find nothing.
 */
import '@/appearance/styles.css';
import { QueryClientProvider } from '@tanstack/react-query';
import { MemoryRouter, Route, Routes } from 'react-router';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { queryClient } from '@/api/queryClient';
import { signInNewAccount } from '@/testing/people';
import { SettingsPage } from './SettingsPage';

/** As phones do it: the letters alone grow, not what is measured in rem. */
function enlargeLetters(factor: number): void {
  const elements = [...document.querySelectorAll<HTMLElement>('.settings-content *')];
  // All sizes are read before the first is written. An element that inherits its size would
  // otherwise be read after its parent had grown: 16px would become 32px in the parent and 64px in
  // the child.
  const sizes = elements.map((element) => Number.parseFloat(getComputedStyle(element).fontSize));
  for (const [index, element] of elements.entries()) {
    element.style.fontSize = `${(sizes[index] ?? 0) * factor}px`;
  }
}

/** Texts that stand beside or across the edge of their tile. */
function textsOutside(tiles: string): string[] {
  return [...document.querySelectorAll<HTMLElement>(tiles)].flatMap((tile) => {
    const { left, right } = tile.getBoundingClientRect();
    // A range measures the text itself, line by line, which the box of the tile does not show when
    // words run over its edge. One pixel is allowed for rounding.
    const text = document.createRange();
    text.selectNodeContents(tile);
    const isOutside = [...text.getClientRects()].some(
      (rect) => rect.left < left - 1 || rect.right > right + 1,
    );
    // Returns the words, so that a failure names the tile.
    return isOutside ? [tile.textContent] : [];
  });
}

function showSection(tab: string) {
  return render(
    <QueryClientProvider client={queryClient}>
      <MemoryRouter initialEntries={[`/settings/${tab}`]}>
        <Routes>
          <Route path="/settings/:tab" element={<SettingsPage />} />
        </Routes>
      </MemoryRouter>
    </QueryClientProvider>,
  );
}

test.each([
  ['account', 'Conversations', 'dl > div'],
  ['appearance', 'Minimal', '.theme-presets > button, .grounds > button, .surfaces > button'],
])(
  'with large letters on a phone, /settings/%s keeps its texts apart',
  async (tab, text, tiles) => {
    await signInNewAccount();
    await page.viewport(390, 844);
    await showSection(tab);
    await expect.element(page.getByText(text, { exact: true })).toBeInTheDocument();
    enlargeLetters(2);
    expect(textsOutside(tiles)).toEqual([]);
  },
);

test('with everything twice as large, the choices of Privacy fit into the narrowest phone', async () => {
  await signInNewAccount();
  await page.viewport(320, 700);
  document.documentElement.style.fontSize = '200%';
  await showSection('privacy');
  const choice = page.getByRole('combobox', { name: 'Last seen' });
  await expect.element(choice).toBeInTheDocument();
  const { left, right } = choice.element().getBoundingClientRect();
  // Put back before the comparisons, since the root element outlives this test and a failing
  // `expect` would leave it enlarged.
  document.documentElement.style.fontSize = '';
  expect(left).toBeGreaterThanOrEqual(0);
  expect(right).toBeLessThanOrEqual(320);
});
