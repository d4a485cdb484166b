/*
 * Measures how long the memory map takes to stand, its longest task meanwhile, and what an
 * arriving message costs with and without it. Each round wraps `openMap` in `longestTask`, so one
 * opening yields both a time and a trace. The map is then closed again, and `spentOn` compares
 * stretches with and without arrivals, first with the map closed and then with it open. That order
 * matters, since nothing closes the map after its last opening.
 */
import type { CDPSession, Page } from '@playwright/test';
import { test } from './release.ts';
import { ownWork, workOf } from './workOf.ts';

const ROUNDS = 6;
const ARRIVALS = 12;

const openTab = (page: Page, name: string) =>
  page.getByRole('button', { name, exact: true }).first().click();

/** Opens the map and gives how long it took until it stood. */
function openMap(page: Page): Promise<number> {
  return page.evaluate(
    () =>
      new Promise((resolve) => {
        // The clock starts before the button at the end is clicked, so the time includes opening
        // the panel around the map.
        const start = performance.now();
        const look = () => {
          const view = [...document.querySelectorAll<HTMLElement>('[role="tab"]')].find(
            ({ textContent }) => textContent?.includes('Mind Map'),
          );
          // Runs again on each frame until the tab reports itself selected, because the tab may
          // not exist yet on the first look. A selected tab is not clicked again.
          if (view?.ariaSelected === 'false') view.click();
          if (document.querySelector('.memory-work') === null) requestAnimationFrame(look);
          else resolve(performance.now() - start);
        };
        look();
        const tabs = [...document.querySelectorAll('button')];
        tabs.find(({ textContent }) => textContent?.trim() === 'Osmire AI')?.click();
      }),
  );
}

interface TraceEvent {
  name: string;
  pid: number;
  tid: number;
  /** Microseconds of its own time. */
  tdur?: number;
}

/** The longest task of the page meanwhile, in its own time: on a busy machine the page waits as well. */
async function longestTask(
  page: Page,
  devtools: CDPSession,
  work: () => Promise<unknown>,
): Promise<number> {
  const events: TraceEvent[] = [];
  const collect = ({ value }: { value: object[] }) => events.push(...(value as TraceEvent[]));
  devtools.on('Tracing.dataCollected', collect);
  await devtools.send('Tracing.start', {
    transferMode: 'ReportEvents',
    traceConfig: { includedCategories: ['toplevel', 'blink.user_timing'] },
  });
  // A trace covers other processes and threads too. This mark is recorded with the pid and tid of
  // the thread that runs the page's script, by which its tasks are picked out below. It has to
  // come after the start of tracing to be in the trace at all.
  await page.evaluate(() => performance.mark('this page'));
  await work();
  // Listens before tracing is ended, or the event could pass unheard and the wait would never
  // finish. The collected events are complete only once it has fired.
  const complete = new Promise((resolve) => devtools.once('Tracing.tracingComplete', resolve));
  await devtools.send('Tracing.end');
  await complete;
  devtools.off('Tracing.dataCollected', collect);
  const own = events.find(({ name }) => name === 'this page');
  const tasks = events.filter(
    ({ name, pid, tid }) => name.endsWith('RunTask') && pid === own?.pid && tid === own.tid,
  );
  if (tasks.length === 0) throw new Error('The page was not traced.');
  // Microseconds become milliseconds: a `tdur` of 48,000 gives 48. A task without one counts as 0.
  return Math.max(...tasks.map(({ tdur = 0 }) => tdur)) / 1000;
}

test('memory map', async ({ context, benchPage, control, report }) => {
  const { savedDialogId, dialogId, senderId } = await benchPage.evaluate(() => window.fillMemory());
  await benchPage.close();
  const page = await context.newPage();
  await page.emulateMedia({ reducedMotion: 'reduce' });
  // What arrives is remembered from conversations that the page has loaded.
  await page.goto(`/chat/${dialogId}`);
  await page.getByText('hello').last().waitFor();
  await page
    .locator(`a[href$="/chat/${savedDialogId}"], a[href*="/chat/${savedDialogId}?"]`)
    .first()
    .click();
  await page.waitForTimeout(3000);

  const devtools = await context.newCDPSession(page);
  const times: number[] = [];
  const tasks: number[] = [];
  while (times.length < ROUNDS) {
    const open = async () => {
      times.push(await openMap(page));
      // Tracing goes on through this pause, so work that follows the first sight of the map counts
      // towards the longest task.
      await page.waitForTimeout(1500);
    };
    tasks.push(await longestTask(page, devtools, open));
    await page.getByText(/^Indexed 6,000 /).waitFor({ timeout: 20_000 });
    await openTab(page, 'Messages');
    // `openMap` resolves as soon as it finds `.memory-work`, so one left over from this round
    // would make the next time almost zero.
    await page.locator('.memory-work').waitFor({ state: 'detached' });
  }

  // Its own time: on a busy machine the page waits as well.
  await devtools.send('Performance.enable', { timeDomain: 'threadTicks' });
  const spentOn = async (arrivals: number) => {
    const before = await workOf(devtools, ownWork);
    // Runs all 12 steps whatever `arrivals` is, so that a quiet stretch lasts about as long as a
    // busy one. With 2, messages go out at steps 0 and 1, and ten steps only wait.
    for (let count = 0; count < ARRIVALS; count += 1) {
      if (count < arrivals) {
        const messages = [{ content: `We decided to leave at ${count}` }];
        await control('/messages', { dialogId, senderId, messages });
      }
      await page.waitForTimeout(1000);
    }
    return (await workOf(devtools, ownWork)) - before;
  };
  // The first sound of a page opens the device for it.
  await spentOn(2);
  // The quiet stretch takes away what the page does anyway. If 12 arrivals cost 150 ms and the
  // quiet stretch 30 ms, each message comes to 10 ms.
  const without = ((await spentOn(ARRIVALS)) - (await spentOn(0))) / ARRIVALS;
  await openMap(page);
  await page.waitForTimeout(4000);
  const withMap = ((await spentOn(ARRIVALS)) - (await spentOn(0))) / ARRIVALS;

  // What else the machine does can only slow the others.
  await report([
    {
      name: 'Memory map: 6,000 stored messages stand',
      value: Math.min(...times),
      unit: 'ms',
      limit: 1000,
    },
    { name: '… the longest task meanwhile', value: Math.min(...tasks), unit: 'ms', limit: 50 },
    { name: '… a message arrives, with the map open', value: withMap, unit: 'ms', limit: 16 },
    { name: '… and without it', value: without, unit: 'ms', limit: 16 },
  ]);
});
