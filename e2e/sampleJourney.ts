import type { Browser, Page } from '@playwright/test';
import type { Step } from './sampleScreens.ts';
import { openSampleApp } from './sampleServer.ts';

export const succeeds = (work: Promise<unknown>) =>
  work.then(
    () => true,
    () => false,
  );

/** Comes to the same screens again and again, whatever has been pressed there. */
export class SampleJourney {
  private world: Awaited<ReturnType<typeof openSampleApp>> | undefined;

  constructor(private readonly browser: Browser) {}

  /** Within the page, or by loading it again; where neither leads there any more, in a world of its own. */
  async open(way: readonly Step[]): Promise<Page> {
    const page = this.world?.page;
    if (page !== undefined) {
      page.setDefaultTimeout(2000);
      if (await succeeds(this.walk(page, way))) return page;
      page.setDefaultTimeout(5000);
      if (await succeeds(this.reload(page).then(() => this.walk(page, way)))) return page;
    }
    return this.begin(way);
  }

  async begin(way: readonly Step[]): Promise<Page> {
    await this.close();
    this.world = await openSampleApp(this.browser, { hasTouch: true });
    const { page } = this.world;
    const context = page.context();
    page.on('dialog', (question) =>
      question.type() === 'beforeunload' ? question.accept() : question.dismiss(),
    );
    context.on('page', (other) => other.close());
    await context.route(/^https?:\/\/(?!localhost)/, (route) => route.abort());
    await this.walk(page, way);
    return page;
  }

  private async reload(page: Page): Promise<void> {
    // The picker opens where it was left.
    await page.evaluate(() => localStorage.removeItem('osmire.expression.tab'));
    await page.goto('/chat');
  }

  private async walk(page: Page, way: readonly Step[]): Promise<void> {
    for (const [, open] of way) {
      await open(page);
      // Dialogs are fetched when they are first opened.
      await page.waitForTimeout(250);
    }
  }

  async close(): Promise<void> {
    const { world } = this;
    this.world = undefined;
    await world?.close();
  }
}
