import { Suspense } from 'react';
import { afterEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { setLanguage, translate } from '@/i18n/translate';
import { lazyPart } from './lazyPart';

afterEach(() => vi.restoreAllMocks());

test('a part that cannot come without a connection leaves the screen as it is, and comes with the next one', async () => {
  const onLine = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false);
  const load = vi
    .fn(async () => ({ default: () => <p>Photos</p> }))
    .mockRejectedValueOnce(new TypeError('Failed to fetch dynamically imported module'));
  const Photos = lazyPart(load);
  const screen = await render(
    <>
      <p>Conversation</p>
      <Suspense>
        <Photos />
      </Suspense>
    </>,
  );
  await expect.poll(() => load.mock.calls.length).toBe(1);
  await expect.element(screen.getByText('Conversation')).toBeVisible();

  onLine.mockReturnValue(true);
  window.dispatchEvent(new Event('online'));
  await expect.element(screen.getByText('Photos')).toBeVisible();
});

test('a part speaks Persian from its first moment on', async () => {
  const said: string[] = [];
  const Calendar = lazyPart(async () => ({
    default: () => {
      said.push(translate('Your calendar'));
      return <p>{said.at(-1)}</p>;
    },
  }));
  setLanguage('fa');
  const screen = await render(
    <Suspense>
      <Calendar />
    </Suspense>,
  );
  await expect.element(screen.getByText('تقویم')).toBeVisible();
  setLanguage('en');
  expect(said.filter((words) => /[a-z]/i.test(words))).toEqual([]);
});
