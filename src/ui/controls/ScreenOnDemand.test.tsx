import '@/appearance/styles.css';
import { Suspense } from 'react';
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { LazyScreen, ScreenOnDemand } from './ScreenOnDemand';

test.each([
  ['a screen', false],
  ['a dialog above the app', true],
])('%s that could not be fetched is there after another try', async (_, isDialog) => {
  vi.spyOn(console, 'error').mockReturnValue();
  const load = vi
    .fn<() => Promise<() => string>>()
    .mockRejectedValueOnce(new TypeError('Failed to fetch dynamically imported module'))
    .mockResolvedValue(() => 'Here it is');
  const page = await render(
    <Suspense fallback="Loading">
      {isDialog && <main className="fixed inset-0 z-99 bg-surface" />}
      <ScreenOnDemand screen={new LazyScreen(load)} isDialog={isDialog} />
    </Suspense>,
  );
  const button = page.getByRole('button', { name: 'Try again' });
  const title = page.getByRole('heading').element().getBoundingClientRect();
  // They stand together, however high the window is.
  expect(button.element().getBoundingClientRect().top - title.bottom).toBeLessThan(100);
  await button.click();
  await expect.element(page.getByText('Here it is')).toBeVisible();
});
