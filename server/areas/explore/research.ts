/*
 * Plays a search for new stories as a series of timed events and writes the stories it finds. The
 * candidates are settled at the start, from posts that fit the request and that the reader does
 * not already hold. The events then go topic by topic, followed by a warning if the sites differ
 * from those wished, then story by story, and end with a summary.
 */
import { setTimeout as sleep } from 'node:timers/promises';
import type { ExploreRefreshEvent, ExploreRefreshRequest } from '../../../src/contract/explore.ts';
import type { World } from '../../world.ts';
import { comesFrom, isTopicOf, type PostRow, postFor, postsFor, savePost } from './posts.ts';

const MOST_POSTS = 6;
/**
 * Milliseconds before a step. Each topic and each story takes two steps, so one topic with two
 * stories lasts about (2 + 4) × 120 = 720 milliseconds.
 */
const STEP = 120;

function findNews(world: World, request: ExploreRefreshRequest): PostRow[] {
  const { topics, language, referenceSites: sites, exclude } = request;
  const known = new Set(exclude);
  // Stories that are already written count as news too, as long as the reader did not list them in
  // `exclude`.
  return postsFor(world, { topics, language, sites }).filter(({ id }) => !known.has(id));
}

/** The steps of a search that reads and writes, one at a time. What it writes stays for everybody. */
export async function* research(
  world: World,
  userId: number,
  request: ExploreRefreshRequest,
): AsyncGenerator<ExploreRefreshEvent> {
  const { topics, referenceSites } = request;
  const news = findNews(world, request);
  yield { status: 'planning' };
  for (const topic of topics) {
    await sleep(STEP);
    yield { status: 'searching', query: topic };
    await sleep(STEP);
    // A story that fits two of the topics is counted under both, so the source counts may add up
    // to more than the stories found.
    const found = news.filter((post) => isTopicOf(post, topic));
    yield { source_count: found.flatMap(({ sources }) => sources).length, topic };
  }
  // When nothing was found there are no other sources to warn about. Without wished sites
  // comesFrom is true, and no warning is sent either.
  if (news.length > 0 && !comesFrom(news, referenceSites)) yield { warning: 'OTHER_SOURCES' };
  // The list is sorted newest first, so the oldest ones are left over for a later search.
  const chosen = news.slice(0, MOST_POSTS);
  for (const post of chosen) {
    await sleep(STEP);
    yield { status: 'reading', publisher: post.sources[0]?.publisher };
    await sleep(STEP);
    // A written story keeps its time and is only shown. An unwritten one is saved as a copy with
    // the present time, which puts it at the top of the feed. It is saved before its event goes
    // out, so it stays even if the reader stops listening.
    const written = post.written
      ? post
      : savePost(world, { ...post, written: true, created_at: world.isoNow() });
    yield { status: 'generating', post: postFor(world, written, userId, topics) };
  }
  // Eight found and six chosen make the result partial. The field is left out, not set to false,
  // when everything was chosen.
  const partial = chosen.length < news.length;
  yield { done: true, generated: chosen.length, ...(partial && { partial }) };
}
