/*
 * Tries dialogs, menus and notices together in a real browser: what closes first, where focus
 * goes, what scrolls and what covers what. `Opener` puts a `Modal` behind a button and can be
 * nested; `Menu` goes inside it or stands alone. Back steps work since `installBackNavigation`
 * runs before each test, and notices, language and motion are put back after it.
 */
import '@/appearance/styles.css';
import axe from 'axe-core';
import { useState } from 'react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { loadPersian, setLanguage } from '@/i18n/translate';
import { installBackNavigation, runBack } from '@/page/backNavigation';
import { Button } from '@/ui/controls/Button';
import { TextInput } from '@/ui/forms/TextInput';
import type { DialogProps } from './Dialog';
import { DropdownMenu } from './DropdownMenu';
import { Modal } from './Modal';
import { ToastStack } from './ToastStack';
import { toast, useToastStore } from './toast';

let uninstall = () => {};
beforeEach(async () => {
  // Tests that need another size set it themselves; this brings the next one back to 900 × 700.
  await page.viewport(900, 700);
  uninstall = installBackNavigation();
});
afterEach(() => {
  uninstall();
  useToastStore.getState().clear();
  setLanguage('en');
  document.documentElement.dataset.motion = 'on';
});

/**
 * Lives as long as the file, and nothing empties it: the exact list expected below holds as long
 * as no earlier test chooses an item.
 */
const chosen: string[] = [];

/**
 * `Reply` is disabled and stands before `Copy`, so the keyboard has to pass over it. `hasNews`
 * adds an item at the top, which would push all others down.
 */
function Menu({ hasNews = false }) {
  return (
    <DropdownMenu
      trigger={({ ref, toggle, triggerProps }) => (
        <Button ref={ref} onClick={toggle} {...triggerProps}>
          Menu
        </Button>
      )}
      items={[
        ...(hasNews ? [{ label: 'Mark as read', onSelect: () => chosen.push('Read') }] : []),
        { label: 'Reply', disabled: true, onSelect: () => chosen.push('Reply') },
        { label: 'Copy', onSelect: () => chosen.push('Copy') },
        'separator',
        { label: 'Delete', danger: true, onSelect: () => chosen.push('Delete') },
      ]}
    />
  );
}

/**
 * Later props win, so a test can give an `onClose` that leaves the dialog open. The children come
 * after the text field.
 */
function Opener({ name, children, ...props }: Partial<DialogProps> & { name: string }) {
  const [open, setOpen] = useState(false);
  return (
    <>
      <Button onClick={() => setOpen(true)}>{`Open ${name}`}</Button>
      <Modal open={open} onClose={() => setOpen(false)} title={name} {...props}>
        <TextInput aria-label={`Field of ${name}`} />
        {children}
      </Modal>
    </>
  );
}

test.each([
  [390, 844],
  [844, 390],
  [1280, 800],
])(
  'a notice neither moves nor covers a tall dialog, nor what is pressed: %i × %i',
  async (width, height) => {
    await page.viewport(width, height);
    document.documentElement.dataset.motion = 'off';
    const screen = await render(
      <>
        <ToastStack />
        <Button style={{ display: 'block', margin: '6rem auto 0' }}>Save</Button>
        <Opener name="members">
          <p style={{ blockSize: 2000 }} />
        </Opener>
      </>,
    );
    const boxOf = (selector: string) => document.querySelector(selector)?.getBoundingClientRect();
    const save = screen.getByRole('button', { name: 'Save' });
    // The press leaves the pointer on `Save`, inside the band that the stack watches while it is
    // empty. The notice therefore comes up lower, below the button.
    await save.click();
    toast.success('Saved');
    await expect.element(screen.getByText('Saved')).toBeVisible();
    expect(boxOf('.toast')?.top).toBeGreaterThan(save.element().getBoundingClientRect().bottom);

    await screen.getByRole('button', { name: 'Open members' }).click();
    const dialog = screen.getByRole('dialog');
    await expect.element(dialog).toBeVisible();
    // Taken before the second notice comes: the open dialog has to keep this place and height.
    const { top, height: room } = dialog.element().getBoundingClientRect();
    toast.error('Could not add Omid', 'Try again.');
    await expect.element(screen.getByText('Try again.')).toBeVisible();
    const after = dialog.element().getBoundingClientRect();
    expect([after.top, after.height]).toEqual([top, room]);
    expect(boxOf('.toast:last-child')?.bottom).toBeLessThanOrEqual(top);
  },
);

test('a press that was on its way when a notice came up is for what lies under it', async () => {
  await render(<ToastStack />);
  toast.info('Draft saved');
  // Gives undefined without a notice and null where the point falls through it, so the first check
  // below needs a notice that is there but not yet hit.
  const find = () => {
    const box = document.querySelector('.toast')?.getBoundingClientRect();
    return box && document.elementFromPoint(box.x + 9, box.y + 20)?.closest('.toast');
  };
  await expect.poll(find).toBe(null);
  await expect.poll(find).toBeInstanceOf(Element);
});

function DeleteQuestion({ onDelete }: { onDelete: () => void }) {
  const [open, setOpen] = useState(true);
  const confirm = () => {
    onDelete();
    setOpen(false);
  };
  return (
    <Modal open={open} onClose={() => setOpen(false)} title="Delete it?">
      <Button onClick={confirm}>Delete</Button>
    </Modal>
  );
}

test('a dialog on its way out takes no second press of a key', async () => {
  const remove = vi.fn();
  await render(<DeleteQuestion onDelete={remove} />);
  (button('Delete').element() as HTMLElement).focus();
  await userEvent.keyboard('{Enter}');
  await new Promise((resolve) => setTimeout(resolve, 50));
  // The second press counts only while the dialog is still in the page on its way out; were it
  // gone already, the test would prove nothing.
  expect(document.querySelector('[data-closing]')).not.toBeNull();
  await userEvent.keyboard('{Enter}');
  expect(remove).toHaveBeenCalledOnce();
});

function CallQuestion() {
  // One value is title, text and open state at once, so closing clears all three.
  const [name, setName] = useState<string | null>('Mina');
  return (
    <Modal open={name !== null} onClose={() => setName(null)} title={name}>
      {name && <p>{`Call ${name}?`}</p>}
    </Modal>
  );
}

const dialog = (name: string) => page.getByRole('dialog', { name });
const button = (name: string) => page.getByRole('button', { name });

test.each([
  ['Escape', () => userEvent.keyboard('{Escape}')],
  ['the back hook', async () => void runBack()],
])('%s closes a menu, then the inner dialog, then the outer one', async (_, goBack) => {
  // A value that is neither the default nor `hidden`, to show that the page gets back its own and
  // not just an empty one.
  document.body.style.overflow = 'clip';
  await render(
    <Opener name="outer">
      <Opener name="inner">
        <Menu />
      </Opener>
    </Opener>,
  );
  await button('Open outer').click();
  await expect.element(page.getByLabelText('Field of outer')).toHaveFocus();
  await button('Open inner').click();
  await button('Menu').click();
  await expect.element(page.getByRole('menuitem', { name: 'Copy' })).toHaveFocus();
  expect(document.body.style.overflow).toBe('hidden');

  // Each step takes away one layer and returns focus to what opened it.
  await goBack();
  await expect.element(page.getByRole('menu')).not.toBeInTheDocument();
  await expect.element(button('Menu')).toHaveFocus();
  await goBack();
  await expect.element(dialog('inner')).not.toBeInTheDocument();
  await expect.element(button('Open inner')).toHaveFocus();
  // The outer dialog still holds the page from scrolling when the inner one has gone.
  expect(document.body.style.overflow).toBe('hidden');
  await goBack();
  await expect.element(dialog('outer')).not.toBeInTheDocument();
  await expect.element(button('Open outer')).toHaveFocus();
  expect(document.body.style.overflow).toBe('clip');
  document.body.style.overflow = '';
});

test('news push no item of an open menu under the pointer', async () => {
  const { rerender } = await render(<Menu />);
  await button('Menu').click();
  const copy = page.getByRole('menuitem', { name: 'Copy' }).element();
  // It moves a little as it opens.
  await Promise.all(document.getAnimations().map(({ finished }) => finished));
  const { top } = copy.getBoundingClientRect();
  // The open menu keeps the items it was opened with. The two presses below close it and open it
  // again, and only then the new item shows.
  await rerender(<Menu hasNews />);
  expect(copy.getBoundingClientRect().top).toBe(top);
  await button('Menu').click();
  await button('Menu').click();
  await expect.element(page.getByRole('menuitem', { name: 'Mark as read' })).toBeVisible();
});

test('a menu works by keyboard alone, in both directions and around its ends', async () => {
  await render(<Menu />);
  await userEvent.tab();
  // On the closed menu this opens it at its last item.
  await userEvent.keyboard('{ArrowUp}');
  await expect.element(page.getByRole('menuitem', { name: 'Delete' })).toHaveFocus();
  // Down from the last item goes round to the top and past the disabled `Reply`.
  await userEvent.keyboard('{ArrowDown}');
  await expect.element(page.getByRole('menuitem', { name: 'Copy' })).toHaveFocus();
  // To `Delete`, back to `Copy`, and chosen: `Home` too passes over `Reply`.
  await userEvent.keyboard('{End}{Home}{Enter}');
  expect(chosen).toEqual(['Copy']);
  await expect.element(button('Menu')).toHaveFocus();
});

test('Tab stays inside a dialog, also from its panel', async () => {
  await render(
    <Opener name="sheet" initialFocus="panel">
      <Button>Last</Button>
      <Button disabled tabIndex={0}>
        Not now
      </Button>
    </Opener>,
  );
  await button('Open sheet').click();
  await expect.element(dialog('sheet')).toHaveFocus();
  // From the panel itself, back goes to the last stop that can be used: `Not now` has a `tabIndex`
  // but is disabled. From `Last`, Tab goes round to `Close`.
  await userEvent.tab({ shift: true });
  await expect.element(button('Last')).toHaveFocus();
  await userEvent.tab();
  await expect.element(button('Close')).toHaveFocus();
});

test('keys scroll a dialog that has nothing to press in its long text', async () => {
  await render(
    <Opener name="notes" initialFocus="panel">
      <p style={{ blockSize: 5000 }}>A long text</p>
    </Opener>,
  );
  await button('Open notes').click();
  await expect.element(dialog('notes')).toHaveFocus();
  const place = () => document.querySelector('.dialog-body')?.scrollTop ?? 0;
  await userEvent.keyboard('{PageDown}');
  await expect.poll(place).toBeGreaterThan(200);
  // Takes focus off the panel, as `Home` has to scroll the text from there too.
  await userEvent.tab();
  await userEvent.keyboard('{Home}');
  await expect.poll(place).toBe(0);
});

test('a dialog that must be answered ignores back, Escape and its backdrop', async () => {
  await render(<Opener name="question" dismissable={false} />);
  await button('Open question').click();
  await userEvent.keyboard('{Escape}');
  document.querySelector<HTMLElement>('.dialog-backdrop')?.click();
  // The step counts as taken although nothing closes, so that it does not reach the screen below.
  expect(runBack()).toBe(true);
  await expect.element(dialog('question')).toBeVisible();
  expect(document.querySelector('[data-closing]')).toBeNull();
  await expect.element(button('Close')).not.toBeInTheDocument();
});

// The limit lies above 100 px and at most at 120. In the third case `onClose` leaves `open` true,
// so the sheet has to come back from the same distance.
test.each<[number, boolean, Partial<DialogProps>]>([
  [100, true, {}],
  [120, false, {}],
  // Its owner asks first.
  [120, true, { onClose: () => undefined }],
])('a sheet dragged down %s px stays open: %s', async (distance, staysOpen, props) => {
  await page.viewport(390, 700);
  await render(<Opener name="sheet" {...props} />);
  await button('Open sheet').click();
  await expect.element(dialog('sheet')).toBeVisible();
  const handle = document.querySelector('.dialog-handle');
  const point = (type: string, clientY: number) =>
    handle?.dispatchEvent(new PointerEvent(type, { pointerId: 1, clientY, bubbles: true }));
  // A made-up pointer cannot be captured, and the browser would throw.
  Object.assign(handle ?? {}, { setPointerCapture: () => undefined });
  point('pointerdown', 300);
  point('pointermove', 300 + distance);
  await expect.element(dialog('sheet')).toHaveStyle({ translate: `0px ${distance}px` });
  point('pointerup', 300 + distance);
  if (staysOpen) {
    await expect.element(dialog('sheet')).toHaveStyle({ translate: 'none' });
    expect(document.querySelector('[data-closing]')).toBeNull();
  } else {
    await expect.element(dialog('sheet')).not.toBeInTheDocument();
  }
});

test('a dialog at the top stands an eighth of the height from it, however wide the window is', async () => {
  await page.viewport(1280, 700);
  document.documentElement.dataset.motion = 'off';
  const screen = await render(<Opener name="Search" placement="top" />);
  await screen.getByRole('button', { name: 'Open Search' }).click();
  const dialog = screen.getByRole('dialog').element();
  // 84 px are 12 % of the height of 700; the same share of the width of 1280 would be about 154.
  await expect.poll(() => Math.round(dialog.getBoundingClientRect().top)).toBe(84);
});

test('a sheet stands on the keyboard', async () => {
  await page.viewport(390, 700);
  const { style } = document.documentElement;
  // Set by hand, as if a keyboard left 400 of the 700 px. It is taken off at the end, as the root
  // element outlives the test.
  style.setProperty('--osmire-viewport-height', '400px');
  await render(<Opener name="sheet" footer={<Button>Send</Button>} />);
  await button('Open sheet').click();
  await expect
    .poll(() => dialog('sheet').element().getBoundingClientRect().bottom)
    .toBeCloseTo(400);
  style.removeProperty('--osmire-viewport-height');
});

test('above the keyboard of a phone, the button of a long dialog stays in sight', async () => {
  await page.viewport(360, 370);
  await render(
    <Opener name="sheet" footer={<Button>Send</Button>}>
      <div style={{ blockSize: 900 }} />
    </Opener>,
  );
  await button('Open sheet').click();
  // The content is higher than the window, so the body has to scroll while the whole button stays
  // in view.
  await expect.element(button('Send')).toBeInViewport({ ratio: 1 });
});

test('a dialog on its way out still shows what its owner has cleared', async () => {
  await render(<CallQuestion />);
  await expect.element(page.getByText('Call Mina?')).toBeVisible();
  // Back clears the name, and the owner no longer gives the dialog its text; the one on its way
  // out has to have kept it.
  runBack();
  await expect
    .poll(() => document.querySelector('[data-closing]')?.textContent)
    .toContain('Call Mina?');
});

test('in Persian a menu opens from the start side, and nothing is left unnamed', async () => {
  // Awaited before the switch, so that the first drawing already finds the Persian texts.
  await loadPersian();
  setLanguage('fa');
  // Places and colours are right only when nothing moves any more.
  document.documentElement.dataset.motion = 'off';
  await render(
    <Opener name="فهرست" description="همه">
      <Menu />
    </Opener>,
  );
  await button('Open فهرست').click();
  await button('Menu').click();
  await expect.element(page.getByRole('menu')).toBeVisible();
  const trigger = button('Menu').element().getBoundingClientRect();
  const menu = document.querySelector<HTMLElement>('[role="menu"]');
  // `offsetLeft` is a whole number and leaves out transforms, hence the rounding on the other
  // side.
  expect(menu?.offsetLeft).toBe(Math.round(trigger.left));
  await expect.element(button('بستن')).toBeInTheDocument();
  expect(page.getByRole('banner').query(), 'the banner is that of the page').toBeNull();
  // `region` wants all content inside landmarks, which this bare test page does not have.
  const { violations } = await axe.run(document.body, { rules: { region: { enabled: false } } });
  expect(violations.map(({ id, nodes }) => `${id}: ${nodes[0]?.html}`)).toEqual([]);
});
