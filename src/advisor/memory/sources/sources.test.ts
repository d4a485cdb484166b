/*
 * Checks how the sources of the advisor's memory choose, read and reuse what they load. Scope and
 * history run on made-up lists and pages, whereas boards and voice notes go through the test
 * network. There the request log shows what was really fetched, and comparisons by identity show
 * that unchanged objects were kept. The log is emptied before each measured step, since setting up
 * makes requests as well.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { DialogSummary } from '@/contract/dialogs';
import type { ChatMessage } from '@/contract/messages';
import type { VoiceMemoryIndexEntry, VoiceMemoryRecord } from '@/contract/voice';
import { testMessage } from '@/testing/messages';
import { requestLog, serve } from '@/testing/network';
import { signInNewAccount } from '@/testing/people';
import { controlServer } from '@/testing/world';
import { boardsApi } from '@/tools/boards/boardsApi';
import { resolveAdvisorScope } from './advisorScope';
import { loadBoardSnapshots } from './boardMemories';
import { collectConversationHistory, type HistoryOptions } from './conversationHistory';
import { loadVoiceMemories } from './voiceMemories';

/**
 * Ids start at 2 because 1 stands for Saved Messages in these tests: two entries get 2 and 3.
 */
const listed = (count: number, type = 'direct') =>
  Array.from({ length: count }, (_, place) => ({ dialogId: place + 2, type }) as DialogSummary);
const anyone = () => true;

// A list of 200 gives 201 ids with Saved Messages and still passes; 201 is one too many. Direct
// conversations leave `groups` empty, and 9 is not in a list that holds 2 and 3. An expected
// string means that the call must throw it.
test.each([
  ['saved_only', listed(2), [1]],
  ['all', listed(200), [1, ...listed(200).map(({ dialogId }) => dialogId)]],
  ['all', listed(201), 'exceeds 200'],
  ['groups', listed(2), 'Allow AI access'],
  ['groups', listed(2, 'group'), [2, 3]],
  ['3', listed(2), [3]],
  ['9', listed(2), 'Allow AI access'],
])('source %s of a list selects or says why not', (source, dialogs, expected) => {
  const resolve = () => resolveAdvisorScope(dialogs, 1, source, anyone);
  if (typeof expected === 'string') expect(resolve).toThrow(expected);
  else expect(resolve()).toEqual(expected);
  // Refusing 3 alone rejects the whole selection, although 1 and 2 are permitted.
  expect(() => resolveAdvisorScope(listed(2), 1, 'all', (id) => id !== 3)).toThrow(
    'Allow conversation context',
  );
});

const message = (id: number, fields: Partial<ChatMessage> = {}) =>
  testMessage({ id, content: `Message ${id}`, senderId: 5, ...fields });

/**
 * Pages are given newest first, and `options` can replace any of the defaults.
 */
function collect(pages: Partial<ChatMessage>[][], options: Partial<HistoryOptions> = {}) {
  let read = 0;
  return collectConversationHistory({
    ids: [7],
    dialogs: [{ dialogId: 7, type: 'group', title: 'Hike' } as DialogSummary],
    userId: 1,
    savedDialogId: 2,
    signal: new AbortController().signal,
    includeMemoryRecords: true,
    maxPages: 5,
    // Answers by counting calls and ignores the cursor, so a page can repeat what an earlier one
    // held. The next cursor is the id of the first message on the page, so the highest id has to
    // come first for it to be lower than what follows.
    getPage: async () => {
      const messages = (pages[read] ?? []) as ChatMessage[];
      read += 1;
      const hasMore = read < pages.length;
      return { messages, hasMore, nextBeforeId: hasMore ? (messages[0]?.id ?? null) : null };
    },
    // The word `sealed` stands for a message that cannot be read.
    readText: async ({ content }) => (content === 'sealed' ? null : content),
    readAttachment: async ({ fileName }) =>
      fileName ? { fileName, caption: 'By the lake' } : null,
    ...options,
  });
}

// Message 5 is deleted but still gives the last time seen. Message 1 is the one unreadable, which
// makes the status partial, while the blank message 2 counts as read and leaves nothing. The image
// becomes a record but no line, and its record comes first because 3 sorts before 4.
test('a conversation is read from its pages, as far as it can be', async () => {
  const [memory] = await collect([
    [message(5, { isDeleted: true, createdAt: '2026-02-01T00:00:00.000Z' }), message(4)],
    [
      message(1, { content: 'sealed' }),
      message(2, { content: ' ' }),
      message(3, { type: 'image', fileName: 'hut.jpg', senderId: 1 }),
    ],
  ]);
  expect(memory).toMatchObject({
    dialog: 'Hike',
    status: 'partial',
    unreadable: 1,
    historyTruncated: false,
    lastSeenAt: '2026-02-01T00:00:00.000Z',
    recentMessages: ['[2026-01-01T10:00:00.000Z] Ada: Message 4'],
  });
  expect(memory?.memoryRecords?.map(({ text, sender }) => `${sender}: ${text}`)).toEqual([
    'You: hut.jpg — By the lake',
    'Ada: Message 4',
  ]);
});

// The cursors run 9, 7 and 7. The third page brings no lower one, so message 1 is never fetched.
// With two messages enough, the first page already suffices.
test('older pages are read only while they add something', async () => {
  const pages = [[message(9), message(8)], [message(7)], [message(7)], [message(1)]];
  const idsOf = async (options?: Partial<HistoryOptions>) =>
    (await collect(pages, options))[0]?.memoryRecords?.map(({ messageId }) => messageId);
  expect(await idsOf()).toEqual([7, 8, 9]);
  expect(await idsOf({ enoughMessages: 2 })).toEqual([8, 9]);
});

test('a conversation that fails stops no other, and whoever cancels gets nothing', async () => {
  const handle = new AbortController();
  const options: Partial<HistoryOptions> = {
    ids: [6, 7],
    signal: handle.signal,
    getPage: async (dialogId) => {
      if (dialogId === 6) throw new Error('offline');
      return { messages: [message(1)], hasMore: false };
    },
  };
  const [failed, read] = await collect([], options);
  expect(failed).toMatchObject({ status: 'unavailable', memoryRecords: [] });
  // The first page failed, so there were no messages to take a time from.
  expect(failed).not.toHaveProperty('lastSeenAt');
  expect(read?.status).toBe('available');

  // Aborts in the middle of a message. The text still arrives, but the check after it rejects the
  // whole call, including what was already collected.
  const readText = async () => {
    handle.abort();
    return 'words';
  };
  await expect(collect([], { ...options, readText })).rejects.toMatchObject({
    name: 'AbortError',
    message: 'Cancelled',
  });
});

const { signal } = new AbortController();

beforeEach(async () => {
  await signInNewAccount();
});

test('a board is read again when it has changed, and left out when it is no longer shared', async () => {
  const { board } = await boardsApi.create('Hike', 'teal', 'simple');
  await boardsApi.create('Trip', 'teal', 'simple');
  const first = await loadBoardSnapshots([], signal);
  const [list] = board.lists;
  await boardsApi.update(board.id, board.version, {
    type: 'addCard',
    listId: list?.id ?? '',
    title: ' Tickets ',
  });
  // Setting up made requests of its own; from here the log holds those of the second load alone.
  requestLog.length = 0;
  const second = await loadBoardSnapshots(first, signal);
  // Trip has the same time and role as before, so it needs no request of its own.
  expect(requestLog).toEqual(['GET /api/boards', `GET /api/boards/${board.id}`]);
  const titled = (title: string) => (each: { title: string }) => each.title === title;
  // `toBe` demands the same object, not merely an equal one.
  expect(second.find(titled('Trip'))).toBe(first.find(titled('Trip')));
  expect(second.find(titled('Hike'))?.cards.map(({ title }) => title)).toEqual(['Tickets']);

  const path = `/api/boards/${board.id}`;
  // Each fault hits a single request for the board Hike. A 403 leaves it out, so Trip alone
  // remains, whereas a 400 is passed on as an error.
  const fault = { path, method: 'GET', kind: 'refuse', times: 1 } as const;
  await controlServer({ fault: { ...fault, status: 403 } });
  expect(await loadBoardSnapshots([], signal)).toHaveLength(1);
  await controlServer({ fault: { ...fault, status: 400 } });
  await expect(loadBoardSnapshots([], signal)).rejects.toMatchObject({ status: 400 });
});

test('voice notes are fetched in batches, and only those that have changed', async () => {
  const at = '2026-01-01T10:00:00.000Z';
  const index: VoiceMemoryIndexEntry[] = Array.from({ length: 121 }, (_, place) => ({
    dialogId: 7,
    messageId: place + 1,
    updatedAt: at,
  }));
  // Each record is a copy of its index entry, so changing the time of one below leaves the index
  // as it was.
  const memories = index.map((entry) => ({ ...entry, transcript: 'Hello' }) as VoiceMemoryRecord);
  const [known, changed] = memories;
  if (changed) changed.updatedAt = 'another time';
  serve('/api/voice/memory-index', () => ({ results: index, truncated: true }));
  // Answers each batch with all the records, so those that the batch did not ask for have to be
  // ignored. Otherwise a fetched copy of the first would replace the known object.
  serve('/api/voice/memory-batch', () => ({ results: memories }));
  requestLog.length = 0;
  const loaded = await loadVoiceMemories(known ? [known] : [], [7], signal);
  expect(loaded.truncated).toBe(true);
  expect(loaded.memories[0]).toBe(known);
  expect(loaded.memories.map(({ messageId }) => messageId)).not.toContain(2);
  // The index has 121 entries. The second record carries another time than its entry, so it is
  // left out.
  expect(loaded.memories).toHaveLength(120);
  // One note is known, so 120 are missing: batches of 50, 50 and 20, plus the index, make four
  // requests.
  await vi.waitFor(() => expect(requestLog).toHaveLength(4));
  requestLog.length = 0;
  // Without conversations not even the index is asked for.
  expect(await loadVoiceMemories([], [], signal)).toEqual({ memories: [], truncated: false });
  expect(requestLog).toEqual([]);
  serve('/api/voice/memory-index');
  serve('/api/voice/memory-batch');
});
