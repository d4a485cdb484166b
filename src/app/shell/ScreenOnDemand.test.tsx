/*
 * Checks that a failed fetch of a lazy screen can be repeated from the page: the first load
 * rejects, the button is pressed, and the next load resolves to a component that returns plain
 * text.
 */
import { Suspense } from 'react';
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { LazyScreen, ScreenOnDemand } from './ScreenOnDemand';

test('a screen that could not be fetched is there after another try', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  const load = vi
    .fn<() => Promise<() => string>>()
    .mockRejectedValueOnce(new TypeError('Failed to fetch dynamically imported module'))
    .mockResolvedValue(() => 'Here it is');
  const page = await render(
    <Suspense fallback="Loading">
      <ScreenOnDemand screen={new LazyScreen(load)} />
    </Suspense>,
  );
  await page.getByRole('button', { name: 'Try again' }).click();
  await expect.element(page.getByText('Here it is')).toBeVisible();
});
