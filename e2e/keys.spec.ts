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
