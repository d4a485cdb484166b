import { gzipSync } from 'node:zlib';
import type { Page, Response } from '@playwright/test';
import { test } from './release.ts';

/** Adds up the scripts that a page asks for; `awaited` is what has to be there before the page counts as shown. */
async function countScripts(page: Page, awaited: string) {
  // At that very moment: what is in the page may ask for more in the same task, which holds nothing up.
  await page.addInitScript((selector) => {
    let isShown = false;
    const marked = <Args extends [Node, ...unknown[]]>(insert: (...args: Args) => unknown) =>
      function insertAndLook(this: Node, ...args: Args) {
        const result = insert.apply(this, args);
        if (!isShown && document.querySelector(selector) !== null) {
          isShown = true;
          performance.mark('shown');
        }
        return result;
      };
    const { appendChild, insertBefore } = Node.prototype;
    Object.assign(Node.prototype, {
      appendChild: marked(appendChild),
      insertBefore: marked(insertBefore),
    });
  }, awaited);
  const scripts = new Map<string, Response>();
  page.on('response', (response) => {
    if (new URL(response.url()).pathname.endsWith('.js')) scripts.set(response.url(), response);
  });
  const sizeOf = async (urls: Iterable<string>) => {
    const asked = [...urls].flatMap((url) => scripts.get(url) ?? []);
    const bodies = await Promise.all(asked.map((script) => script.body()));
    return bodies.reduce((sum, body) => sum + gzipSync(body).length, 0) / 1024;
  };
  return {
    all: () => sizeOf(scripts.keys()),
    /** What was asked for later did not hold the screen up, however soon it came. */
    untilShown: async () => {
      const asked = await page.waitForFunction(() => {
        const [shown] = performance.getEntriesByName('shown');
        const resources = performance.getEntriesByType('resource');
        return (
          shown &&
          resources.filter(({ startTime }) => startTime < shown.startTime).map(({ name }) => name)
        );
      });
      return sizeOf((await asked.jsonValue()) ?? []);
    },
  };
}

test('first load', async ({ page, report }) => {
  const scripts = await countScripts(page, 'input');
  await page.goto('/login');
  await page.getByRole('textbox').first().waitFor();
  // What is fetched ahead comes when the browser has nothing else to do.
  await page.waitForTimeout(3000);
  await report([
    {
      name: 'First load: JavaScript until the sign-in screen shows, gzipped',
      value: await scripts.untilShown(),
      unit: 'KB',
      limit: 170,
    },
    {
      name: 'First load: JavaScript with everything that loads eagerly, gzipped',
      value: await scripts.all(),
      unit: 'KB',
      limit: 250,
    },
  ]);
});

test('a conversation', async ({ context, benchPage, report }) => {
  const dialogId = await benchPage.evaluate(() => window.fillConversation(100));
  await benchPage.close();
  const page = await context.newPage();
  const scripts = await countScripts(page, '[data-chat-scroll] article');
  await page.goto(`/chat/${dialogId}`);
  await page.getByText('Message 99:').first().waitFor();
  await report([
    {
      name: 'JavaScript until a conversation can be read, gzipped',
      value: await scripts.untilShown(),
      unit: 'KB',
      limit: 350,
    },
  ]);
});
