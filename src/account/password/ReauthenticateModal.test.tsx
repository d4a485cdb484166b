/*
 * Takes one dialog through three attempts with a newly registered account: a wrong password, the
 * right one with an action that fails, and the right one again after reopening.
 */
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { toCurrentUser } from '@/contract/users';
import { useAuthStore } from '@/session/authStore';
import { registerTestAccount, testPassword } from '@/testing/people';
import { ReauthenticateModal } from './ReauthenticateModal';

test('the protected action runs only behind the right password, and its failure is shown', async () => {
  // The dialog ignores a submit without a username, so the store needs a signed-in user first.
  useAuthStore.getState().setAuthenticated(toCurrentUser(await registerTestAccount()));
  let runs = 0;
  const modal = (open: boolean) => (
    <ReauthenticateModal
      open={open}
      onCancel={() => undefined}
      onVerified={async () => {
        runs += 1;
        // The first run fails and later ones succeed, which lets one handler serve both cases.
        if (runs === 1) throw new Error('The passkey could not be removed.');
      }}
    />
  );
  const { rerender } = await render(modal(true));
  const password = page.getByLabelText('Password', { exact: true });
  await expect.element(password).toHaveFocus();

  await userEvent.keyboard('wrong{Enter}');
  await expect.element(page.getByRole('alert')).toHaveTextContent('That password is not right.');
  expect(runs).toBe(0);
  await expect.element(password).toHaveValue('wrong');

  await password.fill(testPassword);
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByRole('alert')).toHaveTextContent('could not be removed');
  // The password was right, so it is cleared although the action failed.
  await expect.element(password).toHaveValue('');

  // The same instance is closed and reopened, so the error must go by a reset and not by a new
  // mount.
  await rerender(modal(false));
  await rerender(modal(true));
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument();
  await password.fill(testPassword);
  await page.getByRole('button', { name: 'Confirm' }).click();
  await expect.poll(() => runs).toBe(2);
});
