/*
 * Checks that a day label already on screen changes once midnight passes while the page stays
 * open.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { formatDayLabel } from './dates';
import { followDays } from './newDay';
import { useLanguage } from './translate';

afterEach(() => {
  vi.useRealTimers();
});

function Day({ time }: { time: string }) {
  useLanguage();
  return formatDayLabel(time);
}

test('what was written today is from yesterday after midnight', async () => {
  // Starting at 23:58, the first minute ends at 23:59 and the second at midnight, when the
  // interval sees a new date. Timers other than `setInterval` stay real.
  vi.useFakeTimers({ now: new Date(2027, 0, 1, 23, 58), toFake: ['Date', 'setInterval'] });
  const stop = followDays();
  const { container } = await render(<Day time={new Date(2027, 0, 1, 12).toISOString()} />);
  vi.advanceTimersByTime(60_000);
  expect(container.textContent).toBe('Today');
  vi.advanceTimersByTime(60_000);
  await expect.poll(() => container.textContent).toBe('Yesterday');
  stop();
});
