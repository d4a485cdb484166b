/*
 * Checks sorting from the choice of messages to the stored result, with the test server answering
 * for AI. All tests share one dialog, and what one stores there is still there for the next, so
 * message ids and expected names build on the order of the tests. Only the message store and the
 * AI settings are reset in between.
 */
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import { ApiError } from '@/api/errors';
import type { ChatMessage } from '@/contract/messages';
import { createFolder } from '@/conversation/categories/categoryChanges';
import { fetchDialogCategories } from '@/conversation/categories/storedCategories';
import { observationOf, replacePeerIdentity } from '@/crypto/direct/peerPins';
import { encodePrivateTextPayload } from '@/crypto/protocol/privatePayload';
import { useMessageStore } from '@/messaging/store/messageStore';
import { useAiSettingsStore } from '@/preferences/aiSettingsStore';
import { useHiddenMessagesStore } from '@/preferences/hiddenMessagesStore';
import { createTestDialog } from '@/testing/conversations';
import { meetPeople, part } from '@/testing/device';
import { testMessage } from '@/testing/messages';
import { holdRequests, requestLog, watchBodies } from '@/testing/network';
import type { Person } from '@/testing/people';
import { categorizeErrorMessage, messagesToSort, sortChat } from './sortChat';

let ada: Person;
let bea: Person;
let dialogId: number;

beforeAll(async () => {
  [ada, bea] = await meetPeople();
  await replacePeerIdentity(ada.userId, bea.userId, observationOf(bea.publicIdentity));
  dialogId = await createTestDialog(ada.userId, bea.userId);
});
// Consent is set for this dialog alone, because tests below take it away.
beforeEach(() => {
  useMessageStore.getState().clearAll();
  useAiSettingsStore.setState({
    enabled: true,
    allowAllDialogs: false,
    e2eeConsent: { [dialogId]: true },
  });
});
afterAll(part);

/**
 * Ids count up from 1 unless a row brings its own, which replaces the counted one.
 */
function load(...rows: Partial<ChatMessage>[]): void {
  const messages = rows.map((row, i) => testMessage({ id: i + 1, dialogId, ...row }));
  useMessageStore.getState().setInitial(dialogId, { messages, hasMore: false, nextBeforeId: null });
}

/** As a message between two people is opened: words, and what only their devices may know. */
const sealed = (body: string) => ({
  e2eeEncrypted: true,
  content: 'cipher',
  _plaintext: encodePrivateTextPayload({ body, replyToMessageId: 77 }),
});

// Ids run from 1 to 156. The photo, the deleted message, "ok", the one without plaintext and the
// hidden 156 fall out, which leaves 151 candidates. The limit of 150 then drops the oldest, id 1,
// so the list begins with "Walk 0".
test('AI gets the newest words that people have read, and nothing around them', () => {
  useHiddenMessagesStore.getState().hide(156);
  load(
    { content: 'Long ago' },
    ...Array.from({ length: 148 }, (_, i) => ({ content: `Walk ${i}` })),
    { ...sealed('My mail is ada@example.org'), senderId: ada.userId },
    { type: 'image', content: 'A photo' },
    { content: 'Taken back', isDeleted: true },
    { content: 'ok' },
    { e2eeEncrypted: true, content: 'cipher' },
    { ...sealed('See you there'), senderId: bea.userId },
    { ...sealed('Deleted for me alone'), senderId: bea.userId },
  );
  const messages = messagesToSort(dialogId);
  expect(messages).toHaveLength(150);
  expect(messages[0]?.text).toBe('Walk 0');
  expect(messages.slice(-2)).toEqual([
    { id: 150, fromMe: true, text: 'My mail is ada@example.org' },
    { id: 155, fromMe: false, text: 'See you there' },
  ]);
  // Without consent the same loaded messages give an empty list.
  useAiSettingsStore.setState({ e2eeConsent: {} });
  expect(messagesToSort(dialogId)).toEqual([]);
  // Hidden ids are not reset before each test, so they are cleared here.
  useHiddenMessagesStore.getState().clear();
});

test('folders that are made while AI reads stay, and without consent nothing is stored', async () => {
  const words = ['The hotel costs 90 euros', 'Who pays the bill?', 'A long walk', 'And rain'];
  load(...words.map((content) => ({ content })));
  const asked = () => requestLog.filter((line) => line === 'POST /api/ai/categorize').length;
  const names = async () =>
    (await fetchDialogCategories(dialogId)).document.categories.map(({ name }) => name);
  // Holds the answer back until the returned function is called, which leaves time to change
  // things while AI is reading.
  let answer = holdRequests('/api/ai/categorize');
  const before = asked();
  const sorting = sortChat(dialogId, []);
  // Waits until the request has gone out; a folder made earlier would not test the overlap. The
  // log also holds older requests, hence the count taken before.
  await expect.poll(asked).toBe(before + 1);
  await createFolder(dialogId, { name: 'Ours', messageIds: [1] });
  answer();
  // The sort was started with an empty list, yet "Ours" is kept and only "Money" is added to it.
  expect(await sorting).toMatchObject({ added: 1, updated: 0 });
  expect(await names()).toEqual(['Ours', 'Money']);
  expect(await fetchDialogCategories(dialogId)).toMatchObject({ coveredTo: 4, messageCount: 4 });

  // These ids lie above 4, up to which the chat is already covered, so there is something new to
  // ask about.
  load(...words.map((_, i) => ({ id: i + 5, content: 'The train leaves at nine' })));
  answer = holdRequests('/api/ai/categorize');
  const withdrawn = sortChat(dialogId, []);
  await expect.poll(asked).toBe(before + 2);
  useAiSettingsStore.getState().revokeE2eeConsent(dialogId);
  answer();
  // Withdrawn consent ends the sort as an abort, which the modal does not report as a failure, and
  // the names stay as they were.
  await expect(withdrawn).rejects.toMatchObject({ name: 'AbortError' });
  expect(await names()).toEqual(['Ours', 'Money']);
});

test('a category that is called after somebody is found again, and AI never learns the name', async () => {
  const name = `Gifts for ${bea.username}`;
  // Ids from 20 on are not used by the tests before, whose messages may already have a category.
  await createFolder(dialogId, { name, messageIds: [20] });
  const { document } = await fetchDialogCategories(dialogId);
  const tea = `Tea for ${bea.username.toUpperCase()}`;
  load(...['A lamp', tea, 'A walk', 'And rain'].map((content, i) => ({ id: i + 21, content })));
  const sent = watchBodies('/api/ai/categorize');
  expect(await sortChat(dialogId, document.categories)).toMatchObject({ added: 0, updated: 1 });
  // The name leaves the device as a placeholder, yet the one update above shows that the answer
  // was matched to the real folder. One message has the name in capitals, so the body is compared
  // in lower case.
  expect(sent[0]).toContain('Gifts for [ENTITY_');
  expect(sent[0]?.toLowerCase()).not.toContain(bea.username);
});

// The known code and the status 429 have words of their own, even where the server sends a text.
// Another ApiError shows the server's text, and a value that is no ApiError gets the general
// sentence.
test.each([
  [new ApiError(400, { code: 'CATEGORIZE_TOO_SHORT' }), /not enough in this conversation/],
  [new ApiError(429, { error: 'slow down' }), /give it a minute/],
  [new ApiError(400, { error: 'The server says why' }), /^The server says why$/],
  ['nothing known', /^Sorting this chat failed/],
])('a failure is explained: %s', (error, words) => {
  expect(categorizeErrorMessage(error)).toMatch(words);
});
