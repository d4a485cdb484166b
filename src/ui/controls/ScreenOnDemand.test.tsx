import '@/appearance/styles.css';
import { Suspense } from 'react';
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { LazyScreen, ScreenOnDemand } from './ScreenOnDemand';

test.each([
  ['a screen', false, {}],
  ['a screen inside another one', false, { meanwhile: 'Loading' }],
  ['a dialog above the app', true, {}],
])('%s that could not be fetched is there after another try', async (_, isDialog, place) => {
  vi.spyOn(console, 'error').mockReturnValue();
  const load = vi
    .fn<() => Promise<() => string>>()
    .mockRejectedValue(new TypeError('Failed to fetch dynamically imported module'));
  const page = await render(
    <Suspense fallback="Loading">
      {isDialog && <main className="fixed inset-0 z-99 bg-surface" />}
      <ScreenOnDemand screen={new LazyScreen(load)} isDialog={isDialog} {...place} />
    </Suspense>,
  );
  const button = page.getByRole('button', { name: 'Try again' });
  await expect.element(button).toBeVisible();
  const title = page.getByRole('heading').element().getBoundingClientRect();
  // They stand together, however high the window is.
  expect(button.element().getBoundingClientRect().top - title.bottom).toBeLessThan(100);
  load.mockResolvedValue(() => 'Here it is');
  await button.click();
  await expect.element(page.getByText('Here it is')).toBeVisible();
});

test('inside another screen, nothing holds back a screen whose code has come', async () => {
  // After such a fallback, React waits for 0.3 seconds.
  const Suspended = vi.fn(() => null);
  const page = await render(
    <Suspense fallback={<Suspended />}>
      <ScreenOnDemand screen={new LazyScreen(async () => () => 'Here it is')} meanwhile="Loading" />
    </Suspense>,
  );
  await expect.element(page.getByText('Here it is')).toBeVisible();
  expect(Suspended).not.toHaveBeenCalled();
});

test('what nobody asked for covers no page because the line has dropped, and comes with the next one', async () => {
  const online = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false);
  const load = vi
    .fn<() => Promise<() => string>>()
    .mockRejectedValueOnce(new TypeError('Failed to fetch dynamically imported module'))
    .mockResolvedValue(() => 'Here it is');
  const page = await render(
    <Suspense fallback="Not yet">
      <ScreenOnDemand screen={new LazyScreen(load, 'screens', false)} isDialog />
    </Suspense>,
  );
  await expect.poll(() => load.mock.calls.length).toBe(1);
  await expect.element(page.getByText('Not yet')).toBeVisible();
  online.mockRestore();
  window.dispatchEvent(new Event('online'));
  await expect.element(page.getByText('Here it is')).toBeVisible();
});
