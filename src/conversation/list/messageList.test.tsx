/*
 * Shows MessageList in a real browser and checks what a person gets to see, often by where rows
 * stand in pixels. Ada reads and Bea usually writes: helpers send messages through the test
 * server, open renders the list, and the tests scroll, press, or change the message store and the
 * query cache. Those two outlive a test, so the tests create conversations of their own. What a
 * test holds back, refuses or stubs would reach the next one as well, so it has to be used up or
 * lifted.
 */
import '@/appearance/styles.css';
import { QueryClientProvider } from '@tanstack/react-query';
import { Link, MemoryRouter } from 'react-router';
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest';
import { cdp, page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { queryClient } from '@/api/queryClient';
import { queryKeys } from '@/api/queryKeys';
import type { ChatMessage, MessagePage } from '@/contract/messages';
import { showBranch } from '@/conversation/categories/activeBranchStore';
import { encodePrivateControlPayload } from '@/crypto/protocol/privatePayload';
import { writePlaintext } from '@/crypto/vault/plaintextStore';
import { sendPageEvent } from '@/lib/pageEvents';
import { getDialogs } from '@/messaging/api/dialogs';
import { deleteMessageRest, getMessages } from '@/messaging/api/messages';
import { saveContact } from '@/messaging/api/people';
import { useChatUiStore } from '@/messaging/drafts/chatUiStore';
import { emptyDialogEntry, useMessageStore } from '@/messaging/store/messageStore';
import { installBackNavigation } from '@/page/backNavigation';
import { useHiddenMessagesStore } from '@/preferences/hiddenMessagesStore';
import {
  addTestMessages,
  createTestChannel,
  createTestDialog,
  createTestGroup,
} from '@/testing/conversations';
import { meetPeople, notices, part } from '@/testing/device';
import { deliver, writeMessage } from '@/testing/encryptedMessages';
import { testMessage } from '@/testing/messages';
import { holdRequests, serve, whenQuiet } from '@/testing/network';
import { actAs, type Person, registerPerson } from '@/testing/people';
import { controlServer } from '@/testing/world';
import { jumpToMessage } from './jumpToMessage';
import { MessageList } from './MessageList';

let ada: Person;
let bea: Person;

beforeAll(async () => {
  document.documentElement.dataset.motion = 'off';
  // Rows are probed at the point 400, 300, which this size makes the middle of the page.
  await page.viewport(800, 600);
  [ada, bea] = await meetPeople();
});
// A test that fails without a network must not take it from those after it.
afterEach(() => vi.restoreAllMocks());
afterAll(part);

/**
 * With a query, the address can be changed without touching its message: one link adds a second
 * parameter, the other goes back to the query itself. The fixed 600 pixels are what the distances
 * in the tests are measured against: 700 up puts the newest message out of sight.
 */
const open = (dialogId: number, isDirect = false, isReadOnly = false, query = '') =>
  render(
    <QueryClientProvider client={queryClient}>
      <MemoryRouter initialEntries={[`/${query}`]}>
        {query && <Link to={`${query}&feature=memory`}>Shared memory</Link>}
        {query && <Link to={query}>Close it</Link>}
        <main className="flex flex-col" style={{ height: 600 }}>
          <MessageList
            dialogId={dialogId}
            isDirect={isDirect}
            isReadOnly={isReadOnly}
            canModerate={false}
          />
        </main>
      </MemoryRouter>
    </QueryClientProvider>,
  );

const list = () => document.querySelector('[data-chat-scroll]') as HTMLElement;
/** With what tells the list that it is a person who scrolls, and no row that gets its height. */
const scrollUp = (distance: number) => {
  // A wheel event made by a script scrolls nothing by itself, so the distance is taken off by
  // hand. The event comes first, because a list that is taken hold of may give up its held height
  // and change scrollTop.
  list().dispatchEvent(new WheelEvent('wheel', { bubbles: true, deltaY: -distance }));
  list().scrollTop -= distance;
};
/** Where a script has scrolled, browsers do not keep the reader's place. */
async function turnWheel(distance: number, over: Element = list()): Promise<void> {
  const { scrollTop } = list();
  // The protocol counts from the corner of the outermost page, while this one may stand in a
  // frame: with the frame at 100 and a list 800 wide at 0, the wheel turns at 500. Without a
  // frame, the empty rectangle adds 0.
  const shown = window.frameElement?.getBoundingClientRect() ?? new DOMRect();
  const { x, y, width, height } = over.getBoundingClientRect();
  const at = { x: shown.x + x + width / 2, y: shown.y + y + height / 2 };
  const wheel = { type: 'mouseWheel', ...at, deltaX: 0, deltaY: distance } as const;
  await cdp().send('Input.dispatchMouseEvent', wheel);
  // At rest means the same place twice, three frames apart, and another than at the start. Without
  // the last condition, a wheel that has not taken effect yet would count as done. Where the list
  // has nowhere to go, the poll therefore runs out of time.
  let places = [scrollTop];
  const isAtRest = async () => {
    await frames();
    places = [list().scrollTop, ...places].slice(0, 2);
    return places[0] === places[1] && places[0] !== scrollTop;
  };
  await expect.poll(isAtRest).toBe(true);
}
/**
 * The blank, comma or word boundary after a number in the patterns keeps 'Bag 1' from matching
 * 'Bag 10'.
 */
const row = (name: string | RegExp) => page.getByRole('article', { name });
const topOf = (name: string | RegExp) =>
  Math.round(row(name).element().getBoundingClientRect().top);
const frames = async (count = 3) => {
  for (let i = 0; i < count; i += 1) await new Promise((resolve) => requestAnimationFrame(resolve));
};

/** What a person sees: within a frame, rows may be elsewhere for a moment. */
const painted = async () => {
  // Callbacks for a frame run before its layout is final: resize observers may still move rows
  // after them. The timeout comes once that is over.
  await frames(1);
  await new Promise((resolve) => setTimeout(resolve));
};

/**
 * The texts are numbered from 1, so the highest number is the newest message.
 */
async function createTalk(count: number): Promise<number> {
  const dialogId = await createTestChannel([bea.userId, ada.userId], 'Trail news');
  const texts = Array.from({ length: count }, (_, n) => `Bag ${n + 1} is packed`);
  await addTestMessages(dialogId, bea.userId, texts);
  return dialogId;
}

test('a reader further up is left alone, and one press leads to the very end', async () => {
  const dialogId = await createTalk(50);
  const screen = await open(dialogId);
  await expect.element(row(/Bag 50 /)).toBeInViewport();

  // At the end, what arrives comes into view.
  await addTestMessages(dialogId, bea.userId, ['And the map']);
  await expect.element(row(/And the map/)).toBeInViewport();

  // More than the height of the list, so the newest message leaves the screen and what arrives
  // must no longer pull the list down.
  await turnWheel(-700);
  await frames();
  const [first] = [...document.querySelectorAll<HTMLElement>('[data-message-row]')].filter(
    (element) => element.getBoundingClientRect().top > 0,
  );
  await painted();
  const before = first?.getBoundingClientRect().top;
  for (const text of ['One more', 'And another']) {
    await addTestMessages(dialogId, bea.userId, [text]);
    // The store is asked and not the screen, since rows this far below the reader may not be
    // drawn.
    await expect
      .poll(() => useMessageStore.getState().byDialog[dialogId]?.items.at(-1)?.content)
      .toBe(text);
  }
  // Two and not three: the map arrived while the reader was at the end.
  const jump = page.getByRole('button', { name: 'Jump to 2 new messages' });
  await expect.element(jump).toBeVisible();
  await painted();
  expect(first?.getBoundingClientRect().top).toBeCloseTo(before ?? 0, 0);
  const { scrollTop } = list();
  // The button lies over the list, and a wheel turned there has to scroll the list all the same.
  await turnWheel(-100, jump.element());
  expect(list().scrollTop).toBeLessThan(scrollTop);
  await jump.click();
  await expect.element(row(/And another/)).toBeInViewport();
  await expect.element(jump).not.toBeInTheDocument();

  // The place is the same later, though others have written.
  await jumpToMessage(
    Number(
      row(/Bag 20 /)
        .element()
        .closest<HTMLElement>('[data-mid]')?.dataset.mid,
    ),
    dialogId,
  );
  await frames(20);
  // Far from the screen nothing is drawn.
  await expect.element(page.getByText('Unread messages')).toBeInTheDocument();
  const place = topOf(/Bag 20 /);
  await screen.unmount();
  // More than a page, so that nobody knows at first what came between.
  const news = Array.from({ length: 70 }, (_, n) => `Hut ${n + 1} is open`);
  await addTestMessages(dialogId, bea.userId, news);
  // Makes the client look as if it had missed the news: they leave the store, and a syncedAt of 0
  // lies as far back as can be. The dialogs are fetched afresh because the number of unread
  // messages comes with them.
  useMessageStore.setState(({ byDialog }) => {
    const { [dialogId]: entry = emptyDialogEntry } = byDialog;
    const items = entry.items.filter(({ content }) => !news.includes(content));
    return { byDialog: { ...byDialog, [dialogId]: { ...entry, items, syncedAt: 0 } } };
  });
  queryClient.setQueryData(queryKeys.dialogs, await getDialogs());
  await open(dialogId);
  await expect.element(row(/Bag 20 /)).toBeInViewport();
  await expect.element(page.getByRole('button', { name: 'Jump to 70 new messages' })).toBeVisible();
  await frames(20);
  // Both places are rounded, so they may differ by one pixel without anything having moved.
  expect(Math.abs(topOf(/Bag 20 /) - place)).toBeLessThan(2);
});

// With 'none' the browser corrects nothing and the list has to do it alone; with 'auto' both
// could, and a double correction would show as a jump as well.
test.each([
  ['auto', false],
  ['none', false],
  ['auto', true],
  ['none', true],
])(
  'older messages come in unnoticed, with the help of the browser: %s; into a gap: %s',
  async (overflowAnchor, hasGap) => {
    const dialogId = await createTalk(140);
    if (hasGap) {
      const { messages } = await getMessages(dialogId, { limit: 140 });
      // Messages come oldest first, so index 40 is Bag 41, and the twenty before it are 21 to 40.
      // With just these saved, the newest page comes in after a hole.
      const beforeId = messages[40]?.id;
      const saved = await getMessages(dialogId, { limit: 20, beforeId });
      useMessageStore.getState().setInitial(dialogId, saved);
      useMessageStore.setState(({ byDialog }) => {
        const { [dialogId]: entry = emptyDialogEntry } = byDialog;
        return { byDialog: { ...byDialog, [dialogId]: { ...entry, syncedAt: 0 } } };
      });
    }
    queryClient.setQueryData(queryKeys.dialogs, await getDialogs());
    // It has to be in the page before the list opens, as ListScroll reads overflow-anchor once, in
    // its constructor.
    const style = document.createElement('style');
    style.textContent = `.message-scroll { overflow-anchor: ${overflowAnchor} }`;
    document.head.append(style);
    await open(dialogId);
    await expect.element(row(/Bag 140 /)).toBeInViewport();
    const loaded = () => useMessageStore.getState().byDialog[dialogId]?.items.length;
    let jumps = 0;
    // Further with each step, it would overtake the pages; less far, a busy machine needs longer than a test has.
    for (let step = 0; step < 130 && loaded() !== 140; step += 1) {
      scrollUp(60);
      await painted();
      // The row in the middle is measured before and after the requests have come to rest. One
      // that was taken out of the page meanwhile would measure 0, and so would usually count as
      // moved too.
      const read = document.elementFromPoint(400, 300)?.closest('[data-mid]');
      const before = read?.getBoundingClientRect().top ?? 0;
      // Nobody gets as far as the first row, which looks different then, before the page is there.
      await whenQuiet();
      await painted();
      if (Math.abs((read?.getBoundingClientRect().top ?? before) - before) > 1) jumps += 1;
    }
    style.remove();
    // The number loaded is checked as well: a list that fetched nothing would have no jumps
    // either.
    expect({ loaded: loaded(), jumps }).toEqual({ loaded: 140, jumps: 0 });
    // What comes in meanwhile stands above the place that was reached.
    const isAtStart = async () => {
      // Far more than there is; the browser stops at 0. It is repeated, because a page that comes
      // in above puts the reader below the top again.
      scrollUp(20_000);
      await painted();
      return list().scrollTop === 0 && row(/Bag 1 /).query() !== null;
    };
    await expect.poll(isAtStart).toBe(true);
    // All were unread when the conversation was opened.
    const line = () => document.querySelector('[role="separator"]');
    // The line has to stand right before Bag 1, the oldest unread message, though that one was
    // among the last to be loaded.
    await expect
      .poll(() => line()?.nextElementSibling?.contains(row(/Bag 1 /).element()))
      .toBe(true);
  },
);

/**
 * Writes the folder into the query cache, where the list finds it without the server, and then
 * shows it. A second call for the same conversation replaces the first folder.
 */
function openFolder(dialogId: number, messageIds: readonly number[]): void {
  const folder = { id: 'tents', name: 'Tents', messageIds };
  queryClient.setQueryData(['ai-categories', dialogId], { document: { categories: [folder] } });
  showBranch(dialogId, 'tents');
}

const emptyFolder = page.getByText('Nothing in this folder yet');

test('a folder fetches its messages from far back, older ones as somebody scrolls up', async () => {
  const dialogId = await createTestChannel([bea.userId, ada.userId], 'Trail news');
  const texts = Array.from({ length: 200 }, (_, n) => `Bag ${n + 1} is packed`);
  const ids = await addTestMessages(dialogId, bea.userId, texts);
  await open(dialogId);
  await expect.element(row(/Bag 200 /)).toBeInViewport();
  await turnWheel(-700);
  await whenQuiet();
  // Kept for the end of the test: after the folder is left, this row must stand at the same pixel.
  const place = topOf(/Bag 175 /);
  // Fifty messages, Bag 1, 3, 5 and so on up to 99, far above what is on the screen.
  const filed = ids.filter((_, place) => place % 2 === 0 && place < 100);
  // Holding the requests keeps the folder in the moment when it has nothing to show yet, which
  // must look busy and not empty.
  const release = holdRequests('/api/chat/messages/');
  openFolder(dialogId, filed);
  await expect.element(row(/Bag 200 /)).not.toBeInTheDocument();
  // The day that was being read a moment before.
  expect(document.querySelector('.day-chip[data-shown]')).toBeNull();
  expect(list().querySelector('[aria-busy]')).not.toBeNull();
  expect(emptyFolder.query()).toBeNull();
  release();
  await expect.element(row(/Bag 99 /)).toBeInViewport();
  await whenQuiet();
  const loaded = () => useMessageStore.getState().byDialog[dialogId]?.items ?? [];
  // Fewer than the number the loop waits for, so that scrolling still has something to fetch.
  expect(loaded().length).toBeLessThan(150);

  let jumps = 0;
  for (let step = 0; step < 100 && loaded().length < 150; step += 1) {
    scrollUp(60);
    await painted();
    const read = document.elementFromPoint(400, 300)?.closest('[data-mid]');
    const before = read?.getBoundingClientRect().top ?? 0;
    await whenQuiet();
    await painted();
    if (Math.abs((read?.getBoundingClientRect().top ?? before) - before) > 1) jumps += 1;
    // Messages that stand next to each other in a folder were not sent next to each other, and
    // that is no hole.
    expect(list().querySelector('.missing-messages')).toBeNull();
  }
  expect({ loaded: loaded().length, jumps }).toEqual({ loaded: 150, jumps: 0 });

  // Whoever leaves the folder is where they were before, and what it has fetched leaves no gaps there.
  showBranch(dialogId, null);
  await expect.element(row(/Bag 175 /)).toBeInViewport();
  expect(topOf(/Bag 175 /)).toBe(place);
  expect(row(/Bag 99 /).query()).toBeNull();
  expect(list().querySelector('.missing-messages')).toBeNull();
  // Index 30 of the filed ones is Bag 61. Bag 62 was not filed, so seeing it too shows that the
  // jump has loaded the conversation around its goal.
  await jumpToMessage(filed[30] ?? 0, dialogId);
  await expect.element(row(/Bag 61 /)).toBeInViewport();
  await expect.element(row(/Bag 62 /)).toBeInViewport();
});

test('a folder is empty when nobody can have its messages, and not before that is known', async () => {
  const other = await createTalk(1);
  // A folder may name messages that the list must not show in it: some of another conversation,
  // one that was deleted, and one that is hidden on this device.
  const elsewhere = (await getMessages(other)).messages.map(({ id }) => id);
  const dialogId = await createTestChannel([bea.userId, ada.userId], 'Trail news');
  const [gone = 0, hidden = 0] = await addTestMessages(dialogId, ada.userId, ['Late', 'Tired']);
  await deleteMessageRest(gone);
  useHiddenMessagesStore.getState().hide(hidden);
  const [kept = 0] = await addTestMessages(dialogId, bea.userId, ['The tent is dry']);
  // So many that the list has not fetched what is before them, however fast it is.
  const texts = Array.from({ length: 200 }, (_, n) => `Bag ${n + 1} is packed`);
  await addTestMessages(dialogId, bea.userId, texts);
  await open(dialogId);
  await expect.element(row(/Bag 200 /)).toBeInViewport();

  // The browser says that it is offline, and requests fail with the kind of error that fetch gives
  // without a network. So the folder cannot find out yet whether its messages exist.
  vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false);
  vi.spyOn(window, 'fetch').mockRejectedValue(new TypeError());
  openFolder(dialogId, [...elsewhere, gone, hidden, kept]);
  await expect
    .element(page.getByText('You appear to be offline. Check your connection and try again.'))
    .toBeVisible();
  expect(emptyFolder.query()).toBeNull();
  // Both mocks have to go before the press, or trying again would fail as before.
  vi.restoreAllMocks();
  await page.getByRole('button', { name: 'Try again' }).click();
  await expect.element(row(/The tent is dry/)).toBeVisible();
  // One row for the whole folder: the ids that cannot be shown leave nothing behind.
  await expect.element(page.getByRole('article')).toHaveLength(1);

  // The same folder without the one message that can be had. This time the answer can be known,
  // and it is empty.
  openFolder(dialogId, [...elsewhere, gone, hidden]);
  await expect.element(emptyFolder).toBeVisible();
});

test('without a network, a jump leads out of the folder that hides its goal', async () => {
  const dialogId = await createTalk(5);
  await open(dialogId);
  await expect.element(row(/Bag 5 /)).toBeInViewport();
  // The conversation is short enough to be loaded whole, so the goal is in the store already and
  // the jump can do without the server, which refuses below.
  const goal = useMessageStore.getState().byDialog[dialogId]?.items[0]?.id ?? 0;
  openFolder(dialogId, []);
  await expect.element(row(/Bag 1 /)).not.toBeInTheDocument();
  await expect.element(emptyFolder).toBeVisible();
  const path = '/api/chat/messages';
  await controlServer({ fault: { path, kind: 'refuse', status: 503, times: 9 } });
  expect(await jumpToMessage(goal, dialogId)).toBe(true);
  await expect.element(row(/Bag 1 /)).toBeInViewport();
  // Refusals that were not used up would hit the tests after this one.
  await controlServer({ clear: true });
});

test('each change of the address leads to its message again, but out of no folder; one that is gone is told once', async () => {
  const dialogId = await createTalk(50);
  const [first] = (await getMessages(dialogId)).messages;
  // Emptied in place, as the array belongs to the device helpers and they go on filling it.
  notices.length = 0;
  const screen = await open(dialogId, false, false, `?message=${first?.id}`);
  await expect.element(row(/Bag 1 /)).toBeInViewport();
  await screen.getByRole('button', { name: /latest messages|new message/ }).click();
  await expect.element(row(/Bag 50 /)).toBeInViewport();
  // The message in the address is the same as before; the change alone has to lead back to it.
  await screen.getByRole('link', { name: 'Shared memory' }).click();
  await expect.element(row(/Bag 1 /)).toBeInViewport();
  const folder = { id: 'tents', name: 'Tents', messageIds: [] };
  queryClient.setQueryData(['ai-categories', dialogId], { document: { categories: [folder] } });
  showBranch(dialogId, 'tents');
  const isEmpty = page.getByText('Nothing in this folder yet');
  await expect.element(isEmpty).toBeVisible();
  await screen.getByRole('link', { name: 'Close it' }).click();
  // That nothing happens cannot be polled for, so a wrong jump gets ten frames to show itself.
  await frames(10);
  await expect.element(isEmpty).toBeVisible();
  expect(notices).toEqual([]);
  await screen.unmount();

  // The address changes again before the server has said so.
  const path = '/api/chat/messages/999999';
  // Half a second of delay leaves time to press the link while the first answer is still out.
  // However many answers follow, one notice is expected.
  await controlServer({ fault: { path, times: 2, kind: 'delay', ms: 500 } });
  const gone = await open(dialogId, false, false, '?message=999999');
  await gone.getByRole('link', { name: 'Shared memory' }).click();
  const isTold = [expect.stringContaining('Message is unavailable')];
  await expect.poll(() => notices).toEqual(isTold);
  await gone.getByRole('link', { name: 'Close it' }).click();
  await frames(10);
  expect(notices).toEqual(isTold);
});

test('a first page that failed can be asked for again', async () => {
  const dialogId = await createTalk(1);
  const path = `/api/chat/dialogs/${dialogId}/messages`;
  // News of the conversation may ask for it as well.
  await controlServer({ fault: { path, times: 99, kind: 'refuse', status: 500 } });
  await open(dialogId);
  const retry = page.getByRole('button', { name: 'Try again' });
  await expect.element(retry).toBeVisible();
  // The order matters: 99 refusals outlast whatever asks in the meantime, so the retry can succeed
  // after this and not before.
  await controlServer({ clear: true });
  await retry.click();
  await expect.element(row(/Bag 1 /)).toBeVisible();
});

test('messages take the place of what stood there for them, and nothing blinks in between', async () => {
  const dialogId = await createTalk(3);
  const release = holdRequests(`/api/chat/dialogs/${dialogId}/messages`);
  await open(dialogId);
  // The element is compared by identity at the end: another one with the same content would not
  // do.
  const place = () => document.querySelector('.message-list');
  const before = place();
  expect(before?.querySelector('[aria-busy]')).not.toBeNull();
  release();
  await expect.element(row(/Bag 3 /)).toBeVisible();
  // A new element would fade in from nothing.
  expect(place()).toBe(before);
});

test('only what was on the screen is reported as read', async () => {
  // The page under test may not have the focus of the window; with this, the result does not
  // depend on it.
  vi.spyOn(document, 'hasFocus').mockReturnValue(true);
  const dialogId = await createTalk(40);
  // Asks the server, since the client could count differently from what it has reported.
  const unread = async () =>
    (await getDialogs()).find((dialog) => dialog.dialogId === dialogId)?.unreadCount;
  await open(dialogId);
  await expect.poll(unread).toBe(0);
  scrollUp(700);
  await frames();
  await addTestMessages(dialogId, bea.userId, ['Are you there?']);
  await expect.element(page.getByRole('button', { name: 'Jump to 1 new message' })).toBeVisible();
  // The button shows that the message has reached the list. Had it been reported as read though
  // nobody saw it, the server would say 0.
  expect(await unread()).toBe(1);
  await page.getByRole('button', { name: 'Jump to 1 new message' }).click();
  await expect.poll(unread).toBe(0);
});

test('a call that was declined is nothing unread', async () => {
  const dialogId = await createTestDialog(ada.userId, bea.userId);
  // Two calls that differ in nothing but their status, so that alone decides on which side of the
  // unread line they stand.
  const calls = ['declined', 'missed'].map((status) => ({
    type: 'call' as const,
    payload: JSON.stringify({ callType: 'voice', status }),
    e2eeEncrypted: false,
  }));
  await addTestMessages(dialogId, bea.userId, calls);
  await open(dialogId, true);
  await expect.element(page.getByText('Unread messages')).toBeInTheDocument();
  const unread = page.getByText('Unread messages').element();
  // True where the text comes after the unread line in the document: the declined call stands
  // before it, the missed one behind it.
  const isBefore = (text: string) =>
    unread.compareDocumentPosition(page.getByText(text).element()) ===
    Node.DOCUMENT_POSITION_FOLLOWING;
  expect(['Voice call declined', 'Missed Voice call'].map(isBefore)).toEqual([false, true]);
});

test('an encrypted reaction is no message, and takes effect without a row of its own', async () => {
  const dialogId = await createTestDialog(ada.userId, bea.userId);
  const words = await deliver(
    dialogId,
    bea,
    ada,
    await writeMessage(bea, ada, 'The trail is open'),
  );
  // It travels as one more encrypted message. What it is and which message it belongs to stand in
  // the encrypted part, so this is known after decryption at the earliest.
  const reaction = encodePrivateControlPayload({
    kind: 'reaction',
    targetMessageId: words.id,
    emoji: '❤️',
    active: true,
    at: Date.now(),
  });
  await deliver(dialogId, bea, ada, await writeMessage(bea, ada, reaction));
  queryClient.setQueryData(queryKeys.dialogs, await getDialogs());
  await open(dialogId, true);
  await expect.element(page.getByRole('button', { name: '❤️ 1' })).toBeVisible();
  expect(page.getByRole('article').elements()).toHaveLength(1);
});

test('what arrives encrypted is told to a screen reader as well', async () => {
  const dialogId = await createTestDialog(ada.userId, bea.userId);
  const first = await writeMessage(bea, ada, 'The hut is full');
  // Written before the list opens, so that after the quiet nothing is left but its arrival.
  const next = await writeMessage(bea, ada, 'Bring a lamp');
  await deliver(dialogId, bea, ada, first);
  await open(dialogId, true);
  await expect.element(row(/The hut is full/)).toBeVisible();
  // What comes before the conversation has been read from the server is no news.
  await whenQuiet();
  await addTestMessages(dialogId, bea.userId, [next]);
  // The colon belongs to what is announced; in the names of the rows, a comma follows the sender.
  await expect.element(page.getByText(': Bring a lamp')).toBeInTheDocument();
});

test('what others write is told also while a message of one’s own waits to be sent', async () => {
  const dialogId = await createTalk(1);
  await open(dialogId);
  await expect.element(row(/Bag 1 /)).toBeVisible();
  await whenQuiet();
  const waiting = testMessage({ id: -1, dialogId, senderId: ada.userId, content: 'On my way' });
  // Dated a minute ahead, so it stays last when Bea's message comes in. Looking at nothing but the
  // last message of the list would miss hers.
  const sending = { ...waiting, createdAt: new Date(Date.now() + 60_000).toISOString() };
  useMessageStore.getState().addOptimistic(dialogId, { ...sending, _status: 'sending' });
  await expect.element(row(/On my way/)).toBeVisible();
  await addTestMessages(dialogId, bea.userId, ['Bring a lamp']);
  await expect.element(row(/Bring a lamp/)).toBeVisible();
  await expect.element(page.getByText(': Bring a lamp')).toBeInTheDocument();
});

test('who has joined later is not kept waiting for what was said before', async () => {
  const dialogId = await createTestGroup([bea.userId, ada.userId]);
  const content = JSON.stringify({ v: 1, d: 'unknown', i: 0, c: '', s: '' });
  const sealed = { content, e2eeEncrypted: true, e2eeProtocol: 'OGS1' as const };
  // Set back by a minute, the server dates the first message before Ada was in the group. The
  // second has the same content and cannot be read either, so the date alone decides which
  // explanation a row gives.
  await controlServer({ moveClock: -60_000 });
  await addTestMessages(dialogId, bea.userId, [sealed]);
  await controlServer({ moveClock: 60_000 });
  await addTestMessages(dialogId, bea.userId, [sealed]);
  await open(dialogId);
  await expect.element(row(/Sent before you joined/)).toBeVisible();
  await expect.element(row(/Waiting for the sender’s encryption key/)).toBeVisible();
});

/** As on a device that has read all of them. */
async function createPrivateTalk(count: number): Promise<{ dialogId: number; ids: number[] }> {
  const cleo = await registerPerson();
  const dialogId = await createTestDialog(ada.userId, cleo.userId);
  const sealed = await writeMessage(cleo, ada, 'hello');
  await actAs(ada);
  // One sealed message serves for all of them, with its content replaced by a number that cannot
  // be decrypted. What the rows show can therefore come from the texts stored below and not from
  // the messages.
  const ids = await addTestMessages(
    dialogId,
    cleo.userId,
    Array.from({ length: count }, (_, n) => ({ ...sealed, content: `${n}`, operationId: `${n}` })),
  );
  // The last argument repeats the content that was sent under this id, which counts from 0, while
  // the text counts from 1: content 0 belongs to Bag 1.
  await Promise.all(
    ids.map((id, n) => writePlaintext(ada.userId, dialogId, id, `Bag ${n + 1}`, `${n}`)),
  );
  return { dialogId, ids };
}

test('after a reload the place is the same, though the device has only newer messages', async () => {
  const send = window.fetch.bind(window);
  const dialogId = await createTestChannel([bea.userId, ada.userId], 'Trail news');
  const texts = Array.from({ length: 260 }, (_, n) => `Bag ${n + 1} is packed`);
  const ids = await addTestMessages(dialogId, bea.userId, texts);
  const screen = await open(dialogId);
  await expect.element(row(/Bag 260 /)).toBeInViewport();
  // Index 19 is Bag 20, with 240 messages after it, so its surroundings do not come with the
  // newest page.
  await jumpToMessage(ids[19] ?? 0, dialogId);
  await expect.element(row(/Bag 21 /)).toBeInViewport();
  await frames(20);
  const place = topOf(/Bag 20 /);
  await screen.unmount();
  // The messages in memory are gone, as after a reload, and the place has to be found again from
  // what outlives them.
  useMessageStore.getState().clearDialog(dialogId);
  const later = await open(dialogId);
  await expect.element(row(/Bag 20 /)).toBeInViewport();
  await expect.element(row(/Bag 21 /)).toBeInViewport();
  await frames(20);
  expect(Math.abs(topOf(/Bag 20 /) - place)).toBeLessThan(2);
  await later.unmount();

  // Where what follows it cannot be had, the newest messages are there.
  useMessageStore.getState().clearDialog(dialogId);
  // Refuses requests that ask for what came since a certain point and passes on the others, so the
  // newest page can still be had.
  vi.stubGlobal('fetch', (input: string, init?: RequestInit) =>
    input.includes('since=') ? Promise.reject(new TypeError()) : send(input, init),
  );
  await open(dialogId);
  await expect.element(row(/Bag 260 /)).toBeInViewport();
  // The hook after each test restores spies, but not globals that were stubbed.
  vi.unstubAllGlobals();
});

test('after a start the place is the same, though the texts have to be read first', async () => {
  const { dialogId, ids } = await createPrivateTalk(40);
  const screen = await open(dialogId, true);
  // The stored texts are just 'Bag 40', so a comma follows the number in the name of the row,
  // where the channel tests have a blank.
  await expect.element(row(/Bag 40,/)).toBeInViewport();
  await jumpToMessage(ids[9] ?? 0, dialogId);
  await frames(20);
  const place = topOf(/Bag 10,/);
  await screen.unmount();
  // The texts have to be read from the device again after this, and rows that get them late could
  // push Bag 10 away.
  sendPageEvent('osmire:e2ee-epoch-changed');
  await open(dialogId, true);
  await expect.element(row(/Bag 10,/)).toBeInViewport();
  await frames(20);
  expect(Math.abs(topOf(/Bag 10,/) - place)).toBeLessThan(2);
});

test.each([
  ['in private', true],
  ['in a group', false],
])(
  'a jump reaches what is not loaded, and its neighbours come in around it: %s',
  async (_, isDirect) => {
    const { dialogId, ids } = isDirect
      ? await createPrivateTalk(300)
      : { dialogId: await createTalk(300), ids: [] };
    await open(dialogId, isDirect);
    await expect.element(row(/Bag 300\b/)).toBeInViewport();
    const last = useMessageStore.getState().byDialog[dialogId]?.items.at(-1)?.id ?? 0;
    // In private the ids are known. In the group they are counted back from the newest: Bag 300
    // has the last id, so Bag 100 has last - 200, which needs ids without gaps.
    const idOf = (bag: number) => ids[bag - 1] ?? last - 300 + bag;

    expect(await jumpToMessage(idOf(100), dialogId)).toBe(true);
    await expect.element(row(/Bag 100\b/)).toBeInViewport();
    const place = topOf(/Bag 100\b/);
    // Neighbours on both sides have to be there before the place is measured again, since it is
    // their arrival that could move it.
    await expect.element(row(/Bag 99\b/)).toBeInTheDocument();
    await expect.element(row(/Bag 101\b/)).toBeInViewport();
    await frames(20);
    expect(Math.abs(topOf(/Bag 100\b/) - place)).toBeLessThan(2);
    // The hole is where nobody looks.
    expect(useMessageStore.getState().byDialog[dialogId]?.items.length).toBeLessThan(300);

    // Whoever reads on meets all of them, in order.
    const bags = () =>
      [...document.querySelectorAll('[data-message-row]')].map((element) =>
        Number(/Bag (\d+)/.exec(element.ariaLabel ?? '')?.[1]),
      );
    // Down in steps of 300 pixels until Bag 290 is drawn. The loop also ends after 400 steps
    // without it, so the goal is checked once more below.
    for (let step = 0; step < 400 && !bags().includes(290); step += 1) {
      list().dispatchEvent(new WheelEvent('wheel', { bubbles: true, deltaY: 300 }));
      list().scrollTop += 300;
      await painted();
      // While a hole is on the page, the numbers may leap over it.
      if (document.querySelector('.missing-messages') !== null) continue;
      const shown = bags();
      // From the first row drawn, the numbers must go up by one, as in 98, 99, 100. A page that
      // came in twice or at the wrong place would break that.
      expect(shown).toEqual(shown.map((_, place) => (shown[0] ?? 0) + place));
    }
    expect(bags()).toContain(290);
  },
);

test('a jump outlives one failed request, and calls no message gone because the line is', async () => {
  const dialogId = await createTalk(300);
  await open(dialogId);
  await expect.element(row(/Bag 300 /)).toBeInViewport();
  const last = useMessageStore.getState().byDialog[dialogId]?.items.at(-1)?.id ?? 0;
  const fault = {
    path: '/api/chat/messages/',
    method: 'GET',
    kind: 'refuse',
    status: 503,
  } as const;

  // One refusal and then answers: the jump has to ask again by itself. Counted back from Bag 300,
  // its goal is Bag 10.
  await controlServer({ fault: { ...fault, times: 1 } });
  expect(await jumpToMessage(last - 290, dialogId)).toBe(true);
  await expect.element(row(/Bag 10 /)).toBeInViewport();

  notices.length = 0;
  await controlServer({ fault: { ...fault, times: 9 } });
  // The jump answers true here too, so it is the notice that tells of the failure, and it must
  // speak of loading and not of a message that is unavailable.
  expect(await jumpToMessage(last - 150, dialogId)).toBe(true);
  expect(notices).toEqual([expect.stringContaining('Could not load the message')]);
  await controlServer({ clear: true });
});

test('the list is one stop of the Tab key, with arrow keys inside', async () => {
  const dialogId = await createTalk(3);
  await addTestMessages(dialogId, bea.userId, ['See https://trail.example and write']);
  // Three renders one after the other put the buttons before and after the list in the document,
  // which is the order that the Tab key follows.
  await render(<button type="button">Before</button>);
  await open(dialogId);
  await render(<button type="button">After</button>);
  await expect.element(row(/See https/)).toBeVisible();
  page.getByRole('button', { name: 'Before' }).element().focus();
  await userEvent.tab();
  await expect.element(row(/See https/)).toHaveFocus();
  await userEvent.keyboard('{ArrowUp}{ArrowUp}');
  await expect.element(row(/Bag 2 /)).toHaveFocus();
  await userEvent.tab();
  await expect.element(page.getByRole('button', { name: 'After' })).toHaveFocus();
  await userEvent.tab({ shift: true });
  // Coming back leads to the row that was left, not to the newest one again.
  await expect.element(row(/Bag 2 /)).toHaveFocus();
  // Two down to the last row, then right, into what can be pressed within it. Left leads out to
  // the row again, where Enter opens the menu.
  await userEvent.keyboard('{ArrowDown}{ArrowDown}{ArrowRight}');
  await expect.element(page.getByRole('link', { name: /trail.example/ })).toHaveFocus();
  await userEvent.keyboard('{ArrowLeft}{Enter}');
  const menu = page.getByRole('dialog', { name: 'Message actions' });
  await expect.element(menu.getByRole('button', { name: 'React with 👍' })).toHaveFocus();
  await userEvent.tab();
  await expect.element(menu.getByRole('button', { name: 'React with ❤️' })).toHaveFocus();
  // Tab went from one reaction to the next; the arrow down leaves them for the actions below.
  await userEvent.keyboard('{ArrowDown}');
  await expect.element(menu.getByRole('button', { name: 'Reply' })).toHaveFocus();
  await userEvent.keyboard('{Escape}');
});

test('who hears messages instead of seeing them is told what each answers, and what became of it', async () => {
  const dialogId = await createTestChannel([ada.userId, bea.userId]);
  const [asked] = await addTestMessages(dialogId, bea.userId, ['Who has the rope?']);
  // Ada's own answer, so the name of the row begins with 'You', and its description ends with what
  // became of it.
  await addTestMessages(dialogId, ada.userId, [{ content: 'Me', replyToId: asked }]);
  await open(dialogId);
  const answer = row(/^You, Me/);
  await expect
    .element(answer)
    .toHaveAccessibleDescription(/^Reply to .+: Who has the rope\? Sent$/);
  // A double click leaves a heart, which the description has to mention after the state.
  await userEvent.dblClick(answer);
  await expect.element(answer).toHaveAccessibleDescription(/ Sent ❤️ 1$/);
});

test('a message is pulled to the left to answer it, and far enough', async () => {
  const dialogId = await createTalk(1);
  await open(dialogId);
  await expect.element(row(/Bag 1 /)).toBeVisible();
  const surface = row(/Bag 1 /)
    .element()
    .querySelector('[data-message-surface]') as HTMLElement;
  // Plays a finger that goes down, half the way, the whole way, and up, and tells whether the
  // message is being answered after that. The target is cleared so that the next pull starts
  // without one.
  const pull = (dx: number, dy = 0) => {
    const send = (type: string, x: number, y: number) =>
      surface.dispatchEvent(
        new PointerEvent(type, {
          bubbles: true,
          isPrimary: true,
          pointerId: 1,
          pointerType: 'touch',
          clientX: 300 + x,
          clientY: 300 + y,
        }),
      );
    // A finger that no browser knows of cannot be held on to.
    Element.prototype.setPointerCapture = () => undefined;
    send('pointerdown', 0, 0);
    send('pointermove', dx / 2, dy);
    send('pointermove', dx, dy);
    send('pointerup', dx, dy);
    const target = useChatUiStore.getState().replyTarget;
    useChatUiStore.getState().clearComposerTargets();
    return target !== null;
  };
  // 57 pixels to the left are enough and 56 are not. To the right nothing happens, nor does it
  // when the finger goes 60 down along with the 57.
  expect([pull(-57), pull(-56), pull(57), pull(-57, 60)]).toEqual([true, false, false, false]);
});

test('a message that no row can show leaves the others on the screen', async () => {
  const dialogId = await createTalk(3);
  await open(dialogId);
  await expect.element(row(/Bag 3 /)).toBeVisible();
  const { byDialog, patchMessage } = useMessageStore.getState();
  const second = byDialog[dialogId]?.items[1]?.id ?? 0;
  // React reports an error in a row to the console, which would be noise in a test that causes it
  // on purpose.
  vi.spyOn(console, 'error').mockImplementation(() => undefined);
  // Null is nothing that the type allows for an emoji, hence the cast; it makes this one row fail
  // as it is drawn.
  patchMessage(dialogId, second, { reactions: { '👍': null } as never });
  await expect.element(page.getByText('This message cannot be shown')).toBeVisible();
  expect(page.getByRole('article').elements()).toHaveLength(2);
  // The row gets another chance when its message changes, and a deleted message is still a row:
  // three again.
  patchMessage(dialogId, second, { isDeleted: true, reactions: {} });
  await expect.poll(() => page.getByRole('article').elements()).toHaveLength(3);
  vi.restoreAllMocks();
});

test('a finger that has held a message long presses nothing in its menu as it is lifted', async () => {
  const dialogId = await createTalk(1);
  await open(dialogId);
  await expect.element(row(/Bag 1 /)).toBeVisible();
  const touch = { bubbles: true, isPrimary: true, pointerId: 1, pointerType: 'touch' };
  const surface = row(/Bag 1 /)
    .element()
    .querySelector('[data-message-surface]');
  // The finger goes down and nothing lifts it, so it is time alone that opens the menu.
  surface?.dispatchEvent(new PointerEvent('pointerdown', touch));
  const menu = page.getByRole('dialog', { name: 'Message actions' });
  await expect.element(menu).toBeVisible();
  await new Promise((resolve) => setTimeout(resolve, 500));
  surface?.dispatchEvent(new PointerEvent('pointerup', touch));
  const below = document.querySelector('.action-backdrop');
  // As the finger leaves, a browser may send a click to whatever lies under it by then, here the
  // backdrop that appeared meanwhile. The menu has to outlast that one.
  const lift = () => below?.dispatchEvent(new MouseEvent('click', { bubbles: true, detail: 1 }));
  lift();
  await frames();
  await expect.element(menu).toBeVisible();
  // A press that begins on the backdrop is a new one, and its click closes the menu.
  below?.dispatchEvent(new PointerEvent('pointerdown', touch));
  lift();
  await expect.element(menu).not.toBeInTheDocument();
});

test('the menu of a message opens again at once, and offers no answer where only others write', async () => {
  const dialogId = await createTalk(1);
  const menu = page.getByRole('dialog', { name: 'Message actions' });
  const reply = menu.getByRole('button', { name: 'Reply' });
  const uninstall = installBackNavigation();
  // Where others alone may write, the menu still opens and offers Copy, but no Reply.
  for (const isReadOnly of [false, true]) {
    const screen = await open(dialogId, false, isReadOnly);
    await expect.element(row(/Bag 1 /)).toBeVisible();
    row(/Bag 1 /)
      .element()
      .focus();
    // The second round opens the menu right after the first has closed it, with no pause for what
    // closing may leave to be done.
    for (let time = 0; time < 2; time += 1) {
      await userEvent.keyboard('{Enter}');
      await expect.element(menu.getByRole('button', { name: 'Copy' })).toBeVisible();
      expect(reply.elements()).toHaveLength(isReadOnly ? 0 : 1);
      await userEvent.keyboard('{Escape}');
      await expect.element(menu).not.toBeInTheDocument();
    }
    await screen.unmount();
  }
  uninstall();
});

test('the menu of a message opens again as soon as it is gone, also when the phone has closed it', async () => {
  const dialogId = await createTalk(1);
  const uninstall = installBackNavigation();
  await open(dialogId);
  const message = row(/Bag 1 /);
  const menu = () => document.querySelector('.action-panel');
  await expect.element(message).toBeVisible();
  message.element().focus();
  await userEvent.keyboard('{Enter}');
  await expect.poll(() => menu()?.contains(document.activeElement)).toBe(true);
  const gone = new Promise<void>((resolve) => {
    const watch = new MutationObserver(() => {
      // Watching the children of the body is enough to notice the panel leaving, and the promise
      // resolves at that very change, earlier than a poll would notice.
      if (menu()) return;
      watch.disconnect();
      resolve();
    });
    watch.observe(document.body, { childList: true });
  });
  // No press on the page: React takes its time with what can wait.
  setTimeout(() => window.__osmireBack?.());
  await gone;
  // The focus has to be back on the message by this moment, or a key pressed now would go
  // elsewhere.
  expect(document.activeElement).toBe(message.element());
  // Dispatched directly: a key from userEvent takes its way through the browser, which would give
  // the page time to catch up.
  const enter = new KeyboardEvent('keydown', { key: 'Enter', bubbles: true });
  message.element().dispatchEvent(enter);
  await expect.poll(menu).not.toBeNull();
  uninstall();
});

test('news of a message move nothing in its menu under a pointer, and come when that rests', async () => {
  const dialogId = await createTalk(1);
  await open(dialogId);
  await expect.element(row(/Bag 1 /)).toBeVisible();
  const change = (news: Partial<ChatMessage>) =>
    useMessageStore.setState(({ byDialog }) => {
      const { [dialogId]: entry = emptyDialogEntry } = byDialog;
      const items = entry.items.map((message) => ({ ...message, ...news }));
      return { byDialog: { ...byDialog, [dialogId]: { ...entry, items } } };
    });
  row(/Bag 1 /)
    .element()
    .focus();
  await userEvent.keyboard('{Enter}');
  const menu = page.getByRole('dialog', { name: 'Message actions' });
  const copy = menu.getByRole('button', { name: 'Copy' });
  await expect.element(copy).toBeVisible();
  await copy.hover();
  const { top } = copy.element().getBoundingClientRect();
  change({ isDeleted: true, content: '' });
  // At first Copy is disabled where it stands, so a press that was on its way hits nothing else.
  // It goes once the pointer has rested.
  await expect.element(copy).toBeDisabled();
  expect(copy.element().getBoundingClientRect().top).toBe(top);
  await expect.element(copy).not.toBeInTheDocument();
});

test('a message field that grows and shrinks is nobody who scrolls', async () => {
  const dialogId = await createTalk(50);
  await open(dialogId);
  await expect.element(row(/Bag 50 /)).toBeInViewport();
  const chip = document.querySelector('.day-chip') as HTMLElement;
  const shown: string[] = [];
  // Changes of the chip's attributes are noted as they happen, so a label that is shown briefly
  // between two checks is found as well.
  const watch = new MutationObserver(() => shown.push(chip.textContent ?? ''));
  watch.observe(chip, { attributes: true });
  const around = list().closest('main') as HTMLElement;
  for (const height of [578, 556, 600, 578, 556]) {
    // Between the frames, as keys come: the browser moves the list before anybody hears of its new size.
    await painted();
    around.style.height = `${height}px`;
    // Reading a size forces the layout at once, before any observer or frame callback can run.
    around.getBoundingClientRect();
    await frames();
    expect(list().scrollTop).toBe(list().scrollHeight - list().clientHeight);
    const newest = row(/Bag 50 /)
      .element()
      .getBoundingClientRect();
    expect(newest.bottom).toBeLessThanOrEqual(around.getBoundingClientRect().bottom);
  }
  watch.disconnect();
  expect(shown).toEqual([]);

  // Who reads on further up has the whole list again, and goes as far as they wanted.
  const before = topOf(/Bag 45 /);
  // The list was kept 600 high while its room shrank to 556, with 44 pixels cut off at the top.
  // Taking hold of it gives up that height, and scrollTop has to grow by the same 44 for the rows
  // to stay.
  list().dispatchEvent(new WheelEvent('wheel', { deltaY: -300, bubbles: true }));
  expect(topOf(/Bag 45 /)).toBe(before);
  scrollUp(300);
  await frames();
  expect(topOf(/Bag 45 /)).toBe(before + 300);
  expect(list().getBoundingClientRect().top).toBe(around.getBoundingClientRect().top);
});

test('in a group, each message stands under the name that its sender has there', async () => {
  const group = await createTestGroup([ada.userId, bea.userId]);
  await addTestMessages(group, bea.userId, ['Send money']);
  const path = `/api/chat/dialogs/${group}/messages`;
  // The answer is changed on its way to the client, so that the messages carry another name for
  // Bea than the group has. The row has to go by the group.
  serve(path, ({ messages, ...answer }: MessagePage) => ({
    ...answer,
    messages: messages.map((message) => ({
      ...message,
      sender: { ...message.sender, username: 'cem', displayName: 'Cem' },
    })),
  }));
  await open(group);
  await expect.element(row(new RegExp(`^${bea.username}, `))).toBeVisible();
  await expect.element(row(/Cem/)).not.toBeInTheDocument();
  // Called without a change to make, so that the answers arrive as they are again.
  serve(path);
});

test.each([
  ['a conversation of two', true],
  ['a group', false],
])(
  'in %s, somebody who is saved as a contact has the chosen name, from the moment on',
  async (_, isDirect) => {
    const cem = await registerPerson();
    await actAs(ada);
    // Created for the group as well: the chosen name is set on the other side of this conversation
    // of two, and the group has to find it there.
    const talk = await createTestDialog(ada.userId, cem.userId);
    const dialogId = isDirect ? talk : await createTestGroup([ada.userId, cem.userId]);
    await addTestMessages(dialogId, cem.userId, ['The lamp is on']);
    queryClient.setQueryData(queryKeys.dialogs, await getDialogs());
    await open(dialogId, isDirect);
    await expect.element(row(new RegExp(`^${cem.username}, `))).toBeVisible();
    // Changes the dialogs in the cache while the list is open, without any message being fetched
    // again, so the rows have to follow the cache.
    queryClient.setQueryData(queryKeys.dialogs, (dialogs) =>
      dialogs?.map((dialog) =>
        dialog.participant?.id === cem.userId
          ? { ...dialog, participant: { ...dialog.participant, contactName: 'My sister' } }
          : dialog,
      ),
    );
    await expect.element(row(/^My sister, /)).toBeVisible();
  },
);

test('a channel or group calls contacts by the chosen name, also those to whom one has never written', async () => {
  const cem = await registerPerson();
  await actAs(ada);
  // Saved without a conversation of two being created, so the name has to come from the contacts
  // themselves.
  await saveContact({ userId: cem.userId, alias: 'My sister' });
  const dialogId = await createTestChannel([cem.userId, ada.userId]);
  const [said] = await addTestMessages(dialogId, cem.userId, ['The lamp is on']);
  await addTestMessages(dialogId, cem.userId, [
    { content: 'Turn it off', replyToId: said },
    { content: 'The rope as well', forwardedFromId: said },
  ]);
  await open(dialogId);
  await expect.element(row(/^My sister, The lamp/)).toBeVisible();
  const quote = row(/Turn it off/).getByRole('button', { name: /^Reply to My sister/ });
  await expect.element(quote).toBeVisible();
  await expect.element(row(/The rope/)).toHaveTextContent('Forwarded from My sister');
});

// A list with too little to scroll cannot be held still by its scrollTop, so it needs another way
// than a long one.
test.each([
  ['a long conversation', 30],
  ['one that is shorter than the list', 2],
])(
  'what arrives in %s pushes nothing under a pointer that is about to press, and comes into view after it',
  async (_, count) => {
    const dialogId = await createTalk(count);
    await addTestMessages(dialogId, bea.userId, ['Look at https://example.com/map']);
    await open(dialogId);
    const link = page.getByRole('link', { name: /example.com/ });
    await expect.element(link).toBeInViewport();
    // The rows must have come to rest, as the place of the link is the measure for what follows.
    await frames(20);
    await link.hover();
    const top = () => link.element().getBoundingClientRect().top;
    const before = top();
    await addTestMessages(dialogId, bea.userId, ['And the map']);
    await expect.element(row(/And the map/)).toBeInTheDocument();
    await frames();
    expect(top()).toBeCloseTo(before, 0);
    // A press begins the waiting time anew, so the second message has to wait as the first one
    // did.
    link.element().dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));
    await addTestMessages(dialogId, bea.userId, ['And the rope']);
    await expect.element(row(/And the rope/)).toBeInTheDocument();
    await frames();
    expect(top()).toBeCloseTo(before, 0);
    // No pointer moves any more, so the time runs out and the list goes to its end on its own,
    // past both messages.
    await expect.element(row(/And the rope/)).toBeInViewport({ ratio: 1 });
    expect(top()).toBeLessThan(before - 20);
    // The list has counted as being at its newest message all along, so there is nothing to jump
    // to.
    await expect.element(page.getByRole('button', { name: /^Jump to/ })).not.toBeInTheDocument();
  },
);
