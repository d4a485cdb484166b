import type { Fault } from '../server/faults.ts';
import { type Act, acts } from './acts.ts';
import { createBoard } from './boards.ts';
import { type Device, expect, test } from './device.ts';
import { featureActs } from './featureActs.ts';
import { moreActs } from './moreActs.ts';
import type { ServerControl } from './world.ts';

/*
 * One request fails, once: either that heals by itself, or people are told and press again. Nothing is lost or done
 * twice, and nobody has to load a page. Every run loses one answer for each act; OSMIRE_BREAKAGE=all, or the name of an
 * act, breaks all that is asked for on the way, one after the other, in every way.
 */
const chosen = process.env.OSMIRE_BREAKAGE;

const ways = {
  refused: { kind: 'refuse', status: 500 },
  'its answer lost': { kind: 'lose-answer' },
  'answered late': { kind: 'delay', ms: 8000 },
} satisfies Record<string, Partial<Fault>>;
type Way = keyof typeof ways;

class Trial {
  private count = 0;

  constructor(
    private readonly device: Device,
    private readonly server: ServerControl,
  ) {}

  /** Gives what people are told; undefined when it is done without a word. */
  private async waitForOutcome(act: Act, name: string): Promise<string | undefined> {
    const failures = this.device.page
      .locator('.toast[data-variant=error], [role=alert], .post-retry')
      .filter({ visible: true });
    let told: string | undefined;
    const isOver = async () => {
      [told] = await failures.allInnerTexts();
      return told !== undefined || (await act.isDone(this.device, name));
    };
    const message = 'nothing is done, and nobody is told';
    await expect.poll(isOver, { timeout: 30_000, message }).toBe(true);
    return told;
  }

  private async doAgain(act: Act, name: string): Promise<void> {
    const { page } = this.device;
    const offered = page.getByRole('button', { name: /^(Retry|Try again|Not delivered)/ }).first();
    if (await offered.isVisible()) await offered.click();
    else await (act.again ?? act.press)(this.device, name);
  }

  /** Does it, and once more when that is said to have failed. Gives what was asked for on the way. */
  async carryOut(act: Act, fault?: Fault): Promise<string[]> {
    const { device, server } = this;
    this.count += 1;
    const name = `Plan ${this.count}.`;
    const expectDone = (message: string) =>
      expect.poll(() => act.isDone(device, name), { message }).toBe(true);

    await act.go(device);
    await act.prepare?.(device, name);
    await server.recordRequests();
    if (fault) await server.breakOn(fault);
    await act.press(device, name);
    const told = await this.waitForOutcome(act, name);
    if (told !== undefined) {
      // What heals by itself at that moment takes the button along. Then the outcome alone counts.
      await this.doAgain(act, name).catch(() => undefined);
      await expectDone(`done again after “${told}”`);
    }
    // Some things are asked for a moment later, and a late answer must not undo what is done.
    if (chosen) await device.page.waitForTimeout(fault?.ms ?? 2000);
    await expectDone('it stays done');
    const asked = await server.recordRequests();
    await act.go(device);
    await expectDone('a page that is loaded again shows it once');
    return asked;
  }

  /** Gives what went wrong. */
  async breakRequest(act: Act, request: string, way: Way): Promise<string[]> {
    const [method = '', path = ''] = request.split(' ');
    const fault: Fault = { method, path, isRoute: true, times: 1, ...ways[way] };
    try {
      await this.carryOut(act, fault);
      // Of all that comes along, not everything is asked for each time.
      if (request === act.asks && (await this.server.isBreakWaiting())) {
        throw new Error('nobody asked for it');
      }
      return [];
    } catch (error) {
      return [`${request}, ${way}: ${error instanceof Error ? error.message : error}`];
    } finally {
      await this.server.mend();
    }
  }
}

const testBreakage = test.extend<{ trial: Trial }>({
  trial: async ({ join, server }, use) => {
    const [{ device }, sara] = await Promise.all([join('mina'), join('sara')]);
    // What is asked for is then asked for by one device.
    await sara.device.page.close();
    await device.meet('sara');
    await device.write('Hello');
    await createBoard(device.page, 'Chores');
    await use(new Trial(device, server));
  },
});

if (chosen === undefined) {
  testBreakage('an answer that gets lost costs nothing', async ({ trial }) => {
    testBreakage.setTimeout(300_000);
    for (const [title, act] of Object.entries(acts)) {
      await testBreakage.step(title, async () => {
        const failures = await trial.breakRequest(act, act.asks, 'its answer lost');
        expect.soft(failures, title).toEqual([]);
      });
    }
  });
}

for (const [title, act] of Object.entries({ ...acts, ...moreActs, ...featureActs })) {
  if (chosen !== 'all' && chosen !== title) continue;
  testBreakage(`whatever fails once on the way of ${title} costs nothing`, async ({ trial }) => {
    testBreakage.setTimeout(3_600_000);
    for (const request of await trial.carryOut(act)) {
      for (const way of Object.keys(ways) as Way[]) {
        const failures = await trial.breakRequest(act, request, way);
        expect.soft(failures, title).toEqual([]);
      }
    }
  });
}
