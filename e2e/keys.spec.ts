import { expect, test } from './device.ts';
import { keepRecoveryKey, signIn, signOut } from './signIn.ts';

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

test('a lost phone is signed out from another device, also where nobody knew of its session', async ({
  join,
  addDevice,
  server,
}) => {
  const { device, account, recoveryKey } = await join('mina');
  const phone = await addDevice(account, recoveryKey);
  const welcome = phone.page.getByRole('heading', { name: 'Welcome back' });
  const remove = device.button('Remove device');
  await device.page.goto('/settings/security');
  const removePhone = async () => {
    await remove.click();
    const password = device.dialog('Confirm this security change');
    await password.getByLabel('Password', { exact: true }).fill(account.password);
    await password.getByRole('button', { name: 'Confirm' }).click();
    await expect(remove).toBeHidden();
  };
  await removePhone();
  await expect(welcome).toBeVisible();
  await device.page.reload();
  await expect(device.page.getByText('This device')).toBeVisible();
  await expect(remove).toBeHidden();

  // Its person has found it, and is welcome there.
  await signIn(phone.page, account);
  await expect(phone.button('New conversation').last()).toBeVisible();
  await device.page.reload();
  await expect(remove).toBeVisible();

  await signOut(phone.page);
  await server.breakOn({ path: '/api/e2ee/devices', method: 'POST', kind: 'refuse', times: 99 });
  await signIn(phone.page, account);
  await expect(phone.button('New conversation').last()).toBeVisible();
  await removePhone();
  await server.mend();
  await phone.page.reload();
  await expect(welcome).toBeVisible();
});
