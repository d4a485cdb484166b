/*
 * Presses buttons whose screen changes under the press, and checks which actions get through the
 * guard. A small component draws such screens in steps: an action that runs is noted in a shared
 * list and moves the screen one step on. Some tests use the browser's own mouse and keyboard,
 * others build pointer events by hand to set place, finger and timing. Pauses of 450 ms separate
 * presses that are meant from strays.
 */
import { type ReactNode, useState } from 'react';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { dropStrayPresses } from './secondPressGuard';

let stop = () => {};
let done: string[] = [];
beforeEach(() => {
  stop = dropStrayPresses();
  done = [];
});
afterEach(() => stop());

/**
 * Draws the screen for a step. The second argument makes a click handler that notes the given word
 * and moves on.
 */
type Step = (step: number, go: (what: string) => () => void) => ReactNode;

function Screen({ draw }: { draw: Step }) {
  const [step, setStep] = useState(0);
  return draw(step, (what) => () => {
    done.push(what);
    setStep(step + 1);
  });
}

/**
 * Name, screen, and what a double press may do. In the first three the second press would do
 * something else, so one action is expected; in the others it means the same, and both count.
 */
const screens: [name: string, draw: Step, done: string[]][] = [
  [
    'another button in its place',
    (step, go) =>
      step === 0 ? (
        <button key="stop" type="button" onClick={go('stop')}>
          Go
        </button>
      ) : (
        <button key="send" type="button" onClick={go('send')}>
          Go
        </button>
      ),
    ['stop'],
  ],
  [
    'the same element with other words',
    (step, go) => (
      <button type="button" onClick={go(step === 0 ? 'prepare' : 'send')}>
        {step === 0 ? 'Prepare 1' : 'Send 1'}
      </button>
    ),
    ['prepare'],
  ],
  [
    'a sign that does something else',
    (step, go) => (
      <button type="button" value={step} aria-label="Go" onClick={go(step === 0 ? 'ask' : 'stop')}>
        <svg width="20" height="20" />
      </button>
    ),
    ['ask'],
  ],
  [
    'a number that counts',
    (step, go) => (
      <button type="button" onClick={go('next')}>
        {`Page ${step}`}
      </button>
    ),
    ['next', 'next'],
  ],
  [
    'a toggle that shows a sign',
    (step, go) => (
      <button type="button" aria-label={step === 1 ? 'Pause' : 'Play'} onClick={go('toggle')}>
        <svg key={step} width="20" height="20" />
      </button>
    ),
    ['toggle', 'toggle'],
  ],
  [
    'a toggle with words',
    (step, go) => (
      <button type="button" aria-pressed={step === 1} onClick={go('toggle')}>
        {step === 1 ? 'Sound removed' : 'Keep sound'}
      </button>
    ),
    ['toggle', 'toggle'],
  ],
];

// test.for hands over the whole tuple as one argument, where test.each would spread it.
test.for(screens)(
  'a second press reaches what the first one was aimed at: %s',
  async ([, draw, expected]) => {
    await render(<Screen draw={draw} />);
    const button = page.getByRole('button');
    await button.dblClick();
    expect(done).toEqual(expected);

    // Pressed again after a while, it is meant.
    await button.click();
    expect(done).toHaveLength(expected.length + 1);
  },
);

test('a held key goes on in its field, and presses nothing that it has brought', async () => {
  const draw: Step = (step, go) =>
    step === 0 ? (
      <button key="open" type="button" onClick={go('open')}>
        Open
      </button>
    ) : (
      // biome-ignore lint/a11y/noAutofocus: as in a dialog that opens
      <textarea key="field" autoFocus onKeyDown={({ key }) => done.push(key)} />
    );
  await render(<Screen draw={draw} />);
  // Keys go to the focused element, so the button needs the focus first.
  (page.getByRole('button').element() as HTMLElement).focus();
  // Four keydowns without a release between them. The first opens the field, which takes the focus
  // and would note each of the other three as Enter.
  await userEvent.keyboard('{Enter>4/}');
  expect(done).toEqual(['open']);
  // In a field the same repetition is wanted, once the key has been pressed there.
  await userEvent.keyboard('{a>4/}');
  await expect.element(page.getByRole('textbox')).toHaveValue('aaaa');
});

test('a key that is pressed twice chooses nothing in the menu that it has opened, until somebody moves or waits', async () => {
  const draw: Step = (step, go) => (
    <>
      <button type="button" onClick={go('open')}>
        Open
      </button>
      {step > 0 && (
        <div role="menu" className="menu">
          {/* biome-ignore lint/a11y/noAutofocus: as in a menu that opens */}
          <button type="button" role="menuitem" autoFocus onClick={go('reply')}>
            Reply
          </button>
        </div>
      )}
    </>
  );
  // A button answers Enter when the key goes down and Space when it comes up, so the menu appears
  // at a different moment of the press.
  for (const key of ['{Enter}', '[Space]']) {
    // Either of these must let the next press through: time, or an arrow key.
    for (const end of [() => after(450), () => userEvent.keyboard('{ArrowDown}')]) {
      done = [];
      const screen = await render(<Screen draw={draw} />);
      (screen.getByRole('button').element() as HTMLElement).focus();
      // The first press opens the menu, whose item then has the focus and would take the other
      // two.
      await userEvent.keyboard(key + key + key);
      expect(done).toEqual(['open']);
      await end();
      await userEvent.keyboard(key);
      expect(done).toEqual(['open', 'reply']);
      await screen.unmount();
      // Keeps the last press of this round from pairing with the first of the next.
      await after(450);
    }
  }
});

function tapAt(clientX: number, clientY: number): void {
  const finger = { bubbles: true, pointerType: 'touch', clientX, clientY };
  // Looked up for each tap, so a button that has replaced another gets it, as under a real finger.
  const button = document.elementFromPoint(clientX, clientY);
  button?.dispatchEvent(new PointerEvent('pointerdown', finger));
  // The count stays 1 for each tap, so it cannot tell that two of them are a pair.
  button?.dispatchEvent(new PointerEvent('click', { ...finger, detail: 1 }));
}

const after = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));

test.for([
  ['a while', () => after(450)],
  ['a letter', () => document.body.dispatchEvent(new InputEvent('input', { bubbles: true }))],
] as const)(
  'two quick taps in one place are a pair, though a phone counts each as the first, until %s has come',
  async ([, end]) => {
    const [, draw] = screens[0] ?? [];
    if (draw === undefined) throw new Error('There is nothing to press.');
    await render(<Screen draw={draw} />);
    // All tests have such a guard, which remembers the taps of the one before.
    await after(450);
    const tap = () => {
      // Measured at each tap, since the button may be another one by now.
      const { x, y } = page.getByRole('button').element().getBoundingClientRect();
      tapAt(x + 4, y + 4);
    };
    tap();
    await after(100);
    tap();
    // The second tap came about 100 ms after the first, in the place where the send button now
    // stands, and must not reach it.
    expect(done).toEqual(['stop']);
    await end();
    tap();
    await expect.poll(() => done).toEqual(['stop', 'send']);
  },
);

test('two thumbs press neighbours as quickly as they like', async () => {
  const key = (name: string) => (
    <button type="button" style={{ width: 44 }} onClick={() => done.push(name)}>
      {name}
    </button>
  );
  await render(
    <div style={{ display: 'flex' }}>
      {key('a')}
      {key('b')}
    </div>,
  );
  const { right, top } = page.getByRole('button', { name: 'a' }).element().getBoundingClientRect();
  // The points lie 6 px on either side of the border, 12 px apart, and follow without a pause.
  // Being quick and close must not make them a pair when the buttons differ.
  for (const beside of [-6, 6, -6]) tapAt(right + beside, top + 6);
  expect(done).toEqual(['a', 'b', 'a']);
});

test('a button that has changed under the finger is not the one that was pressed; small news leave it as it is', async () => {
  // The words say what the button does; the small text is news beside them.
  const draw =
    (words: string, news = 'online'): Step =>
    (_, go) => (
      <button type="button" onClick={go(words)}>
        {words} <small>{news}</small>
      </button>
    );
  const { rerender } = await render(<Screen draw={draw('Cancel')} />);
  await after(450);
  const button = page.getByRole('button').element();
  const press = { bubbles: true, pointerType: 'mouse', detail: 1 };
  button.dispatchEvent(new PointerEvent('pointerdown', press));
  await rerender(<Screen draw={draw('Record anew')} />);
  // React has kept the element and changed its text, so comparing elements alone could not tell
  // the two buttons apart.
  expect(page.getByRole('button').element()).toBe(button);
  // The button said Cancel when the finger went down, so this click would record anew without
  // anybody having aimed at that.
  button.dispatchEvent(new PointerEvent('click', press));
  expect(done).toEqual([]);

  button.dispatchEvent(new PointerEvent('pointerdown', press));
  // Between press and click just the small text changes here, so the click still counts.
  await rerender(<Screen draw={draw('Record anew', 'Mina is typing…')} />);
  button.dispatchEvent(new PointerEvent('click', press));
  expect(done).toEqual(['Record anew']);
});
