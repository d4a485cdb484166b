/*
 * Follows decisions, boards and a voice note from where they are made to the memory map in Saved
 * Messages, and checks that they vanish from it once their source is deleted or closed to AI.
 * `MemoryMap` holds the locators and the way to the map, and its `say` function translates button
 * names, so the same calls work on an English and a Persian page. The steps share one page and its
 * conversation, and each relies on what the earlier ones left behind.
 */
import type { Page } from '@playwright/test';
import { findChromium } from '../scripts/chromium.ts';
import { createBoard } from './boards.ts';
import { expect, test } from './device.ts';
import { inEnglish, inPersian, type Say } from './language.ts';

// Chromium plays a made-up microphone and grants access to it without a prompt, so a voice note
// can be recorded on a machine that has neither.
test.use({
  launchOptions: {
    executablePath: findChromium(),
    args: ['--use-fake-device-for-media-stream', '--use-fake-ui-for-media-stream'],
  },
});

/** The memory map in Saved Messages, in the language of its page. */
class MemoryMap {
  constructor(
    private readonly page: Page,
    private readonly say: Say = inEnglish,
  ) {}

  /**
   * Callers give the English name also on a Persian page. There, a name without a translation
   * throws at once.
   */
  button = (name: string) => this.page.getByRole('button', { name: this.say(name), exact: true });
  /** Kinds are named in English in both languages. */
  memory = (kind: string, label: string | RegExp) =>
    this.page.locator(`.memory[aria-label^="${kind}: "]`).filter({ hasText: label });
  search = () => this.page.getByRole('textbox', { name: this.say('Search memories') });

  /**
   * Loads the app anew, so a language written to the storage beforehand applies from here on.
   */
  async open(): Promise<void> {
    await this.page.goto('/chat');
    await this.page.getByText(this.say('Osmire Assistant'), { exact: true }).click();
    await this.button('Osmire AI').first().click();
    await this.page.getByRole('tab', { name: this.say('Mind Map') }).click();
    await expect(
      this.page.getByRole('heading', { name: this.say('Brain Mind Map') }),
    ).toBeVisible();
  }
}

test('what was said, planned and spoken is found on the map, and what is taken back is not', async ({
  join,
}) => {
  test.setTimeout(240_000);
  await join('omid');
  const { device } = await join('mina');
  const { page } = device;
  const map = new MemoryMap(page);
  await createBoard(page, 'Winter trip');
  await createBoard(page, 'Garden');
  const dialogId = await device.meet('omid');
  // The map drops the opening words: this becomes “Meet at the north gate”, and the next one “Sell
  // the old tent”.
  await device.write('We decided to meet at the north gate');
  await device.write('We agreed to sell the old tent');

  await test.step('a voice note is turned into text', async () => {
    // The recording is made-up sound, so the test tells the server beforehand which words it is to
    // have heard.
    const heard = { text: 'We decided to bake bread together on Sunday' };
    const cookies = await page.context().cookies();
    // The request goes past the app's own code, so the token from the cookie has to be put into
    // the header by hand.
    const token = cookies.find(({ name }) => name === 'csrf_token')?.value ?? '';
    const headers = { 'X-CSRF-Token': token };
    await page.request.post('/api/_control/heard', { data: heard, headers });
    await map.button('Record voice or video message').click();
    await map.button('Record voice message').press('Enter');
    // Gives the recording some length before it is stopped.
    await page.waitForTimeout(1500);
    await map.button('Stop & preview').press('Enter');
    await map.button('Send message').last().click();
    await map.button('Turn voice into text').click();
    await map.button('Transcribe and share').click();
    await expect(page.getByText(heard.text)).toBeVisible();
  });

  await test.step('a decision leads to the words that it was made in', async () => {
    await map.open();
    // A count of one waits for the entry and also rules out doubles.
    await expect(map.memory('Boards', 'Garden')).toHaveCount(1);
    await expect(map.memory('Voice notes', /bake bread/)).toHaveCount(1);
    await expect(map.memory('Decisions', 'Sell the old tent')).toHaveCount(1);
    await map.search().fill('north');
    await map.memory('Decisions', 'Meet at the north gate').click();
    await map.button('Open conversation').first().click();
    // The link has to name a message as well as the conversation, so that it leads to the words
    // themselves.
    await expect(page).toHaveURL(new RegExp(`/chat/${dialogId}\\?message=\\d+`));
    await expect(page.getByRole('log').getByText('We decided to meet')).toBeVisible();
  });

  await test.step('by keyboard alone, on the whole screen of a phone, in Persian', async () => {
    await page.setViewportSize({ width: 390, height: 844 });
    // Takes effect with the page load in `persian.open()` below.
    await page.evaluate(() => localStorage.setItem('osmire.language', 'fa'));
    const persian = new MemoryMap(page, inPersian);
    await persian.open();
    await persian.button('Decisions').press('Enter');
    await persian.button('Full screen').press('Enter');
    const decision = persian.memory('Decisions', 'Meet at the north gate');
    await decision.press('Enter');
    await expect(decision).toHaveAttribute('aria-pressed', 'true');
    await expect(page.getByText('We decided to meet at the north gate').first()).toBeVisible();
    await persian.button('Open conversation').first().press('Enter');
    await expect(page).toHaveURL(/message=/);
    // Leaving the full screen takes a moment after the page has changed, so it is asked for
    // repeatedly.
    await expect.poll(() => page.evaluate(() => document.fullscreenElement)).toBe(null);
    // The next step uses `map` again, whose button names are English, and expects a wide window.
    await page.evaluate(() => localStorage.setItem('osmire.language', 'en'));
    await page.setViewportSize({ width: 1280, height: 800 });
  });

  await test.step('a deleted message, and a conversation that is closed to AI, are gone', async () => {
    await page.goto('/chat');
    await device.open('omid');
    await device.delete('We agreed to sell the old tent');
    await map.open();
    // What should still be there is awaited first. A count of zero alone would also hold for a map
    // that has not loaded yet.
    await expect(map.memory('Decisions', 'Meet at the north gate')).toHaveCount(1);
    await expect(map.memory('Decisions', 'Sell the old tent')).toHaveCount(0);

    await map.button('Memory & preferences').click();
    await page.getByRole('button', { name: /^Saved messages/ }).click();
    await page.getByRole('checkbox', { name: /^Allow conversation context/ }).uncheck();
    await map.button('Save preferences').click();
    await expect(page.getByRole('dialog')).toBeHidden();
    // Boards are no conversation, so they stay when the conversation context is switched off.
    await expect(map.memory('Boards', 'Garden')).toHaveCount(1);
    await expect(map.memory('Decisions', 'Meet at the north gate')).toHaveCount(0);
    // The choice has to come from what was saved, not from the state of the open page.
    await page.reload();
    await page.getByRole('tab', { name: 'Mind Map' }).click();
    await expect(map.memory('Boards', 'Garden')).toHaveCount(1);
    await expect(map.memory('Decisions', 'Meet at the north gate')).toHaveCount(0);
  });
});
