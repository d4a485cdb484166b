/*
 * Checks in a browser how a screen behaves whose code comes late, fails or waits for a connection.
 * Each test hands `LazyScreen` a loader of its own, which rejects until the test lets it succeed,
 * and looks at what `ScreenOnDemand` shows in the meantime.
 */
import '@/appearance/styles.css';
import { Suspense } from 'react';
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { LazyScreen, ScreenOnDemand } from './ScreenOnDemand';

// The three cases take different ways to the same notice: a suspended view, an inner view that
// throws from its state, and a modal dialog, which must lie above the fixed `main` to be
// clickable.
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
  // While online, the notice comes only after the pauses of 400, 1200 and 3000 ms between the
  // tries.
  const button = page.getByRole('button', { name: 'Try again' });
  await expect.element(button).toBeVisible();
  const title = page.getByRole('heading').element().getBoundingClientRect();
  // They stand together, however high the window is.
  expect(button.element().getBoundingClientRect().top - title.bottom).toBeLessThan(100);
  // Has to come before the click: a retry that fails while online reloads the page, and the test
  // with it.
  load.mockResolvedValue(() => 'Here it is');
  await button.click();
  await expect.element(page.getByText('Here it is')).toBeVisible();
});

test('inside another screen, nothing holds back a screen whose code has come', async () => {
  // After such a fallback, React waits for 0.3 seconds.
  const Suspended = vi.fn(() => null);
  // With `meanwhile` the screen waits in an effect and never suspends, so the outer fallback must
  // not be rendered even once.
  const page = await render(
    <Suspense fallback={<Suspended />}>
      <ScreenOnDemand screen={new LazyScreen(async () => () => 'Here it is')} meanwhile="Loading" />
    </Suspense>,
  );
  await expect.element(page.getByText('Here it is')).toBeVisible();
  expect(Suspended).not.toHaveBeenCalled();
});

// In the first case the browser reports the loss itself; in the second only the failing health
// request tells of it.
test.each([
  ['and the browser knows', false],
  ['where the browser calls it online', true],
])(
  'what nobody asked for covers no page because the line has dropped, %s, and comes with the next one',
  async (_, isCalledOnline) => {
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
    const online = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(isCalledOnline);
    const line = vi.spyOn(window, 'fetch').mockRejectedValue(new TypeError('Failed to fetch'));
    const load = vi
      .fn<() => Promise<() => string>>()
      .mockRejectedValue(new TypeError('Failed to fetch dynamically imported module'));
    // The `false` marks the screen as not asked for, so it waits for a connection instead of
    // showing a failure.
    const page = await render(
      <Suspense fallback="Not yet">
        <ScreenOnDemand screen={new LazyScreen(load, 'screens', false)} isDialog />
      </Suspense>,
    );
    // A minute outlasts the 4.6 seconds of retries and many of the looks for a connection, which
    // are 2 seconds apart.
    for (let second = 0; second < 60; second += 1) await vi.advanceTimersByTimeAsync(1000);
    await expect.element(page.getByText('Not yet')).toBeVisible();
    // Whatever the server says of itself, it is there.
    const answer = { headers: { 'Content-Type': 'text/html' } };
    // Makes a new response for each call, since a body can be read only once.
    line.mockImplementation(async () => new Response('ok', answer));
    online.mockRestore();
    if (!isCalledOnline) window.dispatchEvent(new Event('online'));
    load.mockResolvedValue(() => 'Here it is');
    await expect
      .poll(() => {
        // The wait between two looks runs on the faked clock, so each poll has to move it.
        vi.advanceTimersByTime(1000);
        return page.getByText('Here it is').query();
      })
      .not.toBeNull();
    line.mockRestore();
    vi.useRealTimers();
  },
);
