/*
 * Holds `lazyPart` to what somebody sees while the code of a part is late, lost or already there.
 * The tests pass loads that fail, wait or succeed on command, and look at the place of the part
 * and at what stands beside it. A part keeps its code once it has come, so a test that needs a
 * fresh fetch makes a new part.
 */
import { Suspense, useState } from 'react';
import { afterEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { setLanguage, translate } from '@/i18n/translate';
import { sendPageEvent } from '@/lib/pageEvents';
import { runBack } from '@/page/backNavigation';
import { useBackHandler } from '@/page/useBackHandler';
import { lazyPart } from './lazyPart';
import { setNoticeDisplay } from './toast';

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

const failure = new TypeError('Failed to fetch dynamically imported module');

/** Lets the time pass after which it is asked for again, until `isOver`. */
async function pass(isOver: () => boolean): Promise<void> {
  // Every try moves the faked clock by 5 seconds, so no test has to know how long the waits
  // between two fetches are.
  await expect
    .poll(() => {
      vi.advanceTimersByTime(5000);
      return isOver();
    })
    .toBe(true);
}

test('a part that does not get through is asked for again, then its own place offers that, and no more', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  // Only these two are faked: promises, frames and the rest go on by themselves.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const load = vi.fn(async () => ({ default: () => <p>Photos</p> })).mockRejectedValueOnce(failure);
  const Photos = lazyPart(load);
  const show = (View: typeof Photos) =>
    render(
      <>
        <p>Conversation</p>
        <View />
      </>,
    );
  const screen = await show(Photos);
  await pass(() => screen.getByText('Photos').query() !== null);
  await screen.unmount();

  load.mockReset().mockRejectedValue(failure);
  // A new part, as the first has its code by now and would not ask again.
  const lost = await show(lazyPart(load));
  const again = lost.getByRole('button', { name: 'Try again' });
  await pass(() => again.query() !== null);
  await expect.element(lost.getByText('Conversation')).toBeVisible();
  // Set before the press, and for good: `retry` asks once itself, then the place begins anew and
  // asks again. A failure with a connection would load the whole page again.
  load.mockReset().mockResolvedValue({ default: () => <p>Photos</p> });
  await again.click();
  await expect.element(lost.getByText('Photos')).toBeVisible();
});

test.each([
  ['asked for', 1],
  ['not asked for', 0],
])(
  'a part that cannot come without a connection leaves the screen as it is, and comes with the next one: %s, %i notices',
  async (_, notices) => {
    // No `ToastStack` is mounted here; the spy takes the notices in its place.
    const show = vi.fn();
    setNoticeDisplay(show);
    const onLine = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false);
    const load = vi
      .fn(async () => ({ default: () => <p>Photos</p> }))
      .mockRejectedValueOnce(failure);
    const Photos = lazyPart(load, notices > 0);
    const screen = await render(
      <>
        <p>Conversation</p>
        <Photos />
      </>,
    );
    await expect.poll(() => load.mock.calls.length).toBe(1);
    await expect.element(screen.getByText('Conversation')).toBeVisible();

    // The state has to change before the event, for whoever reads it when they hear of it.
    onLine.mockReturnValue(true);
    window.dispatchEvent(new Event('online'));
    await expect.element(screen.getByText('Photos')).toBeVisible();
    expect(show).toHaveBeenCalledTimes(notices);
    setNoticeDisplay(null);
  },
);

test('a part that nobody has asked for is left out in silence, and comes with the next connection', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const load = vi.fn(async () => ({ default: () => <p>Ideas</p> })).mockRejectedValue(failure);
  const Ideas = lazyPart(load, false);
  const screen = await render(<Ideas />);
  await pass(() => screen.container.textContent === '');
  load.mockReset().mockResolvedValue({ default: () => <p>Ideas</p> });
  sendPageEvent('osmire:connected');
  await expect.element(screen.getByText('Ideas')).toBeVisible();
});

let arrive = () => {};
/**
 * Stays on its way until a test calls `arrive`, which is set only once the fetch has begun.
 */
const Camera = lazyPart<{ open: boolean; onClose: () => void }>(async () => {
  await new Promise<void>((resolve) => {
    arrive = resolve;
  });
  return { default: ({ open }) => open && <p>Camera</p> };
});

function Conversation({ onLeave }: { onLeave: () => void }) {
  const [isOpen, setOpen] = useState(true);
  useBackHandler(true, onLeave, 50);
  return <Camera open={isOpen} onClose={() => setOpen(false)} meanwhile="Wait" />;
}

test('back takes back a press whose dialog is still on its way, and does not leave the screen below', async () => {
  const leave = vi.fn();
  const screen = await render(<Conversation onLeave={leave} />);
  // The waiting part has the back step, as it is asked for, open and has an `onClose`. That closes
  // it before its code is there.
  runBack();
  expect(leave).not.toHaveBeenCalled();
  arrive();
  // Empty only once the code has come and finds `open` false; until then `Wait` stands there.
  await expect.poll(() => screen.container.textContent).toBe('');
  runBack();
  expect(leave).toHaveBeenCalledOnce();
});

test('a part speaks Persian from its first moment on', async () => {
  // Keeps the words of every drawing, as the last one alone would hide an English first moment.
  const said: string[] = [];
  const Calendar = lazyPart(async () => ({
    default: () => {
      said.push(translate('Your calendar'));
      return <p>{said.at(-1)}</p>;
    },
  }));
  setLanguage('fa');
  const screen = await render(<Calendar />);
  await expect.element(screen.getByText('تقویم')).toBeVisible();
  setLanguage('en');
  expect(said.filter((words) => /[a-z]/i.test(words))).toEqual([]);
});

test.each([
  ['was fetched before', true],
  ['is fetched as it is shown', false],
])('nothing holds back a part that %s', async (_, isFetched) => {
  const Menu = lazyPart(async () => ({ default: () => <p>Reply</p> }));
  if (isFetched) await Menu.preload();
  const Meanwhile = vi.fn(() => null);
  // After such a fallback, React waits for 0.3 seconds, whatever has come by then.
  const Suspended = vi.fn(() => null);
  const screen = await render(
    <Suspense fallback={<Suspended />}>
      <Menu meanwhile={<Meanwhile />} />
    </Suspense>,
  );
  await expect.element(screen.getByText('Reply')).toBeVisible();
  // The part never suspends, so this outer fallback is not drawn in either case.
  expect(Suspended).not.toHaveBeenCalled();
  // A part fetched before has its code at the first drawing and skips `meanwhile`.
  expect(Meanwhile.mock.calls.length > 0).toBe(!isFetched);
});
