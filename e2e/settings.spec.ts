/*
 * Changes settings on one page and watches them arrive on three: that page, a second tab of the
 * same device, and another device of the same account. The steps build on each other and share
 * these pages, so a step begins in the section the one before it left open. The first page is
 * reloaded to see that a setting was kept; the others mostly have to follow without that.
 */
import type { Page } from '@playwright/test';
import { expect, test } from './device.ts';

async function open(page: Page, section: string): Promise<void> {
  await page.goto(`/settings/${section}`);
}

const rootOf = (page: Page) => page.locator('html');

test('settings take effect at once, stay after a reload, and reach other tabs and devices', async ({
  join,
  addDevice,
}) => {
  test.setTimeout(120_000);
  const { device, account, recoveryKey } = await join('mina');
  const tab = await device.openTab();
  const other = await addDevice(account, recoveryKey);
  const pages = [device.page, tab.page, other.page];
  const { page } = device;

  await test.step('the look', async () => {
    await open(page, 'appearance');
    await page.getByRole('button', { name: 'Tinted' }).click();
    await page.getByRole('button', { name: 'Compact' }).click();
    await page.getByRole('slider', { name: 'Hue' }).fill('20');
    // The names on the buttons are not the stored values: 'Tinted' is kept as `glass`.
    await expect(rootOf(page)).toHaveAttribute('data-bubble', 'glass');
    // Only this page is loaded again. The other two have to take on the look by themselves.
    await page.reload();
    for (const each of pages) {
      await expect(rootOf(each)).toHaveAttribute('data-density', 'compact');
      await expect(rootOf(each)).toHaveAttribute('data-bubble', 'glass');
      // The hue of 20 chosen above is the first number of the accent.
      await expect(rootOf(each)).toHaveAttribute('style', /--accent: 20 88% 68%/);
    }
  });

  await test.step('privacy, with one switch in two sections', async () => {
    // The same setting has another name under privacy, 'Typing indicators'.
    const typing = (each: Page) => each.getByRole('switch', { name: 'Show when I’m typing' });
    for (const each of [tab.page, other.page]) await open(each, 'appearance');
    await open(page, 'privacy');
    await page.getByLabel('Last seen').selectOption('Nobody');
    await page.getByRole('switch', { name: 'Typing indicators' }).click();
    for (const each of [tab.page, other.page]) await expect(typing(each)).not.toBeChecked();
    // Switched back from the other device, to see that changes travel in both directions.
    await typing(other.page).click();
    await expect(page.getByRole('switch', { name: 'Typing indicators' })).toBeChecked();
    await page.reload();
    // Chosen by its label 'Nobody', but compared by its value, which is in small letters.
    await expect(page.getByLabel('Last seen')).toHaveValue('nobody');
  });

  await test.step('notifications', async () => {
    for (const each of pages) await open(each, 'notifications');
    await page.getByRole('button', { name: '8 hours' }).click();
    await page.getByRole('switch', { name: 'Show message previews' }).click();
    for (const each of pages) {
      await expect(each.getByRole('button', { name: '8 hours' })).toHaveAttribute(
        'aria-pressed',
        'true',
      );
      await expect(each.getByRole('switch', { name: 'Show message previews' })).not.toBeChecked();
    }
  });

  await test.step('sounds, with one switch in two sections', async () => {
    await page.getByRole('button', { name: 'Appearance' }).click();
    await page.getByRole('switch', { name: 'Interface sounds' }).click();
    await page.getByRole('button', { name: 'Performance' }).click();
    const sounds = page.getByRole('switch', { name: 'Interface sounds' });
    await expect(sounds).not.toBeChecked();
    await open(other.page, 'performance');
    await expect(other.page.getByRole('switch', { name: 'Interface sounds' })).not.toBeChecked();
    await page.getByRole('button', { name: 'Best quality' }).click();
    // The click above turned the sounds off; choosing the best quality turns them on again.
    await expect(sounds).toBeChecked();
  });

  await test.step('the language, without a new page', async () => {
    // A mark on `window` is lost when a page is loaded. It is still there at the end, so the
    // language changed within the same page.
    await page.evaluate(() => Object.assign(window, { isSamePage: true }));
    await page.getByRole('button', { name: 'Language' }).click();
    await page.getByRole('radio', { name: 'فارسی' }).check();
    await expect(page.getByRole('heading', { name: 'زبان برنامه' })).toBeVisible();
    await expect(rootOf(page)).toHaveAttribute('dir', 'rtl');
    expect(await page.evaluate(() => 'isSamePage' in window)).toBe(true);
  });
});
