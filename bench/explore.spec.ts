/*
 * Measures how smoothly the explore feed scrolls when 300 stories each name a large JPEG. The test
 * sets up an account through a control request and stores its explore consent in the browser. It
 * then answers the picture, feed and refresh requests itself, so the result does not hang on a
 * server's stories. Consent and routes have to be in place before the feed is opened. For a phone
 * and a desktop screen it then scrolls down by a fixed step per frame and reports the 99th
 * percentile of the frame times.
 */
import type { Page } from '@playwright/test';
import { keepRecoveryKey } from '../e2e/signIn.ts';
import type { ExplorePost } from '../src/contract/explore.ts';
import { test } from './release.ts';

const STORIES = 300;
/**
 * Shared by the stories' image addresses and the route that answers them, so both change together.
 */
const PICTURES = '/uploads/explore/large-';

const screens = [
  ['a phone', { width: 390, height: 844 }],
  ['a desktop', { width: 1280, height: 800 }],
] as const;

const stories = Array.from({ length: STORIES }, (_, place): ExplorePost => {
  // One hour apart, with story 0 the newest, so the list runs from new to old.
  const created_at = new Date(Date.now() - place * 3_600_000).toISOString();
  const text = '**Turbines** make more than the island can use, and the school wakes up warm. ';
  return {
    id: `story-${place}`,
    title: `What happened on island ${place}`,
    content: `${text.repeat(2 + (place % 5))}\n\n## Why\n\n- It is [cheap](https://example.org)\n- It stays`,
    topic: 'energy',
    category_label: 'Energy',
    persona_name: 'Coast',
    tags: [],
    language: 'en',
    image_url: `${PICTURES}${place}.jpg`,
    sources: [
      { url: 'https://example.org', title: 'Sand', publisher: 'Coast', published_at: created_at },
    ],
    created_at,
    likes_count: place,
    liked: false,
  };
});

/** As large as the pictures of news sites are, and as hard to draw. */
async function drawPicture(page: Page): Promise<Buffer> {
  const url = await page.evaluate(() => {
    const canvas = document.createElement('canvas');
    Object.assign(canvas, { width: 1920, height: 1080 });
    const context = canvas.getContext('2d');
    // Without a 2D context the loop does not run, and the picture stays blank.
    for (let spot = 0; spot < 9000 && context; spot += 1) {
      context.fillStyle = `hsl(${spot % 360} 70% ${30 + (spot % 40)}%)`;
      // The large factors scatter the bars over the canvas: spot 1 lands at x 239, y 1049.
      // Neighbouring spots therefore do not form even areas that would compress well.
      context.fillRect((spot * 7919) % 1920, (spot * 104_729) % 1080, 90, 12);
    }
    return canvas.toDataURL('image/jpeg', 0.9);
  });
  // Drops the data URL's prefix up to the comma, since what follows it is the Base64 text.
  return Buffer.from(url.slice(url.indexOf(',') + 1), 'base64');
}

/** From one end to the other. Gives how long each frame took. */
function scrollThrough(page: Page, pixels: number): Promise<number[]> {
  return page.evaluate(async (step) => {
    const nextFrame = () => new Promise<number>((resolve) => requestAnimationFrame(resolve));
    const feed = document.querySelector('[data-feed]') as HTMLElement;
    feed.scrollTop = 0;
    const frames: number[] = [];
    let before = await nextFrame();
    // Starting at -1 lets the first round run from the top. The browser clamps scrollTop at the
    // end, so a step that moves nothing ends the loop; the frame of that last step is counted too.
    for (let place = -1; feed.scrollTop > place; ) {
      place = feed.scrollTop;
      feed.scrollTop += step;
      const now = await nextFrame();
      frames.push(now - before);
      before = now;
    }
    return frames;
  }, pixels);
}

test('300 stories with large pictures', async ({ context, page, baseURL, report }) => {
  await context.addCookies([{ name: 'csrf_token', value: 'bench', url: baseURL ?? '' }]);
  const account = { username: 'ada', password: 'ada keeps this', aiConsentVersion: 99 };
  const answer = await context.request.post('/api/_control', {
    headers: { 'X-CSRF-Token': 'bench' },
    data: { account },
  });
  const { user } = (await answer.json()) as { user: { id: number } };
  // Runs in the page before its own scripts on each navigation, so the consent is there when the
  // app starts. It needs the account's id for the storage key, hence the control request first.
  await context.addInitScript((id) => {
    const consent = { mode: 'manual', topics: ['energy'], referenceSites: [] };
    localStorage.setItem(`osmire.explore.consent.v2.${id}`, JSON.stringify(consent));
  }, user.id);
  await page.goto('/chat');
  await keepRecoveryKey(page);

  const body = await drawPicture(page);
  await page.route(`**${PICTURES}*`, (route) => route.fulfill({ body, contentType: 'image/jpeg' }));
  await page.route('**/api/explore?*', (route) => route.fulfill({ json: { posts: stories } }));
  await page.route('**/api/explore/refresh', (route) =>
    route.fulfill({ body: 'data: {"done":true}\n', contentType: 'text/event-stream' }),
  );

  for (const [name, size] of screens) {
    await page.setViewportSize(size);
    await page.goto('/chat/explore');
    await page
      .locator('[data-story]')
      .nth(STORIES - 1)
      .waitFor({ state: 'attached' });
    // It has just been opened: research follows, and what is around the screen is still being drawn.
    await page.waitForTimeout(2000);
    const frames = await scrollThrough(page, 60);
    frames.sort((a, b) => a - b);
    // With 250 sorted frames the index is ceil(247.5) - 1 = 247, which leaves two slower frames
    // out. No frames at all give NaN instead of a time.
    await report([
      {
        name: `300 stories on ${name}, 60 px a frame: 99 of 100 frames within`,
        value: frames[Math.ceil(frames.length * 0.99) - 1] ?? Number.NaN,
        unit: 'ms',
        limit: 25,
      },
    ]);
  }
});
