import { expect, type Locator, test } from '@playwright/test';
import { inEnglish, inPersian } from '../e2e/language.ts';
import { sampleAccount, startSampleServer } from '../e2e/sampleServer.ts';
import { fillSignIn, restoreKeys } from '../e2e/signIn.ts';

const pictures = [
  {
    name: 'desktop',
    username: 'mina',
    language: 'en',
    theme: 'dark',
    options: { viewport: { width: 1280, height: 800 } },
    chat: /Weekend hike/,
  },
  {
    name: 'phone',
    username: 'sara',
    language: 'fa',
    theme: 'light',
    options: { viewport: { width: 390, height: 800 }, deviceScaleFactor: 1.5, isMobile: true },
    chat: /شب یلدا/,
  },
] as const;

test('pictures of the README', async ({ browser }) => {
  const server = await startSampleServer();
  try {
    for (const { name, username, language, theme, options, chat } of pictures) {
      const say = language === 'fa' ? inPersian : inEnglish;
      const context = await browser.newContext({
        baseURL: server.origin,
        reducedMotion: 'reduce',
        colorScheme: theme,
        ...options,
      });
      const page = await context.newPage();
      await page.addInitScript((code) => localStorage.setItem('osmire.language', code), language);
      const account = sampleAccount(username);
      await page.goto('/login');
      await fillSignIn(page, username, account.password, say);
      await restoreKeys(page, account.recoveryKey, say);
      const open = async (row: Locator) => {
        await row.click();
        await expect(page.getByRole('log').getByRole('article').last()).toBeVisible();
      };
      if (name === 'desktop') {
        // The list shows the words of what this device has opened.
        for (const other of ['سارا', 'Omid', 'لیلا', 'Reza', 'شب یلدا']) {
          await open(page.getByRole('link', { name: other }));
          await page.waitForTimeout(1000);
        }
      }
      await open(page.getByRole('link', { name: chat }));
      // Notes of success go away by themselves, and photos arrive.
      await page.waitForTimeout(8000);
      await page.screenshot({ path: `docs/pictures/${name}.jpg`, type: 'jpeg', quality: 80 });
      await context.close();
    }
  } finally {
    await server.close();
  }
});
