/*
 * Walks through the registration page in a browser against a test server that can be told to fail,
 * with the codes read from the mail sent to the address. The cases cover a confirmation that has
 * run out, lost answers and sign-up through Google. Faults are set just before the action they
 * should hit. Success is read from the next heading or from the user in the auth store.
 */
import { MemoryRouter } from 'react-router';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { useAuthStore } from '@/session/authStore';
import { lastEmailCode } from '@/testing/people';
import { controlServer, enterFreshWorld } from '@/testing/world';
import { RegisterPage } from './RegisterPage';

// Some tests here end with sara signed in. A user left in the store would satisfy the next poll
// for that name before an account was made.
beforeEach(() => {
  useAuthStore.getState().setUnauthenticated();
  enterFreshWorld();
});

const email = 'sara@example.com';
const button = (name: string) => page.getByRole('button', { name });
const heading = (name: string) => page.getByRole('heading', { name });

/**
 * Expects the email step with the address filled in, and ends on the username step. Focus is
 * awaited because the keyboard types into whatever holds it. Confirm is not pressed, since the
 * last digit submits the code.
 */
async function confirmEmail(): Promise<void> {
  await button('Email me a code').click();
  await expect.element(page.getByLabelText('Digit 1')).toHaveFocus();
  await userEvent.keyboard(await lastEmailCode(email));
  await expect.element(heading('Pick a username')).toBeVisible();
}

test('who takes too long confirms the address again, and types nothing else twice', async () => {
  await render(
    <MemoryRouter>
      <RegisterPage />
    </MemoryRouter>,
  );
  await page.getByLabelText('Email address').fill(email);
  await confirmEmail();
  await page.getByRole('textbox', { name: 'Username' }).fill('sara');

  // Going back and forth needs no second code.
  await button('Back').click();
  await button('Back').click();
  await button('Email me a code').click();
  await expect.element(page.getByRole('textbox', { name: 'Username' })).toHaveValue('sara');

  await button('Continue').click();
  await button('Continue').click();
  // A loose match for Password would also find Confirm password, so exact is needed.
  await page.getByLabelText('Password', { exact: true }).fill('correct horse 9');
  await page.getByLabelText('Confirm password').fill('correct horse 9');
  await page.getByRole('checkbox').click();
  const error = 'This password is too common.';
  const refusal = { path: '/api/auth/register', times: 1, kind: 'refuse', status: 400 } as const;
  await controlServer({ fault: { ...refusal, error } });
  await button('Create my account').click();
  await expect.element(page.getByRole('alert')).toHaveTextContent(error);

  // One day, 86,400,000 milliseconds, is enough for the email confirmation to run out. The first
  // press after it just reports this; the second one leads back to the email step.
  await controlServer({ moveClock: 24 * 60 * 60_000 });
  await button('Create my account').click();
  await expect
    .element(page.getByRole('alert'))
    .toHaveTextContent('Please confirm your email address again.');

  await button('Create my account').click();
  await expect.element(heading('Confirm your email')).toBeVisible();
  await expect.element(page.getByRole('alert')).toBeVisible();
  await confirmEmail();
  await button('Continue').click();
  await button('Create my account').click();
  await expect.poll(() => useAuthStore.getState().user?.username).toBe('sara');
});

// The account is made but the answer is lost. With 0, a single press must end with a signed-in
// user. With 1, the sign-in that follows loses its answer too, so the first press shows an error
// and the second gets in.
test.each([
  ['and the network is back at once', 0],
  ['and the sign-in after it too', 1],
])('who never hears that the account was made gets into it, %s', async (_, lostSignIns) => {
  await render(
    <MemoryRouter>
      <RegisterPage />
    </MemoryRouter>,
  );
  await page.getByLabelText('Email address').fill(email);
  await confirmEmail();
  await page.getByRole('textbox', { name: 'Username' }).fill('sara');
  await button('Continue').click();
  await button('Continue').click();
  await page.getByLabelText('Password', { exact: true }).fill('correct horse 9');
  await page.getByLabelText('Confirm password').fill('correct horse 9');
  await page.getByRole('checkbox').click();
  const lose = { times: 1, kind: 'lose-answer' } as const;
  await controlServer({ fault: { ...lose, path: '/api/auth/register' } });
  if (lostSignIns > 0) {
    await controlServer({ fault: { ...lose, path: '/api/auth/login/init' } });
    await button('Create my account').click();
    await expect
      .element(page.getByRole('alert'))
      .toHaveTextContent('No answer came from the server.');
  }
  await button('Create my account').click();
  await expect.poll(() => useAuthStore.getState().user?.username).toBe('sara');
});

test('a code is asked for once it is in the mail, and a right one is never called wrong', async () => {
  await render(
    <MemoryRouter>
      <RegisterPage />
    </MemoryRouter>,
  );
  await page.getByLabelText('Email address').fill(email);
  const lose = { kind: 'lose-answer', times: 1 } as const;
  await controlServer({ fault: { ...lose, path: '/api/auth/email/send-code' } });
  await button('Email me a code').click();
  // The code step must appear although the answer to the sending request was lost, since the mail
  // itself went out.
  await expect.element(page.getByLabelText('Digit 1')).toHaveFocus();
  const code = await lastEmailCode(email);
  // Adds one, wraps at a million and pads back to six digits: 000123 becomes 000124 and 999999
  // becomes 000000. The result is well formed and differs from the right code.
  const mistyped = String((Number(code) + 1) % 1_000_000).padStart(6, '0');
  await controlServer({ fault: { ...lose, path: '/api/auth/email/verify-code' } });
  await userEvent.keyboard(mistyped);
  await expect.element(page.getByRole('alert')).toHaveTextContent('Otherwise, type it again.');
  // The answer is lost again, now for the right code. The page must not call it wrong but announce
  // a new one, and that code is read from the mail after the alert has appeared.
  await controlServer({ fault: { ...lose, path: '/api/auth/email/verify-code' } });
  await page.getByLabelText('Digit 1').click();
  await userEvent.keyboard(code);
  await expect.element(page.getByRole('alert')).toHaveTextContent('A new one is on its way.');
  await page.getByLabelText('Digit 1').click();
  await userEvent.keyboard(await lastEmailCode(email));
  await expect.element(heading('Pick a username')).toBeVisible();
});

test('an address that Google confirmed needs no code, on the way there and back', async () => {
  // Bound before the spy is set, so requests that are passed on reach the real fetch and do not
  // call the mock again.
  const send = window.fetch.bind(window);
  vi.spyOn(window, 'fetch').mockImplementation(async (input, init) =>
    input === '/api/auth/google/signup'
      ? Response.json({ email, emailTicket: 'proof', displayName: 'Sara K' })
      : send(input, init),
  );
  await render(
    <MemoryRouter initialEntries={['/register?google=1']}>
      <RegisterPage />
    </MemoryRouter>,
  );
  await expect.element(page.getByText(`Google confirmed ${email}`)).toBeVisible();
  await expect.element(page.getByLabelText('Display name')).toHaveValue('Sara K');
  await button('Back').click();
  await expect.element(heading('Confirm your email')).toBeVisible();
  // The ticket from the Google answer still holds for the unchanged address, so this press skips
  // the code step.
  await button('Email me a code').click();
  await expect.element(heading('Pick a username')).toBeVisible();
  vi.restoreAllMocks();
});
