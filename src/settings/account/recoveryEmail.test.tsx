/*
 * Walks the whole way of an address to the account in one browser test: an incomplete address, the
 * code, a refused attachment and one whose answer is lost. The steps build on each other, because
 * each failure has to leave the form ready for the next try.
 */
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { useAuthStore } from '@/session/authStore';
import { lastEmailCode, signInNewAccount, testPassword } from '@/testing/people';
import { controlServer } from '@/testing/world';
import { RecoveryEmailSettings } from './RecoveryEmailSettings';

test('an address is added after its code and the password, and a refusal shows where the person looks', async () => {
  await signInNewAccount();
  await render(<RecoveryEmailSettings />);
  const press = (name: string) => page.getByRole('button', { name, exact: true }).click();
  await press('Add my email address');
  const field = page.getByRole('textbox', { name: 'Email address' });
  await field.fill('mina@example');
  await press('Send me a code');
  await expect.element(page.getByRole('alert')).toHaveTextContent('complete email address');
  await field.fill('mina@example.com');
  await press('Send me a code');
  // Waits for the code form. The keyboard types into whatever has the focus, so the digits must
  // not start earlier.
  await expect.element(page.getByLabelText('Digit 1')).toHaveFocus();
  // No button is pressed after this: the last digit submits the code through onComplete, and the
  // dialog opens.
  await userEvent.keyboard(await lastEmailCode('mina@example.com'));

  const dialog = page.getByRole('dialog', { name: 'Confirm recovery-email change' });
  const path = '/api/auth/email/attach';
  // Nothing is attached here, so the account read afterwards has no such address and the failure
  // goes on to the dialog.
  await controlServer({ fault: { path, kind: 'refuse', status: 500, times: 1 } });
  const password = dialog.getByLabelText('Password', { exact: true });
  await password.fill(testPassword);
  await userEvent.keyboard('{Enter}');
  await expect.element(dialog.getByRole('alert')).toHaveTextContent('Something went wrong');
  expect(useAuthStore.getState().user?.email).toBeNull();

  // Now the address is attached but the answer does not arrive. putOnAccount finds it on the
  // account and counts that as success.
  await controlServer({ fault: { path, kind: 'lose-answer', times: 1 } });
  await password.fill(testPassword);
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByText('Confirmed')).toBeVisible();
  expect(useAuthStore.getState().user).toMatchObject({
    email: 'mina@example.com',
    emailVerified: true,
  });
});
