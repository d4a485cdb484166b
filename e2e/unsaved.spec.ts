/*
 * Writes into the fields of one screen after another and checks that leaving does not drop the
 * words without a question. For each step of a place, `writeEverywhere` fills the fields in front
 * and gives back the words with a way to undo them. A page that objects to being closed must then
 * refuse a new release and ask before it goes back. A page that does not object must have the
 * words in a second page or after a reload, which `expectKept` tries. The steps of a place share
 * one page, so the undo runs before the next step opens.
 */
import type { Page } from '@playwright/test';
import { findChromium } from '../scripts/chromium.ts';
import { goTo } from './goTo.ts';
import { succeeds } from './sampleJourney.ts';
import { places, type Step, standStill } from './sampleScreens.ts';
import { openSampleApp } from './sampleServer.ts';
import { expect, test } from './world.ts';

test.use({
  launchOptions: {
    executablePath: findChromium(),
    args: ['--use-fake-device-for-media-stream', '--use-fake-ui-for-media-stream'],
  },
});

const sample = ['assistant', 'boards'];
/**
 * Any value turns on all places, even an empty one, because only `undefined` counts as unset.
 */
const isForAll = process.env.OSMIRE_ALL_SCREENS !== undefined;

interface Written {
  /** What stands in the fields by then. */
  words: string[];
  undo: () => Promise<void>;
}

/** Writes into every field in front that is not for searching. */
async function writeEverywhere(page: Page, name: string): Promise<Written> {
  // A dialog that is closing may still be in the document, so its layer is left out.
  const dialogs = page.locator('.dialog-layer:not([data-closing]) [role=dialog]');
  const front = (await dialogs.count()) > 0 ? dialogs.last() : page.locator('body');
  const fields = front
    .locator('textarea, input[type=text], input[type=url], input:not([type])')
    .filter({ visible: true });
  const words: string[] = [];
  const before: (() => Promise<void>)[] = [];
  // `all()` counts the fields once, so one that appears during the writing is not visited.
  for (const field of await fields.all()) {
    const isForWords = await field.evaluate(
      (element: HTMLInputElement) =>
        !element.readOnly &&
        !element.disabled &&
        element.enterKeyHint !== 'search' &&
        // Finds people as well, and adds the one who was found.
        element.closest('.members-add') === null,
    );
    if (!isForWords) continue;
    const old = await field.inputValue();
    before.push(() => field.fill(old));
    const longest = Number((await field.getAttribute('maxlength')) ?? 100);
    // The number keeps the words of two fields apart: the second field of a step "Profile" gets "2
    // written in Profile", or "2 wri" if its `maxlength` is 5.
    await field.fill(`${words.length + 1} written in ${name}`.slice(0, longest));
    // Read back instead of assumed, since the field may change what it is given.
    words.push(await field.inputValue());
  }
  return {
    words,
    undo: async () => {
      for (const undo of before) await undo();
    },
  };
}

const findMissing = (page: Page, words: readonly string[]) =>
  page.evaluate((expected) => {
    // `textContent` does not include what is typed into a field, so the values are added to it.
    const fields = [...document.querySelectorAll<HTMLInputElement>('input, textarea')];
    const all = [document.body.textContent, ...fields.map(({ value }) => value)].join('\n');
    return expected.filter((word) => !all.includes(word));
  }, words);

/** Whether the page would be loaded again for a new release while nobody looks at it. */
const takesRelease = (page: Page) =>
  page.evaluate(async () => {
    // This property of its own hides the getter that `document` inherits. It has to be
    // configurable, or the deletion below could not bring the real state back.
    Object.defineProperty(document, 'visibilityState', { value: 'hidden', configurable: true });
    const focused = document.activeElement;
    if (focused instanceof HTMLElement) focused.blur();
    const { port1, port2 } = new MessageChannel();
    const answer = new Promise((resolve) => {
      port1.onmessage = ({ data }) => resolve(data);
    });
    const data = { type: 'sw-move', url: null, version: 'next' };
    // Plays the message of a service worker. The page answers through `port2`; without an answer
    // this would wait until the test times out.
    navigator.serviceWorker.dispatchEvent(new MessageEvent('message', { data, ports: [port2] }));
    const isTaken = (await answer) !== 'busy';
    Reflect.deleteProperty(document, 'visibilityState');
    if (focused instanceof HTMLElement) focused.focus();
    return isTaken;
  });

/** The browser asks only where the page wants it to. */
const asksBeforeClosing = (page: Page) =>
  page.evaluate(() => !dispatchEvent(new Event('beforeunload', { cancelable: true })));

/** Whether they stand there, or in something that has to be opened again. */
async function hasWords(page: Page, words: string[], open: Step[1]): Promise<boolean> {
  // A function, because each call has to start a new poll of up to five seconds.
  const areThere = () => expect.poll(() => findMissing(page, words), { timeout: 5000 }).toEqual([]);
  return (await succeeds(areThere())) || succeeds(open(page).then(areThere));
}

/** Where nobody is asked, another page has the words, also when somebody goes away there and comes back. */
async function expectKept(page: Page, words: string[], open: Step[1]): Promise<void> {
  // A page of the same context shares its storage and cookies, but not its memory.
  const other = await page.context().newPage();
  await other.goto(page.url());
  const isShared = await hasWords(other, words, open);
  if (isShared) {
    await goTo(other, '/settings');
    await other.getByRole('navigation', { name: 'Settings menu' }).waitFor();
    await other.goBack();
    expect(await hasWords(other, words, open)).toBe(true);
  }
  await other.close();
  if (isShared) return;

  // What is being written in one page comes to the others when that is closed.
  await page.reload();
  expect(await hasWords(page, words, open)).toBe(true);
  // Empties what came back, then opens the screen again, so that the undo finds the fields it was
  // made for.
  for (const field of await page.locator('input, textarea').all()) {
    const value = await field.inputValue();
    if (words.some((word) => value.includes(word))) await field.fill('');
  }
  await open(page);
}

for (const [place, steps] of Object.entries(places)) {
  if (!isForAll && !sample.includes(place)) continue;
  test(`whoever goes away in the middle of writing loses no word unasked: ${place}`, async ({
    browser,
  }) => {
    test.setTimeout(240_000);
    const { page, close } = await openSampleApp(browser);
    try {
      for (const [name, open] of steps) {
        await open(page);
        await standStill(page);
        const { words, undo } = await writeEverywhere(page, name);
        // No words also means that there is nothing to undo.
        if (words.length === 0) continue;
        await test.step(name, async () => {
          if (await asksBeforeClosing(page)) {
            expect.soft(await takesRelease(page), `${name}: a new release`).toBe(false);
            // Called inside the page, because `page.goBack()` would wait for a navigation that the
            // question holds up.
            await page.evaluate(() => history.back());
            const question = page.getByRole('dialog', { name: /\?$/ });
            await question.getByRole('button', { name: 'Keep editing' }).click();
            await expect(question).toHaveCount(0);
            expect.soft(await findMissing(page, words), name).toEqual([]);
          } else {
            await expectKept(page, words, open);
          }
        });
        await undo();
      }
    } finally {
      await close();
    }
  });
}
