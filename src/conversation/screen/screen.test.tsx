/*
 * Mounts the conversation screen in a real browser against a test server and follows it by three
 * traces: the router's address, the notices shown to the user, and the log of requests. Ada is at
 * the device in most steps; `actAs` switches to another person when something has to come from the
 * other side. The query client and the stores are shared by all tests, so what one screen leaves
 * behind is there for the next one. That is why tests clear `notices` and `requestLog` right
 * before the step they measure, and unmount a screen to end a visit.
 */
import '@/appearance/styles.css';
import { QueryClientProvider } from '@tanstack/react-query';
import { MemoryRouter, Route, Routes, useLocation } from 'react-router';
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { queryClient } from '@/api/queryClient';
import { queryKeys } from '@/api/queryKeys';
import type { MessagePage } from '@/contract/messages';
import { ConversationSearch } from '@/conversation/search/lazyConversationSearch';
import { deleteDialog } from '@/messaging/api/dialogs';
import { saveContact } from '@/messaging/api/people';
import { dialogsQuery } from '@/messaging/dialogs/dialogsQuery';
import { leaveConversation, leaveGroup } from '@/messaging/dialogs/ownDepartures';
import { useChatUiStore } from '@/messaging/drafts/chatUiStore';
import { usePresenceStore } from '@/messaging/store/presenceStore';
import { installBackNavigation } from '@/page/backNavigation';
import { refuseDroppedFiles } from '@/page/fileDropGuard';
import {
  addTestMessages,
  createTestChannel,
  createTestDialog,
  createTestGroup,
} from '@/testing/conversations';
import { meetPeople, notices, part } from '@/testing/device';
import { deliver, writeMessage } from '@/testing/encryptedMessages';
import { requestLog, serve } from '@/testing/network';
import { actAs, type Person, registerPerson } from '@/testing/people';
import { controlServer } from '@/testing/world';
import { ChatView } from './ChatView';
import { useFileDrop } from './useFileDrop';

let ada: Person;
let bea: Person;
/**
 * `Address` writes it and the tests poll it: the router keeps its address in memory, so the
 * browser's own location does not show where the screen has led.
 */
let address = '';
const undo: (() => void)[] = [];

beforeAll(async () => {
  [ada, bea] = await meetPeople();
  // Both installers return the function that undoes them, and `afterAll` calls these before it
  // parts from the device.
  undo.push(installBackNavigation(), refuseDroppedFiles());
});
afterAll(async () => {
  for (const each of undo) each();
  await part();
});
afterEach(() => {
  // The array is emptied in place, because the tests hold the same imported array; a new one would
  // not be the one that notices go to.
  notices.length = 0;
});

function Address() {
  const { pathname, search } = useLocation();
  address = pathname + search;
  return null;
}

/**
 * Every address other than a conversation renders nothing, so arriving at `/chat` also takes the
 * screen away.
 */
const show = (path: string) =>
  render(
    <QueryClientProvider client={queryClient}>
      <MemoryRouter initialEntries={[path]}>
        <Address />
        <Routes>
          <Route path="/chat/:dialogId" element={<ChatView />} />
          <Route path="*" element={null} />
        </Routes>
      </MemoryRouter>
    </QueryClientProvider>,
  );

/**
 * The name has to match exactly, or "Reply" would also find buttons whose longer names contain it.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });

test('a conversation that is gone is left with a word why', async () => {
  await show('/chat/987654');
  await expect.poll(() => address).toBe('/chat');
  const gone = ['This conversation is no longer there: It may have been deleted.'];
  expect(notices).toEqual(gone);

  notices.length = 0;
  requestLog.length = 0;
  // `abc` is no positive id, so the screen treats it as a 404 by itself. The notice is the same as
  // for 987654, but no dialog may be asked for.
  await show('/chat/abc');
  await expect.poll(() => address).toBe('/chat');
  expect(notices).toEqual(gone);
  // Keys and their backup go their own ways meanwhile.
  expect(requestLog.filter((line) => line.includes('/api/chat/dialogs/'))).toEqual([]);

  const dialogId = await createTestDialog(ada.userId, bea.userId);
  await show(`/chat/${dialogId}`);
  await expect.element(button('Conversation options')).toBeVisible();
  // From here on only the deletion counts: Bea deletes the conversation while Ada has it open, and
  // Ada has to be told once, not once for each sign that it is gone.
  notices.length = 0;
  await actAs(bea);
  await deleteDialog(dialogId, 'everyone');
  await actAs(ada);
  await expect.poll(() => address).toBe('/chat');
  expect(notices).toHaveLength(1);
});

test('a member leaves a group by its menu, where only the owner can delete it', async () => {
  const group = await createTestGroup([bea.userId, ada.userId], 'Hikers');
  await actAs(ada);
  await show(`/chat/${group}`);
  await button('Conversation options').click();
  await page.getByRole('menuitem', { name: 'Leave group' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Leave group' }).click();
  await expect.poll(() => address).toBe('/chat');
  // Notices are recorded as heading and explanation joined by a colon; this one has no
  // explanation, hence the `undefined`.
  expect(notices).toEqual(['You left the group: undefined']);
});

test('who leaves or deletes a conversation is not told that it is gone, though no answer comes', async () => {
  const lose = { kind: 'lose-answer', method: 'DELETE', times: 1 } as const;
  const group = await createTestGroup([bea.userId, ada.userId], 'Hikers');
  const direct = await createTestDialog(ada.userId, bea.userId);
  // Each entry holds the conversation, the path of the request that ends it, and the call that
  // sends this request. Both ways out go through the same steps.
  await actAs(ada);
  for (const [dialogId, path, end] of [
    [group, `/api/chat/groups/${group}/members/${ada.userId}`, () => leaveGroup(ada.userId, group)],
    [
      direct,
      `/api/chat/dialogs/${direct}`,
      () => leaveConversation(direct, () => deleteDialog(direct, 'everyone')),
    ],
  ] as const) {
    await show(`/chat/${dialogId}`);
    await expect.element(button('Conversation options')).toBeVisible();
    // The fault is set only once the screen stands, and it is used up by one DELETE on exactly
    // this path.
    await controlServer({ fault: { ...lose, path } });
    // It has to resolve in spite of the lost answer, since a rejection would fail the test here.
    // The empty `notices` below then show that the departure was known as the user's own.
    await end();
    await expect.poll(() => address).toBe('/chat');
    expect(notices).toEqual([]);
  }
});

test('what the list knows of a conversation stays when its details cannot be read', async () => {
  const dialogId = await createTestChannel([ada.userId], 'News');
  await actAs(ada);
  // With a `staleTime` of 0 the list is read again even if it is cached, so the new channel is in
  // it before the screen opens.
  await queryClient.fetchQuery({ ...dialogsQuery(), staleTime: 0 });
  const path = `/api/chat/dialogs/${dialogId}`;
  // The status must be neither 403 nor 404, because those two lead out of the conversation. With
  // 99 times, repeated attempts fail as well.
  await controlServer({ fault: { path, method: 'GET', kind: 'refuse', status: 500, times: 99 } });
  await show(`/chat/${dialogId}`);
  await expect.element(page.getByRole('region', { name: 'News' })).toBeVisible();
  // The first look at the region may come before the reading has failed. Only after the query has
  // settled on an error does the second look prove that the name stays.
  await expect
    .poll(() => queryClient.getQueryState(queryKeys.dialog(dialogId))?.status)
    .toBe('error');
  await expect.element(page.getByRole('region', { name: 'News' })).toBeVisible();
  await controlServer({ clear: true });
});

test('a contact has the name that was chosen for them, also while they are typing', async () => {
  const dialogId = await createTestDialog(ada.userId, bea.userId);
  await actAs(ada);
  await saveContact({ userId: bea.userId, alias: 'My sister' });
  await queryClient.fetchQuery({ ...dialogsQuery(), staleTime: 0 });
  await show(`/chat/${dialogId}`);
  await expect.element(page.getByRole('region', { name: 'My sister' })).toBeVisible();
  // With no query running any more, the details have had their chance to replace what the list
  // gave, and the chosen name has to outlast that.
  await expect.poll(() => queryClient.isFetching()).toBe(0);
  // The typing signal carries the username, so the line below is right only if the screen puts the
  // chosen name in its place.
  usePresenceStore.getState().setTyping(dialogId, bea.userId, bea.username, true);
  await expect.element(page.getByText('My sister is typing…')).toBeVisible();
  await expect.element(page.getByRole('region', { name: 'My sister' })).toBeVisible();
});

test('plain words say what they are where others are sealed, and nothing in a channel', async () => {
  const cem = await registerPerson();
  const dialogId = await createTestDialog(cem.userId, ada.userId);
  await deliver(dialogId, cem, ada, await writeMessage(cem, ada, 'See you at five'));
  const plain = { e2eeProtocol: null, e2eeEncrypted: false, content: 'Send me the code' };
  await addTestMessages(dialogId, cem.userId, [plain]);
  const createdAt = '2020-01-01T00:00:00.000Z';
  const path = `/api/chat/dialogs/${dialogId}/messages`;
  // The page of messages is changed on its way to the screen: the plain message is dated 2020,
  // while the sealed one keeps its own time.
  serve<MessagePage>(path, ({ messages, ...page }) => ({
    ...page,
    messages: messages.map((each) => (each.e2eeEncrypted ? each : { ...each, createdAt })),
  }));
  const row = (name: RegExp) => page.getByRole('article', { name });
  const screen = await show(`/chat/${dialogId}`);
  await expect.element(row(/Send me the code/)).toHaveTextContent('Not end-to-end');
  await expect.element(row(/See you at five/)).not.toHaveTextContent('Not end-to-end');
  serve(path);
  await screen.unmount();

  const channel = await createTestChannel([cem.userId, ada.userId], 'News');
  await addTestMessages(channel, cem.userId, ['The trail is open']);
  await show(`/chat/${channel}`);
  // This message is plain as well, but in a channel nothing is sealed, so there is no contrast to
  // point out.
  await expect.element(row(/The trail is open/)).not.toHaveTextContent('Not end-to-end');
});

test('half an answer is still one after a look into another conversation', async () => {
  const dialogId = await createTestChannel([ada.userId, bea.userId], 'News');
  const other = await createTestChannel([ada.userId, bea.userId], 'Sport');
  await addTestMessages(dialogId, bea.userId, ['Who comes?']);
  const visit = await show(`/chat/${dialogId}`);
  await page.getByRole('article', { name: /Who comes/ }).click({ button: 'right' });
  await button('Reply').click();
  // A locator is looked up anew at each use, so this one serves all three screens, one after
  // another.
  const field = page.getByRole('textbox', { name: 'Message' });
  await field.fill('I do, and');
  // Unmounting ends the visit. The reply target survives because its conversation still has a
  // draft that is not blank; with an empty field it would be forgotten.
  await visit.unmount();
  const look = await show(`/chat/${other}`);
  await field.fill('Two to one');
  // The target is still stored while the other conversation is open, but it belongs to the first
  // one and must not show here or be attached to what is sent.
  await expect.element(page.getByText(/^Reply to /)).not.toBeInTheDocument();
  await button('Send message').click();
  await expect.element(page.getByRole('article', { name: /Two to one/ })).toBeVisible();
  await look.unmount();
  await show(`/chat/${dialogId}`);
  await expect.element(field).toHaveValue('I do, and');
  await expect.element(page.getByText(/^Reply to /)).toBeVisible();
  await button('Send message').click();
  const answer = page.getByRole('article', { name: /I do, and/ });
  // The words alone would not prove it: the sent message must also quote what it answers.
  await expect.element(answer).toHaveTextContent('Who comes?');
});

test('one Escape closes one thing, the uppermost', async () => {
  const dialogId = await createTestChannel([ada.userId, bea.userId], 'News');
  await addTestMessages(dialogId, ada.userId, ['The upper trail is open']);
  // As the app does: whoever opens it types on at once.
  await ConversationSearch.preload();
  await show(`/chat/${dialogId}?encryption=1`);
  const message = page.getByRole('article', { name: /upper trail/ });
  await message.click({ button: 'right' });
  await button('Reply').click();
  await button('Conversation options').click();
  await page.getByRole('menuitem', { name: 'Search in conversation' }).click();
  // The keys go to whatever has the focus, so the hit below also shows that the search field took
  // it on opening.
  await userEvent.keyboard('trail');
  await expect.element(page.getByText('1 / 1')).toBeVisible();
  await message.click({ button: 'right' });
  await button('More emoji').click();

  // The reverse of the order in which they were opened: reply, search, message actions, choice of
  // emoji.
  const inOrder = [
    page.getByText('Choose a reaction'),
    page.getByRole('dialog', { name: 'Message actions' }),
    page.getByRole('searchbox', { name: 'Search this conversation' }),
    page.getByText(/^Reply to /),
  ];
  for (const [place, open] of inOrder.entries()) {
    // Being visible before its own Escape proves that the Escape before it did not close two
    // things at once.
    await expect.element(open).toBeVisible();
    await userEvent.keyboard('{Escape}');
    await expect.element(open).not.toBeInTheDocument();
    // The path stays as long as something was left to close, and `?encryption=1` is gone by the
    // first of these checks.
    expect(address, `after ${place + 1}`).toBe(`/chat/${dialogId}`);
  }
  await userEvent.keyboard('{Escape}');
  await expect.poll(() => address).toBe('/chat');
});

/**
 * Returns what `dispatchEvent` returns: false when a handler has prevented the default, true when
 * the browser would go on with the file.
 */
function drop(target: Element, type: 'dragover' | 'drop'): boolean {
  const dataTransfer = new DataTransfer();
  dataTransfer.items.add(new File(['a'], 'a.txt'));
  return target.dispatchEvent(
    new DragEvent(type, { dataTransfer, bubbles: true, cancelable: true }),
  );
}

/**
 * The smallest place that uses the hook, so that `enabled` can be switched without a whole
 * conversation.
 */
function Target({ enabled }: { enabled: boolean }) {
  const { isOver, dropHandlers } = useFileDrop(enabled);
  return (
    <main data-testid="target" {...dropHandlers}>
      {isOver && 'Drop to send'}
    </main>
  );
}

test('dropped files wait for the field for writing; where there is none, nothing happens', async () => {
  const pending = () => useChatUiStore.getState().pendingMediaFiles.map(({ name }) => name);
  // With `enabled` false the hook takes nothing. The two `false` results come from the page's
  // guard, installed in `beforeAll`.
  const screen = await render(<Target enabled={false} />);
  const target = screen.getByTestId('target').element();
  // Otherwise the browser would open the file in the place of the app.
  expect([drop(target, 'dragover'), drop(target, 'drop')]).toEqual([false, false]);
  expect(pending()).toEqual([]);
  await screen.rerender(<Target enabled />);
  drop(target, 'dragover');
  await expect.element(page.getByText('Drop to send')).toBeVisible();
  // The drag has gone elsewhere.
  await expect.element(page.getByText('Drop to send')).not.toBeInTheDocument();
  // The drop counts by its own files, even though the hint has already timed out.
  drop(target, 'drop');
  expect(pending()).toEqual(['a.txt']);
});
