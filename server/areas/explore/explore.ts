/*
 * Serves the story feed and what a reader can do with it: like a story, listen to it, start a
 * search for new ones and keep a list of preferred sites. The handlers check the input and the
 * account, while posts.ts holds the stories and likes and research.ts produces the events of a
 * search. The preferred sites are stored here for each account, but the feed and the search use
 * the sites sent with the request, not the stored ones. A separate control route lets tests add
 * posts, take them back and set the spoken clip.
 */
import { readFile } from 'node:fs/promises';
import type { ExplorePost, ExploreRefreshRequest } from '../../../src/contract/explore.ts';
import { eventLine, sendStream } from '../../eventStream.ts';
import { CONTROL_PATH } from '../../faults.ts';
import { listField, switchField } from '../../fields.ts';
import {
  type Api,
  answer,
  type Call,
  Refusal,
  readBody,
  requireUserId,
  type Sent,
} from '../../http.ts';
import { whenAccountDeleted } from '../../rows/users.ts';
import { defineTable } from '../../tables.ts';
import {
  findPost,
  likesOf,
  type PostRow,
  postFor,
  postsFor,
  purgePosts,
  savePost,
  setLiked,
} from './posts.ts';
import { research } from './research.ts';
import { setTestClip, speak, toSpokenText } from './speech.ts';

const PAGE = 20;
const MOST_TOPICS = 12;
const MOST_SITES = 30;
const HOST = /^(?=.{4,100}$)([a-z0-9]([a-z0-9-]*[a-z0-9])?\.)+[a-z0-9][a-z0-9-]*[a-z0-9]$/;

const sitesTable = defineTable<string[]>('exploreSites');

/**
 * A story that research has not written yet gets the same 404 as an unknown one, because findPost
 * hides both.
 */
function requirePost(call: Call): PostRow {
  const post = findPost(call.get('world'), call.req.param('id') ?? '');
  if (post === undefined) throw new Refusal(404, 'This story is no longer available.');
  return post;
}

/**
 * An empty list is valid and means no preference. One bad entry refuses the whole list, so nothing
 * is stored or searched with half of it.
 */
function readSites(body: Sent<Pick<ExploreRefreshRequest, 'referenceSites'>>): string[] {
  const sites = listField(body, 'referenceSites', MOST_SITES);
  const areHosts = sites.every((site) => typeof site === 'string' && HOST.test(site));
  if (areHosts) return sites as string[];
  throw new Refusal(400, 'A reference site is not valid.');
}

/**
 * Builds a new request from the checked fields, so nothing else in the body gets through. `force`
 * is set to true whatever was sent. At least one topic is required, while `exclude` may be empty
 * but not longer than 300.
 */
function readRefresh(body: Sent<ExploreRefreshRequest>): ExploreRefreshRequest {
  // Written as a type guard, so that the fields count as string lists once the condition below has
  // passed.
  const areTexts = (value: unknown, most: number): value is string[] =>
    Array.isArray(value) && value.length <= most && value.every((one) => typeof one === 'string');
  const { topics, language, exclude } = body;
  if (
    areTexts(topics, MOST_TOPICS) &&
    topics.length > 0 &&
    areTexts(exclude, 300) &&
    typeof language === 'string'
  ) {
    return { topics, language, exclude, referenceSites: readSites(body), force: true };
  }
  throw new Refusal(400, 'The topics are not valid.', 'INVALID_REFRESH');
}

/**
 * "fa,,food" gives two names, and a missing or empty parameter gives none. Without the filter an
 * empty parameter would become one empty name, and the feed would look for that instead of showing
 * everything.
 */
const listParam = (call: Call, name: string) =>
  (call.req.query(name) ?? '').split(',').filter(Boolean);

function addStoryRoutes(api: Api): void {
  api.post('/api/explore/:id/like', async (call) => {
    const liked = switchField(await readBody<Pick<ExplorePost, 'liked'>>(call), 'liked');
    const userId = requireUserId(call);
    const post = requirePost(call);
    // Liking twice or taking back a like that is not there changes nothing, so a client may repeat
    // the request.
    setLiked(call.get('world'), post.id, userId, liked);
    // Counted after the change, so the number already includes or lacks this reader's like.
    return answer(call, { liked, likes_count: likesOf(call.get('world'), post) });
  });

  api.post('/api/explore/:id/speak', async (call) => {
    requireUserId(call);
    const { title, content, language } = requirePost(call);
    // The title goes on a line of its own before the content, and the language of the story, not
    // that of the reader's app, is passed on for the voice.
    const clip = await speak(call.get('world'), toSpokenText(`${title}\n${content}`), language);
    return call.body(clip, 200, { 'Content-Type': 'audio/wav' });
  });

  // The pattern admits only word characters before ".svg", so a name with a slash or a hyphen does
  // not reach the handler. "tea.svg" is read from the pictures folder next to this module.
  api.get('/uploads/explore/:name{\\w+\\.svg}', async (call) => {
    const url = new URL(`./pictures/${call.req.param('name')}`, import.meta.url);
    // Any failure to read, not just a missing file, ends as null and so as a 404.
    const picture = await readFile(url).catch(() => null);
    if (picture === null) throw new Refusal(404, 'Not found.');
    // An SVG opened by itself is a document that could run scripts and load resources. The policy
    // forbids both and permits only inline styles, which the drawing may need. Browsers may keep
    // the picture for a day (86,400 seconds), but shared caches may not.
    return call.body(new Uint8Array(picture), 200, {
      'Content-Type': 'image/svg+xml',
      'Cache-Control': 'private, max-age=86400',
      'Content-Security-Policy': "default-src 'none'; style-src 'unsafe-inline'; sandbox",
    });
  });
}

export function addExploreArea(api: Api): void {
  api.get('/api/explore', (call) => {
    const userId = requireUserId(call);
    const world = call.get('world');
    const topics = listParam(call, 'topics');
    // postsFor also returns stories still to be written, since research needs them. The feed must
    // drop them before it cuts the page, or pages would come out short.
    const posts = postsFor(world, {
      topics,
      language: call.req.query('language') ?? 'en',
      sites: listParam(call, 'referenceSites'),
    }).filter(({ written }) => written);
    if (call.req.query('trending') === 'true') {
      // The sort is stable, so stories with equally many likes keep the order newest first. It
      // works on the array made by the filter above.
      posts.sort((a, b) => likesOf(world, b) - likesOf(world, a));
    }
    // Missing or unreadable values become 0, negative ones too, and 20.7 becomes 20. An offset
    // beyond the end gives an empty page.
    const offset = Math.max(0, Math.trunc(Number(call.req.query('offset')) || 0));
    const page = posts.slice(offset, offset + PAGE);
    // The topics are passed along so that each story carries the name by which the reader asked
    // for it.
    return answer<{ posts: ExplorePost[] }>(call, {
      posts: page.map((post) => postFor(world, post, userId, topics)),
    });
  });

  api.post('/api/explore/refresh', async (call) => {
    // The request is checked before the stream begins, so a refusal is still an ordinary 400
    // answer and not an event.
    const request = readRefresh(await readBody(call));
    // The account is checked here, at the call. The generator itself does no work until the loop
    // below asks for its first event.
    const events = research(call.get('world'), requireUserId(call), request);
    return sendStream(
      call,
      (async function* () {
        // Each event is passed on as soon as it exists, which lets the reader follow the search
        // while it runs.
        for await (const event of events) yield eventLine(event);
      })(),
    );
  });

  api.get('/api/explore/references', (call) => {
    // An account that never saved a list gets an empty one, not an error.
    const referenceSites = call.get('world').table(sitesTable).get(requireUserId(call)) ?? [];
    return answer(call, { referenceSites });
  });

  api.put('/api/explore/references', async (call) => {
    // Checked before the write, so a refused list leaves the stored one as it was. A valid list
    // replaces the old one entirely.
    const sites = readSites(await readBody<Pick<ExploreRefreshRequest, 'referenceSites'>>(call));
    call.get('world').table(sitesTable).set(requireUserId(call), sites);
    return answer(call, {});
  });

  addStoryRoutes(api);
}

export interface TestExplore {
  /** Added to the feed, or with `written: false` to what research finds. */
  posts?: (Partial<PostRow> & { id: string })[];
  /** Ids of posts that are taken back. */
  purge?: string[];
  /** The bytes of what every story sounds like. */
  clip?: number[];
}

export function addExploreTestRoutes(api: Api): void {
  api.post(`${CONTROL_PATH}/explore`, async (call) => {
    const world = call.get('world');
    // Each part of the body is optional, and posts are saved before the purge is carried out.
    const { posts = [], purge, clip } = (await readBody(call)) as TestExplore;
    // Only the id is needed, since everything a test gives overrides the defaults through the
    // spread at the end. `interests` follows a given topic: `{ id, topic: 'Maps' }` can be found
    // under "Maps" without naming it twice.
    for (const post of posts) {
      savePost(world, {
        title: post.id,
        content: '',
        topic: 'Test',
        category_label: 'Test',
        persona_name: 'Test',
        tags: [],
        language: 'en',
        image_url: null,
        sources: [],
        created_at: world.isoNow(),
        earlierLikes: 0,
        written: true,
        interests: [post.topic ?? 'Test'],
        ...post,
      });
    }
    if (purge !== undefined) purgePosts(world, purge);
    if (clip !== undefined) setTestClip(world, clip);
    return answer(call, {});
  });
}

// Removes only the list of sites. The likes of the account are cleared by posts.ts, which
// registers its own handler.
whenAccountDeleted((world, userId) => {
  world.table(sitesTable).delete(userId);
});
