/*
 * Presses buttons of the sample screens twice while something else comes up, and checks that no
 * other button takes the second press. Each place gets a test of its own, which opens a screen,
 * reads the names of its buttons and presses them by mouse or finger and then by a held key. The
 * set of names already pressed is shared by the screens of a place, so a button that recurs is
 * tried once.
 */
import type { Page } from '@playwright/test';
import { findChromium } from '../scripts/chromium.ts';
import { operationsIn } from './pageOperations.ts';
import { SampleJourney } from './sampleJourney.ts';
import { places, standStill, wayTo } from './sampleScreens.ts';
import { expect, test } from './world.ts';

// The browser offers a made-up camera and microphone and grants access without asking, so screens
// that record can be reached.
test.use({
  launchOptions: {
    executablePath: findChromium(),
    args: ['--use-fake-device-for-media-stream', '--use-fake-ui-for-media-stream'],
  },
});

/** Every button of every sample screen takes a while; otherwise only these are pressed. */
const isWhole = process.env.OSMIRE_ALL_PRESSES !== undefined;
const chosen: Partial<Record<string, Record<string, readonly string[]>>> = {
  assistant: { 'earlier chats': ['Delete chat'] },
  media: {
    'a recording': ['Stop & preview'],
    'what was recorded': ['Retake'],
  },
};

/**
 * Quoting the name as JSON keeps quotation marks inside it from ending the selector early.
 */
const buttonCalled = (page: Page, name: string) =>
  page.locator(`[data-press=${JSON.stringify(name)}]`);

type Press = (page: Page, name: string) => Promise<void>;

/**
 * Presses wherever the pointer is, so the caller must have moved it onto the button. The counts 1
 * and 2 make the second press the latter half of a double click.
 */
const byMouse: Press = async (page) => {
  for (const clickCount of [1, 2]) {
    await page.mouse.down({ clickCount });
    await page.mouse.up({ clickCount });
    await page.waitForTimeout(200);
  }
};

const byFinger: Press = async (page, name) => {
  // Measured once, before the first tap. The second tap lands on the same spot even if the button
  // has moved or gone by then, which is the case under test.
  const { x, y, width, height } = await buttonCalled(page, name).evaluate((element) =>
    element.getBoundingClientRect().toJSON(),
  );
  for (const pause of [150, 200]) {
    await page.touchscreen.tap(x + width / 2, y + height / 2);
    await page.waitForTimeout(pause);
  }
};

const byHeldKey: Press = async (page, name) => {
  await buttonCalled(page, name).focus();
  await page.keyboard.down('Enter');
  await page.waitForTimeout(450);
  // A second key down without a key up between them counts as the repeat of a held key.
  await page.keyboard.down('Enter');
  await page.keyboard.up('Enter');
};

/** Whatever surrounds all screens is pressed on these. */
const [first] = Object.keys(places);

for (const [place, steps] of Object.entries(places)) {
  if (!isWhole && chosen[place] === undefined) continue;
  test(`a press does what it was aimed at, whatever comes up, and a second one no more: ${place}`, async ({
    browser,
  }) => {
    test.setTimeout(isWhole ? 0 : 240_000);
    const journey = new SampleJourney(browser);
    const namesOn = (page: Page) => operationsIn(page).findPressable();
    // In a whole run the other places start with the names found when no steps are taken, so the
    // surrounding buttons are not pressed again for each place.
    const pressed = new Set(
      isWhole && place !== first ? await namesOn(await journey.open([])) : [],
    );

    async function pressTwice(page: Page, name: string, press: Press, what: string) {
      const app = operationsIn(page);
      const button = buttonCalled(page, name);
      await button.hover();
      await app.interrupt();
      await page.waitForTimeout(300);
      const isThere = await button.evaluate((element) => element.matches(':hover'));
      // A soft check notes the failure and lets the remaining buttons have their turn.
      expect.soft(isThere, `${what}: it is still under the pointer`).toBe(true);
      await app.notePresses();
      await press(page, name);
      const stray = () => app.findStrayPress();
      await expect.soft.poll(stray, `${what}: what else was pressed`).toBe(undefined);
    }

    try {
      for (const [screen] of steps) {
        const few = chosen[place]?.[screen] ?? [];
        if (!isWhole && few.length === 0) continue;
        const way = wayTo(steps, screen);
        let page = await journey.open(way);
        await standStill(page);
        const all = await namesOn(page);
        for (const name of isWhole ? all : few) {
          if (pressed.has(name)) continue;
          pressed.add(name);
          // The size already includes this name: the first new one makes 1 and goes by mouse, the
          // second makes 2 and goes by finger. Both are pressed by held key as well.
          const pair = pressed.size % 2 ? { mouse: byMouse } : { finger: byFinger };
          for (const [how, press] of Object.entries({ ...pair, 'held key': byHeldKey })) {
            // Most presses leave the screen as it was.
            if ((await namesOn(page)).join() !== all.join()) page = await journey.open(way);
            // An earlier one may have changed something for good.
            if (!(await namesOn(page)).includes(name)) page = await journey.begin(way);
            // It had only come up by that.
            if (isWhole && !(await namesOn(page)).includes(name)) break;
            await pressTwice(page, name, press, `“${name}” on ${screen}, by ${how}`);
          }
        }
      }
    } finally {
      await journey.close();
    }
  });
}
