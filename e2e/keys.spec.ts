import type { Page } from '@playwright/test';
import { signIn } from './signIn.ts';
import { expect, test } from './world.ts';

const mina = { username: 'mina', password: 'open sesame 12' };

const recoveryKeyOn = (page: Page) => page.getByText(/^(\w{4}-){12}\w{4}$/);

test('a recovery key stays until it is kept, and brings the account to another device', async ({
  page,
  server,
  browser,
  baseURL,
  world,
}) => {
  await server.addAccount(mina);
  await signIn(page, mina);
  const recoveryKey = await recoveryKeyOn(page).innerText();
  await page.reload();
  await expect(recoveryKeyOn(page)).toHaveText(recoveryKey);
  await page.getByRole('checkbox').check();
  await page.getByRole('button', { name: 'Done' }).click();
  await expect(page.getByRole('dialog')).toBeHidden();

  const device = await browser.newContext({ baseURL });
  await device.addCookies([{ name: 'osmire_world', value: world, url: baseURL }]);
  const other = await device.newPage();
  await signIn(other, mina);
  const gate = other.getByRole('dialog', { name: 'Restore your encryption' });
  await gate.getByLabel('Recovery key').fill(recoveryKey);
  await gate.getByRole('button', { name: 'Restore encryption' }).click();
  await expect(other.getByText('Encryption identity restored')).toBeVisible();
  await expect(gate).toBeHidden();
  await device.close();
});
