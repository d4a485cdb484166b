/*
 * Signs somebody in and gives back a device that can also open conversations and hand over photos.
 * Entering sets the language, signs in, keeps the recovery key and uploads an avatar, in that
 * order. Photos are drawn on a separate page and given to the app through its file chooser.
 */
import type { Locator, Page } from '@playwright/test';
import { Device, expect } from '../e2e/device.ts';
import { inEnglish, inPersian, type Say } from '../e2e/language.ts';
import { fillSignIn, keepRecoveryKey } from '../e2e/signIn.ts';
import { type Name, people } from './conversations.ts';
import { takePhoto } from './photos.ts';

export const PASSWORD = 'open sesame 12';

/** Somebody with a device, and photos to show. */
export class Person extends Device {
  constructor(
    page: Page,
    readonly name: Name,
    recoveryKey: string,
    say: Say,
  ) {
    // Device takes these in another order. Name and recovery key are both strings, so swapping
    // them here would still compile.
    super(page, say, name, recoveryKey);
  }

  async visit(dialogId: number): Promise<void> {
    const path = `/chat/${dialogId}`;
    // Spares a reload when the conversation is already open; only the path is compared, not the
    // query.
    if (new URL(this.page.url()).pathname !== path) await this.page.goto(path);
    await expect(this.field('Message')).toBeEditable();
  }

  async pick(button: Locator, photo: string, width: number, height: number): Promise<void> {
    // Waiting starts before the click, or the event could pass unnoticed.
    const chooser = this.page.waitForEvent('filechooser');
    await button.click();
    await (await chooser).setFiles(await this.take(photo, width, height));
  }

  async take(photo: string, width: number, height: number) {
    // A page without the clock of this one, and without the rules of the app.
    const studio = await this.page.context().browser()?.newPage();
    if (studio === undefined) throw new Error('The browser is gone.');
    try {
      return await takePhoto(studio, photo, width, height);
    } finally {
      await studio.close();
    }
  }
}

export async function enter(page: Page, name: Name): Promise<Person> {
  const { language } = people[name];
  // Runs before the page's own scripts on each load, so even the login page starts in the right
  // language.
  await page.addInitScript((code) => localStorage.setItem('osmire.language', code), language);
  const say = language === 'fa' ? inPersian : inEnglish;
  await page.goto('/login');
  await fillSignIn(page, name, PASSWORD, say);
  const person = new Person(page, name, await keepRecoveryKey(page, say), say);
  // A page that is left at once shows the recovery key again.
  await page.waitForTimeout(1000);
  await page.goto('/settings/profile');
  await person.pick(person.button('Change avatar'), `face-${name}`, 240, 240);
  await expect(page.getByText(say('Avatar updated'))).toBeVisible();
  return person;
}
