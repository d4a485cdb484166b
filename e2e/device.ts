import type { BrowserContextOptions, Locator, Page } from '@playwright/test';
import type { TestAccount } from '../server/control.ts';
import { keepRecoveryKey, restoreKeys, signIn } from './signIn.ts';
import { test as base, expect } from './world.ts';

export { expect };

type Operations = typeof import('../src/testing/pageOperations.tsx');

/** The operations of `src/testing/pageOperations.tsx`, carried out in the page. */
type RemoteOperations = {
  [Name in keyof Operations]: (
    ...values: Parameters<Operations[Name]>
  ) => Promise<Awaited<ReturnType<Operations[Name]>>>;
};

declare global {
  interface Window {
    pageOperations: () => Promise<Operations>;
  }
}

export function operationsIn(page: Page): RemoteOperations {
  return new Proxy({} as RemoteOperations, {
    get:
      (_, name: keyof Operations) =>
      (...values: unknown[]) =>
        page.evaluate(
          async ([operation, given]) => {
            const operations = await window.pageOperations();
            return (operations[operation] as (...values: unknown[]) => unknown)(...given);
          },
          [name, values] as const,
        ),
  });
}

/** One tab of a browser that somebody uses. */
export class Device {
  readonly app: RemoteOperations;
  /** What its person reads in the open conversation, a line each: the sender, a colon, the text. */
  readonly messages: Locator;

  constructor(readonly page: Page) {
    this.app = operationsIn(page);
    this.messages = page.getByRole('log').getByRole('listitem');
  }

  async openTab(): Promise<Device> {
    const page = await this.page.context().newPage();
    await page.goto('/chat');
    return new Device(page);
  }
}

interface Journeys {
  /** Opens a browser with a profile of its own. */
  openBrowser: (options?: BrowserContextOptions) => Promise<Page>;
  /** A new account on its first device, with the recovery key that its person has kept. */
  join: (
    username: string,
  ) => Promise<{ userId: number; device: Device; account: TestAccount; recoveryKey: string }>;
  /** Another device of an account. */
  addDevice: (account: TestAccount, recoveryKey: string) => Promise<Device>;
}

export const test = base.extend<Journeys>({
  openBrowser: async ({ browser, baseURL, world }, use) => {
    const contexts: { close: () => Promise<void> }[] = [];
    await use(async (options) => {
      const context = await browser.newContext({ baseURL, reducedMotion: 'reduce', ...options });
      contexts.push(context);
      await context.addCookies([{ name: 'osmire_world', value: world, url: baseURL }]);
      return context.newPage();
    });
    await Promise.all(contexts.map((context) => context.close()));
  },

  join: async ({ openBrowser, server }, use) => {
    await use(async (username) => {
      const account = { username, password: `${username} keeps this` };
      const userId = await server.addAccount(account);
      const page = await openBrowser();
      await signIn(page, account);
      const recoveryKey = await keepRecoveryKey(page);
      return { userId, device: new Device(page), account, recoveryKey };
    });
  },

  addDevice: async ({ openBrowser }, use) => {
    await use(async (account, recoveryKey) => {
      const page = await openBrowser();
      await signIn(page, account);
      await restoreKeys(page, recoveryKey);
      return new Device(page);
    });
  },
});
