/*
 * Drives the memory map in a real browser, from graphs built by buildMemoryGraph out of small
 * made-up conversations. Most tests mount screenOf, act through accessible names and read the
 * outcome from roles, attributes and focus. The stylesheet is loaded because several checks depend
 * on layout, such as visibility and the width in full screen. The graph and status constants are
 * shared by the tests, which pass their own props where they need something else.
 */
import '@/appearance/styles.css';
import { MemoryRouter, useLocation } from 'react-router';
import { afterEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { buildMemoryGraph } from '@/advisor/memory/graph/buildMemoryGraph';
import type { ConversationMemory } from '@/advisor/memory/sources/conversationMemory';
import { selectionProblems } from '@/advisor/memory/sources/selectionProblems';
import { loadPersian, setLanguage } from '@/i18n/translate';
import { runBack } from '@/page/backNavigation';
import { rememberedConversation } from '@/testing/rememberedConversation';
import { MemoryGraphView } from './MemoryGraphView';

/**
 * Message ids start at 1 while places start at 0, so the second text of conversation 7 is message
 * 2. The ids and addresses expected below count on that.
 */
const conversation = (dialogId: number, texts: string[]) =>
  rememberedConversation(dialogId, '2027-01-01T10:00:00.000Z', texts.length, (place) => ({
    messageId: place + 1,
    sender: 'Mina',
    text: texts[place] ?? '',
  }));

const graphOf = (...conversations: ConversationMemory[]) =>
  buildMemoryGraph({ conversations, notes: '', reminders: [] });
/**
 * Conversation 8 is part of the graph but not of the permittedIds in screenOf, so its memories can
 * be chosen and have nothing to quote.
 */
const graph = graphOf(
  conversation(7, ['Hello there', 'We decided to meet at the north gate']),
  conversation(8, ['We agreed to read chapter nine']),
);

const status = {
  building: false,
  syncing: false,
  progress: null,
  error: '',
  savedAt: null,
  saveError: '',
};
/**
 * An output element has the role "status", which is how a test reads where the router has gone.
 */
const Address = () => {
  const { pathname, search } = useLocation();
  return <output>{pathname + search}</output>;
};
/**
 * The fixed size gives the map room to lay itself out. Overrides are spread last and so win over
 * the defaults, and onAsk is left out on purpose: a test that wants questions passes its own.
 */
const screenOf = (props: Partial<Parameters<typeof MemoryGraphView>[0]> = {}) => (
  <MemoryRouter>
    <Address />
    <div style={{ width: 1000, height: 700, display: 'flex' }}>
      <MemoryGraphView
        graph={graph}
        status={status}
        permittedIds={[7]}
        onRefresh={() => undefined}
        onChooseSource={() => undefined}
        {...props}
      />
    </div>
  </MemoryRouter>
);
/**
 * Exact matching keeps "Messages", the filter, apart from "Messages: We decided to meet at the
 * north gate", a memory on the map.
 */
const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true });

// The language and the spied prototype outlive a single render, so both are put back before the
// next test.
afterEach(() => {
  vi.restoreAllMocks();
  setLanguage('en');
});

test('a decision is found, shows its source, and leads there', async () => {
  const onAsk = vi.fn();
  await render(screenOf({ onAsk }));
  await page.getByRole('textbox', { name: 'Search memories' }).fill('north');
  await button('Decisions: Meet at the north gate').click();
  await expect.element(page.getByRole('heading', { name: 'Meet at the north gate' })).toBeVisible();
  await button('Decision brief').click();
  // The question quotes the label, and the second argument is the id of the chosen memory: a
  // decision drawn from message 2 of conversation 7.
  expect(onAsk).toHaveBeenCalledWith(
    expect.stringContaining('"Meet at the north gate"'),
    'decision:message:7:2',
  );
  await button('Open conversation').click();
  await expect.element(page.getByRole('status')).toHaveTextContent('/chat/7?message=2');
});

test('what may not be read any more is not quoted, and nothing is asked where nobody answers', async () => {
  await render(screenOf());
  await button('Decisions: Read chapter nine').click();
  await expect.element(page.getByText(/ 0 sources/)).toBeVisible();
  await expect
    .element(page.getByText('Select a linked node for its source context.'))
    .toBeVisible();
  // elements() does not wait. The awaited checks above make sure the view has been drawn,
  // otherwise an empty list would prove nothing.
  expect(page.getByRole('button', { name: 'Recent decisions' }).elements()).toEqual([]);
  expect(page.getByRole('button', { name: 'Show related context' }).elements()).toEqual([]);
});

// An ordinary failure hides the promise, while a problem with the selection leaves it standing.
// The error and the retry button show in both cases.
test.each([
  ['Could not sync the memory map.', false],
  [selectionProblems.empty, true],
])(
  'without a map, its place promises nothing that the problem above denies: %s',
  async (error, isReady) => {
    await render(screenOf({ graph: null, status: { ...status, error } }));
    await expect.element(page.getByRole('alert')).toHaveTextContent(error);
    await expect.element(button('Retry sync')).toBeVisible();
    const promise = page.getByText('Your memory is ready to grow');
    expect(promise.elements()).toHaveLength(isReady ? 1 : 0);
  },
);

test('a message among the connected memories brings its own kind onto the map', async () => {
  await render(screenOf());
  await button('Decisions: Meet at the north gate').click();
  // In the card a memory is named by its label alone. On the map the same memory carries its kind
  // in front, which is the name checked further down.
  await button('We decided to meet at the north gate').click();
  await expect.element(button('Messages')).toHaveAttribute('aria-pressed', 'true');
  await expect
    .element(button('Messages: We decided to meet at the north gate'))
    .toHaveAttribute('aria-pressed', 'true');
  // Choosing a filter also drops the selection, so the card returns to its invitation.
  await button('All').click();
  await expect.element(page.getByText('Follow a thought')).toBeVisible();
});

test('one key leads onto the map, and the arrows from memory to memory', async () => {
  await render(screenOf());
  await button('Messages').click();
  await userEvent.keyboard('{Tab}');
  const first = document.activeElement as HTMLElement;
  expect(first.getAttribute('aria-label')).toMatch(/^Messages: /);
  // Where the memories lie is up to the layout, so each arrow is tried until one of them moves the
  // focus away from the first.
  for (const key of ['ArrowRight', 'ArrowLeft', 'ArrowUp', 'ArrowDown']) {
    if (document.activeElement === first) await userEvent.keyboard(`{${key}}`);
  }
  const second = document.activeElement as HTMLElement;
  expect(second.getAttribute('aria-label')).toMatch(/^Messages: /);
  expect(second).not.toBe(first);
  await userEvent.keyboard('{Enter}');
  expect(second.getAttribute('aria-pressed')).toBe('true');
  // The next Tab leaves the map at once, because the other memories have a tabIndex of -1.
  await userEvent.keyboard('{Tab}');
  await expect.element(button('Zoom in')).toHaveFocus();
  // Going back from inside the card removes the focused button, so the focus has to return to the
  // memory that was chosen.
  document.querySelector<HTMLElement>('.memory-card button')?.focus();
  runBack();
  expect(document.activeElement).toBe(second);
});

test('the wheel zooms the map and leaves the page where it is', async () => {
  await render(screenOf());
  const map = page.getByRole('group', { name: 'Interactive memory network' }).element();
  // The event must be cancelable for defaultPrevented to turn true, and a passive listener could
  // not cancel it. React listens for the wheel passively at its root.
  const wheel = new WheelEvent('wheel', { deltaY: -100, bubbles: true, cancelable: true });
  map.dispatchEvent(wheel);
  expect(wheel.defaultPrevented).toBe(true);
});

test('where the browser refuses the screen, the map takes the window and keeps what is chosen', async () => {
  vi.spyOn(HTMLElement.prototype, 'requestFullscreen').mockRejectedValue(new TypeError('refused'));
  await render(screenOf());
  await button('Decisions: Meet at the north gate').click();
  await button('Full screen').click();
  // The element is kept in a variable because it is moved within the document, and the last check
  // asks for the parent of this very element.
  const work = document.querySelector('.memory-work') as HTMLElement;
  await expect.poll(() => work.clientWidth).toBe(innerWidth);
  await expect.element(button('Decisions: Meet at the north gate')).toBeVisible();
  await expect
    .element(button('Decisions: Meet at the north gate'))
    .toHaveAttribute('aria-pressed', 'true');
  await button('Exit full screen').click();
  await expect.poll(() => work.parentElement).not.toBe(document.body);
});

test('in Persian, the map calls oneself by a Persian word', async () => {
  await loadPersian();
  setLanguage('fa');
  // One real record is taken and its sender replaced by "You", the name that the view translates.
  // The kind in front stays "People" even in Persian.
  const [said] = conversation(7, ['Hello']).memoryRecords ?? [];
  const own = { ...conversation(7, []), memoryRecords: said ? [{ ...said, sender: 'You' }] : [] };
  await render(screenOf({ graph: graphOf(own) }));
  await expect.element(button('People: شما')).toBeVisible();
});

test('a new map keeps what is chosen for as long as that is remembered', async () => {
  const screen = await render(screenOf());
  await button('Decisions: Meet at the north gate').click();
  const first = graph.nodes.length;
  // Message 2 decides the same thing in the grown conversation, so the memory keeps its id. The
  // differing node counts prove that the two graphs are not alike.
  const grown = graphOf(conversation(7, ['Hello', 'We decided to meet at the north gate', 'Hi']));
  expect(grown.nodes.length).not.toBe(first);
  await screen.rerender(screenOf({ graph: grown }));
  await expect.element(page.getByText('Source context')).toBeVisible();
  await screen.rerender(screenOf({ graph: graphOf(conversation(7, ['Hello'])) }));
  await expect.element(page.getByText('Follow a thought')).toBeVisible();
});
