/*
 * Drives the security settings page through its buttons and password dialogs, and checks what the
 * page shows as well as what the key store holds. One test makes a row of protected changes while
 * some of the server's answers get lost; the other starts from an account in standard mode and
 * then turns encryption on. Steps within a test build on each other, so their order matters.
 */
import { QueryClientProvider } from '@tanstack/react-query';
import { MemoryRouter, useLocation } from 'react-router';
import { beforeEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { queryClient } from '@/api/queryClient';
import { useE2eeStore } from '@/crypto/identity/e2eeStore';
import { resolveKeyState } from '@/crypto/identity/keyService';
import { registerE2eeDevice } from '@/crypto/keyServer';
import { useAuthStore } from '@/session/authStore';
import { addVirtualAuthenticator } from '@/testing/authenticator';
import { requestLog } from '@/testing/network';
import { signInNewAccount, testPassword } from '@/testing/people';
import { controlServer } from '@/testing/world';
import { setNoticeDisplay } from '@/ui/overlays/toast';
import { SecuritySettings } from './SecuritySettings';

/**
 * Exact, since `Remove` is also how `Remove device` begins.
 */
const press = (name: string) => page.getByRole('button', { name, exact: true }).click();

/**
 * Looks for the field inside the named dialog, so the wrong dialog fails the test too.
 */
async function givePassword(dialog: string): Promise<void> {
  const field = page
    .getByRole('dialog', { name: dialog })
    .getByLabelText('Password', { exact: true });
  await field.fill(testPassword);
  await userEvent.keyboard('{Enter}');
}

/**
 * A memory router leaves the browser's own address alone, so its query is shown here for the test
 * to read.
 */
function Address() {
  return <output aria-label="Address">{useLocation().search}</output>;
}

function show(address = '/settings/security') {
  return render(
    <QueryClientProvider client={queryClient}>
      <MemoryRouter initialEntries={[address]}>
        <SecuritySettings />
        <Address />
      </MemoryRouter>
    </QueryClientProvider>,
  );
}

beforeEach(async () => {
  await controlServer({ clear: true });
  // The client is shared by all tests here: answers cached for one account must not show up for
  // the next.
  queryClient.clear();
});

test('every change asks for the password, however fresh the last proof is', async () => {
  const { id } = await signInNewAccount();
  await resolveKeyState(id);
  // `pendingRecovery` keeps the value of this moment, to compare with later.
  const { publicKeyB64, pqPublicKeyB64, pendingRecovery } = useE2eeStore.getState();
  await registerE2eeDevice({
    deviceId: 'phone',
    deviceLabel: 'My phone',
    publicKey: publicKeyB64 ?? '',
    pqPublicKey: pqPublicKeyB64 ?? '',
  });
  await addVirtualAuthenticator();
  const notices: string[] = [];
  setNoticeDisplay(({ title }) => notices.push(title));
  await show();

  // The answer to the passkey itself is lost, behind that to the options for it.
  const register = { path: '/api/auth/passkeys/register', skip: 1, times: 1 };
  await controlServer({ fault: { ...register, kind: 'lose-answer' } });
  await press('Add');
  await givePassword('Confirm passkey setup');
  await expect.element(page.getByText('Device-only passkey.')).toBeVisible();
  // Matches a name that goes on after `Remove` with anything but `device`, so the phone's button
  // is passed over.
  await page.getByRole('button', { name: /^Remove (?!device)/ }).click();
  await expect.element(page.getByText('This is your only passkey.')).toBeVisible();
  await press('Remove');
  await givePassword('Confirm passkey removal');
  await expect.element(page.getByText('No passkeys yet.')).toBeVisible();

  const path = '/api/e2ee/devices';
  await controlServer({ fault: { path, method: 'DELETE', kind: 'lose-answer', times: 1 } });
  await press('Remove device');
  await givePassword('Confirm this security change');
  await expect.element(page.getByText('My phone')).not.toBeInTheDocument();
  // Polled, as the notice may come after the row has gone.
  await expect.poll(() => notices.at(-1)).toBe('Device removed');
  setNoticeDisplay(null);

  await press('Get transfer key');
  await expect.element(page.getByText('written down stops working')).toBeVisible();
  await press('Cancel');
  // Cancelling at the password leaves the pending recovery as it was; below, the password replaces
  // it.
  expect(useE2eeStore.getState().pendingRecovery).toBe(pendingRecovery);
  await press('Get transfer key');
  await givePassword('Confirm this security change');
  await expect.poll(() => useE2eeStore.getState().pendingRecovery).not.toBe(pendingRecovery);
});

test('an account without encryption asks nothing about keys until it turns it on', async () => {
  const user = await signInNewAccount();
  useAuthStore.getState().setUser({ ...user, encryptionMode: 'standard' });
  // Signing in has made requests of its own; only those after this mark count.
  const before = requestLog.length;
  await show('/settings/security?google_error=CANCELLED&from=mail');
  await expect.element(page.getByText('Simple mode', { exact: true })).toBeVisible();
  // `google_error` is taken out of the address, while the unrelated `from` stays.
  await expect.element(page.getByLabelText('Address')).toHaveTextContent(/^\?from=mail$/);
  expect(requestLog.slice(before).filter((line) => line.includes('/api/e2ee/'))).toEqual([]);

  await press('Turn on Advanced encryption');
  await givePassword('Confirm this security change');
  await expect.element(page.getByText('key version 1')).toBeVisible();
});
