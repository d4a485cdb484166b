/*
 * Tests publishing, playing and picking stories in a real browser, with a server whose faults the
 * tests can switch on. Each test begins with a newly registered person, an empty query cache and
 * an empty request log. The tests that call `play` replace the timeouts with fake ones, so time
 * there moves when `wait` is called; the others run in real time. Views are checked through the
 * request log, or by asking the server for the feed and the viewers.
 */
import '@/appearance/styles.css';
import { QueryClientProvider } from '@tanstack/react-query';
import { MemoryRouter } from 'react-router';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { queryClient } from '@/api/queryClient';
import type { Story, StoryGroup } from '@/contract/stories';
import { coverPage } from '@/page/pageCover';
import { currentSession } from '@/session/session';
import { addTestMessages, createTestDialog } from '@/testing/conversations';
import { findBarriers } from '@/testing/findBarriers';
import { requestLog } from '@/testing/network';
import { actAs, type Person, registerPerson } from '@/testing/people';
import { controlServer } from '@/testing/world';
import { publishStory } from './publishStory';
import { StoriesRow } from './StoriesRow';
import { StoryViewer } from './StoryViewer';
import { getMyStories, getStoryFeed, getStoryViewers } from './storiesApi';

let ada: Person;

beforeEach(async () => {
  ada = await registerPerson();
  await actAs(ada);
  // The cache is shared by the whole module, so stories of the person before would still be in it.
  queryClient.clear();
  requestLog.length = 0;
});
afterEach(async () => {
  // Undone here and not in the tests, so that a test that fails halfway leaves neither fake timers
  // nor a server fault to the next one.
  vi.useRealTimers();
  await controlServer({ clear: true });
});

async function takePhoto(): Promise<File> {
  const canvas = new OffscreenCanvas(9, 14);
  canvas.getContext('2d')?.fillRect(0, 0, 9, 14);
  return new File([await canvas.convertToBlob()], 'photo.png', { type: 'image/png' });
}

/**
 * Asks for the session at each call, since `actAs` may have changed who is signed in.
 */
const publish = (photo: File, caption = '') => {
  const session = currentSession();
  if (session === null) throw new Error('Nobody is signed in.');
  return publishStory(photo, caption, session, () => undefined);
};

test('a photo whose answer got lost is published once, and the next photo is another story', async () => {
  const photo = await takePhoto();
  await publish(photo, 'Tea');
  // One upload loses its answer. Two stories have to come out of it: the repeated attempt must not
  // add a third, and the new story must not be taken for the earlier one, although photo and
  // caption are the same.
  await controlServer({
    fault: { path: '/api/stories', method: 'POST', kind: 'lose-answer', times: 1 },
  });
  await publish(photo, 'Tea');
  expect(await getMyStories()).toHaveLength(2);

  // A refusal is passed on to the caller and leaves no story behind, so the attempt after it
  // raises the count from two to three.
  await controlServer({
    fault: { path: '/api/stories', method: 'POST', kind: 'refuse', status: 500, times: 1 },
  });
  await expect(publish(photo, 'Tea')).rejects.toThrow();
  await publish(photo, 'Tea');
  expect(await getMyStories()).toHaveLength(3);
});

const shown = 'data:image/svg+xml,<svg xmlns="http://www.w3.org/2000/svg" width="9" height="14"/>';
/**
 * Counts on across tests, so that no two stories share an id. The player remembers reported views
 * by id, and the reports are compared by it as well.
 */
let lastId = 100;
const storyOf = (userId: number, caption: string, mediaUrl = shown): Story => {
  lastId += 1;
  return {
    id: lastId,
    userId,
    mediaUrl,
    caption,
    createdAt: '2027-01-01T18:30:00Z',
    viewed: false,
  };
};
const groupOf = (displayName: string, stories: Story[]): StoryGroup => ({
  userId: stories[0]?.userId ?? 0,
  username: displayName.toLowerCase(),
  displayName,
  avatarUrl: null,
  hasUnseen: true,
  stories,
});
const photo = (caption: string) => page.getByRole('img', { name: caption });
const button = (name: string) => page.getByRole('button', { name, exact: true });
/** The server knows none of these stories, so that each is reported as often as it is shown. */
const reported = () => [...new Set(requestLog.filter((line) => line.endsWith('/view')))];
const reportOf = ({ id }: Story) => `POST /api/stories/${id}/view`;

async function play(groups: StoryGroup[]) {
  // Promises, requests and animation frames go on in real time. Were they faked too, pictures and
  // answers would wait for a clock that nobody moves.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const onClose = vi.fn();
  await render(
    <QueryClientProvider client={queryClient}>
      <StoryViewer groups={groups} initialGroup={0} onClose={onClose} onDeleted={onClose} />
    </QueryClientProvider>,
    { wrapper: MemoryRouter },
  );
  return onClose;
}
/**
 * The asynchronous variant lets promise callbacks run between the timers, which React's updates
 * depend on.
 */
const wait = (seconds: number) => vi.advanceTimersByTimeAsync(seconds * 1000);
/** The viewer tells that it is closed once it has left the screen. */
async function leaving(onClose: () => void) {
  // The closing mark has to be there before the time is moved on; otherwise the timer of the exit
  // might not be set yet, and `onClose` would not have been called.
  await expect.poll(() => document.querySelector('[data-closing]')).not.toBeNull();
  await wait(0.3);
  expect(onClose).toHaveBeenCalledOnce();
}

test('a story has its six seconds anew after a pause, and the next one follows to the end', async () => {
  const [lake, ridge, tea] = [storyOf(8, 'Lake'), storyOf(8, 'Ridge'), storyOf(9, 'Tea')];
  const onClose = await play([groupOf('Leila', [lake, ridge]), groupOf('Omid', [tea])]);
  await expect.element(photo('Lake')).toBeVisible();
  await vi.waitFor(() => expect(reported()).toEqual([reportOf(lake)]));
  // One second short of the turn. If a pause merely stopped the clock, Lake would be gone one
  // second after resuming; that it survives five more shows that its time began anew.
  await wait(5);
  await button('Pause story').click();
  await wait(30);
  await button('Resume story').click();
  await wait(5);
  // Covering the page has to stop the story as the pause did: neither thirty seconds nor an arrow
  // key may turn it.
  const hangUp = coverPage(() => undefined);
  await wait(30);
  await userEvent.keyboard('{ArrowRight}');
  hangUp();
  await wait(5);
  await expect.element(photo('Lake')).toBeVisible();
  // Together with the five seconds before, this makes 6.5, just over the six that a story has.
  await wait(1.5);
  await expect.element(photo('Ridge')).toBeVisible();
  await button('Next story').click();
  await expect.element(photo('Tea')).toBeVisible();
  await button('Previous story').click();
  await expect.element(photo('Ridge')).toBeVisible();
  await button('Next story').click();
  // Ridge was on the screen twice. `reported` folds repeated lines into one, so the order of first
  // reports is what is compared.
  await vi.waitFor(() => expect(reported()).toEqual([lake, ridge, tea].map(reportOf)));
  // Its time begins once its picture is there again.
  await expect.poll(() => document.querySelector('.story-ticks [data-running]')).not.toBeNull();
  // The mark appears with the render, but the timer is set in an effect; one more frame lets that
  // happen before the fake time moves.
  await new Promise(requestAnimationFrame);
  expect(onClose).not.toHaveBeenCalled();
  await wait(6.5);
  await leaving(onClose);
});

test.each([
  ['ltr', '{ArrowRight}', '{ArrowLeft}'],
  ['rtl', '{ArrowLeft}', '{ArrowRight}'],
])('arrow keys turn stories as they are read: %s', async (direction, next, previous) => {
  // The player reads the direction from the root element at each key press, so it can be set
  // before rendering and has to be reset afterwards for the other tests.
  document.documentElement.dir = direction;
  try {
    await play([groupOf('Leila', [storyOf(8, 'Lake'), storyOf(8, 'Ridge')])]);
    await expect.element(photo('Lake')).toBeVisible();
    // There is nothing before the first story, so this key must neither turn the page nor close
    // the viewer.
    await userEvent.keyboard(previous);
    await expect.element(photo('Lake')).toBeVisible();
    await userEvent.keyboard(next);
    await expect.element(photo('Ridge')).toBeVisible();
    await userEvent.keyboard(previous);
    await expect.element(photo('Lake')).toBeVisible();
  } finally {
    document.documentElement.dir = '';
  }
});

test('nobody has viewed a photo that did not load, nor their own one', async () => {
  // No picture comes of this address, so the viewer gets its error event instead of a load.
  const broken = storyOf(8, 'Lake', 'data:image/png;base64,AAAA');
  const own = storyOf(ada.userId, 'Mine');
  await play([groupOf('Leila', [broken]), groupOf('Ada', [own])]);
  await expect.element(page.getByRole('alert')).toHaveTextContent('could not be loaded');
  // Longer than three stories would take: a failed picture never starts the clock, so the message
  // stays until somebody turns the page.
  await wait(20);
  await expect.element(page.getByRole('alert')).toBeVisible();
  await button('Next story').click();
  await expect.element(photo('Mine')).toBeVisible();
  await expect.element(button('0 views')).toBeVisible();
  // A view would be reported as soon as the story runs, so three seconds suffice, and they are too
  // few to end the viewer.
  await wait(3);
  expect(reported()).toEqual([]);
});

test('however long a name is, its story can be closed', async () => {
  // The width of a phone, where eighty wide letters could push the button out of view. A ratio of
  // 1 asks for the whole button to be visible.
  await page.viewport(390, 844);
  const onClose = await play([groupOf('W'.repeat(80), [storyOf(8, 'Lake')])]);
  await expect.element(button('Close story')).toBeInViewport({ ratio: 1 });
  await button('Close story').click();
  await leaving(onClose);
});

test('a partner sees the ring, the author who has looked', async () => {
  const bea = await registerPerson();
  await actAs(ada);
  const dialogId = await createTestDialog(ada.userId, bea.userId);
  await addTestMessages(dialogId, ada.userId, ['Hello']);
  await publish(await takePhoto());
  const [story] = await getMyStories();
  await actAs(bea);
  // Whatever was loaded as Ada must not answer Bea's queries.
  queryClient.clear();
  await render(
    <QueryClientProvider client={queryClient}>
      <main>
        <h1>Osmire</h1>
        <StoriesRow />
      </main>
    </QueryClientProvider>,
    { wrapper: MemoryRouter },
  );
  await expect.element(button('Add story')).toBeVisible();
  const ring = page.getByRole('button', { name: `${ada.username}'s story` });
  await expect.element(ring).toBeVisible();
  expect(await findBarriers()).toEqual([]);
  await ring.click();
  // Timers are real here, so without the pause the only story would end after six seconds and
  // close the viewer during the checks.
  await button('Pause story').click();
  // The report is sent without anyone waiting for it, so the feed is asked repeatedly until it
  // shows the effect.
  await vi.waitFor(async () => expect((await getStoryFeed())[0]?.hasUnseen).toBe(false));
  expect(await findBarriers()).toEqual([]);
  await button('Close story').click();
  await actAs(ada);
  expect(await getStoryViewers(story?.id ?? 0)).toMatchObject([{ username: bea.username }]);
});

test('only photos of up to 24 MB are taken, the same one twice', async () => {
  await render(
    <QueryClientProvider client={queryClient}>
      <StoriesRow />
    </QueryClientProvider>,
  );
  const picker = document.querySelector<HTMLInputElement>('input[type="file"]');
  const pick = (file: File) => {
    // The files of an input can be set to a FileList only, and a DataTransfer is the way for a
    // script to make one.
    const chosen = new DataTransfer();
    chosen.items.add(file);
    if (picker) picker.files = chosen.files;
    picker?.dispatchEvent(new Event('change', { bubbles: true }));
  };
  const dialog = page.getByRole('dialog', { name: 'New story' });
  // One byte over the limit.
  const large = new File([new Uint8Array(24 * 1024 * 1024 + 1)], 'a.png', { type: 'image/png' });
  for (const refused of [large, new File(['a'], 'a.txt', { type: 'text/plain' })]) {
    pick(refused);
    await expect.element(dialog).not.toBeInTheDocument();
  }
  const good = await takePhoto();
  // The same File object both times: the second pick has to open the dialog again, and with an
  // empty caption, although one was discarded just before.
  for (const caption of ['Once', 'Twice']) {
    pick(good);
    await expect.element(page.getByLabelText('Story caption')).toHaveValue('');
    await page.getByLabelText('Story caption').fill(caption);
    await button('Close').click();
    await button('Discard changes').click();
    await expect.element(dialog).not.toBeInTheDocument();
  }
});
