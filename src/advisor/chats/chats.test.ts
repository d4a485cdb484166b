/*
 * Covers the naming, storing, sharing and grouping of chats. Before each test an account signs in,
 * and its id goes into the shared `userId`, which `open` and `stored` then use. The tests of the
 * store open the chats, wait for the first read, and compare what the store shows with what
 * storage gives back.
 */
import { beforeEach, expect, test } from 'vitest';
import { signInNewAccount } from '@/testing/people';
import { advisorSessionTitle, createAdvisorSession, withAnswer, withFirst } from './advisorChat';
import { groupChats } from './chatGroups';
import {
  activeSession,
  appendSessionTurn,
  chatsOpened,
  deleteChat,
  openChats,
  startChat,
  useChatStore,
} from './chatStore';
import { oldChatsKey } from './oldChats';
import { changeStoredChats } from './storedChats';

let userId = 0;
/**
 * A change that gives back the same array writes nothing, so this only reads, unless old chats
 * still have to be taken over.
 */
const stored = () => changeStoredChats(userId, (all) => all);
const titles = (sessions: readonly { title: string }[]) => sessions.map(({ title }) => title);
const shown = () => titles(useChatStore.getState().sessions);
const noHistory = async () => [];

beforeEach(async () => {
  userId = (await signInNewAccount()).id;
});

/**
 * `openChats` returns while the list is still empty; without waiting for `chatsOpened` the tests
 * would look at that empty list.
 */
async function open(readHistory: Parameters<typeof openChats>[1] = noHistory) {
  const close = openChats(userId, readHistory);
  await chatsOpened();
  return close;
}

// The rows show that a leading emoji is dropped, that only the first line counts, that 32
// characters stay before the ellipsis, and that a question without words gets the default name.
test.each([
  ['👋 Hello there', 'Hello there'],
  ['Plan the trip\nand more', 'Plan the trip'],
  ['What did we agree with the landlord in May?', 'What did we agree with the landl…'],
  ['؟!', 'New Conversation'],
])('a chat that begins with “%s” is called “%s”', (question, title) =>
  expect(advisorSessionTitle(question)).toBe(title),
);

test('chats that stood open on the device are sealed, once', async () => {
  const old = { ...createAdvisorSession('Old'), turns: [{ role: 'user', content: 'Hi' }] };
  // The second entry is no chat; it has to be dropped without costing the first one.
  localStorage.setItem(oldChatsKey(userId), JSON.stringify([old, { broken: true }]));
  const close = await open();
  expect(shown()).toEqual(['Old']);
  expect(localStorage.getItem(oldChatsKey(userId))).toBe(null);
  // Closing empties the store, and the old key is gone by now, so the turns found after the second
  // `open` can only come from the new storage.
  close();
  expect(useChatStore.getState().sessions).toEqual([]);
  await open();
  expect(activeSession()?.turns).toEqual(old.turns);
});

test('what another tab has written stays, and comes to this one', async () => {
  await open();
  const own = activeSession() ?? createAdvisorSession();
  const other = createAdvisorSession('From another tab');
  // Goes past the store and sends no message, so this tab learns of the chat only through the
  // result of its own next change.
  await changeStoredChats(userId, withFirst(other));
  await appendSessionTurn(own, 'Where?', 'At the gate', {});
  expect(shown()).toEqual(['From another tab', 'Where?']);
  await changeStoredChats(userId, withAnswer(other, 'When?', 'At nine', {}));
  // A channel does not hear its own messages, so a second one of the same name plays the other
  // tab. The message arrives later, which is why the result is polled.
  new BroadcastChannel('osmire-advisor-chats').postMessage(userId);
  await expect.poll(() => useChatStore.getState().sessions[0]?.turns.length).toBe(2);
  // Whoever reads here goes on reading.
  expect(activeSession()?.title).toBe('Where?');
});

test('a deleted chat comes back from nowhere, not even with the answer that it waited for', async () => {
  const history = async () => [{ role: 'user' as const, content: 'Last week' }];
  const close = await open(history);
  expect(shown()).toEqual(['Last week']);
  const gone = activeSession() ?? createAdvisorSession();
  // The current chat has a turn, so a new one may begin. That one is current at once and empty, so
  // the second call gives false.
  expect(startChat()).toBe(true);
  expect(startChat()).toBe(false);
  deleteChat(gone.id);
  await appendSessionTurn(gone, 'And now?', 'Now this', {});
  expect((await stored()).flatMap(({ turns }) => turns.map(({ content }) => content))).toEqual([
    'And now?',
    'Now this',
  ]);
  // The deletions are not awaited, hence the poll. Deleting the last chat leaves an empty one in
  // its place; as the list is then not empty, opening again does not bring in the history a second
  // time.
  for (const { id } of await stored()) deleteChat(id);
  await expect.poll(async () => titles(await stored())).toEqual(['New Conversation']);
  close();
  await open(history);
  expect(shown()).toEqual(['New Conversation']);
});

test('chats are found by their words, under the day on which they last went on', () => {
  // Noon on 9 January, so the bounds are midnight of the 9th, the 8th and the 2nd. A lies exactly
  // on the first and still counts as today; C is one hour after the last, D a day before C.
  const now = new Date(2027, 0, 9, 12);
  const chat = (title: string, updatedAt: Date, content = '') => ({
    ...createAdvisorSession(title),
    updatedAt: updatedAt.getTime(),
    turns: [{ role: 'user' as const, content }],
  });
  const chats = [
    chat('A', new Date(2027, 0, 9, 0)),
    chat('B', new Date(2027, 0, 8, 23, 59)),
    chat('C', new Date(2027, 0, 2, 1), 'The Gate'),
    chat('D', new Date(2027, 0, 1, 1)),
  ];
  const groups = (search: string) =>
    groupChats(chats, search, now).map(({ label, sessions }) => [label, ...titles(sessions)]);
  expect(groups('')).toEqual([
    ['Today', 'A'],
    ['Yesterday', 'B'],
    ['Previous 7 Days', 'C'],
    ['Older', 'D'],
  ]);
  // The spaces are trimmed, and the word is found in a turn of C, not in its title, whatever its
  // case. Groups without a match are left out.
  expect(groups(' gate ')).toEqual([['Previous 7 Days', 'C']]);
});
