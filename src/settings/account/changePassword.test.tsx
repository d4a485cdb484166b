/*
 * Browser tests of the dialog that changes the password: what it makes of a failing answer, and
 * what it does about a message that is not sent yet. Each signs in a new account, fills in the
 * form and then judges by useAuthStore, where a null user means signed out.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { startSending } from '@/messaging/drafts/unsentText';
import { useAuthStore } from '@/session/authStore';
import { signInNewAccount, testPassword } from '@/testing/people';
import { controlServer } from '@/testing/world';
import { ToastStack } from '@/ui/overlays/ToastStack';
import { ChangePasswordModal } from './ChangePasswordModal';

// A lost answer must still end as a finished change, with the person signed out. A refusal must
// show an alert and leave them signed in.
test.each([
  ['lose-answer', true],
  ['refuse', false],
] as const)('a change of password that meets "%s"', async (kind, isDone) => {
  await signInNewAccount();
  const path = '/api/user/change-password';
  await controlServer({ fault: { path, kind, status: 503, times: 1, skip: 1 } });
  await render(
    <>
      <ToastStack />
      <ChangePasswordModal open onClose={() => undefined} />
    </>,
  );
  await page.getByLabelText('Current password').fill(testPassword);
  // Exact, because a loose match would also find "Type the new password again".
  await page.getByLabelText('New password', { exact: true }).fill('another long one');
  await page.getByLabelText('Type the new password again').fill('another long one');
  await page.getByRole('button', { name: 'Change and sign out' }).click();
  const outcome = isDone ? page.getByText('Password changed') : page.getByRole('alert');
  await expect.element(outcome).toBeVisible();
  // Polled, since signing out may finish after the message appears. When refused, the first look
  // already passes: the user is set, so the comparison gives false.
  await expect.poll(() => useAuthStore.getState().user === null).toBe(isDone);
});

test('a change of password signs out, and asks before it deletes what is not sent yet', async () => {
  await signInNewAccount();
  // Leaves a message unsent, which is what brings up the question. In the test above nothing is
  // waiting, and the same button goes through without one.
  startSending(1, 'I am in a tunnel', { dialogType: 'channel' });
  await render(<ChangePasswordModal open onClose={() => undefined} />);
  await page.getByLabelText('Current password').fill(testPassword);
  await page.getByLabelText('New password', { exact: true }).fill('another long one');
  await page.getByLabelText('Type the new password again').fill('another long one');
  const submit = page.getByRole('button', { name: 'Change and sign out' });
  const question = page.getByRole('dialog', { name: 'Sign out?' });
  await submit.click();
  await question.getByRole('button', { name: 'Cancel' }).click();
  // Only the question may close. The form keeps its three passwords, so the second click below
  // needs no new typing.
  await expect.element(question).not.toBeInTheDocument();
  expect(useAuthStore.getState().user).not.toBeNull();
  await submit.click();
  await question.getByRole('button', { name: 'Sign out' }).click();
  await expect.poll(() => useAuthStore.getState().user).toBeNull();
});
