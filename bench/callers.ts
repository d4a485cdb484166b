/*
 * Extends the test of the benchmarks with what calls need: a browser with made-up devices, and two
 * fixtures that hand the test a function each. The first makes an account, signs it in and gives
 * back its page and id. The second takes such people and makes a conversation of them, for which
 * it reads only their ids.
 */
import type { Page } from '@playwright/test';
import { fillSignIn, keepRecoveryKey } from '../e2e/signIn.ts';
import { findChromium } from '../scripts/chromium.ts';
import { AI_CONSENT_VERSION } from '../src/contract/aiConsent.ts';
import { test as base } from './release.ts';

export interface Caller {
  page: Page;
  userId: number;
}

interface Calls {
  /** A new account in a browser of its own; `watch` runs in each of its pages first. */
  enter: (username: string, watch?: () => void) => Promise<Caller>;
  /** Gives the id of the conversation. */
  bringTogether: (type: 'direct' | 'group', people: readonly Caller[]) => Promise<number>;
}

/**
 * Asks for nothing but a page, so that a page which did not come from `enter` can be passed as
 * well.
 */
export const button = ({ page }: Pick<Caller, 'page'>, name: string) =>
  page.getByRole('button', { name, exact: true });

/** People with a microphone and a camera, whose tone and picture the browser makes up. */
export const test = base.extend<Calls>({
  launchOptions: {
    executablePath: findChromium(),
    args: ['--use-fake-device-for-media-stream', '--use-fake-ui-for-media-stream'],
  },
  enter: async ({ browser, world, control, baseURL }, use) => {
    const permissions = ['camera', 'microphone'];
    await use(async (username, watch) => {
      const password = `${username} keeps this`;
      const account = { username, password, aiConsentVersion: AI_CONSENT_VERSION };
      // The account has to exist before the form is filled in below, which signs in with the same
      // name and password.
      const { user } = await control<{ user: { id: number } }>('', { account });
      const own = await browser.newContext({ baseURL, permissions, reducedMotion: 'reduce' });
      // A new context shares no cookies with that of the test, so it is given the world here,
      // before its first request.
      await own.addCookies([{ name: 'osmire_world', value: world, url: baseURL }]);
      const page = await own.newPage();
      // Has to be set before the first navigation, as it runs only in documents loaded after it.
      if (watch) await page.addInitScript(watch);
      await page.goto('/login');
      await fillSignIn(page, username, password);
      await keepRecoveryKey(page);
      return { page, userId: user.id };
    });
  },
  bringTogether: async ({ control }, use) => {
    await use(async (type, people) => {
      const userIds = people.map(({ userId }) => userId);
      const conversation = { type, userIds };
      return (await control<{ dialogId: number }>('/conversation', conversation)).dialogId;
    });
  },
});
