/*
 * Takes the README's screenshots from a running sample server. For each device it signs in once,
 * then goes through that device's pictures: set the theme, let the picture bring the page into
 * position, wait, take the screenshot and store it as WebP. The pictures of a device share one
 * page, so each begins by going to an address of its own.
 */
import { writeFileSync } from 'node:fs';
import { type Browser, expect, type Page, test } from '@playwright/test';
import { inEnglish, inPersian } from '../e2e/language.ts';
import { sampleAccount, startSampleServer } from '../e2e/sampleServer.ts';
import { fillSignIn, restoreKeys } from '../e2e/signIn.ts';
import type { Name } from './conversations.ts';

type Enter = (username: Name) => Promise<Page>;

interface Picture {
  name: string;
  theme: 'dark' | 'light';
  /**
   * Brings the page to what the picture shows. With enter it can sign in further people, as the
   * room does.
   */
  show: (page: Page, enter: Enter) => Promise<void>;
}

/**
 * With a pattern, exact has no effect: /Spring trip/ also finds a button whose name says more than
 * that. The first match on the page is pressed.
 */
const press = (page: Page, name: string | RegExp) =>
  page.getByRole('button', { name, exact: true }).first().click();

async function openChat(page: Page, name: RegExp): Promise<void> {
  await page.goto('/chat');
  await page.getByRole('link', { name }).click();
  // The address alone does not mean that the messages have arrived.
  await expect(page.getByRole('log').getByRole('article').last()).toBeVisible();
}

async function openAssistant(page: Page, tab: string): Promise<void> {
  await page.goto('/chat');
  await page.getByText('Osmire Assistant', { exact: true }).click();
  await press(page, tab);
}

const desktopPictures: readonly Picture[] = [
  {
    name: 'desktop',
    theme: 'dark',
    async show(page) {
      await openChat(page, /Weekend hike/);
      const recording = page.getByRole('article', { name: /^Room recording/ });
      // The wheel acts on what lies under the mouse, so the mouse has to be over the messages
      // first.
      await page.getByRole('log').hover();
      // The recording lies further up, so this scrolls by 300 pixels and looks for half a second,
      // again and again until it is there.
      await expect(async () => {
        await page.mouse.wheel(0, -300);
        await expect(recording).toBeVisible({ timeout: 500 });
      }).toPass();
      // Puts the recording at the lower edge, so that the messages before it fill the picture.
      await recording.evaluate((row) => row.scrollIntoView({ block: 'end' }));
    },
  },
  {
    name: 'board',
    theme: 'light',
    async show(page) {
      await page.goto('/chat/boards');
      await press(page, /Spring trip/);
    },
  },
  {
    name: 'bot',
    theme: 'light',
    async show(page) {
      await openAssistant(page, 'Bots');
      await page.getByText('Cabin kitchen', { exact: true }).last().click();
      await press(page, 'Fit workflow');
    },
  },
  {
    name: 'memories',
    theme: 'dark',
    async show(page) {
      await openAssistant(page, 'Osmire AI');
      await page.getByRole('tab', { name: 'Mind Map' }).click();
    },
  },
  {
    name: 'explore',
    theme: 'light',
    async show(page) {
      await page.goto('/chat/explore');
      for (const interest of ['Food & cooking', 'Energy', 'Design']) await press(page, interest);
      await press(page, 'Use selected interests');
      await expect(page.getByRole('article').first()).toBeVisible();
    },
  },
  { name: 'pet', theme: 'dark', show: async (page) => void (await page.goto('/chat/zubi')) },
  {
    name: 'room',
    theme: 'dark',
    async show(page, enter) {
      await openChat(page, /Weekend hike/);
      await press(page, 'Start a room');
      await press(page, 'Start room');
      // Keeps the path of the conversation and replaces only the query, so the guests land in the
      // same room.
      const room = new URL('?room=1', page.url()).href;
      // Signing in happens side by side, joining one after another.
      const guests = await Promise.all((['omid', 'sara', 'leila', 'reza'] as const).map(enter));
      for (const guest of guests) {
        await guest.goto(room);
        await press(guest, 'Join now');
      }
      // The host and four guests.
      await expect(page.getByRole('dialog').getByRole('article')).toHaveCount(5);
    },
  },
];

const phonePictures: readonly Picture[] = [
  { name: 'phone', theme: 'light', show: (page) => openChat(page, /شب یلدا/) },
];

/**
 * The constant types keep 'mina' and 'en' as literals, which enter asks for. The phone's 390 by
 * 800 at a scale of 1.5 gives a screenshot of 585 by 1200 pixels.
 */
const devices = [
  {
    username: 'mina',
    language: 'en',
    options: { viewport: { width: 1280, height: 800 } },
    pictures: desktopPictures,
  },
  {
    username: 'sara',
    language: 'fa',
    options: { viewport: { width: 390, height: 800 }, deviceScaleFactor: 1.5, isMobile: true },
    pictures: phonePictures,
  },
] as const;

/** The README shows these large. */
const large: readonly string[] = ['desktop', 'phone'];

/** As WebP, which takes half the space of what the browser writes by itself. */
async function keep(browser: Browser, name: string, screenshot: Buffer): Promise<void> {
  const studio = await browser.newPage();
  // Bytes travel into the page as base64 text. Names outside the large ones shrink to three
  // quarters: 1280 by 800 becomes 960 by 600.
  const shown = [screenshot.toString('base64'), large.includes(name) ? 1 : 0.75] as const;
  const picture = await studio.evaluate(async ([png, scale]) => {
    const image = new Image();
    image.src = `data:image/png;base64,${png}`;
    await image.decode();
    const canvas = document.createElement('canvas');
    canvas.width = image.naturalWidth * scale;
    canvas.height = image.naturalHeight * scale;
    const context = canvas.getContext('2d');
    if (context) context.imageSmoothingQuality = 'high';
    context?.drawImage(image, 0, 0, canvas.width, canvas.height);
    return canvas.toDataURL('image/webp', 0.75).split(',')[1] ?? '';
  }, shown);
  await studio.close();
  // Decodes the base64 text back into bytes and replaces the picture of before. The path counts
  // from the working directory, which has to be the root of the project.
  writeFileSync(`docs/pictures/${name}.webp`, picture, 'base64');
}

async function enter(
  browser: Browser,
  username: Name,
  language: 'en' | 'fa',
  options: Parameters<Browser['newContext']>[0],
): Promise<Page> {
  const say = language === 'fa' ? inPersian : inEnglish;
  // The options come last, so a device could override the reduced motion.
  const context = await browser.newContext({ reducedMotion: 'reduce', ...options });
  const page = await context.newPage();
  await page.addInitScript((code) => localStorage.setItem('osmire.language', code), language);
  const account = sampleAccount(username);
  await page.goto('/login');
  await fillSignIn(page, username, account.password, say);
  await restoreKeys(page, account.recoveryKey, say);
  return page;
}

test('pictures of the README', async ({ browser }) => {
  const server = await startSampleServer();
  const baseURL = server.origin;
  try {
    for (const { username, language, options, pictures } of devices) {
      const page = await enter(browser, username, language, { baseURL, ...options });
      for (const { name, theme, show } of pictures) {
        await page.emulateMedia({ colorScheme: theme });
        // Guests get the app in English whatever their own language, because the pictures look for
        // English buttons such as "Join now".
        await show(page, (guest) => enter(browser, guest, 'en', { baseURL }));
        // Notes of success go away by themselves, and photos arrive.
        await page.waitForTimeout(8000);
        await keep(browser, name, await page.screenshot());
      }
      await page.context().close();
    }
  } finally {
    // Also reached when a picture fails, so the server does not outlive the test.
    await server.close();
  }
});
