import type { Page } from '@playwright/test';
import { keepRecoveryKey } from '../e2e/signIn.ts';
import { OtherDevice } from './otherDevice.ts';
import { test } from './release.ts';
import { ownWork, workOf } from './workOf.ts';

const POLL_MS = 8000;

declare global {
  interface Window {
    dragFrames: number[];
    framesToPlace: number | undefined;
  }
}

/** Milliseconds from the answer of the server until the cards are on the screen. */
async function openBoard(page: Page, boardId: string): Promise<number> {
  await page.goto(`/chat/boards/${boardId}`);
  const shown = await page.waitForFunction(
    () => performance.getEntriesByName('board on screen')[0]?.startTime,
  );
  const answered = await page.evaluate((id) => {
    const loads = performance.getEntriesByType('resource') as PerformanceResourceTiming[];
    return loads.find(({ name }) => name.endsWith(`/api/boards/${id}`))?.responseEnd;
  }, boardId);
  return Number(await shown.jsonValue()) - (answered ?? Number.NaN);
}

const listAt = async (page: Page, place: number) => {
  const box = await page.locator('[data-list-id]').nth(place).boundingBox();
  if (box === null) throw new Error('The list is not on the screen.');
  return box;
};

async function takeSecondCard(page: Page): Promise<void> {
  // Waits until the list has come to rest: beside its grip, the browser would drag the card itself.
  await page
    .locator('.card-grip')
    .nth(1)
    .hover({ position: { x: 8, y: 8 } });
  await page.mouse.down();
}

/** Holds a card at the foot of a list and at the side of the board, and gives how long each frame took. */
async function dragAlongEdges(page: Page): Promise<number[]> {
  await takeSecondCard(page);
  const { x, y, height } = await listAt(page, 0);
  await page.mouse.move(x + 100, y + height - 30, { steps: 10 });
  await page.evaluate(() => {
    let before: number | undefined;
    window.dragFrames = [];
    const step = (now: number) => {
      if (before !== undefined) window.dragFrames.push(now - before);
      before = now;
      requestAnimationFrame(step);
    };
    requestAnimationFrame(step);
  });
  await page.waitForTimeout(3000);
  await page.mouse.move((page.viewportSize()?.width ?? 0) - 30, y + height - 80, { steps: 10 });
  await page.waitForTimeout(3000);
  const frames = await page.evaluate(() => window.dragFrames);
  await page.keyboard.press('Escape');
  await page.mouse.up();
  return frames;
}

/** Frames from letting a card go until it stands in the second list. */
async function dropIntoSecondList(page: Page): Promise<number> {
  await page.evaluate(() => {
    for (const scrolled of document.querySelectorAll('[data-layout], [data-cards]')) {
      scrolled.scrollTo(0, 0);
    }
    window.framesToPlace = undefined;
    const list = document.querySelectorAll('[data-list-id]')[1];
    const count = () => list?.querySelectorAll('[data-card-id]').length;
    const before = count();
    const onRelease = () => {
      let passed = 0;
      const look = () => {
        passed += 1;
        if (count() === before) requestAnimationFrame(look);
        else window.framesToPlace = passed;
      };
      requestAnimationFrame(look);
    };
    window.addEventListener('pointerup', onRelease, { capture: true, once: true });
  });
  await takeSecondCard(page);
  const { x, y } = await listAt(page, 1);
  await page.mouse.move(x + 90, y + 250, { steps: 10 });
  await page.waitForTimeout(100);
  await page.mouse.up();
  const passed = await page.waitForFunction(() => window.framesToPlace, undefined, {
    timeout: 10_000,
  });
  await page.getByText('Saved', { exact: true }).waitFor();
  return Number(await passed.jsonValue());
}

test('a board with 1,000 cards', async ({ context, page, baseURL, report }) => {
  await context.addCookies([{ name: 'csrf_token', value: 'bench', url: baseURL ?? '' }]);
  await context.addInitScript(() => {
    const look = () => {
      if (document.querySelectorAll('[data-card-id]').length < 1000) requestAnimationFrame(look);
      // The next frame begins once this one is painted.
      else requestAnimationFrame(() => performance.mark('board on screen'));
    };
    requestAnimationFrame(look);
  });
  const other = new OtherDevice(context.request);
  await other.enter();
  const board = await other.makeBoard();
  await page.goto('/chat');
  await keepRecoveryKey(page);
  await page.waitForTimeout(2000);

  const devtools = await context.newCDPSession(page);
  // Its own time: on a busy machine the page waits as well.
  await devtools.send('Performance.enable', { timeDomain: 'threadTicks' });
  const rest = async () => {
    const before = await workOf(devtools, ownWork);
    await page.waitForTimeout(POLL_MS);
    return (await workOf(devtools, ownWork)) - before;
  };
  const openings: number[] = [];
  while (openings.length < 6) openings.push(await openBoard(page, board.id));
  await page.waitForTimeout(2000);
  const frames = await dragAlongEdges(page);
  const drops: number[] = [];
  while (drops.length < 5) drops.push(await dropIntoSecondList(page));

  // A poll that gets no answer keeps the next ones back, and what is left is what the page does anyway.
  let release = () => {};
  const held = new Promise<void>((resolve) => {
    release = resolve;
  });
  await page.route(`**/api/boards/${board.id}`, async (route) => {
    await held;
    await route.continue();
  });
  await page.waitForTimeout(POLL_MS);
  const idle = await rest();
  release();
  await page.unrouteAll({ behavior: 'wait' });
  const polls: number[] = [];
  for (const { id } of board.cards.slice(500, 505)) {
    await other.change(board.id, { type: 'updateCard', id, title: 'Somebody else did this' });
    polls.push((await rest()) - idle);
  }

  const late = frames.filter((frame) => frame > 17).length;
  await report([
    {
      name: 'Board with 1,000 cards: on the screen after its answer',
      // What else the machine does can only slow the others.
      value: Math.min(...openings),
      unit: 'ms',
      limit: 200,
    },
    {
      name: '… dragging a card along the edges: frames that take longer than 17 ms',
      value: (late / frames.length) * 100,
      unit: '%',
      limit: 1,
    },
    { name: '… the longest frame', value: Math.max(...frames), unit: 'ms', limit: 50 },
    {
      name: '… a poll brings one change: script, style and layout',
      value: polls.sort((a, b) => a - b)[2] ?? Number.NaN,
      unit: 'ms',
      limit: 16,
    },
    {
      name: '… frames until a dropped card stands in its place',
      value: Math.min(...drops),
      unit: '',
      limit: 2,
    },
  ]);
});
