import { expect, test } from './device.ts';
import { keepRecoveryKey, signIn } from './signIn.ts';

const mina = { username: 'mina', password: 'open sesame 12' };

test('a recovery key stays until it is kept, and brings the account to another device', async ({
  page,
  server,
  addDevice,
}) => {
  await server.addAccount(mina);
  await signIn(page, mina);
  const shown = page.getByText(/^(\w{4}-){12}\w{4}$/);
  const recoveryKey = await shown.innerText();
  await page.reload();
  await expect(shown).toHaveText(recoveryKey);
  await keepRecoveryKey(page);

  const other = await addDevice(mina, recoveryKey);
  await expect(other.page.getByText('Encryption identity restored')).toBeVisible();
});

test('a lost phone is removed from another device, and is signed out by that', async ({
  join,
  addDevice,
}) => {
  const { device, account, recoveryKey } = await join('mina');
  const phone = await addDevice(account, recoveryKey);
  const { page } = device;
  await page.goto('/settings/security');
  await device.button('Remove device').click();
  const password = device.dialog('Confirm this security change');
  await password.getByLabel('Password', { exact: true }).fill(account.password);
  await password.getByRole('button', { name: 'Confirm' }).click();
  await expect(phone.page.getByRole('heading', { name: 'Welcome back' })).toBeVisible();
  await phone.page.reload();
  await expect(phone.page.getByRole('heading', { name: 'Welcome back' })).toBeVisible();
  await page.reload();
  await expect(page.getByText('This device')).toBeVisible();
  await expect(device.button('Remove device')).toBeHidden();
});
