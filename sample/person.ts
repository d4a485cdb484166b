import type { Locator, Page } from '@playwright/test';
import { Device, expect } from '../e2e/device.ts';
import { inEnglish, inPersian, type Say } from '../e2e/language.ts';
import { fillSignIn, keepRecoveryKey } from '../e2e/signIn.ts';
import { type Name, people } from './conversations.ts';
import { takePhoto } from './photos.ts';

export const PASSWORD = 'open sesame 12';

/** Somebody with a device and the buttons of the app. */
export class Person extends Device {
  private open: number | null = null;

  constructor(
    page: Page,
    readonly name: Name,
    readonly recoveryKey: string,
    readonly say: Say,
  ) {
    super(page);
  }

  button(label: string): Locator {
    return this.page.getByRole('button', { name: this.say(label), exact: true });
  }

  field(label: string): Locator {
    return this.page.getByRole('textbox', { name: this.say(label), exact: true });
  }

  row(text: string): Locator {
    return this.page.getByRole('log').locator('[data-message-row]', { hasText: text }).last();
  }

  async read(dialogId: number): Promise<void> {
    if (this.open === dialogId) return;
    await this.app.openConversation(dialogId);
    this.open = dialogId;
  }

  async goTo(path: string): Promise<void> {
    this.open = null;
    await this.page.goto(path);
  }

  async attach(entry: string): Promise<void> {
    await this.button('Attach').click();
    const menu = this.page.getByRole('dialog', { name: this.say('Add to conversation') });
    await menu.getByRole('button', { name: this.say(entry), exact: true }).click();
  }

  async pick(button: Locator, photo: string, width: number, height: number): Promise<void> {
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
