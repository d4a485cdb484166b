import type { Browser, Page } from '@playwright/test';
import { findChromium } from '../scripts/chromium.ts';
import { operationsIn } from './pageOperations.ts';
import { places, type Step } from './sampleScreens.ts';
import { openSampleApp } from './sampleServer.ts';
import { expect, test } from './world.ts';

test.use({
  launchOptions: {
    executablePath: findChromium(),
    args: ['--use-fake-device-for-media-stream', '--use-fake-ui-for-media-stream'],
  },
});

/** Every button of every sample screen takes hours; otherwise only these are pressed. */
const isWhole = process.env.OSMIRE_ALL_PRESSES !== undefined;
const chosen: Partial<Record<string, Record<string, readonly string[]>>> = {
  assistant: { 'earlier chats': ['Delete chat'] },
  media: {
    'a recording': ['Stop & preview'],
    'what was recorded': ['Retake'],
  },
};

async function openApp(browser: Browser) {
  const app = await openSampleApp(browser);
  app.page.on('dialog', (dialog) => dialog.dismiss());
  return app;
}

/** By mouse, or by a key that is held. */
const ways: Record<string, (page: Page, name: string) => Promise<void>> = {
  async mouse({ mouse }) {
    for (const clickCount of [1, 2]) {
      await mouse.down({ clickCount });
      await mouse.up({ clickCount });
      await new Promise((resolve) => setTimeout(resolve, 200));
    }
  },
  async key(page, name) {
    await page.locator(`[data-press=${JSON.stringify(name)}]`).focus();
    await page.keyboard.down('Enter');
    await new Promise((resolve) => setTimeout(resolve, 450));
    await page.keyboard.down('Enter');
    await page.keyboard.up('Enter');
  },
};

/** A second one begins where the first cannot come back to a screen: a name is taken, a question was answered. */
class Journey {
  private world: Awaited<ReturnType<typeof openApp>> | undefined;

  constructor(
    private readonly browser: Browser,
    private readonly steps: readonly Step[],
  ) {}

  async open(place: number): Promise<Page> {
    const isKnown = this.world !== undefined;
    this.world ??= await openApp(this.browser);
    const { page } = this.world;
    page.setDefaultTimeout(isKnown ? 10_000 : 30_000);
    try {
      if (isKnown) {
        // The picker opens where it was left.
        await page.evaluate(() => localStorage.removeItem('osmire.expression.tab'));
        await page.goto('/chat');
      }
      for (const [, open] of this.steps.slice(0, place + 1)) {
        await open(page);
        // Dialogs are fetched when they are first opened.
        await page.waitForTimeout(300);
      }
      return page;
    } catch (error) {
      await this.close();
      if (isKnown) return this.open(place);
      throw error;
    }
  }

  async close(): Promise<void> {
    const { world } = this;
    this.world = undefined;
    await world?.close();
  }
}

for (const [place, steps] of Object.entries(places)) {
  if (!isWhole && chosen[place] === undefined) continue;
  test(`a press does what it was aimed at, whatever comes up, and a second one no more: ${place}`, async ({
    browser,
  }) => {
    test.setTimeout(isWhole ? 0 : 240_000);
    const journey = new Journey(browser, steps);
    const pressed = new Set<string>();
    try {
      for (const [at, [screen]] of steps.entries()) {
        const few = chosen[place]?.[screen] ?? [];
        if (!isWhole && few.length === 0) continue;
        const names = isWhole ? await operationsIn(await journey.open(at)).findPressable() : few;
        for (const name of names.filter((each) => !pressed.has(each))) {
          pressed.add(name);
          for (const [way, press] of Object.entries(ways)) {
            const page = await journey.open(at);
            const app = operationsIn(page);
            const what = `“${name}” on ${screen}, by ${way}`;
            // What an earlier press has changed for good.
            if (!(await app.findPressable()).includes(name) && isWhole) continue;
            const button = page.locator(`[data-press=${JSON.stringify(name)}]`);
            await button.hover();
            await app.interrupt();
            await page.waitForTimeout(300);
            expect
              .soft(await button.evaluate((element) => element.matches(':hover')), what)
              .toBe(true);
            await app.notePresses();
            await press(page, name);
            await expect.soft.poll(() => app.findStrayPress(), what).toBe(undefined);
          }
        }
      }
    } finally {
      await journey.close();
    }
  });
}
