import { expect, test } from 'vitest';
import type { ChatMessage, MessagePage } from '@/contract/messages';
import { testMessage } from '@/testing/messages';
import { batchTrainingSources } from './batchTrainingSources';
import { type CollectOptions, collectOwnMessages, type TrainingSource } from './collectOwnMessages';

const ME = 1;
const last = (messages: ChatMessage[]): MessagePage => ({
  messages,
  hasMore: false,
  nextBeforeId: null,
});
const own = (dialogId: number, id: number, content = `text ${id}`) =>
  testMessage({ dialogId, id, content });

const collect = (pages: Record<number, MessagePage[]>, options: Partial<CollectOptions> = {}) =>
  collectOwnMessages({
    userId: ME,
    dialogs: Object.keys(pages).map((dialogId) => ({ dialogId: Number(dialogId) })),
    signal: new AbortController().signal,
    page: async (dialogId) => {
      const page = pages[dialogId]?.shift();
      if (page === undefined) throw new Error('offline');
      return page;
    },
    read: async ({ content }) => content,
    sanitize: async (text) => text,
    progress: () => undefined,
    ...options,
  });

test('all that somebody has written is found once, whatever a conversation does', async () => {
  const done: number[] = [];
  const found = await collect(
    {
      4: [
        { messages: [own(4, 9), own(4, 8)], hasMore: true, nextBeforeId: 8 },
        last([
          own(4, 8),
          own(4, 3, 'locked'),
          own(4, 2, 'broken'),
          own(5, 1),
          testMessage({ dialogId: 4, id: 5, senderId: 2 }),
          testMessage({ dialogId: 4, id: 6, isDeleted: true }),
          testMessage({ dialogId: 4, id: 7, type: 'image' }),
          testMessage({ dialogId: 4, id: -1 }),
        ]),
      ],
      3: [last([own(3, 20, 'x'.repeat(8000)), own(3, 10, '')])],
      6: [
        { messages: [own(6, 9)], hasMore: true, nextBeforeId: 9 },
        { messages: [own(6, 8)], hasMore: true, nextBeforeId: 9 },
      ],
      7: [{ messages: [own(7, 9)], hasMore: true, nextBeforeId: null }],
      8: [],
    },
    {
      read: async ({ content }) => {
        if (content === 'broken') throw new Error('no key');
        return content === 'locked' ? null : content;
      },
      progress: (count, all) => done.push(count / all),
    },
  );
  expect(found.sources.map(({ dialogId, messageId }) => `${dialogId}:${messageId}`)).toEqual([
    '3:20',
    '3:20',
    '3:20',
    '4:8',
    '4:9',
    '6:8',
    '6:9',
    '7:9',
  ]);
  expect(found.sources.slice(0, 3).map(({ text }) => text.length)).toEqual([3980, 3980, 40]);
  expect(found).toMatchObject({ unreadable: 2, failedDialogs: [6, 7, 8] });
  expect(done).toEqual([0.2, 0.4, 0.6, 0.8, 1]);
  expect(batchTrainingSources(found.sources)).toHaveLength(6);
});

test('whoever stops it gets no half of it', async () => {
  const stop = new AbortController();
  const read = async () => {
    stop.abort();
    throw new Error('no key');
  };
  const collecting = collect({ 4: [last([own(4, 1)])] }, { signal: stop.signal, read });
  await expect(collecting).rejects.toMatchObject({ name: 'AbortError' });
});

test('a batch holds what one request may', () => {
  const sources = (count: number, text: string, dialogId = 1) =>
    Array.from({ length: count }, (_, n): TrainingSource => ({ dialogId, messageId: n + 1, text }));
  const sizes = (all: TrainingSource[]) =>
    batchTrainingSources(all).map((batch) => batch.sources.length);
  expect(sizes([...sources(21, 'short'), ...sources(2, 'short', 2)])).toEqual([20, 1, 2]);
  expect(sizes(sources(11, 'x'.repeat(3000)))).toEqual([10, 1]);
  expect(sizes([...sources(1, ' '), ...sources(1, 'a'), ...sources(1, 'b')])).toEqual([1, 1]);
  // Each number becomes a longer word.
  const long = '0123456789;'.repeat(360);
  expect(() => sizes(sources(1, long))).toThrow('SOURCE_TOO_LONG');
});
