/*
 * Runs the story routes from outside, over HTTP and a socket, against the sample stories and
 * whatever the control route adds. Each test starts in a fresh world with a newly registered
 * account, so counts such as three written stories per subject hold at its start. Within a test
 * the order matters, because research, likes and purges change what the later calls see. The
 * expected numbers follow from the samples and from the page and research limits of the server.
 */
import { beforeEach, expect, test } from 'vitest';
import { apiGet, apiPost, apiPut } from '@/api/client';
import type { ExplorePost, ExploreRefreshEvent } from '@/contract/explore';
import { topicDictionary } from '@/explore/interests/topicDictionary';
import { presetInterests } from '@/explore/labels';
import { connectTestSocket, nextEvent } from '@/testing/conversations';
import { registerTestAccount } from '@/testing/people';
import { controlServer, enterFreshWorld } from '@/testing/world';
import type { TestExplore } from './explore';

const control = (body: TestExplore) => apiPost('/api/_control/explore', body);
/**
 * Sends an empty list of reference sites, so the feed is not narrowed by site. The given query is
 * appended as it is, and callers must encode special characters themselves.
 */
const feed = async (query: string) =>
  (await apiGet<{ posts: ExplorePost[] }>(`/api/explore?referenceSites=&${query}`)).posts;

/**
 * Returns all events of one search as a list. It reads the stream to its end first, so a test sees
 * them only when the search is over.
 */
async function research(
  topics: string[],
  exclude: string[] = [],
  referenceSites: string[] = [],
): Promise<ExploreRefreshEvent[]> {
  const body = { topics, language: 'en', exclude, referenceSites, force: true };
  const response = await apiPost<Response>('/api/explore/refresh', body, { raw: true });
  // The trailing line break is cut off before splitting, because JSON.parse would throw on an
  // empty last line.
  const lines = (await response.text()).trimEnd().split('\n');
  return lines.map((line) => JSON.parse(line.replace(/^data:/, '')));
}

beforeEach(async () => {
  enterFreshWorld();
  await registerTestAccount();
});

test('the feed speaks the reader’s language and names, and pages without gaps', async () => {
  // One topic is asked for by its Persian name and one by an English key. Each post must come back
  // under the name that was used in the query.
  const persian = await feed('language=fa&topics=فناوری,food');
  expect(new Set(persian.map(({ topic }) => topic))).toEqual(new Set(['فناوری', 'food']));
  // Two subjects with three written stories each; the stories that research has yet to write must
  // not appear.
  expect(persian).toHaveLength(6);
  // Two full pages of 20. With three written stories per subject, the samples need at least 14
  // subjects to fill them.
  const pages = [await feed('language=en'), await feed('language=en&offset=20')];
  const ids = pages.flat().map(({ id }) => id);
  // Forty different ids show that the second page does not repeat a post of the first.
  expect(new Set(ids).size).toBe(40);
  const times = pages.flat().map(({ created_at }) => created_at);
  expect(times).toEqual(times.toSorted().reverse());
  // A topic without stories gives an empty feed and does not fall back to all stories.
  expect(await feed('language=en&topics=Old maps')).toEqual([]);
  const [{ image_url = '' } = {}] = pages.flat().filter((post) => post.image_url !== null);
  expect((await fetch(image_url ?? '')).headers.get('Content-Type')).toBe('image/svg+xml');
});

test('there are stories for everything that the app finds or offers', async () => {
  for (const language of ['en', 'fa'] as const) {
    // Goes through the names in one language at a time, together with the presets, so a new preset
    // or dictionary topic without sample stories fails here.
    const interests = [...presetInterests, ...topicDictionary.map((topic) => topic[language])];
    for (const interest of interests) {
      // Encoding keeps a name containing "&" in one piece. A comma would still split it, as the
      // server separates topics by commas after decoding.
      const posts = await feed(`language=${language}&topics=${encodeURIComponent(interest)}`);
      expect(posts.length, interest).toBeGreaterThanOrEqual(3);
      expect(new Set(posts.map(({ topic }) => topic))).toEqual(new Set([interest]));
    }
  }
});

test('research writes what is new, says when it found nothing, and never repeats a post', async () => {
  // The three Music stories that are already written. Passing them as `exclude` leaves the two
  // unwritten ones for research to find.
  const held = (await feed('language=en&topics=Music')).map(({ id }) => id);
  const events = await research(['Music'], held, ['news.example.com']);
  // Two stories are left and each has one source, hence 2.
  expect(events).toContainEqual({ source_count: 2, topic: 'Music' });
  // No Music story comes from news.example.com, so research uses other sites and has to say so.
  expect(events).toContainEqual({ warning: 'OTHER_SOURCES' });
  const found = events.flatMap(({ post }) => post ?? []);
  expect(found.filter(({ id }) => held.includes(id))).toEqual([]);
  expect(events.at(-1)).toEqual({ done: true, generated: found.length });
  // The three from before and the two just written: what research writes stays in the feed.
  expect(await feed('language=en&topics=Music')).toHaveLength(5);
  expect((await research(['Old maps'])).at(-1)).toEqual({ done: true, generated: 0 });
  await expect(research([])).rejects.toMatchObject({ serverCode: 'INVALID_REFRESH' });

  // Eight posts that are not written yet. They get the default topic "Test", which is what the
  // next search asks for.
  await control({
    posts: Array.from({ length: 8 }, (_, place) => ({ id: `map-${place}`, written: false })),
  });
  // Eight are found but a search writes at most six, so the answer is marked as partial.
  expect((await research(['Test'])).at(-1)).toMatchObject({ generated: 6, partial: true });
});

test('a story is liked once by each reader, heard, and gone for everybody when it is taken back', async () => {
  const [{ id = '', likes_count = 0 } = {}] = await feed('language=en&topics=energy');
  const like = (liked: boolean) => apiPost(`/api/explore/${id}/like`, { liked });
  await like(true);
  // The second like of the same reader adds nothing: the count is one above the start, not two.
  expect(await like(true)).toEqual({ liked: true, likes_count: likes_count + 1 });
  expect((await feed('language=en&topics=energy'))[0]).toMatchObject({ id, liked: true });
  // Taking the like back restores the count from before the first one.
  expect(await like(false)).toEqual({ liked: false, likes_count });

  // These four bytes are the text "RIFF", which the speak route must hand back unchanged.
  await control({ clip: [82, 73, 70, 70] });
  const clip = await apiPost<Response>(`/api/explore/${id}/speak`, {}, { raw: true });
  expect(clip.headers.get('Content-Type')).toBe('audio/wav');
  expect(await clip.text()).toBe('RIFF');

  // A second account that never touched the story, to show that the purge reaches everybody and
  // not just those who liked it.
  const reader = await registerTestAccount();
  const socket = await connectTestSocket(reader.id);
  // The wait begins before the purge is sent, so the event cannot pass unnoticed.
  const purged = nextEvent(socket, 'sync_event', ({ eventType }) => eventType === 'explore.purged');
  await control({ purge: [id] });
  expect((await purged).payload).toEqual({ postIds: [id] });
  await expect(like(true)).rejects.toMatchObject({ status: 404 });
  socket.disconnect();
});

test('reference sites are kept for each account', async () => {
  const path = '/api/explore/references';
  await apiPut(path, { referenceSites: ['science.example.org'] });
  // A scheme and slashes are not part of a host name, so this is refused. The refusal comes before
  // anything is stored, which is why the first list is still there below.
  await expect(apiPut(path, { referenceSites: ['http://x'] })).rejects.toMatchObject({
    status: 400,
  });
  expect(await apiGet(path)).toEqual({ referenceSites: ['science.example.org'] });
  // Acts as another new account, which has no list of its own and so gets an empty one.
  await controlServer({ actAs: (await registerTestAccount()).id });
  expect(await apiGet(path)).toEqual({ referenceSites: [] });
});
