/*
 * Opens the real router at an address in memory and checks where it ends up, for people signed out
 * and signed in. Each test prepares storage first, with a cached user, a last route or a return
 * route, and then calls openAt, which starts from an unknown session as a page load does. The last
 * tests check directly which stored routes are turned down.
 */
import { QueryClientProvider } from '@tanstack/react-query';
import { MemoryRouter, useLocation } from 'react-router';
import { beforeEach, expect, test } from 'vitest';
import { page as browserPage } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { queryClient } from '@/api/queryClient';
import { LastRouteRecorder, readLastRoute } from '@/app/start/lastRoute';
import { rememberReturnRoute, returnRouteFor } from '@/app/start/returnRoute';
import { toCurrentUser } from '@/contract/users';
import { accountScopedKey } from '@/preferences/localState';
import { useAuthStore } from '@/session/authStore';
import { writeCachedUser } from '@/session/cachedUser';
import { registerTestAccount } from '@/testing/people';
import { enterFreshWorld } from '@/testing/world';
import { AppRouter } from './AppRouter';

/**
 * A memory router leaves the browser's address bar alone, so the current path and query are
 * printed where a test can read them.
 */
function Address() {
  const { pathname, search } = useLocation();
  return <output data-testid="address">{pathname + search}</output>;
}

function openAt(address: string) {
  // Puts the session back to undecided, so that the router has to restore it from what the test
  // has stored.
  useAuthStore.setState({ status: 'loading', user: null });
  return render(
    <QueryClientProvider client={queryClient}>
      <MemoryRouter initialEntries={[address]}>
        <Address />
        <LastRouteRecorder />
        <AppRouter />
      </MemoryRouter>
    </QueryClientProvider>,
  );
}

/**
 * Leaves a cached user for the restore to find. It does not touch the auth store, so it has to run
 * before openAt.
 */
async function signIn() {
  const user = toCurrentUser(await registerTestAccount());
  writeCachedUser(user);
  return user;
}

beforeEach(async () => {
  // The list is beside every screen only where there is room.
  await browserPage.viewport(1280, 800);
  useAuthStore.getState().setUnauthenticated();
  localStorage.clear();
  sessionStorage.clear();
  enterFreshWorld();
});

test.each([
  ['/', '/login'],
  ['/chat/5', '/login'],
  ['/register', '/register'],
  ['/direct-connect', '/direct-connect'],
])('signed out, %s leads to %s', async (address, expected) => {
  const page = await openAt(address);
  await expect.poll(() => useAuthStore.getState().status).toBe('unauthenticated');
  await expect.poll(() => page.getByTestId('address').element().textContent).toBe(expected);
});

// '/', '/login' and '/admin' end at the stored last route: the first and third match no page and
// fall to the start, and the second is only for people signed out. A real conversation address is
// kept with its query.
test.each([
  ['/', '/chat/zubi'],
  // The list opens the contacts with the name, and takes it out of the address.
  ['/?add=امید&b=1', '/chat'],
  ['/login', '/chat/zubi'],
  ['/admin', '/chat/zubi'],
  ['/chat/5?tab=media', '/chat/5?tab=media'],
])('signed in, %s leads to %s', async (address, expected) => {
  const { id } = await signIn();
  // The key contains the account's id, so one account never gets the last route of another.
  localStorage.setItem(accountScopedKey('osmire.last-route', id), '/chat/zubi');
  const page = await openAt(address);
  await expect.element(page.getByRole('button', { name: 'Open account menu' })).toBeVisible();
  await expect.poll(() => page.getByTestId('address').element().textContent).toBe(expected);
  // Only the path is recorded: '/chat/5?tab=media' is remembered as '/chat/5'.
  expect(readLastRoute()).toBe(expected.split('?')[0]);
});

// An id of null means that nobody was signed in when the page was asked for, so whoever signs in
// next may have it. A route left by account 999 is passed over, and with no last route stored
// '/chat' remains.
test.each([
  ['somebody who was signed out', null, '/chat/5'],
  ['another account', 999, '/chat'],
])(
  'a page that %s asked for opens after signing in only if it is theirs',
  async (_, id, target) => {
    rememberReturnRoute('/chat/5', id);
    await signIn();
    const page = await openAt('/login');
    await expect.poll(() => page.getByTestId('address').element().textContent).toBe(target);
  },
);

test('who comes back from Google finds the profile that they had opened', async () => {
  rememberReturnRoute('/?add=mina', null);
  // The plain start must not replace the profile remembered just before, or the way back from
  // Google would lose it.
  rememberReturnRoute('/', null);
  await signIn();
  const page = await openAt('/');
  await expect.element(page.getByRole('dialog', { name: 'Contacts' })).toBeVisible();
  await expect.element(page.getByRole('dialog').getByRole('textbox').first()).toHaveValue('mina');
});

// The android_google parameter keeps the sign-in page open where a signed-in person would
// otherwise be redirected.
test('the Android app has its person signed in by Google, though this browser has a session', async () => {
  await signIn();
  const page = await openAt(`/login?android_google=${'a'.repeat(43)}`);
  await expect.element(page.getByText('Finish Google sign-in here.')).toBeVisible();
});

test('links lead from signing in to registration and back', async () => {
  const page = await openAt('/login');
  await page.getByRole('link', { name: 'Create an account' }).click();
  await expect.element(page.getByRole('heading', { name: 'Confirm your email' })).toBeVisible();
  await page.getByRole('link', { name: 'Sign in' }).click();
  await expect.element(page.getByRole('heading', { name: 'Welcome back' })).toBeVisible();
});

// An address that starts with two slashes is relative to the protocol only, so a browser would
// read x.example as the host.
test('signing in never leads to another site', () => {
  rememberReturnRoute('//x.example/chat', null);
  expect(returnRouteFor(1)).toBeNull();
});

test.each(['/admin', '/settings/AI', '/chat/5/', '/chat/bots/talk/Bad', 'https://x.example'])(
  'the stored route %s is not trusted',
  async (route) => {
    const user = await signIn();
    // readLastRoute takes no id, so the store has to hold the account whose key is written below.
    useAuthStore.getState().setAuthenticated(user);
    localStorage.setItem(accountScopedKey('osmire.last-route', user.id), route);
    expect(readLastRoute()).toBe('/chat');
  },
);
