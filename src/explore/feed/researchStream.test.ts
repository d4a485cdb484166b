/*
 * Runs the research stream against scripted answers that are cut into chunks at chosen places.
 * `research` collects the events and turns the outcome into a string, 'done' or the message of the
 * error, so a test can check both what arrived and how it ended. Each test begins with a newly
 * signed-in account.
 */
import { beforeEach, expect, test } from 'vitest';
import type { ExplorePost, ExploreRefreshEvent } from '@/contract/explore';
import { scriptNextAnswer } from '@/testing/assistant';
import { signInNewAccount } from '@/testing/people';
import { refreshExploreWithRetry } from './researchStream';

const post = (id: string): ExplorePost => ({
  id,
  title: id,
  content: 'Text',
  topic: 'Music',
  category_label: 'Music',
  persona_name: '',
  tags: [],
  language: 'en',
  image_url: null,
  sources: [],
  created_at: '',
  likes_count: 0,
  liked: false,
});

/**
 * Ends in \r\n while the reader splits at \n alone, so a \r is left on each line for it to trim.
 */
const line = (event: object) => `data: ${JSON.stringify(event)}\r\n`;
const done = line({ done: true, generated: 1 });

async function research(chunks: (string | number[])[], exclude: string[] = []) {
  await scriptNextAnswer({ chunks, pause: 5 });
  const events: ExploreRefreshEvent[] = [];
  const request = { topics: ['Music'], language: 'en', exclude, referenceSites: [] };
  const outcome = await refreshExploreWithRetry(
    { ...request, force: true },
    new AbortController().signal,
    (event) => events.push(event),
  ).then(
    () => 'done',
    ({ message }: Error) => message,
  );
  return { events, outcome };
}

beforeEach(() => signInNewAccount());

test('events come as they are written, posts in a shape that can be shown', async () => {
  const text = new TextEncoder().encode(line({ status: 'reading', publisher: 'Café' }));
  // 'é' is two bytes in UTF-8, 0xc3 and 0xa9. The cut falls between them, so the decoder has to
  // hold the first until the next chunk.
  const cut = text.indexOf(0xc3) + 1;
  const { tags: _, sources: __, ...incomplete } = post('a');
  const { events, outcome } = await research([
    `: hello\nevent: x\n${line({ status: 'planning' })}`,
    [...text.slice(0, cut)],
    [...text.slice(cut)],
    line({ post: incomplete }) + line({ posts: [post('b'), { id: 'c' }, null] }),
    done + line({ status: 'late' }),
  ]);
  expect(outcome).toBe('done');
  // 'late' shares a chunk with `done` and is still delivered, since the lines of a chunk are
  // finished before the reading stops.
  expect(events).toEqual([
    { status: 'planning' },
    { status: 'reading', publisher: 'Café' },
    { post: post('a') },
    { posts: [post('b')] },
    { done: true, generated: 1 },
    { status: 'late' },
  ]);
});

test('research that breaks off goes on once, without what has come already', async () => {
  // The server's own samples: it writes only those that are not excluded.
  const first = await research([line({ post: post('half-tone-1-en') }), done.trimEnd()]);
  expect(first.outcome).toBe('done');
  const ids = first.events.flatMap((event) => event.post?.id ?? []);
  expect(first.events[1]).toEqual({ status: 'reconnecting' });
  expect(new Set(ids).size).toBe(ids.length);
  expect(ids.length).toBeGreaterThan(1);
});

// None of these messages looks like a lost connection, so there is no 'reconnecting' event. The
// filler and `done` make 1,000,002 bytes, two over the limit, and the size is checked before the
// lines of a chunk are read.
test.for([
  ['an error of the server', [line({ error: 'RATE_LIMIT' }), done], 'RATE_LIMIT'],
  ['a broken line', ['data: {\n', done], /JSON/],
  ['too much', [`:${'x'.repeat(1_000_000 - done.length)}\n`, done], 'Feed too large'],
] as const)('%s ends it', async ([, chunks, message]) => {
  const { events, outcome } = await research([...chunks]);
  expect(outcome).toMatch(message);
  expect(events).toEqual([]);
});
