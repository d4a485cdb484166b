/*
 * Tries controls, form fields, dialogs and notices together in a browser, with the app's
 * stylesheet, since several checks depend on measured boxes, outlines and the order of focus.
 * Notices, Simple Mode and the language live in stores outside React and would outlast a test, so
 * `afterEach` resets them along with the clock. Tests about notices raise them through `toast` and
 * read them back from the page or the store.
 */
import '@/appearance/styles.css';
import { afterEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { useEasyModeStore } from '@/appearance/easyModeStore';
import { loadPersian, setLanguage } from '@/i18n/translate';
import { sendPageEvent } from '@/lib/pageEvents';
import { FormField } from '@/ui/forms/FormField';
import { PasswordInput } from '@/ui/forms/PasswordInput';
import { Modal } from '@/ui/overlays/Modal';
import { ToastStack } from '@/ui/overlays/ToastStack';
import { toast, useToastStore } from '@/ui/overlays/toast';
import { Avatar } from './Avatar';
import { Button } from './Button';
import { ErrorBoundary } from './ErrorBoundary';
import { QrCode } from './QrCode';

/**
 * Lives outside the component, so a test can mend it between two renders without passing new
 * props.
 */
const members = { isBroken: true };

function Members() {
  if (members.isBroken) throw new Error('No members');
  return <p>Members</p>;
}

afterEach(() => {
  vi.useRealTimers();
  useToastStore.getState().clear();
  useEasyModeStore.getState().setEnabled(false);
  setLanguage('en');
});

// The last column is the whole `aria-describedby`: the input's own 'other' has to survive, and the
// detail's id, made from `htmlFor`, follows it only when a detail is shown.
test.each([
  ['an error silences the hint', { hint: 'A hint', error: 'Taken' }, false, 'other field-detail'],
  ['Simple Mode hides a hint', { hint: 'A hint' }, true, 'other'],
  ['Simple Mode never hides an error', { error: 'Taken' }, true, 'other field-detail'],
])('%s', async (_, details, isSimple, describedBy) => {
  useEasyModeStore.getState().setEnabled(isSimple);
  await render(
    <FormField label="Name" htmlFor="field" required {...details}>
      <input aria-describedby="other" />
    </FormField>,
  );
  const field = page.getByLabelText('Name');
  await expect.element(field).toHaveAttribute('aria-describedby', describedBy);
  await expect.element(field).toBeRequired();
  // A missing element becomes null, so this also proves that a hidden hint is not in the page at
  // all.
  expect(document.getElementById('field-detail')?.textContent ?? null).toBe(
    'error' in details ? 'Taken' : null,
  );
});

test('a password is shown on request, without a stop on the way to the next field', async () => {
  await render(
    <>
      <FormField label="Password">
        <PasswordInput />
      </FormField>
      <Button>Next</Button>
    </>,
  );
  // Without `exact`, the name would also match the button 'Show password'.
  await userEvent.type(page.getByLabelText('Password', { exact: true }), 'secret');
  await page.getByRole('button', { name: 'Show password' }).click();
  await expect
    .element(page.getByLabelText('Password', { exact: true }))
    .toHaveAttribute('type', 'text');
  // The click before was on the button, so the focus goes back into the field; from there a single
  // Tab must pass over that button.
  await page.getByLabelText('Password', { exact: true }).click();
  await userEvent.tab();
  await expect.element(page.getByRole('button', { name: 'Next' })).toHaveFocus();
});

test('in a list that scrolls, a name of one long word leaves room for the button beside it, which shows its whole outline', async () => {
  // Sixty letters without a place to break are far wider than the list of 240 px, so the name has
  // to give way.
  const names = ['a', 'b', 'c', 'd'].map((letter) => letter.repeat(60));
  const screen = await render(
    <ul style={{ inlineSize: 240, blockSize: 200, padding: 4, overflow: 'hidden auto' }}>
      {names.map((name) => (
        <li key={name} style={{ display: 'flex' }}>
          <button type="button" className="list-row">
            <span>{name}</span>
          </button>
          <Button>More</Button>
        </li>
      ))}
    </ul>,
  );
  const list = (screen.container.firstElementChild as HTMLElement).getBoundingClientRect();
  for (const more of page.getByRole('button', { name: 'More' }).elements()) {
    // Each row has two stops, the name and then its button. Focusing also scrolls the row into
    // view, which is why the button is measured only afterwards.
    await userEvent.tab();
    await userEvent.tab();
    expect(more).toHaveFocus();
    const { right, bottom } = more.getBoundingClientRect();
    const { outlineWidth, outlineOffset } = getComputedStyle(more);
    // How far the outline reaches beyond the button's box; the list would cut off whatever passes
    // its edge.
    const outline = Number.parseFloat(outlineWidth) + Number.parseFloat(outlineOffset);
    expect(right + outline).toBeLessThanOrEqual(list.right);
    expect(bottom + outline).toBeLessThanOrEqual(list.bottom);
  }
});

test('a busy button keeps its width and cannot be pressed', async () => {
  const screen = await render(<Button>Create account</Button>);
  // Measured before loading starts, as the width that the busy button has to keep.
  const { offsetWidth } = screen.container.firstElementChild as HTMLElement;
  await screen.rerender(<Button loading>Create account</Button>);
  const button = screen.container.firstElementChild as HTMLButtonElement;
  expect(button.offsetWidth).toBe(offsetWidth);
  expect(button.disabled).toBe(true);
});

test('a view that failed can be tried again', async () => {
  // React reports errors that a boundary catches, and this one is intended.
  vi.spyOn(console, 'error').mockReturnValue();
  await render(
    <ErrorBoundary>
      <Members />
    </ErrorBoundary>,
  );
  await expect.element(page.getByText('No members')).toBeVisible();
  // Must change before the press, because trying again renders `Members` anew and it would throw
  // once more.
  members.isBroken = false;
  await page.getByRole('button', { name: 'Try again' }).click();
  await expect.element(page.getByText('Members')).toBeVisible();
});

test('a picture that fails leaves the initials, until there is a new one', async () => {
  // The data is no picture, so the image fails without any request to a server.
  const screen = await render(<Avatar name="Sara Karimi" src="data:image/png,broken" />);
  await expect.poll(() => document.querySelector('[data-initials="SK"]')).not.toBeNull();
  // The failure belongs to the old address; a new `src` has to get its own chance.
  await screen.rerender(<Avatar name="Sara Karimi" src="/favicon-32.png" />);
  await expect.element(page.getByAltText('Sara Karimi')).toBeVisible();
});

test('a face that could not be loaded is tried again with the connection', async () => {
  // A random name keeps the browser's cache and the entries of earlier runs out of the count.
  const src = `/api/nobody-${crypto.randomUUID()}.png`;
  // Entries hold the full URL, hence the comparison of its end. Each attempt to load adds one.
  const loads = () =>
    performance.getEntriesByType('resource').filter(({ name }) => name.endsWith(src)).length;
  await render(<Avatar name="Sara Karimi" src={src} />);
  await expect.poll(() => document.querySelector('.avatar-initials')).not.toBeNull();
  expect(loads()).toBe(1);
  // The address stays the same, so only this event can cause the second load.
  sendPageEvent('osmire:connected');
  await expect.poll(loads).toBe(2);
});

// The smallest code has 21 modules a side; two more at each edge make 21 + 2 × 2 = 25.
test('a short text makes the smallest QR code, with a quiet zone of two modules', async () => {
  await render(<QrCode value="a" />);
  await expect
    .element(page.getByRole('img', { name: 'QR code' }))
    .toHaveAttribute('viewBox', '0 0 25 25');
});

test('notices are translated when they are raised; unknown texts stay as they are', async () => {
  // The Persian texts have to be there before a notice is raised, since that is when it is
  // translated.
  await loadPersian();
  await render(<ToastStack />);
  setLanguage('fa');
  toast.success('Close');
  toast.error('Try again', 'E_QUOTA');
  await expect.element(page.getByText('بستن', { exact: true })).toBeVisible();
  await expect.element(page.getByText('E_QUOTA')).toBeVisible();
  // The first notice was raised without a description, and must not carry the key even with an
  // undefined value.
  const [first] = useToastStore.getState().toasts;
  expect(first).not.toHaveProperty('description');
});

test('notices leave after a while, errors later, and none while it is being read', async () => {
  await render(<ToastStack />);
  // Only these two are faked, after the first render, so that the test decides when a notice's
  // time is up.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  // Moves the clock on, then tells which notices are left; 0 only reads them.
  const titlesAfter = (ms: number) => {
    vi.advanceTimersByTime(ms);
    return useToastStore.getState().toasts.map(({ title }) => title);
  };
  const list = document.querySelector('.toast-stack ul');
  // React listens at its root, so an event that did not bubble would never reach a handler.
  const point = (type: string) => list?.dispatchEvent(new PointerEvent(type, { bubbles: true }));

  // Two equal errors return different values, yet the next check finds one entry: the repeat does
  // not stack.
  expect(toast.error('Upload failed')).not.toBe(toast.error('Upload failed'));
  toast.info('Copied');
  expect(titlesAfter(0)).toEqual(['Upload failed', 'Copied']);
  // Small steps stop as soon as 'Copied' has gone; one large step could take the error with it.
  await expect.poll(() => titlesAfter(250)).toEqual(['Upload failed']);

  point('pointermove');
  // With the pointer on the list no timer may be left running, so even a full minute changes
  // nothing.
  await expect.poll(() => vi.getTimerCount()).toBe(0);
  expect(titlesAfter(60_000)).toEqual(['Upload failed']);
  // Once the pointer is away, the time runs again and the error leaves too.
  point('pointerout');
  await expect.poll(() => titlesAfter(250)).toEqual([]);
});

test('after a notice was dismissed by hand, the next one leaves by itself', async () => {
  await render(
    <>
      <Button>Elsewhere</Button>
      <ToastStack />
    </>,
  );
  toast.info('Copied');
  await page.getByRole('button', { name: 'Dismiss' }).click();
  await expect.poll(() => useToastStore.getState().toasts).toEqual([]);
  // The pointer still rests where the dismissed notice was. The next one could appear under it and
  // would count as being read.
  await page.getByRole('button', { name: 'Elsewhere' }).hover();
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  toast.info('Saved');
  const titlesLater = () => {
    vi.advanceTimersByTime(250);
    return useToastStore.getState().toasts.map(({ title }) => title);
  };
  // Proves that the notice was there at first; otherwise an empty list below would say nothing.
  expect(titlesLater()).toEqual(['Saved']);
  await expect.poll(titlesLater).toEqual([]);
});

test.each([390, 900])('on %s px, notices never lie on a tall dialog', async (width) => {
  // The content of 2000 px is much taller than this window, so dialog and notices compete for the
  // height.
  await page.viewport(width, 600);
  await render(
    <>
      <ToastStack />
      <Modal open onClose={() => undefined} title="Tall" footer={<Button>Send</Button>}>
        <div style={{ height: 2000 }} />
      </Modal>
    </>,
  );
  toast.error('Upload failed', 'The file is larger than 2 GB.');
  toast.info('Copied');
  await expect.element(page.getByText('Copied')).toBeVisible();
  // The gap from the lowest notice to the top of the dialog: a bottom at 120 and a top at 130
  // would give 10, and an overlap a negative number. It is polled because the layout may still be
  // settling.
  await expect
    .poll(() => {
      const notices = document.querySelector('.toast-stack ul')?.getBoundingClientRect();
      const dialog = document.querySelector('.dialog')?.getBoundingClientRect();
      return (dialog?.top ?? 0) - (notices?.bottom ?? 0);
    })
    .toBeGreaterThanOrEqual(0);
  // The footer must be wholly in view, so the dialog has to shrink instead of being pushed out of
  // the window.
  await expect.element(page.getByRole('button', { name: 'Send' })).toBeInViewport({ ratio: 1 });
});
