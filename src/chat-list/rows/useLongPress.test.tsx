/*
 * Plays sequences of pointer and mouse events against a button that carries the useLongPress
 * handlers, and counts what comes of them. Fake timers let a hold of 3000 ms pass at once. The
 * surrounding div hears what the hook lets through: its click spy counts openings, and its
 * mousedown spy must stay silent. The spies are shared by the cases, so their counts are cleared
 * before each one.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { useLongPress } from './useLongPress';

const onLongPress = vi.fn();
const onOpen = vi.fn();
const onPressBeside = vi.fn();

function Row() {
  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: stands for the list around the row
    // biome-ignore lint/a11y/noStaticElementInteractions: stands for the list around the row
    <div onClick={onOpen} onMouseDown={onPressBeside}>
      <button type="button" {...useLongPress(onLongPress)}>
        Mina
      </button>
    </div>
  );
}

beforeEach(() => {
  vi.useFakeTimers();
  vi.clearAllMocks();
});
afterEach(() => vi.useRealTimers());

/**
 * A number lets that many milliseconds pass, and a tuple is one event sent to the button.
 */
type Step = number | [type: string, pointerType?: string, clientX?: number];

// A drift of 9 is past the 8 that the hook allows, so the scroll loses its timer at 100 ms. After
// the 3000 ms hold, the echo time counts from pointerup, which is why the late mousedown, click
// and contextmenu change nothing.
test.each<[string, Step[], { presses: number; opens: number }]>([
  ['a tap', [['pointerdown'], 100, ['pointerup'], ['click']], { presses: 0, opens: 1 }],
  [
    'a hold, with the context menu that some devices send for it',
    [['pointerdown'], 420, ['contextmenu'], ['pointerup'], ['click']],
    { presses: 1, opens: 0 },
  ],
  [
    'a hold on a device that is quicker with its context menu',
    [['pointerdown'], 400, ['contextmenu'], 300, ['pointerup']],
    { presses: 1, opens: 0 },
  ],
  [
    'a long hold, after which the browser sends what belongs to a tap',
    [['pointerdown'], 3000, ['pointerup'], ['mousedown'], ['click'], ['contextmenu']],
    { presses: 1, opens: 0 },
  ],
  [
    'the beginning of a scroll',
    [['pointerdown'], 100, ['pointermove', 'touch', 9], 500, ['pointerup']],
    { presses: 0, opens: 0 },
  ],
  [
    'a pressed mouse',
    [['pointerdown', 'mouse'], 900, ['pointerup'], ['click']],
    { presses: 0, opens: 1 },
  ],
  [
    'a right click, another one, and a press right after it',
    [
      ['pointerdown', 'mouse'],
      ['contextmenu', 'mouse'],
      200,
      ['pointerdown', 'mouse'],
      ['contextmenu', 'mouse'],
      200,
      ['pointerdown', 'mouse'],
      ['click', 'mouse'],
    ],
    { presses: 2, opens: 1 },
  ],
])('%s', async (_, steps, expected) => {
  const button = (await render(<Row />)).getByRole('button').element();
  for (const step of steps) {
    if (typeof step === 'number') {
      vi.advanceTimersByTime(step);
      continue;
    }
    const [type, pointerType = 'touch', clientX = 0] = step;
    const init = { bubbles: true, cancelable: true, pointerType, clientX };
    // Without bubbling, neither React's listeners at the root nor the div around the button would
    // get the event.
    button.dispatchEvent(new PointerEvent(type, init));
  }
  expect({
    presses: onLongPress.mock.calls.length,
    opens: onOpen.mock.calls.length,
  }).toEqual(expected);
  expect(onPressBeside).not.toHaveBeenCalled();
});
