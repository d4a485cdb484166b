/*
 * Drives the login page in a browser through labels and roles, as a person would, and checks the
 * alerts shown and the user who ends up in the auth store. Accounts and mailed codes come from the
 * test helpers, and trouble is brought about by a server fault, a deleted passkey or replaced
 * browser functions. What a test replaces has to be put back, since the window is shared by them.
 */
import { MemoryRouter } from 'react-router';
import { afterEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { deletePasskey, registerPasskey } from '@/account/passkeys';
import { toCurrentUser } from '@/contract/users';
import { useAuthStore } from '@/session/authStore';
import { addVirtualAuthenticator } from '@/testing/authenticator';
import { withoutPatience } from '@/testing/network';
import { lastEmailCode, registerTestAccount, testPassword } from '@/testing/people';
import { controlServer } from '@/testing/world';
import { LoginPage } from './LoginPage';

// Undoes the spies even when a test fails halfway.
afterEach(() => vi.restoreAllMocks());

/**
 * The page uses links, navigation and query parameters, which need a router around them.
 */
function open() {
  return render(
    <MemoryRouter>
      <LoginPage />
    </MemoryRouter>,
  );
}

test('who presses "Enter Osmire" does not wait for ever for a server that never answers', async () => {
  const { username } = await registerTestAccount();
  const path = '/api/auth/login/verify';
  // The fault strikes once, so the second press of the button reaches a server that answers.
  await controlServer({ fault: { path, kind: 'delay', ms: 8000, times: 1 } });
  await open();
  await page.getByLabelText('Email address or username').fill(username);
  await page.getByLabelText('Password', { exact: true }).fill(testPassword);
  const enter = page.getByRole('button', { name: 'Enter Osmire' });
  await withoutPatience(async () => {
    await enter.click();
    await expect.element(page.getByRole('alert')).toHaveTextContent('Check your connection');
  });
  // Nothing is typed again: the form must have kept the name and password through the failure.
  await enter.click();
  await expect.poll(() => useAuthStore.getState().user?.username).toBe(username);
});

test('whoever has forgotten their password types their address once, and then only the new password', async () => {
  const { username } = await registerTestAccount({ email: 'ruth@example.com' });
  await open();
  const identifier = page.getByLabelText('Email address or username');
  const password = page.getByLabelText('Password', { exact: true });
  await identifier.fill('ruth@example.com');
  await password.fill('not this one');
  await page.getByRole('button', { name: 'Forgot your password?' }).click();
  // No address is filled in here; the recovery form has to take it over from the sign-in form.
  await page.getByRole('button', { name: 'Send recovery code' }).click();
  await page.getByLabelText('Recovery code').fill(await lastEmailCode('ruth@example.com'));
  await page.getByRole('button', { name: 'Verify code' }).click();
  await page.getByLabelText('New password').fill('a new password');
  await page.getByLabelText('Type it again').fill('a new password');
  await page.getByRole('button', { name: 'Reset password' }).click();
  await page.getByRole('button', { name: 'Sign in with the new password' }).click();
  // A locator looks its element up anew each time, so `password` now finds the field of the form
  // that was mounted after the recovery.
  await expect.element(password).toHaveFocus();
  // The forgotten password typed at the start must be gone.
  await expect.element(password).toHaveValue('');
  // Typed without a click, so it only works if the focus really is in the password field.
  await userEvent.keyboard('a new password{Enter}');
  await expect.poll(() => useAuthStore.getState().user?.username).toBe(username);
});

test('whoever picks a passkey from the auto-fill hears why it opens nothing', async () => {
  await addVirtualAuthenticator();
  useAuthStore.getState().setAuthenticated(toCurrentUser(await registerTestAccount()));
  // Registered and deleted at once: the authenticator still has a passkey to offer, but no account
  // goes with it.
  await deletePasskey((await registerPasskey()).id);
  // This authenticator takes every offer at once.
  vi.spyOn(PublicKeyCredential, 'isConditionalMediationAvailable').mockResolvedValueOnce(true);
  await open();
  await expect
    .element(page.getByRole('alert'))
    .toHaveTextContent('This passkey does not belong to an account here.');
});

test('a human check that cannot load says so, and loads when it is tried again', async () => {
  // Bound to the window, because the browser's `fetch` refuses to run without it; every request
  // but the one for the configuration goes through.
  const send = window.fetch.bind(window);
  vi.spyOn(window, 'fetch').mockImplementation(async (input, init) =>
    input === '/api/auth/signup-config'
      ? Response.json({ turnstileSiteKey: 'key' })
      : send(input, init),
  );
  // No script is really added. The event is sent from a timer, so it comes after `append` has
  // returned, as with a real download.
  const scripts = vi.spyOn(document.head, 'append').mockImplementation((script) => {
    setTimeout(() => (script as HTMLScriptElement).dispatchEvent(new Event('error')));
  });
  await open();
  await expect.element(page.getByRole('alert')).toHaveTextContent('Turnstile failed to load');
  scripts.mockImplementation((script) => {
    // Set before the load event, so the provider is there when the page hears of it. This one
    // hands over a token as soon as it is rendered.
    window.turnstile = {
      render: (container, { callback }) => {
        container.textContent = 'I am human';
        callback('token');
        return 'widget';
      },
      reset: () => undefined,
      remove: () => undefined,
    };
    setTimeout(() => (script as HTMLScriptElement).dispatchEvent(new Event('load')));
  });
  await page.getByRole('button', { name: 'Try again' }).click();
  await expect.element(page.getByText('I am human')).toBeVisible();
  // This was assigned and not spied on, so `restoreAllMocks` would leave it behind.
  delete window.turnstile;
});
