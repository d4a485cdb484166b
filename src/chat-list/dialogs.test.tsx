/*
 * Tests the dialogs that open from the chat list, for finding people, groups, contacts and
 * folders, against a test server that can be told to refuse requests or lose answers. Before each
 * test a new world gets Petra, a public channel and a public group that wants approval, and then a
 * new account signs in. show draws a dialog in a router held in memory and gives the tests its
 * address, so that they can see which conversation was opened. The lists of notices and requests
 * show what the screen alone does not: what was reported, and what was asked of the server.
 */
import { QueryClientProvider } from '@tanstack/react-query';
import type { ReactElement } from 'react';
import { MemoryRouter, useLocation } from 'react-router';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { queryClient } from '@/api/queryClient';
import { queryKeys } from '@/api/queryKeys';
import type { ServerUser } from '@/contract/users';
import { getDialogs } from '@/messaging/api/dialogs';
import { createCustomFolder, getFolders } from '@/messaging/api/folders';
import { createChannel, createGroup, updateGroupSettings } from '@/messaging/api/groups';
import { getContacts, saveContact } from '@/messaging/api/people';
import { installBackNavigation } from '@/page/backNavigation';
import { vaultRequest, vaultStores } from '@/storage/localVault';
import { createTestDialog } from '@/testing/conversations';
import { holdRequests, requestLog, whenQuiet } from '@/testing/network';
import { registerTestAccount, signInNewAccount } from '@/testing/people';
import { controlServer, enterFreshWorld } from '@/testing/world';
import { setNoticeDisplay } from '@/ui/overlays/toast';
import { ContactsDialog } from './contacts/ContactsDialog';
import { AddToFolderDialog } from './folders/AddToFolderDialog';
import { FolderManagerDialog } from './folders/FolderManagerDialog';
import { CreateGroupChannelDialog } from './new-conversation/CreateGroupChannelDialog';
import { NewChatDialog } from './new-conversation/NewChatDialog';
import { GlobalSearchDialog } from './search/GlobalSearchDialog';

let petra: ServerUser;
const notices: string[] = [];
/**
 * Only records the call. The dialogs get a fixed `open`, so they stay on the screen after asking
 * to be closed, and a test that wants one closed has to draw it so.
 */
const onClose = vi.fn();

beforeEach(async () => {
  enterFreshWorld();
  petra = await registerTestAccount({ username: 'petra', displayName: 'Petra Holm' });
  // The channel and the group are made before the new account signs in, so it still has to join
  // the one and ask to enter the other.
  await createChannel({ title: 'Petra paints', username: 'paints', isPublic: true });
  const group = { title: 'Petra plans', isPublic: true, participantUsernames: [] };
  // With this policy a press on the group sends a request and opens nothing.
  await updateGroupSettings((await createGroup(group)).id, { joinPolicy: 'approval' });
  await signInNewAccount();
  // The array and the spy are shared by all the tests, so both are emptied here, or one test would
  // count what another has left.
  notices.length = 0;
  onClose.mockClear();
  setNoticeDisplay(({ title }) => notices.push(title));
});

afterEach(async () => {
  queryClient.clear();
  // The next server gives the same ids to others, which this device would not believe.
  await vaultRequest(vaultStores.appSecrets, 'readwrite', (store) => store.clear());
  await controlServer({ clear: true });
});

/**
 * Writes the router's path into the page, as a router in memory leaves the browser's own address
 * alone.
 */
function Address() {
  return <output data-testid="address">{useLocation().pathname}</output>;
}

/**
 * Draws the dialog with the shared queryClient, so what a test has put into the cache beforehand
 * is what the dialog finds.
 */
async function show(dialog: ReactElement) {
  const screen = (shown: ReactElement) => (
    <QueryClientProvider client={queryClient}>
      <MemoryRouter initialEntries={['/chat']}>
        <Address />
        {shown}
      </MemoryRouter>
    </QueryClientProvider>
  );
  const page = await render(screen(dialog));
  return {
    page,
    address: () => page.getByTestId('address').element().textContent,
    // Draws into the same tree. The router keeps its place, and a dialog of the same type keeps
    // its state, as it would when its parent closes it.
    change: (shown: ReactElement) => page.rerender(screen(shown)),
  };
}

test('people are found while the directory of bots is away, and a press opens the conversation', async () => {
  const path = '/api/bots/directory';
  // Only the directory of bots fails, so finding Petra shows that the search for people does not
  // wait for it.
  await controlServer({ fault: { path, kind: 'refuse', status: 500, times: 9 } });
  const { page, address } = await show(<NewChatDialog open onClose={onClose} />);
  const search = page.getByPlaceholder('Search people and bots');
  await expect.element(search).toHaveFocus();
  // Emptied once the dialog is ready, so that only the requests caused by typing are counted.
  requestLog.length = 0;
  // A single letter is too short to search for: the hint stays.
  await userEvent.keyboard('p');
  await expect.element(page.getByText('Find people and bots')).toBeVisible();
  await userEvent.keyboard('et');
  const person = page.getByRole('button', { name: /Petra Holm/ });
  await expect.element(person).toBeVisible();
  expect(page.getByRole('heading', { name: 'Bots' }).query()).toBeNull();
  // Three letters were typed and one request was made, so neither 'p' nor 'pe' went to the server.
  expect(requestLog.filter((line) => line.endsWith('/users/search'))).toHaveLength(1);
  // The arrow moves from the field to the first result, and Enter presses it there.
  await userEvent.keyboard('{ArrowDown}{Enter}');
  await expect.poll(address).toMatch(/^\/chat\/\d+$/);
  expect(onClose).toHaveBeenCalledOnce();
});

test('Enter in the search opens a conversation with whoever was found first', async () => {
  const { page, address } = await show(<NewChatDialog open onClose={onClose} />);
  await page.getByPlaceholder('Search people and bots').fill('petra');
  // Pressed before an answer can be there. It must neither open anything nor be remembered until
  // the results come.
  await userEvent.keyboard('{Enter}');
  expect(address()).toBe('/chat');
  await expect.element(page.getByRole('button', { name: /Petra Holm/ })).toBeVisible();
  // Now that Petra is listed, the same key in the field opens the conversation with her.
  await userEvent.keyboard('{Enter}');
  await expect.poll(address).toMatch(/^\/chat\/\d+$/);
});

test.each([
  [NewChatDialog, 'Search people and bots', 'No matches'],
  [GlobalSearchDialog, 'Search people, bots and conversations…', 'No results'],
])(
  'a search that nobody has answered does not say that nobody is there',
  async (Dialog, field, wrong) => {
    // Everything under /api is refused, and often enough that repeated tries fail as well.
    await controlServer({ fault: { path: '/api', kind: 'refuse', status: 503, times: 99 } });
    const { page } = await show(<Dialog open onClose={onClose} />);
    await page.getByPlaceholder(field).fill('petra');
    // Waits until the failure is shown. Checked earlier, the wrong text could be missing merely
    // because the search had not ended.
    await expect.element(page.getByText('Please try again in a moment.')).toBeVisible();
    await expect.element(page.getByText(wrong)).not.toBeInTheDocument();
  },
);

test('without a server, the search finds the conversations of the list', async () => {
  // The conversation belongs to a further new account, which is the one signed in from here on.
  const dialogId = await createTestDialog((await signInNewAccount()).id, petra.id);
  await saveContact({ userId: petra.id, alias: 'Aunt' });
  // The list has to be in the cache before the next line, after which nothing can be loaded any
  // more.
  queryClient.setQueryData(queryKeys.dialogs, await getDialogs());
  await controlServer({ fault: { path: '/api', kind: 'refuse', status: 503, times: 99 } });
  const { page, address } = await show(<GlobalSearchDialog open onClose={onClose} />);
  // One word is from the username and the other from the saved name, so the search has to look at
  // both, in either order.
  await page.getByRole('textbox').fill('@petra aunt');
  await page.getByRole('button', { name: 'Aunt' }).click();
  expect(address()).toBe(`/chat/${dialogId}`);
});

test('who has closed the dialog stays where they are', async () => {
  const path = '/api/chat/dialogs/with';
  // Holds the requests to this path back until `answer` is called, which leaves time to close the
  // dialog in between.
  const answer = holdRequests(path);
  const { page, address, change } = await show(<NewChatDialog open onClose={onClose} />);
  await page.getByPlaceholder('Search people and bots').fill('petra');
  await page.getByRole('button', { name: /Petra Holm/ }).click();
  // Closed while the conversation is still being asked for. The answer that follows must not lead
  // there.
  await change(<NewChatDialog open={false} onClose={onClose} />);
  answer();
  await whenQuiet();
  // Shows that the request was really made; without it the test would pass if the press did
  // nothing.
  expect(requestLog.some((line) => line.includes(path))).toBe(true);
  // A late change of the address has no sign to wait for, so it is given 50 ms to happen before
  // the last check.
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect(address()).toBe('/chat');
});

test('a group is made with its members, under a user name that can be one', async () => {
  const { page, address } = await show(
    <CreateGroupChannelDialog open kind="group" onClose={onClose} />,
  );
  const create = page.getByRole('button', { name: 'Create group' });
  const username = page.getByLabelText('Public group username');
  await page.getByLabelText('Group name').fill('Hut');
  // The limits are tried from both sides: two letters fail and three pass, 32 pass and 33 fail,
  // where a leading @ does not count. A digit in front or a hyphen fails, spaces do not. The last
  // row has to be a valid one, as the group is made with what it leaves in the field.
  for (const [typed, isValid] of [
    ['@ab', false],
    ['1abc', false],
    ['a-bc', false],
    [`@${'a'.repeat(32)}`, true],
    ['a'.repeat(33), false],
    ['@ h u t', true],
  ] as const) {
    await username.fill(typed);
    // The message names the text that failed, since each round has the same check.
    await expect.element(create, { message: typed }).toHaveProperty('disabled', !isValid);
  }
  await page.getByPlaceholder('Enter full name or @username').fill('petra');
  await expect.element(page.getByRole('button', { name: /@petra/ })).toBeVisible();
  await userEvent.keyboard('{ArrowDown}{Enter}');
  await expect.element(page.getByRole('listitem')).toHaveTextContent('Petra Holm');
  // After a choice the field has the focus again, ready for the next member.
  await expect.element(page.getByPlaceholder('Enter full name or @username')).toHaveFocus();
  await create.click();
  await expect.poll(address).toMatch(/^\/chat\/\d+$/);
});

test('Enter in the search opens what stands first, and joins nothing', async () => {
  const { page, address } = await show(<GlobalSearchDialog open onClose={onClose} />);
  const field = page.getByRole('textbox');
  // This text also matches the channel and the group, which an Enter could join by mistake.
  await field.fill('petra');
  await expect.element(page.getByRole('button', { name: /Petra paints/ })).toBeVisible();
  await userEvent.keyboard('{Enter}');
  await field.fill('holm');
  // The old results have to be gone first, or Enter would act on those for 'petra'.
  await expect.element(page.getByRole('button', { name: /Petra paints/ })).not.toBeInTheDocument();
  await userEvent.keyboard('{Enter}');
  await expect.poll(address).toMatch(/^\/chat\/\d+$/);
  // Checked at the end, so it covers both presses of Enter.
  expect(requestLog).not.toContainEqual(expect.stringMatching(/^POST .*\/join$/));
});

test('a public channel is joined from the search', async () => {
  const { page, address } = await show(<GlobalSearchDialog open onClose={onClose} />);
  await page.getByRole('textbox').fill('petra');
  const conversations = page.getByRole('region', { name: 'Conversations' });
  const channel = conversations.getByRole('button', { name: /Petra paints/ });
  await expect.element(channel).toHaveTextContent('@paints · Public channel');
  // The key's name stands clear of the rounded edge.
  const key = page.getByText('esc').element();
  // If the surrounding element were not found, the edge would be 0 and the difference negative, so
  // the check fails and does not pass by chance.
  const edge = key.closest('.search-all')?.getBoundingClientRect().right ?? 0;
  expect(edge - key.getBoundingClientRect().right).toBeGreaterThan(8);
  await channel.click();
  await expect.poll(address).toMatch(/^\/chat\/\d+$/);
  // The address alone would not tell joining from merely opening, so the request is looked for as
  // well.
  expect(requestLog).toContainEqual(expect.stringMatching(/^POST .*\/join$/));
});

test('a group that an admin has to open leads nowhere yet', async () => {
  const { page, address } = await show(<GlobalSearchDialog open onClose={onClose} />);
  await page.getByRole('textbox').fill('petra');
  const rooms = page.getByRole('region', { name: 'Public groups and channels' });
  // The channel is listed among the conversations, and must not stand here a second time.
  await expect.element(rooms).not.toHaveTextContent('Petra paints');
  const group = rooms.getByRole('button', { name: /Petra plans/ });
  // Two neighbouring texts, '1 member' and 'Request', read without a space between them.
  await expect.element(group).toHaveTextContent('1 memberRequest');
  await group.click();
  // The press is answered by a notice and by closing the dialog, while the address stays at /chat.
  await expect.poll(() => notices).toEqual(['Request sent']);
  expect(onClose).toHaveBeenCalledOnce();
  expect(address()).toBe('/chat');
});

test('a saved name is never replaced by adding somebody again', async () => {
  await saveContact({ userId: petra.id, alias: 'Aunt' });
  // Puts the conversations into the cache, so that there is something whose invalidation can be
  // seen after the renaming.
  queryClient.setQueryData(queryKeys.dialogs, await getDialogs());
  const path = '/api/chat/contacts';
  // Only the reading of the contacts is refused, and only once: saving to the same path still
  // works, and the button to try again succeeds.
  await controlServer({ fault: { path, method: 'GET', kind: 'refuse', status: 400, times: 1 } });
  const { page } = await show(<ContactsDialog open onClose={onClose} initialQuery="petra" />);
  const retry = page.getByRole('button', { name: 'Try again' });
  await expect.element(retry).toBeVisible();
  // Something that should not appear cannot be waited for. The test waits for the search request,
  // then another 100 ms for its result to be drawn, and looks once.
  await expect.poll(() => requestLog.at(-1)).toContain('/users/search');
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect(page.getByRole('button', { name: /@petra/ }).query()).toBeNull();

  await retry.click();
  await page.getByRole('button', { name: 'Rename' }).click();
  const editor = page.getByLabelText('Name for @petra');
  // A blank name is not saved and leaves the editor open, or the next fill would find no field.
  await editor.fill('  ');
  await userEvent.keyboard('{Enter}');
  await editor.fill(' Aunt Petra ');
  await userEvent.keyboard('{Enter}');
  // The spaces around the typed name are gone.
  await expect.element(page.getByRole('button', { name: 'Aunt Petra @petra' })).toBeVisible();
  // The list of conversations has her old name.
  await expect.poll(() => queryClient.getQueryState(queryKeys.dialogs)?.isInvalidated).toBe(true);
  // Read through the API and not from the screen, to see that the server has the name and still
  // just one contact.
  expect(await getContacts()).toMatchObject([{ alias: 'Aunt Petra' }]);
  await page.getByRole('button', { name: 'Remove' }).click();
  await expect.element(page.getByText('No contacts yet')).toBeVisible();
});

test('a search among the contacts brings those up who are looked for, and a press opens the conversation', async () => {
  const { id } = await registerTestAccount({ username: 'omid' });
  await signInNewAccount();
  await saveContact({ userId: id, alias: 'Neighbour' });
  await saveContact({ userId: petra.id, alias: 'Aunt Petra' });
  const { page, address } = await show(<ContactsDialog open onClose={onClose} />);
  await expect.element(page.getByRole('button', { name: /Neighbour/ })).toBeVisible();
  const names = () =>
    page
      .getByRole('listitem')
      .elements()
      .map((row) => row.textContent);
  // Each contact has to come first once. A list that never changed its order could pass one of the
  // rounds, but not both.
  for (const [typed, name] of [
    ['neigh', 'Neighbour'],
    ['petra aunt', 'Aunt Petra'],
  ] as const) {
    await page.getByPlaceholder('Enter full name or @username').fill(typed);
    await expect.poll(() => names()[0]).toContain(name);
    // The other contact is still there: the search moves rows and hides none.
    expect(names()).toHaveLength(2);
  }
  await page.getByRole('button', { name: 'Aunt Petra @petra' }).click();
  await expect.poll(address).toMatch(/^\/chat\/\d+$/);
});

test('Escape ends the renaming of a contact or folder, and leaves the dialog open', async () => {
  // Installed for this test alone and taken out again at its end, so that it does not act in the
  // others.
  const uninstall = installBackNavigation();
  await saveContact({ userId: petra.id, alias: 'Aunt' });
  await createCustomFolder('Family');
  for (const [Dialog, field] of [
    [ContactsDialog, 'Name for @petra'],
    [FolderManagerDialog, 'Folder name'],
  ] as const) {
    // The dialog of the test before may have read once more.
    queryClient.clear();
    const { page } = await show(<Dialog open onClose={onClose} />);
    // Exact, since 'Folder name' would otherwise also match the field labelled 'New folder name'.
    const editor = page.getByLabelText(field, { exact: true });
    await page.getByRole('button', { name: 'Rename' }).click();
    await editor.fill('Other');
    await userEvent.keyboard('{Escape}');
    await expect.element(editor).not.toBeInTheDocument();
    await expect.element(page.getByRole('button', { name: 'Rename' })).toBeVisible();
    // The first dialog has to go before the second is drawn, or its buttons would be found too.
    await page.unmount();
  }
  // Covers both rounds, as the spy is only emptied before a test.
  expect(onClose).not.toHaveBeenCalled();
  uninstall();
});

/**
 * Here the answer to a POST goes missing, so the client cannot tell whether anything was made;
 * `refused` below is a plain error with status 500.
 */
const lost = { kind: 'lose-answer', method: 'POST', times: 1 } as const;
const refused = { kind: 'refuse', status: 500, times: 1 } as const;

test.each(['group', 'channel'] as const)(
  'a %s of which nothing is heard is made once, however often that is asked for',
  async (kind) => {
    const { page, address } = await show(
      <CreateGroupChannelDialog open onClose={onClose} kind={kind} />,
    );
    await page.getByLabelText(`${kind === 'group' ? 'Group' : 'Channel'} name`).fill('Hikers');
    await page.getByLabelText(`Public ${kind} username`).fill('hikers');
    const create = page.getByRole('button', { name: `Create ${kind}` });
    // The list is in the cache from before the group or channel exists, so what it holds cannot
    // contain the new one.
    await getDialogs().then((dialogs) => queryClient.setQueryData(queryKeys.dialogs, dialogs));
    await controlServer({ fault: { ...lost, path: `/api/chat/${kind}s` } });
    // The list of dialogs is refused once too, so the first try cannot find out there what became
    // of its request, and ends with a notice.
    await controlServer({ fault: { ...refused, path: '/api/chat/dialogs' } });
    await create.click();
    await expect.poll(() => notices).toEqual([`Could not create ${kind}`]);
    // The same press again, with the same name. It has to end up at the one made before and not
    // make another.
    await create.click();
    await expect.poll(address).toMatch(/^\/chat\/\d+$/);
    // The server's own list is asked. Comparing with an array of one address shows both that there
    // is a single Hikers and that it is the one opened.
    const own = (await getDialogs()).filter(({ title }) => title === 'Hikers');
    expect(own.map(({ dialogId }) => `/chat/${dialogId}`)).toEqual([address()]);
    // Still the notice of the first try: the second has reported nothing.
    expect(notices).toHaveLength(1);
  },
);

test('a folder is made once, and ends up with its conversation', async () => {
  const { id } = await createGroup({ title: 'Hikers', isPublic: false, participantUsernames: [] });
  // Leaves out the first folder of the list, and keeps only the names and conversations of the
  // rest.
  const folders = async () =>
    (await getFolders()).slice(1).map(({ name, dialogIds }) => [name, dialogIds]);
  const { page, change } = await show(<AddToFolderDialog open onClose={onClose} dialogId={id} />);
  // It takes the focus with its first frame: the test could be typing by then.
  await expect.element(page.getByRole('dialog')).toHaveFocus();
  await page.getByLabelText('New folder').fill('Out');
  // The folder is there, its conversation is refused twice.
  await controlServer({ fault: { ...refused, path: '/api/chat/folders/', times: 2 } });
  await userEvent.keyboard('{Enter}');
  await expect.poll(() => notices).toEqual(['Could not create folder']);
  // The first try has made the folder but could not put the conversation into it.
  expect(await folders()).toEqual([['Out', []]]);
  // The second try has to go on with the folder that is there: a second 'Out' would show in the
  // check below.
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByRole('checkbox', { name: 'Out' })).toBeChecked();
  expect(await folders()).toEqual([['Out', [id]]]);

  await change(<FolderManagerDialog open onClose={onClose} />);
  // Two answers get lost, one for each of the folders made next: 'Groups' by its switch and 'In'
  // by its name.
  await controlServer({ fault: { ...lost, path: '/api/chat/folders', times: 2 } });
  await page.getByRole('switch', { name: 'Groups' }).click();
  await expect.element(page.getByRole('switch', { name: 'Groups' })).toBeChecked();
  await page.getByLabelText('New folder name').fill('In');
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByRole('button', { name: /^In/ })).toBeVisible();
  // Each folder is there once in spite of the lost answers. 'Groups' has no list of conversations
  // at all, while the new folder 'In' has an empty one.
  expect(await folders()).toEqual([
    ['Out', [id]],
    ['Groups', undefined],
    ['In', []],
  ]);
});
