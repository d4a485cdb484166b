/*
 * Takes accounts through the life of their encryption keys in real browser pages: a recovery key
 * shown and kept, a second device restored with it, keys reset, and a device removed. The fixtures
 * of `device.ts` hand each test its pages, its people and a `server` that can be told to refuse
 * requests. Sign-in and the keeping of a key come from `signIn.ts`, while the tests check what the
 * other device or the other person then sees.
 */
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
  // Thirteen groups of four characters with hyphens between them: 12 × 5 + 4 = 64 characters.
  const shown = page.getByText(/^(\w{4}-){12}\w{4}$/);
  const recoveryKey = await shown.innerText();
  // The key has not been confirmed yet, so the reloaded page has to show the same one. A key made
  // anew would fail the comparison.
  await page.reload();
  await expect(shown).toHaveText(recoveryKey);
  await keepRecoveryKey(page);

  const other = await addDevice(mina, recoveryKey);
  await expect(other.page.getByText('Encryption identity restored')).toBeVisible();
});

test('whoever has no recovery key at hand gets out again', async ({ join, openBrowser }) => {
  const { account } = await join('mina');
  // This browser has no keys of the account, unlike the one that `join` set up, so signing in ends
  // at the restore dialog.
  const page = await openBrowser();
  await signIn(page, account);
  const gate = page.getByRole('dialog', { name: 'Restore your encryption' });
  await gate.getByRole('button', { name: 'Sign out' }).click();
  await expect(page.getByRole('heading', { name: 'Welcome back' })).toBeVisible();
});

test('words to somebody with new keys wait in the field until these are accepted', async ({
  join,
}) => {
  const { device: mina, account } = await join('mina');
  const { device: omid } = await join('omid');
  await mina.meet('omid');
  await mina.write('Hello');
  await omid.open('mina');
  await omid.write('Hello to you');

  await mina.page.goto('/settings/security');
  await mina.button('Reset').click();
  await mina.button('Reset & create new key').click();
  const password = mina.dialog('Confirm this security change');
  await password.getByLabel('Password', { exact: true }).fill(account.password);
  await password.getByRole('button', { name: 'Confirm' }).click();
  await keepRecoveryKey(mina.page);

  await expect(omid.button('Compare new code')).toBeVisible();
  await omid.field('Message').fill('Are you there?');
  await omid.button('Send message').click();
  const refusal = omid.page.getByRole('alert').filter({ hasText: 'IDENTITY_CHANGED' });
  await expect(refusal).toBeVisible();
  // The refused text has to stay, because the second click on the send button below relies on it:
  // nothing fills the field again.
  await expect(omid.field('Message')).toHaveValue('Are you there?');
  await omid.button('Reconnect without comparing').click();
  await expect(refusal).toBeHidden();
  await omid.button('Send message').click();
  await mina.page.goto('/chat');
  await mina.open('omid');
  await expect(mina.message('Are you there?')).toBeVisible();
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
  // Used twice. The click needs exactly one such button on the page, and the wait for it to go
  // keeps the next step from running ahead of the removal.
  const removePhone = async () => {
    await remove.click();
    const password = device.dialog('Confirm this security change');
    await password.getByLabel('Password', { exact: true }).fill(account.password);
    await password.getByRole('button', { name: 'Confirm' }).click();
    await expect(remove).toBeHidden();
  };
  await removePhone();
  // Nobody touches the phone's page here: it has to arrive at the sign-in by itself.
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
  // While this lasts, the phone signs in without being able to register itself as a device, yet
  // removing it must still end its session.
  await server.breakOn({ path: '/api/e2ee/devices', method: 'POST', kind: 'refuse', times: 99 });
  await signIn(phone.page, account);
  await expect(phone.button('New conversation').last()).toBeVisible();
  await removePhone();
  // Lifted before the reload, so that the sign-out seen afterwards cannot come from a refused
  // request.
  await server.mend();
  await phone.page.reload();
  await expect(welcome).toBeVisible();
});
