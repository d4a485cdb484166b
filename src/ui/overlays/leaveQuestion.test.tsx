/*
 * Checks when leaving is held up by a question and when it is not, in a real browser with its
 * history. The first test puts two parts beside each other on a screen and tries the ways off it;
 * the others write in a `Modal` and dismiss it. `asksToClose` and `isBusy` show the same state
 * from outside, without a question on the screen.
 */
import '@/appearance/styles.css';
import { useState } from 'react';
import { BrowserRouter, Link } from 'react-router';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { leaveThen, pushRoute } from '@/page/backNavigation';
import { isBusy } from '@/page/busy';
import { LeaveQuestion } from './LeaveQuestion';
import { Modal } from './Modal';

const button = (name: string) => page.getByRole('button', { name, exact: true });
const question = page.getByRole('dialog', { name: 'Leave without saving?' });
/**
 * `dispatchEvent` gives false when a listener has prevented the event, which is how a page has the
 * browser ask.
 */
const asksToClose = () => !dispatchEvent(new Event('beforeunload', { cancelable: true }));
const isAt = (path: string) => expect.poll(() => location.pathname).toBe(path);

function Part({ name }: { name: string }) {
  const [isUnsaved, setUnsaved] = useState(false);
  return (
    <>
      <button type="button" onClick={() => setUnsaved(!isUnsaved)}>
        {name}
      </button>
      <LeaveQuestion hasUnsaved={isUnsaved} description={`${name} is not saved.`} />
    </>
  );
}

test('one question asks for all parts of a screen, whichever way leads away', async () => {
  // Two entries, so that `history.back()` finds one of this page to go to.
  history.pushState({ idx: 1 }, '', '/before');
  history.pushState({ idx: 2 }, '', '/here');
  await render(
    <BrowserRouter>
      <Part name="One" />
      <Part name="Two" />
      <Link to="/there">There</Link>
    </BrowserRouter>,
  );
  expect([isBusy(), asksToClose()]).toEqual([false, false]);
  await button('One').click();
  await button('Two').click();
  expect([isBusy(), asksToClose()]).toEqual([true, true]);

  const ways = [
    () => page.getByRole('link', { name: 'There' }).click(),
    () => history.back(),
    // As a notification does that somebody has pressed.
    () => pushRoute('/there'),
    () => leaveThen(() => expect.unreachable()),
  ];
  // Each way starts again from `/here`, so staying has to leave the address as it was, also after
  // a step back.
  for (const leave of ways) {
    await leave();
    await expect.element(question).toHaveTextContent('One is not saved. Two is not saved.');
    await button('Keep editing').click();
    await expect.element(question).not.toBeInTheDocument();
    await isAt('/here');
  }

  // Either of them alone still holds.
  await button('One').click();
  expect(isBusy()).toBe(true);
  await page.getByRole('link', { name: 'There' }).click();
  await button('Discard changes').click();
  await isAt('/there');
  // The parts stand outside any route and are still there, so the second has to be put right by
  // hand.
  await button('Two').click();
  expect([isBusy(), asksToClose()]).toEqual([false, false]);
});

function Form({ keepsWords = false }) {
  const [isOpen, setOpen] = useState(true);
  // Closing takes the whole `Modal` out of the page, and the heading shows that it has happened.
  return isOpen ? (
    <Modal open onClose={() => setOpen(false)} title="New plan" keepsWords={keepsWords}>
      <input type="text" aria-label="Plan" defaultValue="Saturday" />
      <input type="search" aria-label="Find" />
      <input type="text" autoComplete="current-password" aria-label="Password" />
      <input type="text" autoComplete="username" aria-label="Username" value="mina" readOnly />
      <button type="button" onClick={() => setOpen(false)}>
        Save
      </button>
    </Modal>
  ) : (
    <h1>Closed</h1>
  );
}

const closed = page.getByRole('heading', { name: 'Closed' });
const plan = page.getByRole('textbox', { name: 'Plan' });

test('whoever dismisses a dialog in which they have written is asked, even for one short word', async () => {
  await render(<Form />);
  // Staying leaves the dialog open, so the second round replaces the words of the first.
  for (const words of ['We leave on Saturday', 'Milk']) {
    await plan.fill(words);
    expect(asksToClose()).toBe(true);
    await userEvent.keyboard('{Escape}');
    await button('Keep editing').click();
    await expect.element(plan).toHaveValue(words);
  }
  await userEvent.keyboard('{Escape}');
  await button('Discard changes').click();
  await expect.element(closed).toBeVisible();
  expect([isBusy(), asksToClose()]).toEqual([false, false]);
});

/**
 * Fires `input` without a key or a change, on a field that already has its value.
 */
const fillIn = (label: string) =>
  page
    .getByLabelText(label)
    .element()
    .dispatchEvent(new InputEvent('input', { bubbles: true }));

// The last value is `keepsWords`. `Saturday` is what the field starts with, so writing it again
// loses nothing.
test.each<[string, () => Promise<unknown>, boolean]>([
  ['what was sent', () => plan.fill('We leave on Saturday'), false],
  ['what is kept elsewhere', () => plan.fill('We leave on Saturday'), true],
  ['a search', () => page.getByRole('searchbox').fill('When do we leave then?'), false],
  ['a password on show', () => page.getByLabelText('Password').fill('correct horse 9'), false],
  ['what a password manager fills in', async () => fillIn('Username'), false],
  ['words that stand there again', () => plan.fill('Saturday'), false],
])('nobody is asked for %s', async (_, write, keepsWords) => {
  await render(<Form keepsWords={keepsWords} />);
  await write();
  // Only the first case saves; the others dismiss, which is where a question would come.
  await (_ === 'what was sent' ? button('Save').click() : userEvent.keyboard('{Escape}'));
  await expect.element(closed).toBeVisible();
  await expect.element(question).not.toBeInTheDocument();
});
