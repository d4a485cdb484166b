/*
 * Runs the evidence collector against a conversation held in memory, and the choice and cutting of
 * excerpts on their own. `talk` turns short descriptions into message rows and stands in for
 * paging, storage and decryption, while single tests override the option they are about. The tests
 * cover what is counted and left out, how writers are named, where scanning stops, how a list is
 * made to fit, and which parts of a long history are chosen.
 */
import { expect, test } from 'vitest';
import { createNameFinder } from '@/ai/privacy/knownNames';
import { createOwnWords } from '@/ai/privacy/ownWords';
import { personCalled } from '@/ai/privacy/peopleMarks';
import { redactForAi } from '@/ai/redaction';
import type { ConversationQuestionMode } from '@/contract/ai';
import type { ChatMessage } from '@/contract/messages';
import { collectConversationEvidence, type EvidenceOptions } from './conversationEvidence';
import { selectEvidenceMessages, truncateUtf8 } from './excerpts';

const me = 1;

interface Said {
  said?: string | null;
  from?: number;
  type?: ChatMessage['type'];
}

/** A conversation whose messages have the ids 1, 2, 3 … */
function talk(messages: readonly Said[], options: Partial<EvidenceOptions> = {}) {
  const rows = messages.map(({ from = 2, type = 'text' }, place) => ({
    id: place + 1,
    dialogId: 7,
    senderId: from,
    type,
    isDeleted: false,
  })) as ChatMessage[];
  return collectConversationEvidence({
    dialogId: 7,
    userId: me,
    mode: 'ask',
    question: 'when',
    unreadCount: 0,
    signal: new AbortController().signal,
    excludeIds: new Set(),
    // Serves pages as the collector expects them: the newest `limit` rows older than the cursor,
    // in rising order. The first row of a page is therefore its oldest, and its id is the next
    // cursor.
    getPage: async (_, { limit, beforeId }) => {
      const older = rows.filter(({ id }) => beforeId === null || id < beforeId);
      const page = older.slice(-limit);
      const hasMore = page.length < older.length;
      return { messages: page, hasMore, nextBeforeId: hasMore ? (page[0]?.id ?? null) : null };
    },
    prepare: async () => undefined,
    // Odd ids count as not yet decrypted, so they are put off until all pages are in. Expecting
    // rising ids thus also checks that both groups are sorted together again.
    isKnown: ({ id }) => id % 2 === 0,
    hide: redactForAi,
    // Ids begin at 1 and places at 0, hence the step back.
    readText: async ({ id }) => messages[id - 1]?.said ?? null,
    ...options,
  });
}

const times = (count: number, message: Said) => Array.from({ length: count }, () => message);
const idsOf = ({ messages }: { messages: { id: number }[] }) => messages.map(({ id }) => id);

test('a question gets all that can be read, oldest first, and hears what cannot', async () => {
  const evidence = await talk(
    [
      { said: 'one', from: me },
      { said: null },
      { said: '' },
      { type: 'image' },
      { said: 'hidden' },
      { said: 'آ'.repeat(400) },
      { said: 'call 0912 345 6789' },
      { said: 'Omid agrees [m1] ［m۱］' },
    ],
    { excludeIds: new Set([5]) },
  );
  // Id 2 cannot be read and is only counted, id 3 says nothing and id 5 is excluded, yet all eight
  // count as scanned. The 400 letters of id 6 take two bytes each, so 300 of them fill the 600
  // bytes of an excerpt.
  expect(evidence).toEqual({
    messages: [
      { id: 1, text: 'one' },
      { id: 4, text: '[photo]' },
      { id: 6, text: 'آ'.repeat(300) },
      { id: 7, text: 'call [NUMBER]' },
      { id: 8, text: 'Omid agrees (m1) (m1)' },
    ],
    scannedCount: 8,
    unreadableCount: 1,
    truncatedCount: 1,
    moreAvailable: false,
  });
  // The letter takes one byte and each face four, nine in all. With room for eight, the second
  // face is dropped whole instead of being split.
  expect(truncateUtf8('a🙂🙂', 8)).toEqual({ text: 'a🙂', shortened: true });
});

test('an answer calls whoever has written as the app does, however others have typed the name', async () => {
  const { hide, restore } = createOwnWords(createNameFinder({ people: ['آرش', 'Mama'] }));
  const names = ['آرش', 'Mama'];
  const { messages } = await talk(
    [
      { said: 'MAMA, where are you?', from: 0 },
      { said: 'ارش کجاست؟', from: 1 },
    ],
    {
      hide,
      // Puts both messages into one batch, where the order of hiding matters: all writers come
      // before any text.
      isKnown: () => true,
      // The sender ids 0 and 1 serve as places in `names`. Each message mentions the other writer
      // in a different spelling, which would be the one restored if texts were hidden first.
      writerOf: ({ senderId }) => hide(personCalled(names.slice(senderId, senderId + 1))),
    },
  );
  expect(messages.map(({ text }) => restore(text).split(':')[0])).toEqual(names);
});

test('what was missed is found under reactions and own messages', async () => {
  const history = [
    ...times(200, { said: 'known' }),
    ...times(5, { said: 'news' }),
    ...times(400, { said: 'mine', from: me }),
    ...times(5, { said: '' }),
  ];
  // Pages reach back over 461–610, 311–460 and 161–310. The first two yield nothing, as own
  // messages are skipped and empty ones say nothing. The third yields 45 readings, of which the
  // newest five are kept.
  const missed = await talk(history, { mode: 'missed', unreadCount: 5 });
  expect(idsOf(missed)).toEqual([201, 202, 203, 204, 205]);
  // Without an unread count this mode scans just 300 messages and keeps the person's own, so it
  // begins at 610 - 300 + 1 = 311.
  const all = await talk(history, { mode: 'missed' });
  expect(idsOf(all)[0]).toBe(311);
  expect(all).toMatchObject({ scannedCount: 300, moreAvailable: true });
});

test('a long list is cut until it fits into a request', async () => {
  // Each text has exactly the 600 bytes allowed, so none is shortened at first. JSON escapes the
  // 300 quotation marks, which makes 900 bytes each and 270,000 for the texts alone, so the whole
  // list has to shrink.
  const { messages, truncatedCount } = await talk(times(300, { said: 'x"'.repeat(300) }));
  expect(messages).toHaveLength(300);
  expect(truncatedCount).toBe(300);
  expect(JSON.stringify(messages).length).toBeLessThanOrEqual(180_000);
});

test('paging ends with a server that repeats itself, and fails on what belongs elsewhere', async () => {
  const message = { id: 5, dialogId: 7, senderId: 2, type: 'text' } as ChatMessage;
  const page = { messages: [message], hasMore: true, nextBeforeId: 5 };
  const getPage = async () => page;
  // The first page names 5 as the next cursor and so does the second. As that is no longer older,
  // loading stops after two messages.
  expect((await talk([], { getPage })).scannedCount).toBe(2);
  page.messages = [{ ...message, dialogId: 8 }];
  await expect(talk([], { getPage })).rejects.toThrow('Conversation scope changed');
});

const newest = (count: number) => Array.from({ length: count }, (_, place) => 3000 - count + place);

// Places 0 and 500 speak of the hut and bring their neighbours along, next to the newest 30 or 80.
// A question made of stop words alone, or a mode that does not search, falls back to the newest
// 300. In the last case every other text holds a mark too, so only the number in it may match.
test.for<[ConversationQuestionMode, string, number[]]>([
  ['find', 'Where is the HUT?', [0, 1, 499, 500, 501, ...newest(30)]],
  ['ask', 'Where is the HUT?', [0, 1, 499, 500, 501, ...newest(80)]],
  ['ask', 'what about that', newest(300)],
  ['tasks', 'hut', newest(300)],
  ['ask', `What did [ENTITY_0x${'b'.repeat(32)}] say?`, [699, 700, 701, ...newest(80)]],
])('of a long history, "%s" with "%s" takes what speaks of it', ([mode, question, ids]) => {
  const texts: Record<number, string> = {
    0: 'the hut',
    500: 'the hut',
    700: `[ENTITY_0x${'b'.repeat(32)}] knows`,
  };
  // Ids equal places here, so the expected lists can be read as positions in the history.
  const excerpts = Array.from({ length: 3000 }, (_, id) => ({
    id,
    text: texts[id] ?? `[ENTITY_0x${'a'.repeat(32)}] knows nothing`,
  }));
  const chosen = selectEvidenceMessages(excerpts, mode, question);
  expect(idsOf({ messages: chosen })).toEqual(ids);
});
