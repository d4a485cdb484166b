/*
 * Runs the explore view in a real browser against a test server and checks what a reader would
 * notice: places on the screen, order, sound, failures and the number of requests. A test sets the
 * consent, and mostly seeds posts through the control endpoint, before it opens the view, because
 * the view picks its stories by that consent. Page events stand in for what reaches the app from
 * elsewhere, such as purged stories or a connection that is back.
 */
import '@/appearance/styles.css';
import { QueryClientProvider } from '@tanstack/react-query';
import { MemoryRouter } from 'react-router';
import { beforeEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { apiPost } from '@/api/client';
import { queryClient } from '@/api/queryClient';
import type { ExplorePost } from '@/contract/explore';
import { sendPageEvent } from '@/lib/pageEvents';
import { requestLog, serve, whenQuiet } from '@/testing/network';
import { signInNewAccount } from '@/testing/people';
import { quietClip } from '@/testing/quietClip';
import { controlServer } from '@/testing/world';
import type { TestExplore } from '../../server/areas/explore/explore';
import { ExploreFeedView } from './ExploreFeedView';
import { noChoiceYet } from './interests/exploreConsent';
import { setExploreConsent } from './interests/exploreConsentStore';

const control = (body: TestExplore) => apiPost('/api/_control/explore', body);
const button = (name: string | RegExp) => page.getByRole('button', { name });
/**
 * The whole line has to match, so longer paths below this one, such as a like, are not counted.
 */
const feedRequests = () => requestLog.filter((line) => line === 'GET /api/explore').length;
const researches = () => requestLog.filter((line) => line.endsWith('/explore/refresh')).length;
const cards = () => [...document.querySelectorAll<HTMLElement>('[data-story]')];
const idOf = (card: HTMLElement | undefined) => card?.dataset.story ?? '';
/**
 * Whole pixels from the top of the window, or -1 when the story is not in the page.
 */
const topOf = (id: string) =>
  Math.round(document.querySelector(`[data-story="${id}"]`)?.getBoundingClientRect().top ?? -1);

/**
 * Lengths differ so that the cards differ in height: place 0 repeats the sentence once, place 8
 * does so 17 times, and place 9 starts again at one. Each story is a minute older than the one
 * before it. Written ones begin 50 minutes back, so the few unwritten ones, which the tests meet
 * as what research finds, are newer than all of them.
 */
const stories = (topic: string, name: string, count: number, written = true) =>
  Array.from({ length: count }, (_, place) => ({
    id: `${name}-${place}`,
    topic,
    content: `${'Many words about one thing. '.repeat(1 + (place % 9) * 2)}`,
    written,
    created_at: new Date(Date.now() - (place + (written ? 50 : 0)) * 60_000).toISOString(),
  }));

/**
 * The fixed height leaves the feed less room than its stories need, so that it scrolls inside
 * itself. The query client is shared by all tests here.
 */
function openExplore() {
  return render(
    <QueryClientProvider client={queryClient}>
      <MemoryRouter initialEntries={['/chat/explore']}>
        <main className="flex flex-col" style={{ height: 700 }}>
          <ExploreFeedView />
        </main>
      </MemoryRouter>
    </QueryClientProvider>,
  );
}

/** Scrolls on, and gives the story that is in the middle of the screen then. */
function readOn(): string {
  const feed = document.querySelector('[data-feed]') as HTMLElement;
  feed.scrollTop = feed.scrollHeight / 2;
  const { top } = feed.getBoundingClientRect();
  // The first card that starts more than 60 pixels below the upper edge of the feed. A card that
  // is cut off by that edge would be a poor mark for movement, as its start is out of sight.
  return idOf(cards().find((card) => card.getBoundingClientRect().top > top + 60));
}

beforeEach(async () => {
  serve('/api/explore');
  await page.viewport(390, 800);
  await signInNewAccount();
  // Emptied last, because signing in makes requests of its own that would be counted otherwise.
  requestLog.length = 0;
});

test('nothing moves while somebody reads, whatever comes, goes or changes', async () => {
  // 45 written stories are more than the 20 cards of the first page, so there is something left to
  // load. The six unwritten ones are for research to find.
  await control({ posts: [...stories('Ships', 'old', 45), ...stories('Ships', 'new', 6, false)] });
  setExploreConsent({ mode: 'manual', topics: ['Ships'] });
  const visit = await openExplore();
  await expect.poll(() => cards().length).toBe(20);
  const reading = readOn();
  // Measured before anything arrives. Every later check of movement compares with this number.
  const place = topOf(reading);
  // Research begins by itself. What it finds waits.
  await expect.element(button('Show 6 posts')).toBeVisible();
  await whenQuiet();
  expect([cards().length, topOf(reading)]).toEqual([20, place]);
  // The browser scrolls by whole pixels.
  const hasMoved = () => Math.abs(topOf(reading) - place) > 1;

  // Three cards from near the top of the list, so 20 - 3 = 17 stay. What vanishes above the reader
  // would pull the story up by its height unless the scroll position makes up for it.
  const gone = [0, 1, 5].map((number) => idOf(cards()[number]));
  sendPageEvent('osmire:explore-purged', gone);
  await expect.poll(() => cards().length).toBe(17);
  expect(hasMoved()).toBe(false);

  const like = page.getByRole('article', { name: reading }).getByRole('button', { name: 'Like' });
  // The mouse of the test would scroll to it.
  (like.element() as HTMLElement).click();
  await expect.element(like).toHaveTextContent('1');
  await whenQuiet();
  const order = cards().map(idOf);
  expect(hasMoved()).toBe(false);

  // The six that wait count as held: the next page holds others.
  await button('Load more').click();
  await expect.poll(() => cards().length).toBeGreaterThan(30);
  // What is loaded is added at the end: the 17 cards that were there keep their order.
  expect(cards().map(idOf).slice(0, 17)).toEqual(order);
  // Counted before the waiting posts are shown, so the check at the end covers showing them,
  // leaving and coming back: none of these may ask for the feed again.
  const before = feedRequests();
  await button('Show 6 posts').click();
  // Now the list is put in order: what is liked stands before what is new.
  await expect
    .poll(() => cards().slice(0, 2).map(idOf))
    .toEqual([reading, expect.stringMatching('new')]);

  await visit.unmount();
  await openExplore();
  await expect.poll(() => cards().length).toBe(17);
  expect(feedRequests()).toBe(before);
  await expect.element(like).toHaveAttribute('aria-pressed', 'true');
});

test('a like that fails is taken back', async () => {
  await control({ posts: stories('Boats', 'boat', 1) });
  setExploreConsent({ mode: 'manual', topics: ['Boats'] });
  await openExplore();
  const like = button('Like');
  await expect.element(like).toBeVisible();
  // The story leaves the server while its card is still on the page, so the like that follows has
  // nothing to land on and fails.
  await control({ purge: ['boat-0'] });
  await like.click();
  // Waits until the button is free again, so that the next two lines look at the outcome and not
  // at the moment in between.
  await expect.element(like).toHaveAttribute('aria-disabled', 'false');
  await expect.element(like).toHaveAttribute('aria-pressed', 'false');
  await expect.element(like).not.toHaveTextContent('1');
});

test('the end of a long story stays under the finger that closes it', async () => {
  const content = 'A line about one thing.\n\n'.repeat(80);
  await control({ posts: stories('Canoes', 'canoe', 9).map((post) => ({ ...post, content })) });
  setExploreConsent({ mode: 'manual', topics: ['Canoes'] });
  await openExplore();
  await expect.poll(() => cards().length).toBe(9);
  // The fifth of nine cards has others above and below it, which leaves room to scroll either way.
  const more = cards()[4]?.querySelector('.story-more') as HTMLElement;
  more.click();
  more.scrollIntoView({ block: 'center' });
  // Measured with the story open. The second click takes away text above the button, which would
  // move up by that height if the feed did not scroll along.
  const { top } = more.getBoundingClientRect();
  more.click();
  // Read right after the click without polling, so the place has to be right before the next frame
  // is drawn.
  expect(Math.abs(more.getBoundingClientRect().top - top)).toBeLessThanOrEqual(1);
});

test('a voice ends with its story, whose player goes too', async () => {
  // The clip must still be playing when the stories are purged, otherwise the silence at the end
  // would prove nothing.
  await control({ posts: stories('Yachts', 'yacht', 2), clip: quietClip(30) });
  setExploreConsent({ mode: 'manual', topics: ['Yachts'] });
  await openExplore();
  await button('Read aloud').first().click();
  await expect.element(page.getByText('Reading this story')).toBeVisible();
  // Without an audio element this is undefined, which fails both checks below.
  const isSilent = () => document.querySelector('audio')?.paused;
  // The other story goes first, which shows that a purge alone does not end the voice. Both checks
  // follow at once, so the event has to be handled before `sendPageEvent` returns.
  sendPageEvent('osmire:explore-purged', ['yacht-1']);
  expect(isSilent()).toBe(false);
  sendPageEvent('osmire:explore-purged', ['yacht-0']);
  expect(isSilent()).toBe(true);
});

test('the player of a story opens clear of the button for new ones', async () => {
  const found = stories('Canals', 'new', 2, false);
  await control({ posts: [...stories('Canals', 'canal', 6), ...found], clip: quietClip(30) });
  setExploreConsent({ mode: 'manual', topics: ['Canals'] });
  await openExplore();
  const show = button('Show 2 posts');
  await expect.element(show).toBeVisible();
  const read = cards()[3]?.querySelector('footer > button') as HTMLElement;
  const edge = () => show.element().getBoundingClientRect().top;
  const feed = document.querySelector('[data-feed]') as HTMLElement;
  read.scrollIntoView();
  // It follows the reader from the line above the stories, and lies over them then.
  await expect.poll(edge).toBeGreaterThan(feed.clientHeight / 2);
  // Brings the read-aloud button level with the floating one, where a player that opens below it
  // would be covered. With the first at 100 and the second at 600, `scrollTop` falls by 500 and
  // the stories move down by as much.
  feed.scrollTop += read.getBoundingClientRect().top - edge();
  read.click();
  const player = page.getByRole('group', { name: 'Read aloud' });
  await expect
    .poll(() => player.element().getBoundingClientRect().bottom)
    .toBeLessThanOrEqual(edge());
});

test('stories with holes are shown, and what is none takes nothing away', async () => {
  await control({ posts: stories('Rafts', 'raft', 2) });
  // So long a list can overflow the engine's stack when it is spread into the arguments of one
  // call, and none of its addresses leads to a web page.
  const sources = Array.from({ length: 200_000 }, () => ({ url: 'javascript:alert(1)' }));
  // Of the five entries, null, the number and the object with only an id are no stories. The other
  // two are built from a real post, one with holes and one with the huge list, so two cards are
  // expected.
  serve<{ posts: ExplorePost[] }>('/api/explore', ({ posts: [post] }) => ({
    posts: [
      ...[null, 7, { id: 'x' }, { ...post, tags: undefined, sources: null, image_url: 3 }],
      { ...post, id: 'huge', sources },
    ],
  }));
  setExploreConsent({ mode: 'manual', topics: ['Rafts'] });
  await openExplore();
  await expect.poll(() => cards().length).toBe(2);
  // The answer to the like has holes as well. The button must become free again all the same.
  serve('/api/explore/huge/like', () => ({ liked: true, tags: null, sources: null }));
  const like = page.getByRole('article').last().getByRole('button', { name: 'Like' });
  await like.click();
  await expect.element(like).toHaveAttribute('aria-disabled', 'false');
  // The filter goes over both stories with their holes, and clearing it has to bring both back.
  await page.getByRole('searchbox', { name: 'Search stories' }).fill('nothing like it');
  await expect.element(page.getByText('No stories match your filters')).toBeVisible();
  await button('Clear filters').click();
  await expect.poll(() => cards().length).toBe(2);
});

test('who opens Explore without a connection finds stories when there is one', async () => {
  await control({ posts: stories('Dunes', 'dune', 2) });
  setExploreConsent({ mode: 'manual', topics: ['Dunes'] });
  // Far more times than the view will ask, so that the failure lasts until it is cleared and no
  // retry ends it early.
  await controlServer({ fault: { path: '/api/explore', times: 1000, kind: 'lose-answer' } });
  await openExplore();
  await expect.element(page.getByRole('alert')).toBeVisible();
  await controlServer({ clear: true });
  // Nobody presses anything here: the feed has to ask again by itself once it hears this.
  sendPageEvent('osmire:connected');
  await expect.poll(() => cards().length).toBe(2);
});

test('nothing is asked of the server while the first question is open', async () => {
  setExploreConsent(noChoiceYet);
  await openExplore();
  await button('Energy').click();
  // There is nothing to poll for when nothing should happen, so a fixed time passes in which a
  // late request would reach the log.
  await new Promise((resolve) => setTimeout(resolve, 600));
  expect([feedRequests(), researches()]).toEqual([0, 0]);
  // Choosing a topic was not yet an answer. Only this press lets the feed and one research begin.
  await button('Use selected interests').click();
  await expect.poll(() => cards().length).toBe(3);
  await expect.poll(researches).toBe(1);

  // A general feed has no topics, and offers to choose some.
  await button('Your preferences').click();
  await button('Use a general feed').click();
  await expect.element(button('Choose topics')).toBeVisible();
  await userEvent.keyboard('{Escape}');
  // Closing the dialog makes the new choice count, so the stories about Energy are gone without
  // any polling.
  expect(cards()).toEqual([]);
});
