/*
 * Checks where the keyboard focus goes when the focused element vanishes or is disabled.
 * `watchForLostFocus` works on the whole page, so the small components below know nothing of it;
 * each only stages one way to lose the focus. The tests move with real key presses and then look
 * at which element has the focus.
 */
import { useState } from 'react';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { Modal } from '@/ui/overlays/Modal';
import { watchForLostFocus } from './lostFocus';

// Anew for each test: it would lead from what the last one has shown into the next, before or after the first key.
let stop: () => void;
beforeEach(() => {
  stop = watchForLostFocus();
});
afterEach(() => stop());

function Rows() {
  const [names, setNames] = useState(['Ada', 'Bea', 'Cem']);
  const [doomed, setDoomed] = useState<string | null>(null);
  const [isBarOpen, setBarOpen] = useState(true);
  // The dialog closes first and the row goes 20 ms later, so the focus can be back on the delete
  // button before that vanishes. The timer keeps the `doomed` of the render in which Yes was
  // pressed, so clearing the state does not disturb it.
  const remove = () => {
    setDoomed(null);
    // The server has to agree first.
    setTimeout(() => setNames((all) => all.filter((name) => name !== doomed)), 20);
  };
  return (
    <>
      <ul>
        {names.map((name) => (
          <li key={name}>
            <a href="/">{name}</a>
            <button type="button" onClick={() => setDoomed(name)}>
              Delete {name}
            </button>
          </li>
        ))}
      </ul>
      <input aria-label="Message" />
      {isBarOpen && (
        <button type="button" onClick={() => setBarOpen(false)}>
          Cancel
        </button>
      )}
      <Modal open={doomed !== null} onClose={() => setDoomed(null)} title="Sure?">
        <button type="button" onClick={remove}>
          Yes
        </button>
      </Modal>
    </>
  );
}

const hasFocus = (role: 'link' | 'textbox' | 'button', name: string) =>
  expect.element(page.getByRole(role, { name, exact: true })).toHaveFocus();

// Without 'Bea' the focus goes to the row that follows, 'Cem'; without 'Cem', the last one, it
// goes back to 'Ada'. When Cancel removes itself, the field before it gets the focus.
test('whoever works by keyboard keeps their place when what they pressed has gone', async () => {
  await render(<Rows />);
  const tab = () => userEvent.tab();
  const removeNext = async (name: string) => {
    await tab();
    await hasFocus('button', `Delete ${name}`);
    await userEvent.keyboard('{Enter}');
    // Yes is reached from the dialog itself, so the two Tabs below count only once that has the
    // focus.
    await expect.element(page.getByRole('dialog')).toHaveFocus();
    await tab();
    await tab();
    await userEvent.keyboard('{Enter}');
    await expect.element(page.getByRole('link', { name })).not.toBeInTheDocument();
  };
  // The stops are the link 'Ada', its delete button and the link 'Bea'.
  await tab();
  await tab();
  await tab();
  await hasFocus('link', 'Bea');
  await removeNext('Bea');
  await hasFocus('link', 'Cem');
  await removeNext('Cem');
  await hasFocus('link', 'Ada');

  await tab();
  await tab();
  await hasFocus('textbox', 'Message');
  await tab();
  await userEvent.keyboard(' ');
  await hasFocus('textbox', 'Message');
});

/**
 * The spacer of two window heights puts the buttons out of sight of each other, so the focus has
 * to bring its target into view as well.
 */
function Steps() {
  const [steps, setSteps] = useState(1);
  return (
    <>
      <button type="button">Add step</button>
      <div style={{ height: '200vh' }} />
      <button type="button" disabled={steps === 0} onClick={() => setSteps(steps - 1)}>
        Undo
      </button>
    </>
  );
}

test('what cannot be pressed any more gives the focus back', async () => {
  await render(<Steps />);
  await userEvent.tab();
  await userEvent.tab();
  // Takes `steps` from 1 to 0, which disables the very button that was pressed.
  await userEvent.keyboard('{Enter}');
  await hasFocus('button', 'Add step');
  await expect.element(page.getByRole('button', { name: 'Add step' })).toBeInViewport();
});

/**
 * The button is disabled for as long as `saved` is pending, so the test decides how long that
 * lasts.
 */
function Setting({ saved }: { saved: Promise<void> }) {
  const [isSaving, setSaving] = useState(false);
  const save = () => {
    setSaving(true);
    void saved.then(() => setSaving(false));
  };
  return (
    <>
      <button type="button">Close</button>
      <button type="button" disabled={isSaving} onClick={save}>
        Slow mode
      </button>
    </>
  );
}

test('what rests while it is saved has the focus again as soon as it can', async () => {
  // Replaced at once, as a promise runs its executor synchronously; the call below therefore
  // settles `saved`.
  let answer = () => {};
  const saved = new Promise<void>((resolve) => {
    answer = resolve;
  });
  await render(<Setting saved={saved} />);
  await userEvent.tab();
  await userEvent.tab();
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByRole('button', { name: 'Slow mode' })).toBeDisabled();
  answer();
  await expect.element(page.getByRole('button', { name: 'Slow mode' })).toBeEnabled();
  // The focus may return a moment after the button is enabled, hence the polling.
  await expect.poll(() => document.activeElement?.textContent, { timeout: 600 }).toBe('Slow mode');
});

/**
 * For 200 ms `main` holds nothing that can take the focus, while the link beside it stays. The
 * focus has to wait for the new screen instead of settling on 'Chats'.
 */
function Screens() {
  const [step, setStep] = useState('home');
  const open = () => {
    setStep('loading');
    setTimeout(() => setStep('board'), 200);
  };
  return (
    <>
      <aside>
        <a href="/">Chats</a>
      </aside>
      <main>
        {step === 'home' && (
          <button type="button" onClick={open}>
            Open board
          </button>
        )}
        {step === 'loading' && <p role="status">Loading</p>}
        {step === 'board' && <button type="button">All boards</button>}
      </main>
    </>
  );
}

test('a press that leads to another screen leads the keyboard there as well', async () => {
  await render(<Screens />);
  await userEvent.tab();
  await userEvent.tab();
  await userEvent.keyboard('{Enter}');
  await hasFocus('button', 'All boards');
});

test('a press beside a field gives the focus up for good', async () => {
  const screen = await render(<Rows />);
  await page.getByRole('textbox').click();
  // Gives the focus up while the field is still in the page, unlike the losses above.
  (document.activeElement as HTMLElement).blur();
  // Lets a task pass, so that the blur and the removal below are two separate events.
  await new Promise((resolve) => setTimeout(resolve));
  await screen.rerender(<button type="button">Other</button>);
  // Leaves time for a late move of the focus, which would be the failure here.
  await new Promise((resolve) => setTimeout(resolve, 150));
  expect(document.activeElement).toBe(document.body);
});
