/*
 * Registers one test for each place in `places`, which walks its steps in a sample app opened for
 * that test alone. The steps share one page and run in the order of the list; `after` is not
 * looked at here, so a step has to work from whatever the step above it left open. The checks are
 * soft: a failing one is reported, and the walk goes on.
 */
import { findChromium } from '../scripts/chromium.ts';
import { inPersian } from './language.ts';
import { operationsIn } from './pageOperations.ts';
import { places } from './sampleScreens.ts';
import { openSampleApp } from './sampleServer.ts';
import { expect, test } from './world.ts';

test.use({
  launchOptions: {
    executablePath: findChromium(),
    args: ['--use-fake-device-for-media-stream', '--use-fake-ui-for-media-stream'],
  },
});

/** Names that say more than the short words shown, or the count. */
const fullNames = [
  ...['Chat folders', 'Step list', 'Build with AI'].flatMap((name) => [name, inPersian(name)]),
  'Like',
  'پسندیدن',
].map((name) => `aria-label="${name}"`);
/**
 * Both conditions have to hold, so a mismatch of another name is still reported. The quote after
 * `Read at ` is left open, so whatever follows it matches.
 */
const isShortened = (barrier: string) =>
  barrier.startsWith('label-content-name-mismatch') &&
  ['aria-label="Read at ', ...fullNames].some((name) => barrier.includes(name));

for (const [place, steps] of Object.entries(places)) {
  test(`everybody can use a full app, whatever its colours and letters: ${place}`, async ({
    browser,
  }) => {
    test.setTimeout(240_000);
    const { page, close } = await openSampleApp(browser);
    try {
      const app = operationsIn(page);
      const devtools = await page.context().newCDPSession(page);
      const show = async (width: number, height: number, standard: number) => {
        await page.setViewportSize({ width, height });
        await devtools.send('Page.setFontSizes', { fontSizes: { standard } });
      };
      for (const [name, open] of steps) {
        await open(page);
        const barriers = await app.findBarriers();
        expect
          .soft(
            barriers.filter((barrier) => !isShortened(barrier)),
            name,
          )
          .toEqual([]);
        expect.soft(await app.findPointerOnly(), `${name}, without a mouse`).toEqual([]);
        await show(320, 640, 32);
        expect
          .soft(await app.findCutOff(), `${name}, with large letters on a small phone`)
          .toEqual([]);
        // Back to the wide window and letters half as large, or the next step would open its
        // screen on the small phone.
        await show(1280, 800, 16);
      }
    } finally {
      await close();
    }
  });
}
