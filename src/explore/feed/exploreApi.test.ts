/*
 * Checks the explore requests against the test server: how the query of the feed is written, how
 * damaged stories are handled, and which answers pass as speech. Answers are altered with `serve`
 * or replaced through a spy on `fetch`, and both have to be put back before a test goes on to
 * something else.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { apiPost } from '@/api/client';
import { serve } from '@/testing/network';
import { signInNewAccount } from '@/testing/people';
import type { TestExplore } from '../../../server/areas/explore/explore';
import { fetchExploreFeed, fetchStorySpeech } from './exploreApi';

beforeEach(() => signInNewAccount());

test('the feed is asked for what was chosen, and one broken story does not take it away', async () => {
  // The spy records the calls and still lets them through.
  const asked = vi.spyOn(window, 'fetch');
  await fetchExploreFeed({ topics: [], referenceSites: [] });
  await fetchExploreFeed({
    topics: ['Music', 'food'],
    language: 'en',
    referenceSites: ['example.org'],
    trending: true,
    offset: 20,
  });
  // `URLSearchParams` writes a comma as %2C, so the paths are decoded before they are compared.
  const queries = asked.mock.calls.map(([path]) => decodeURIComponent(String(path)));
  // The first path shows what is left out when empty or unset, and that `referenceSites` is sent
  // even when empty.
  expect(queries).toEqual([
    '/api/explore?referenceSites=',
    '/api/explore?topics=Music,food&language=en&referenceSites=example.org&trending=true&offset=20',
  ]);
  asked.mockRestore();

  // The first story has broken parts and keeps its place; the second has a number for an id and is
  // dropped.
  serve<{ posts: Record<string, unknown>[] }>(
    '/api/explore',
    ({ posts: [first, second, ...rest] }) => ({
      posts: [
        { ...first, tags: null, sources: [null, { url: 'https://x' }] },
        { ...second, id: 7 },
        ...rest,
      ],
    }),
  );
  const posts = await fetchExploreFeed({ topics: ['Music'], language: 'en', referenceSites: [] });
  expect(posts).toHaveLength(2);
  expect(posts[0]?.tags).toEqual([]);
  expect(posts[0]?.sources.map(({ url }) => url)).toEqual(['https://x']);
  serve('/api/explore', () => ({}));
  // An answer without `posts` gives an empty list, not an error.
  expect(await fetchExploreFeed({ topics: [], referenceSites: [] })).toEqual([]);
  serve('/api/explore');
});

test('only sound is taken for a spoken story', async () => {
  // Four bytes, which the size below is compared with.
  const clip: TestExplore = { clip: [82, 73, 70, 70] };
  await apiPost('/api/_control/explore', clip);
  const sound = await fetchStorySpeech('half-tone-1-en');
  expect([sound.type, sound.size]).toEqual(['audio/wav', 4]);

  // From here `fetch` is answered by hand, one answer for each call.
  const answer = vi.spyOn(window, 'fetch');
  for (const [body, type, code] of [
    ['', 'audio/wav', 'EXPLORE_TTS_EMPTY'],
    ['<html>', 'text/html; charset=utf-8', 'EXPLORE_TTS_INVALID'],
  ] as const) {
    // The first body is empty and fails although its type is sound; the second has bytes and fails
    // by its type.
    answer.mockResolvedValueOnce(new Response(body, { headers: { 'Content-Type': type } }));
    await expect(fetchStorySpeech('half-tone-1-en')).rejects.toMatchObject({ code });
  }
  answer.mockRestore();
});
