/*
 * Mounts the chat sidebar in a browser page against a test server and checks it through what a
 * person sees: the names in the rows, the address and the title. Before each test, an account gets
 * three conversations, Mina, News and Sport, whose order and unread counts many expectations build
 * on. The query cache and the stores are shared by the whole module, so they are emptied between
 * tests; a test that changes further global state puts it back itself. Most reads are polled,
 * since rows follow the server and the held list with a delay.
 */
import '@/appearance/styles.css';
import { QueryClientProvider } from '@tanstack/react-query';
import { MemoryRouter, type NavigateFunction, useLocation, useNavigate } from 'react-router';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { queryClient } from '@/api/queryClient';
import { queryKeys } from '@/api/queryKeys';
import type { BotInboxEntry } from '@/contract/bots';
import { toCurrentUser } from '@/contract/users';
import { useE2eeStore } from '@/crypto/identity/e2eeStore';
import { showInDialogList } from '@/messaging/dialogs/dialogNews';
import { useChatUiStore } from '@/messaging/drafts/chatUiStore';
import { endUnsavedText } from '@/messaging/drafts/unsavedTexts';
import { startSending } from '@/messaging/drafts/unsentText';
import { coverPage } from '@/page/pageCover';
import { useChatPrefsStore } from '@/preferences/chatPrefsStore';
import { getPreferences, updatePreferences } from '@/preferences/preferencesApi';
import { keepNotificationSettings } from '@/preferences/sync/notificationSettings';
import { useAuthStore } from '@/session/authStore';
import {
  addTestMessages,
  connectTestSocket,
  createTestChannel,
  createTestDialog,
} from '@/testing/conversations';
import { testMessage } from '@/testing/messages';
import { requestLog } from '@/testing/network';
import { registerTestAccount, signInNewAccount } from '@/testing/people';
import { controlServer } from '@/testing/world';
import { ChatSidebar } from './ChatSidebar';

/**
 * Set anew whenever Address renders, so a test can navigate from outside React, but not before
 * openAt has rendered.
 */
let goTo: NavigateFunction;

function Address() {
  const { pathname, search } = useLocation();
  goTo = useNavigate();
  return <output data-testid="address">{pathname + search}</output>;
}

/**
 * The router keeps its address in memory, so tests leave the address of the browser page alone.
 * The fixed height gives the list a bounded pane to scroll in.
 */
function openAt(address = '/chat') {
  return render(
    <QueryClientProvider client={queryClient}>
      <MemoryRouter initialEntries={[address]}>
        <Address />
        <div className="pane list-pane" style={{ blockSize: 700 }}>
          <ChatSidebar />
        </div>
      </MemoryRouter>
    </QueryClientProvider>,
  );
}

const address = () => page.getByTestId('address').element().textContent;
/**
 * Reads the document at the moment of the call, in the order of the rows. Archived rows count as
 * well once they are unfolded. Pass the function itself to expect.poll; call it directly where the
 * order must hold right now.
 */
const names = () =>
  [...document.querySelectorAll('.inbox-rows .row-name')].map(({ textContent }) => textContent);

let me: number;
let news: number;
let sport: number;

// The order of these steps carries the expectations. Mina's dialog gets no message and so comes
// last; News gets one message and Sport then gets two, so Sport stands first and three messages
// are unread in all.
beforeEach(async () => {
  await page.viewport(1280, 800);
  const mina = await registerTestAccount({ username: 'mina', displayName: 'Mina' });
  const user = toCurrentUser(await registerTestAccount());
  me = user.id;
  useAuthStore.getState().setAuthenticated(user);
  await createTestDialog(me, mina.id);
  news = await createTestChannel([mina.id, me], 'News');
  sport = await createTestChannel([mina.id, me], 'Sport');
  await addTestMessages(news, mina.id, ['The bridge is open']);
  await addTestMessages(sport, mina.id, ['Two to one', 'Three to **one**, by ||Mina||']);
  // The list of the test before was on the screen until now.
  queryClient.clear();
});

// Folder, search and scroll state of the list live in stores that outlast a render, and a fault
// set on the server would reach the next test too.
afterEach(async () => {
  useChatUiStore.setState(useChatUiStore.getInitialState());
  useChatPrefsStore.setState({ muted: {}, archived: {} });
  await controlServer({ clear: true });
});

test('the latest conversation stands first; search, unread and the archive narrow the list', async () => {
  await openAt();
  // Sport was written to last, News before it, and nobody has written to Mina.
  await expect.poll(names).toEqual(['Sport', 'News', 'Mina']);
  await expect.element(page.getByText('Three to one, by [Spoiler]')).toBeVisible();
  // One unread message in News and two in Sport make three.
  await expect.poll(() => document.title).toBe('(3) Osmire');
  await expect.element(page.getByRole('link', { name: /^Sport.* 2 unread$/ })).toBeVisible();

  const search = page.getByRole('searchbox', { name: 'Search chats and bots' });
  // The spaces and the capitals must not matter: " MIN " still finds Mina.
  await search.fill(' MIN ');
  await expect.poll(names).toEqual(['Mina']);
  await search.fill('nobody');
  await expect.element(page.getByText('No matching chats')).toBeVisible();
  // Nobody has written there yet, and it is found all the same.
  await search.fill('saved');
  // The assistant's row is no entry of the inbox, so the list itself is empty here. The row alone
  // has to keep the empty state away.
  await expect.element(page.getByText('Osmire Assistant')).toBeVisible();
  await expect.element(page.getByText('No matching chats')).not.toBeInTheDocument();
  await search.fill('');

  // Mina has nothing unread and drops out.
  await page.getByRole('button', { name: 'Unread' }).click();
  await expect.poll(names).toEqual(['Sport', 'News']);
  // Archiving Sport takes its two unread messages out of the total of three, which leaves one for
  // the title.
  useChatPrefsStore.getState().toggleArchive(sport);
  await expect.poll(names).toEqual(['News']);
  // What is archived counts nowhere.
  await expect.poll(() => document.title).toBe('(1) Osmire');
  // The unread filter is still on, and the unfolded archive follows the other rows, so Sport now
  // comes after News.
  await page.getByRole('button', { name: 'Archived (1)' }).click();
  await expect.poll(names).toEqual(['News', 'Sport']);
});

test('whoever was found by their user name stands in the list, which was searched in vain', async () => {
  await registerTestAccount({ username: 'leila', displayName: 'لیلا کریمی' });
  // From here on another account is signed in than the one from beforeEach, so its list holds the
  // choir and nothing else.
  const { id } = await signInNewAccount();
  const choir = await createTestChannel([id], 'Choir');
  await openAt();
  await expect.poll(names).toEqual(['Choir']);
  // No row matches "leila", which is what brings up the button for the wider search. Opening the
  // conversation found there changes the active key while the inbox is empty, and the sidebar then
  // clears its search field.
  await page.getByRole('searchbox').fill('leila');
  await page.getByRole('button', { name: 'Search people and groups' }).click();
  await page.getByRole('dialog').getByRole('button', { name: '@leila' }).click();
  await expect.poll(address).toMatch(/^\/chat\/\d+$/);
  await expect.poll(names).toContain('لیلا کریمی');
  // A search that has found something goes on.
  await page.getByRole('searchbox').fill('Choir');
  await page.getByRole('link', { name: /Choir/ }).click();
  await expect.poll(address).toBe(`/chat/${choir}`);
  // The search matched a row this time, so opening that row leaves the text in the field and the
  // list stays narrowed to one name.
  expect(names()).toEqual(['Choir']);
});

test('a conversation that no row can show leaves the others in the list', async () => {
  await openAt();
  await expect.poll(names).toEqual(['Sport', 'News', 'Mina']);
  // React reports an error caught while rendering to the console; the mock keeps this expected one
  // out of the output.
  vi.spyOn(console, 'error').mockImplementation(() => undefined);
  // A text message without its other fields makes the row of News fail while it renders. The
  // failure has to stay within that row.
  queryClient.setQueryData(queryKeys.dialogs, (dialogs) =>
    dialogs?.map((dialog) =>
      dialog.dialogId === news ? { ...dialog, lastMessage: { type: 'text' } as never } : dialog,
    ),
  );
  await expect.element(page.getByText('This conversation cannot be shown')).toBeVisible();
  expect(names()).toEqual(['Sport', 'Mina']);
  // With sound data the same row must recover without a reload; a last message of null is valid
  // and means that there is none.
  queryClient.setQueryData(queryKeys.dialogs, (dialogs) =>
    dialogs?.map((dialog) =>
      dialog.dialogId === news ? { ...dialog, lastMessage: null } : dialog,
    ),
  );
  await expect.poll(names).toContain('News');
  vi.restoreAllMocks();
});

// The other person's socket reports the photo as seen before the list is opened. The sidebar
// therefore gets no live event about it and has to find the state out by itself.
test('a new device knows whether an own photo was seen, which the list does not say', async () => {
  const user = toCurrentUser(await registerTestAccount({ username: 'nima' }));
  const talk = await createTestDialog(me, user.id);
  const photo = { type: 'image' as const, fileName: 'garden.jpg' };
  const messageIds = await addTestMessages(talk, me, [photo]);
  const socket = await connectTestSocket(user.id);
  socket.emit('messages_seen', { dialogId: talk, messageIds });
  // The account for nima was registered in between, so the server is told to answer as the first
  // account again before the list is read.
  await controlServer({ actAs: me });
  useE2eeStore.setState({ status: 'unlocked' });
  await openAt();
  const row = page.getByRole('link', { name: /nima/ });
  await expect.element(row.getByRole('img', { name: 'Seen' })).toBeVisible();
  socket.disconnect();
  // Neither the socket nor this store is covered by afterEach, so the test ends both itself.
  useE2eeStore.setState(useE2eeStore.getInitialState());
});

test('rows stand still while one of them is pressed', async () => {
  await openAt();
  await expect.poll(names).toEqual(['Sport', 'News', 'Mina']);
  const row = page.getByRole('link', { name: /News/ }).element();
  row.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true, pointerType: 'mouse' }));
  // A date far ahead makes this the latest message of all, so News would move to the top at once
  // if the rows were not held.
  const message = testMessage({ id: 999, dialogId: news, createdAt: '2099-01-01T10:00:00.000Z' });
  showInDialogList(message);
  // The wait gives a wrong move time to happen. Polling would not do here, as it would pass at the
  // first look.
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect(names()).toEqual(['Sport', 'News', 'Mina']);
  window.dispatchEvent(new PointerEvent('pointerup'));
  // On a slow phone, the finger has left long before its click comes, and that would meet another row.
  await new Promise((resolve) => setTimeout(resolve, 150));
  expect(names()).toEqual(['Sport', 'News', 'Mina']);
  // The click ends the hold, and the order that was put off appears: News first.
  row.dispatchEvent(new MouseEvent('click', { bubbles: true, cancelable: true }));
  await expect.poll(names).toEqual(['News', 'Sport', 'Mina']);

  // Nobody hears when a right press ends that has opened the menu of the browser.
  const region = document.querySelector('.inbox-region');
  // No pointerup follows this press; contextmenu alone has to release the rows. Otherwise they
  // would stay held and Sport, whose message is an hour later than that of News, could not rise.
  region?.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true, button: 2 }));
  region?.dispatchEvent(new MouseEvent('contextmenu', { bubbles: true }));
  const later = { id: 1000, dialogId: sport, createdAt: '2099-01-01T11:00:00.000Z' };
  showInDialogList(testMessage(later));
  await expect.poll(names).toEqual(['Sport', 'News', 'Mina']);
});

test('the keyboard reaches every conversation and its actions', async () => {
  await openAt();
  await expect.poll(names).toHaveLength(3);
  const focused = () => document.activeElement?.textContent;
  await page.getByRole('searchbox').fill('News');
  await expect.poll(names).toEqual(['News']);
  // From the search field, the arrow goes to the first row that the search has left.
  await userEvent.keyboard('{ArrowDown}');
  await expect.poll(focused).toContain('News');
  await page.getByRole('searchbox').fill('');
  page.getByRole('link', { name: /Sport/ }).element().focus();
  await userEvent.keyboard('{ArrowDown}');
  await expect.poll(focused).toContain('News');
  await userEvent.keyboard('{End}');
  await expect.poll(focused).toContain('Mina');
  await userEvent.keyboard('{Home}');
  await expect.poll(focused).toContain('Sport');
  // Tab leads from the link of the row to its actions, and Enter opens them. Pinning Sport, which
  // is first already, leaves News in second place for the shortcut below.
  await userEvent.keyboard('{Tab}{Enter}');
  await page.getByRole('menuitem', { name: 'Pin to top' }).click();
  const before = address();
  // While something covers the page, the shortcut must do nothing. The same keys are pressed again
  // after hangUp to prove that the cover was what stopped them.
  const hangUp = coverPage(() => undefined);
  await userEvent.keyboard('{Control>}2{/Control}');
  hangUp();
  expect(address()).toBe(before);
  await userEvent.keyboard('{Control>}2{/Control}');
  await expect.poll(address).toBe(`/chat/${news}`);
  await userEvent.keyboard('?');
  await expect.element(page.getByRole('dialog', { name: 'Keyboard shortcuts' })).toBeVisible();
  await userEvent.keyboard('{Escape}');
  await page.getByRole('searchbox').fill('Sport');
  // A Persian keyboard.
  window.dispatchEvent(new KeyboardEvent('keydown', { key: 'ن', code: 'KeyK', ctrlKey: true }));
  const everywhere = page.getByRole('dialog', { name: 'Search people, bots and conversations' });
  // The sidebar still holds "Sport", yet this search starts empty: the text is handed on just when
  // the wider search is opened from an empty result.
  await expect.element(everywhere.getByRole('textbox')).toHaveValue('');
});

// The navigation comes from outside the dialog, which must close by itself and not stay above the
// conversation that was asked for.
test('a notification leads to its conversation past the dialog that was open', async () => {
  await openAt('/chat/1');
  await page.getByRole('button', { name: 'New conversation' }).click();
  const dialog = page.getByRole('dialog', { name: 'New conversation' });
  await expect.element(dialog).toBeVisible();
  goTo(`/chat/${news}`);
  await expect.element(dialog).not.toBeInTheDocument();
});

test('a conversation is deleted for everybody only after a question', async () => {
  await openAt();
  const question = page.getByRole('dialog', { name: 'Delete conversation?' });
  // Cancel has to come first: it proves that the question alone removes nothing, and Mina is still
  // there for the second round, which deletes her conversation.
  for (const [answer, left] of [
    ['Cancel', ['Sport', 'News', 'Mina']],
    ['Delete', ['Sport', 'News']],
  ] as const) {
    await page.getByRole('link', { name: /Mina/ }).click({ button: 'right' });
    await page.getByRole('menuitem', { name: 'Delete' }).click();
    await question.getByRole('button', { name: answer }).click();
    await expect.element(question).not.toBeInTheDocument();
    await expect.poll(names).toEqual(left);
  }
});

// The signed-in account is a plain member of News, so the menu offers it a way to leave and no way
// to delete.
test('who follows a channel leaves it; only its owner could delete it', async () => {
  await openAt();
  await page.getByRole('link', { name: /News/ }).click({ button: 'right' });
  await expect.element(page.getByRole('menuitem', { name: 'Delete' })).not.toBeInTheDocument();
  await page.getByRole('menuitem', { name: 'Leave channel' }).click();
  const question = page.getByRole('dialog', { name: 'Leave channel?' });
  await question.getByRole('button', { name: 'Leave channel' }).click();
  await expect.poll(names).toEqual(['Sport', 'Mina']);
});

test('what is muted before the settings are in step with the account reaches it', async () => {
  // The account's own settings mute Sport and are a minute old, so the mute of News made below is
  // the newer change. Neither may overwrite the other.
  const earlier = Date.now() - 60_000;
  await updatePreferences({ notifications: { mutedDialogIds: [sport], updatedAt: earlier } });
  await openAt();
  await page.getByRole('link', { name: /News/ }).click({ button: 'right' });
  await page.getByRole('menuitem', { name: 'Mute' }).click();
  // Started after the mute on purpose: the change exists on this device alone until then, and the
  // first comparison with the account has to carry it over.
  const stop = keepNotificationSettings(me);
  const mutedThere = async () => (await getPreferences()).notifications?.mutedDialogIds?.sort();
  // Without a comparison function, sort orders numbers as text, so 10 comes before 9. Both sides
  // are sorted the same way, which is all that the comparison needs.
  await expect.poll(mutedThere).toEqual([sport, news].sort());
  const { muted } = useChatPrefsStore.getState();
  expect(muted).toEqual({ [sport]: true, [news]: true });
  stop();
});

test('a list that cannot be read says so, and can be read again', async () => {
  const path = '/api/chat/dialogs';
  // The many repetitions keep the list failing through every retry, until the fault is cleared.
  await controlServer({ fault: { path, kind: 'refuse', status: 400, times: 99 } });
  await openAt();
  const again = page.getByRole('button', { name: 'Retry' });
  const readings = () => requestLog.filter((line) => line === `GET ${path}`).length;
  // Counts the requests for the list that are logged during the click itself. A button that is not
  // there yet gives 0, and the poll below tries again.
  const press = () => {
    const before = readings();
    (again.query() as HTMLElement | null)?.click();
    return readings() - before;
  };
  // Parts of the page that come later read the list as well, but not at the press.
  await expect.poll(press).toBe(1);
  await controlServer({ clear: true });
  await expect
    .poll(() => {
      // Pressing on is harmless: as soon as the list has been read, the button is gone and query
      // returns null.
      press();
      return names();
    })
    .toHaveLength(3);
});

test('what the address asked for is taken out of it', async () => {
  await openAt('/chat?compose=1&x=2');
  // Just the request to compose is removed; x=2 belongs to somebody else and stays.
  await expect.poll(address).toBe('/chat?x=2');
});

test('a shared profile is looked for once, not each time the contacts are opened', async () => {
  await openAt('/chat?add=mina');
  const field = page.getByPlaceholder('Enter full name or @username');
  await expect.element(field).toHaveValue('mina');
  // The address is cleared while the field still holds the name, since the list keeps its own copy
  // of the request.
  expect(address()).toBe('/chat');
  await page.getByRole('button', { name: 'Close' }).click();
  await expect.element(field).not.toBeInTheDocument();
  await page.getByRole('button', { name: 'Open account menu' }).click();
  await page.getByRole('menuitem', { name: 'Contacts' }).click();
  // Opened from the menu, the same dialog starts empty, so the shared name was used up the first
  // time.
  await expect.element(field).toHaveValue('');
});

test('the assistant opens its conversation, which then is one of the list', async () => {
  await openAt();
  await page.getByRole('button', { name: /Osmire Assistant/ }).click();
  await expect.poll(address).toMatch(/^\/chat\/\d+$/);
  await expect.poll(names).toContain('Osmire Assistant');
  // The three conversations from beforeEach and the new one make four. Now that the list has a
  // conversation for saved messages, the separate row above it has to go.
  expect(queryClient.getQueryData(queryKeys.dialogs)).toHaveLength(4);
  expect(document.querySelector('.assistant-row')).toBeNull();
});

test('of what a bot said last, the list shows the words: no marks, and nothing that its model only thought', async () => {
  const bot = { id: 'b', handle: 'helper', name: 'Helper', description: '', appearance: null };
  const text = '<think>He is in a hurry.</think>\n## Take the **second** bridge';
  const entry = {
    ...bot,
    enabled: true,
    lastMessage: { role: 'bot', text },
    activityAt: new Date().toISOString(),
    pinnedAt: null,
    archived: false,
    unreadCount: 0,
  } satisfies BotInboxEntry;
  // The entry is put into the cache by hand, under the key of this account, before the sidebar
  // mounts and reads it.
  queryClient.setQueryData(queryKeys.botInbox(me), [entry]);
  await openAt();
  // The exact match fails if a heading mark, an asterisk or a word of the thought is left in the
  // preview.
  await expect.element(page.getByText('Take the second bridge', { exact: true })).toBeVisible();
});

test('whoever signs out is asked before messages are lost that wait for a connection', async () => {
  await openAt();
  // Nothing is actually sent: this registers a text as being on its way, which is what signing out
  // asks about.
  const waiting = startSending(news, 'I am in a tunnel', { dialogType: 'channel' });
  await page.getByRole('button', { name: 'Open account menu' }).click();
  await page.getByRole('menuitem', { name: 'Sign out' }).click();
  const question = page.getByRole('dialog', { name: 'Sign out?' });
  await question.getByRole('button', { name: 'Cancel' }).click();
  await expect.element(question).not.toBeInTheDocument();
  expect(useAuthStore.getState().user?.id).toBe(me);
  // The waiting text is kept outside the stores that afterEach resets, so it would make later
  // tests ask as well.
  endUnsavedText(waiting);
});
