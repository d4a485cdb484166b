/*
 * Drives the viewer in a real browser. Fingers are made-up pointer events sent straight to the
 * picture, while keys and some clicks come from the browser itself. The tests share one spy for
 * closing and one clock, `now`, which `drag` moves on by hand, so speeds come out the same on a
 * slow machine. Opening takes a few frames and leaving takes a timer, so results are polled for,
 * or waited out where nothing should happen.
 */
import '@/appearance/styles.css';
import axe from 'axe-core';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { loadPersian, setLanguage } from '@/i18n/translate';
import { installBackNavigation } from '@/page/backNavigation';
import { makeLongVideo } from '@/testing/longVideo';
import { MediaViewer } from './MediaViewer';
import { clampScale, zoomAbout } from './zoom';

const photo =
  'data:image/svg+xml,<svg xmlns="http://www.w3.org/2000/svg" width="300" height="200"/>';
/**
 * Looked up anew at each call. The cast hides that it is null while no photo viewer is in the
 * page.
 */
const picture = () => document.querySelector('.viewer-photo') as HTMLElement;
const percent = () => document.querySelector('output')?.textContent;
const onClose = vi.fn();

beforeEach(async () => {
  // The spy lives as long as the module, so calls left from one test would count in the next.
  onClose.mockClear();
  // The browser knows no pointers that a test makes up.
  vi.spyOn(Element.prototype, 'setPointerCapture').mockReturnValue(undefined);
  // The Persian case leaves its language set, and other tests find buttons by their English names.
  setLanguage('en');
});
afterEach(() => vi.restoreAllMocks());

/**
 * Waits for the open phase, because before it the picture's style takes no notice of zoom or drag.
 * Focus moves a frame later still, which is why the keyboard test polls for it.
 */
async function open() {
  const screen = await render(
    <>
      <button type="button">Before</button>
      <MediaViewer open url={photo} kind="image" fileName="lake.jpg" onClose={onClose} />
    </>,
  );
  await expect.poll(() => picture().dataset.phase).toBe('open');
  return screen;
}

const rest = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));
const middle = () => ({ x: innerWidth / 2, y: innerHeight / 2 });

/** What the fingers' clock shows; a busy machine must not slow them down. */
let now = 10_000;

/**
 * Sends one finger event to the picture; `x` and `y` count from the middle of the window, as
 * shifts do.
 */
function point(type: string, x: number, y: number, pointerId = 1): void {
  const at = { clientX: middle().x + x, clientY: middle().y + y };
  const event = new PointerEvent(`pointer${type}`, {
    bubbles: true,
    pointerId,
    pointerType: 'touch',
    ...at,
  });
  // An event's own time is read-only, so a property on the object covers it. Flick speeds and the
  // gap between two taps are reckoned from this value.
  Object.defineProperty(event, 'timeStamp', { value: now });
  picture().dispatchEvent(event);
}

/**
 * Pulls straight down in five equal steps. For 60 pixels in 50 ms each step runs at 1200 pixels
 * per second, and the smoothed speed ends near 1107. The pause before letting go does not lower
 * it, as only moves change the speed.
 */
function drag(distance: number, ms: number) {
  point('down', 0, 0);
  for (let step = 1; step <= 5; step += 1) {
    now += ms / 5;
    point('move', 0, (distance * step) / 5);
  }
  now += 10;
  point('up', 0, distance);
}

// The rows sit around the limits: 111 is just over the 110 pixels that close at any speed, 60
// closes only above 800 pixels per second, and 5 is under the 24 that a flick needs.
test.each([
  ['far and slowly', 111, 1000, true],
  ['a little and slowly', 60, 1000, false],
  ['a little with a flick', 60, 50, true],
  ['hardly at all', 5, 50, false],
])('a picture that is pulled %s', async (_, distance, ms, closes) => {
  await open();
  drag(distance, ms);
  // Longer than the 170 ms between leaving and `onClose`, so a call that has not come by now is
  // not coming.
  await rest(250);
  expect(onClose).toHaveBeenCalledTimes(closes ? 1 : 0);
});

test('a viewer that is closed as it opens stays closed', async () => {
  await render(<MediaViewer open url={photo} kind="image" onClose={onClose} />);
  // Opening frames may still be pending here. Were they to turn the leaving phase back to open,
  // the timer would be cleared and the spy never called.
  document.querySelector<HTMLElement>('.viewer-bar button')?.click();
  await expect.poll(() => onClose.mock.calls.length).toBe(1);
});

test('two fingers and two taps zoom, and the picture stays within reach', async () => {
  await open();
  // The clock stands still between taps, so two in a row count as a double tap. The second one
  // clears the memory, so the third begins a new pair.
  const tap = () => {
    point('down', 50, 0);
    point('up', 50, 0);
  };
  tap();
  tap();
  await expect.poll(percent).toBe('250%');
  tap();
  tap();
  await expect.poll(percent).toBe('100%');
  // The fingers go from 100 to 700 pixels apart, which asks for a scale of 7 and gets the limit of
  // 5.
  point('down', -50, 0, 1);
  point('down', 50, 0, 2);
  point('move', -350, 0, 1);
  point('move', 350, 0, 2);
  await expect.poll(percent).toBe('500%');
  point('up', -350, 0, 1);
  point('up', 350, 0, 2);
  // On a zoomed picture the same fast pull only pans. It stops at four half-heights plus the 40
  // pixel edge, and closes nothing.
  drag(99_999, 10);
  expect(onClose).not.toHaveBeenCalled();
  await expect
    .poll(() => picture().style.transform)
    .toContain(`${4 * (innerHeight / 2) + 40}px) scale(5)`);
  expect(clampScale(7)).toBe(5);
});

test('arrow keys show more of a zoomed picture, and leave one at rest alone', async () => {
  await open();
  await userEvent.keyboard('{ArrowRight}');
  expect(picture().style.transform).toContain('translate(0px, 0px)');
  await page.getByRole('button', { name: 'Zoom in' }).click();
  // The picture moves against the arrow: right shows more of the right side, so the shift goes to
  // -96.
  await userEvent.keyboard('{ArrowRight}{ArrowDown}');
  await expect.poll(() => picture().style.transform).toBe('translate(-96px, -96px) scale(1.5)');
});

test('what lies under the pointer stays there', () => {
  // The middle is at 200, 100, so the point lies 100 to its right: (0 - 100) * 2 + 100 gives -100,
  // well within the limit of 240.
  const size = { x: 400, y: 200 };
  const start = { scale: 1, shift: { x: 0, y: 0 } };
  expect(zoomAbout(start, 2, { x: 300, y: 100 }, size)).toEqual({
    scale: 2,
    shift: { x: -100, y: 0 },
  });
});

test.each(['image', 'video'] as const)('everyone can use it for a %s', async (kind) => {
  const url = kind === 'image' ? photo : URL.createObjectURL(await makeLongVideo(60));
  await render(<MediaViewer open url={url} kind={kind} fileName="lake" onClose={onClose} />);
  await expect
    .poll(() => document.querySelector('.viewer'))
    .toMatchObject({ dataset: { phase: 'open' } });
  const dialog = document.querySelector('[role="dialog"]') as Element;
  // Half-way in, its words are as faint as it is. One that is taken back meanwhile is over, too.
  await Promise.allSettled(dialog.getAnimations({ subtree: true }).map(({ finished }) => finished));
  // Reduced to the rule and the first element at fault, so that a failure can be read.
  expect((await axe.run(dialog)).violations.map(({ id, nodes }) => [id, nodes[0]?.html])).toEqual(
    [],
  );
});

test('only a press beside the picture closes it, not the end of a drag', async () => {
  await open();
  const backdrop = document.querySelector('.viewer-backdrop') as HTMLElement;
  // This press begins on the picture and so disarms the backdrop; the click that follows must be
  // ignored.
  point('down', 0, 0);
  backdrop.dispatchEvent(new MouseEvent('click', { bubbles: true }));
  await rest(250);
  expect(onClose).not.toHaveBeenCalled();
  point('up', 0, 0);
  // A real click brings its own pointer press, which arms the backdrop first.
  await userEvent.click(backdrop, { position: { x: 5, y: innerHeight - 5 } });
  await expect.poll(() => onClose.mock.calls).toHaveLength(1);
});

test.each(['en', 'fa'] as const)(
  'in %s the keys stay inside, and Escape closes it',
  async (language) => {
    await loadPersian();
    setLanguage(language);
    // The viewer's key handler has no case for Escape; its closing is registered as a back handler
    // instead.
    const stop = installBackNavigation();
    await open();
    const [close, last] = [
      page.getByRole('button', { name: language === 'fa' ? 'بستن' : 'Close', exact: true }),
      page.getByRole('button', { name: language === 'fa' ? 'بزرگ‌نمایی' : 'Zoom in' }),
    ];
    await expect.element(close).toHaveFocus();
    // Going back from the first button wraps to the last one that is enabled. At 100% that is the
    // one for zooming in, since the reset button after it is disabled.
    await userEvent.keyboard('{Shift>}{Tab}{/Shift}');
    await expect.element(last).toHaveFocus();
    await userEvent.keyboard('{Enter}');
    await expect.poll(percent).toBe(language === 'fa' ? '۱۵۰٪' : '150%');
    await userEvent.keyboard('{Tab}');
    await userEvent.keyboard('{Escape}');
    await expect.poll(() => onClose.mock.calls).toHaveLength(1);
    stop();
  },
);
