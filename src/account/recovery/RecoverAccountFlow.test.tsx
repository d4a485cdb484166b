/*
 * Runs the recovery flow in a browser page against a test server that can be steered: one test
 * lets the code and its proof grow old, the other loses or refuses answers. Both end by signing in
 * with the password that should now be set, so they check the account and not just the screen.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { loginWithPassword } from '@/account/accountApi';
import { lastEmailCode, registerTestAccount } from '@/testing/people';
import { controlServer } from '@/testing/world';
import { RecoverAccountFlow } from './RecoverAccountFlow';

const email = 'mina@example.com';
/**
 * Names match by part, so 'Reset password' also finds 'Reset password and sign out devices'.
 */
const button = (name: string) => page.getByRole('button', { name });

test('who takes too long asks for another code on the spot, and types no password twice', async () => {
  await registerTestAccount({ username: 'mina', email });
  await render(<RecoverAccountFlow onBack={() => undefined} onRecovered={() => undefined} />);
  await page.getByLabelText('Email address').fill(email);
  await button('Send recovery code').click();
  const code = page.getByLabelText('Recovery code');

  await expect.element(code).toBeVisible();
  // One day: 24 × 60 × 60,000 ms = 86,400,000 ms.
  await controlServer({ moveClock: 24 * 60 * 60_000 });
  await code.fill('123456');
  await button('Verify code').click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('wrong or has expired');
  await button('Send a new code').click();
  // The field is emptied only after the sending has succeeded, so this also waits for the new mail
  // before its code is read.
  await expect.element(code).toHaveValue('');
  await code.fill(await lastEmailCode(email));
  await button('Verify code').click();

  await page.getByLabelText('New password').fill('a new password');
  await page.getByLabelText('Type it again').fill('a new password');
  // The code has been accepted by now; this time it is the proof gained from it that grows old.
  await controlServer({ moveClock: 24 * 60 * 60_000 });
  await button('Reset password').click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('confirm your email');
  await button('Send a new code').click();
  await code.fill(await lastEmailCode(email));
  await button('Verify code').click();
  // The password fields are not filled again: their text has to survive the detour to the code
  // step.
  await button('Reset password').click();
  await expect.element(page.getByRole('heading', { name: 'Password reset' })).toBeVisible();
  await expect
    .element(page.getByRole('button', { name: 'Sign in with the new password' }))
    .toHaveFocus();
  expect((await loginWithPassword(email, 'a new password')).user.username).toBe('mina');
});

test('a password that is set is not called refused, and one that is not can be sent again', async () => {
  await registerTestAccount({ username: 'omid', email: 'omid@example.com' });
  await render(<RecoverAccountFlow onBack={() => undefined} onRecovered={() => undefined} />);
  await page.getByLabelText('Email address').fill('omid@example.com');
  const path = '/api/auth/';
  // One lost answer must not hold up the sending: the code field is expected next, without a
  // second click.
  await controlServer({ fault: { path, kind: 'lose-answer', times: 1 } });
  await button('Send recovery code').click();
  await page.getByLabelText('Recovery code').fill(await lastEmailCode('omid@example.com'));
  await button('Verify code').click();

  const type = async (password: string) => {
    await page.getByLabelText('New password').fill(password);
    await page.getByLabelText('Type it again').fill(password);
    await button('Reset password').click();
  };
  await controlServer({ fault: { path, kind: 'refuse', status: 503, times: 1 } });
  await type('a first password');
  await expect.element(page.getByRole('alert')).toHaveTextContent('Something went wrong');
  // It is set, but nothing is heard of that, and the next one comes too late.
  await controlServer({ fault: { path, kind: 'lose-answer', times: 1 } });
  await controlServer({ fault: { path, kind: 'refuse', status: 503, times: 1 } });
  // Nothing is typed here, because a failed try leaves both fields as they were.
  await button('Reset password').click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('No answer came');
  await type('a second password');
  await expect.element(page.getByRole('alert')).toHaveTextContent('confirm your email');
  // The proof was used up for this very password, so sending it again has to count as done, while
  // the different one just before was refused.
  await type('a first password');
  await expect.element(page.getByRole('heading', { name: 'Password reset' })).toBeVisible();
  expect((await loginWithPassword('omid', 'a first password')).user.username).toBe('omid');
});
