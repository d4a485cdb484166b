/*
 * Signs accounts in and out against a test server that can be told to fail, and checks what
 * remains on the device and at the server. The tests share the auth store and the mark of a
 * pending sign-out, so each registers an account of its own first, and the mark is taken away
 * before each.
 */
import { beforeEach, expect, test } from 'vitest';
import { loginWithPassword } from '@/account/accountApi';
import { loginWithPasskey, registerPasskey } from '@/account/passkeys';
import { setUnauthorizedHandler } from '@/api/client';
import { toCurrentUser } from '@/contract/users';
import { addVirtualAuthenticator } from '@/testing/authenticator';
import { registerTestAccount, testPassword } from '@/testing/people';
import { controlServer } from '@/testing/world';
import { useAuthStore } from './authStore';
import { readCachedUser } from './cachedUser';
import { fetchCurrentUser } from './fetchCurrentUser';
import { finishSignOut } from './finishSignOut';
import { logout } from './logout';
import { forgetSignOut, isSignOutPending, markSignOut } from './sessionExchange';

/**
 * Registers at the server, then puts the account into the store by hand, so that both sides count
 * it as signed in.
 */
async function signInTestAccount(): Promise<string> {
  const user = toCurrentUser(await registerTestAccount());
  useAuthStore.getState().setAuthenticated(user);
  return user.username;
}

/**
 * Asks the server, not the store. Any failure counts as no, not only a 401.
 */
const serverKnowsUs = () =>
  fetchCurrentUser().then(
    () => true,
    () => false,
  );

beforeEach(async () => {
  // Some tests end with the mark still set, and it would carry over to the next one.
  forgetSignOut();
  await controlServer({ clear: true, strip: [] });
});

test('a sign-out that fails empties the device, and ends the session as soon as it can', async () => {
  await signInTestAccount();
  await controlServer({
    fault: { path: '/api/auth/logout', kind: 'refuse', status: 500, times: 1 },
  });
  // Resolves in spite of the 500: finishSignOut swallows the failure and leaves the mark.
  await logout();
  expect(useAuthStore.getState()).toMatchObject({ status: 'unauthenticated', user: null });
  expect(readCachedUser()).toBeNull();
  expect(await serverKnowsUs()).toBe(true);
  expect(isSignOutPending()).toBe(true);

  // The fault holds for one request, so this second attempt gets through.
  expect(await finishSignOut()).toBe(true);
  expect(await serverKnowsUs()).toBe(false);
});

test('a sign-out waits five seconds for the server, no longer', async () => {
  await signInTestAccount();
  await controlServer({
    fault: { path: '/api/auth/logout', kind: 'delay', ms: 12_000, times: 1 },
  });
  const start = performance.now();
  await logout();
  // The farewell may take 3 seconds and the server 5, together 8. Sitting out the delay of 12
  // would break the bound.
  expect(performance.now() - start).toBeLessThan(9_000);
  expect(useAuthStore.getState().status).toBe('unauthenticated');
  expect(isSignOutPending()).toBe(true);
});

test('a late sign-out does not end the session of a sign-in that went on meanwhile', async () => {
  const username = await signInTestAccount();
  markSignOut();
  await controlServer({ fault: { path: '/api/auth/login', kind: 'delay', ms: 500, times: 1 } });
  // Not awaited, so that the sign-out starts while the login is still held up. A logout request
  // sent after the login would end the new session, and the last check would fail.
  const signIn = loginWithPassword(username, testPassword);
  expect(await finishSignOut()).toBe(true);
  await signIn;
  expect(await serverKnowsUs()).toBe(true);
});

test('no session remains of a server that cannot prove who it is', async () => {
  const username = await signInTestAccount();
  await controlServer({ strip: ['M2'] });
  await expect(loginWithPassword(username, testPassword)).rejects.toMatchObject({
    code: 'SRP_SERVER_PROOF',
  });
  expect(isSignOutPending()).toBe(true);
});

test('no session remains of a passkey sign-in that could not read the account', async () => {
  await addVirtualAuthenticator();
  await signInTestAccount();
  await registerPasskey();
  // The refusal shows that the first passkey is in place, which the sign-ins below need.
  await expect(registerPasskey()).rejects.toThrow(
    'This device already has a passkey for your account.',
  );
  await controlServer({ fault: { path: '/api/auth/me', kind: 'refuse', status: 500, times: 1 } });
  await expect(loginWithPasskey()).rejects.toMatchObject({ code: 'SERVER' });
  expect(isSignOutPending()).toBe(true);

  // The fault is used up, so this sign-in succeeds and takes away the mark that the failed one
  // left.
  await loginWithPasskey();
  expect(isSignOutPending()).toBe(false);
});

test('a wrong password signs nobody out', async () => {
  let signedOut = 0;
  setUnauthorizedHandler(() => {
    signedOut += 1;
  });
  const username = await signInTestAccount();
  await expect(loginWithPassword(username, 'wrong')).rejects.toMatchObject({ status: 401 });
  expect(signedOut).toBe(0);
  setUnauthorizedHandler(null);
});
