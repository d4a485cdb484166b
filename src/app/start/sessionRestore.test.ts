import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { leaveReplacedAccount } from '@/account/completeSignIn';
import { apiGet } from '@/api/client';
import { queryClient } from '@/api/queryClient';
import { type CurrentUser, toCurrentUser } from '@/contract/users';
import { hasOutboxRecord, writeOutboxRecord } from '@/messaging/outbox/outboxRecords';
import { useChatPrefsStore } from '@/preferences/chatPrefsStore';
import { useAuthStore } from '@/session/authStore';
import { readCachedUser, writeCachedUser } from '@/session/cachedUser';
import { logoutRequest } from '@/session/finishSignOut';
import { isLeavingOnPurpose, markSignOut, setLeaving } from '@/session/sessionExchange';
import { openOtherTab } from '@/testing/otherTab';
import { registerTestAccount } from '@/testing/people';
import { controlServer, enterFreshWorld } from '@/testing/world';
import { setNoticeDisplay } from '@/ui/overlays/toast';
import { returnRouteFor } from './returnRoute';
import { restoreSession } from './sessionRestore';

const ME = '/api/auth/me';
const auth = () => useAuthStore.getState();
const known = async (username: string) => toCurrentUser(await registerTestAccount({ username }));

let stop = () => {};

/** Opens the app as a page does that was loaded just now. */
function open(cached: CurrentUser | null, reload?: () => void): void {
  writeCachedUser(cached);
  useAuthStore.setState({ status: 'loading', user: null });
  stop = restoreSession(reload);
}

/** Opens it, and goes on when the server has said who is signed in. */
async function openAndConfirm(cached: CurrentUser): Promise<void> {
  open(cached);
  const { sessionVersion } = auth();
  await expect.poll(() => auth().sessionVersion).toBe(sessionVersion + 1);
}

beforeEach(() => {
  auth().setUnauthenticated();
  localStorage.clear();
  sessionStorage.clear();
  enterFreshWorld();
});
afterEach(() => {
  stop();
  vi.useRealTimers();
});

test('a known account is in at once, and the server only confirms it', async () => {
  const mina = await known('mina');
  auth().setAuthenticated(mina);
  useChatPrefsStore.getState().setEnterSends(true);
  const before = auth().sessionVersion;
  open(mina);
  expect(auth()).toMatchObject({ status: 'authenticated', user: { username: 'mina' } });
  await expect.poll(() => auth().sessionVersion).toBe(before + 2);
  expect(useChatPrefsStore.getState().enterSends).toBe(true);
});

test.each([
  ['no answer', { kind: 'lose-answer' }],
  ['an error of the server', { kind: 'refuse', status: 500 }],
] as const)('%s keeps a known account in, and asks others to sign in', async (_, fault) => {
  const mina = await known('mina');
  await controlServer({ fault: { ...fault, path: ME, times: 2 } });
  const answers = () => performance.getEntriesByName(location.origin + ME).length;
  const before = answers();
  open(mina);
  await expect.poll(answers).toBe(before + 1);
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect(auth().status).toBe('authenticated');
  stop();
  open(null);
  await expect.poll(() => auth().status).toBe('unauthenticated');
});

test.each([
  [401, 'Your session has expired. Please sign in again.'],
  [403, 'This account has been suspended.'],
])('a session refused with %i empties the device and says why', async (status, why) => {
  const notices: string[] = [];
  setNoticeDisplay(({ title }) => notices.push(title));
  const mina = await known('mina');
  await controlServer({ fault: { path: ME, times: 1, kind: 'refuse', status, error: why } });
  await writeOutboxRecord(mina.id, 'waiting', '{}');
  open(mina);
  queryClient.setQueryData(['dialogs'], ['private']);
  await expect.poll(() => auth().status).toBe('unauthenticated');
  expect(readCachedUser()).toBeNull();
  expect(queryClient.getQueryData(['dialogs'])).toBeUndefined();
  expect(notices).toEqual([why]);
  // What waits to be sent is sealed, and waits for the same account.
  auth().setAuthenticated(mina);
  await new Promise((resolve) => setTimeout(resolve, 300));
  expect(await hasOutboxRecord(mina.id, 'waiting')).toBe(true);
  auth().setAuthenticated(toCurrentUser(await registerTestAccount()));
  await expect.poll(() => hasOutboxRecord(mina.id, 'waiting')).toBe(false);
  setNoticeDisplay(null);
});

test.each([
  ['leads back to its page', false],
  ['leads nowhere after a farewell', true],
])('a refused session %s', async (_, leaves) => {
  const mina = await known('mina');
  await openAndConfirm(mina);
  setLeaving(leaves);
  await controlServer({ fault: { path: ME, times: 1, kind: 'refuse', status: 401 } });
  await apiGet(ME).catch(() => undefined);
  await expect.poll(() => auth().status).toBe('unauthenticated');
  setLeaving(false);
  expect(returnRouteFor(mina.id) === null).toBe(leaves);
});

test('nobody waits for a server that does not answer, but a late answer still counts', async () => {
  const mina = await known('mina');
  await controlServer({ fault: { path: ME, times: 1, kind: 'delay', ms: 500 } });
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  open(null);
  vi.advanceTimersByTime(10_000);
  vi.useRealTimers();
  expect(auth().status).toBe('unauthenticated');
  await expect.poll(() => auth().user?.id).toBe(mina.id);
});

test('no other refusal with 403 signs anybody out', async () => {
  open(await known('mina'));
  await controlServer({ fault: { path: '/api/health', times: 1, kind: 'refuse', status: 403 } });
  await expect(apiGet('/api/health')).rejects.toMatchObject({ status: 403 });
  expect(auth().status).toBe('authenticated');
});

test('where the server names another account, nothing of the cached one remains', async () => {
  const mina = await known('mina');
  await known('omid');
  const { href } = location;
  history.replaceState(null, '', '/chat/5');
  open(mina);
  useChatPrefsStore.getState().setEnterSends(true);
  queryClient.setQueryData(['dialogs'], ['of mina']);
  await expect.poll(() => auth().user?.username).toBe('omid');
  expect(auth().status).toBe('authenticated');
  expect(queryClient.getQueryData(['dialogs'])).toBeUndefined();
  expect(useChatPrefsStore.getState().enterSends).toBe(false);
  // From here the router goes to where that account was last.
  expect(location.pathname).toBe('/');
  history.replaceState(null, '', href);
});

test('other tabs hear of a replaced account before its caches are emptied, which takes a while', async () => {
  const mina = await known('mina');
  open(mina);
  const left = leaveReplacedAccount(mina.id + 1);
  expect(readCachedUser()).toBeNull();
  await left;
});

test('a late answer does not sign in again who has signed out meanwhile', async () => {
  const mina = await known('mina');
  await controlServer({ fault: { path: ME, times: 1, kind: 'delay', ms: 300 } });
  open(mina);
  auth().setUnauthenticated();
  const { sessionVersion } = auth();
  await new Promise((resolve) => setTimeout(resolve, 600));
  expect(auth()).toMatchObject({ status: 'unauthenticated', sessionVersion });
});

test.each([
  ['with the next connection', () => window.dispatchEvent(new Event('online'))],
  ['after a while', () => vi.advanceTimersByTime(15_000)],
])('a sign-out that the server never heard of comes first, and is finished %s', async (_, goOn) => {
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  const mina = await known('mina');
  // The page was closed before it had emptied the device.
  await writeOutboxRecord(mina.id, 'waiting', '{}');
  markSignOut();
  await controlServer({
    fault: { path: '/api/auth/logout', times: 1, kind: 'refuse', status: 500 },
  });
  open(mina);
  await expect.poll(() => auth().status).toBe('unauthenticated');
  expect(readCachedUser()).toBeNull();
  await expect.poll(() => hasOutboxRecord(mina.id, 'waiting')).toBe(false);
  await expect(apiGet(ME)).resolves.toBeDefined();
  goOn();
  await expect.poll(() => apiGet(ME).catch(({ status }) => status)).toBe(401);
});

test('whoever signs out in another tab is not told that the session has expired', async () => {
  const told = vi.fn();
  setNoticeDisplay(told);
  await openAndConfirm(await known('mina'));
  const tab = openOtherTab();
  const elsewhere = await tab.load<typeof import('@/session/sessionExchange')>(
    '/src/session/sessionExchange.ts',
  );
  elsewhere.markSignOut();
  await expect.poll(isLeavingOnPurpose).toBe(true);
  // The server has ended the session, and this tab hears it from there first.
  await logoutRequest();
  elsewhere.forgetSignOut();
  await apiGet(ME).catch(() => undefined);
  expect(auth().status).toBe('unauthenticated');
  expect(told).not.toHaveBeenCalled();
  tab.close();
});

test('a tab starts anew when another one has changed the account', async () => {
  const reload = vi.fn();
  const mina = await known('mina');
  open(mina, reload);
  const changeInOtherTab = (user: CurrentUser | null) => {
    writeCachedUser(user);
    window.dispatchEvent(new StorageEvent('storage', { key: 'osmire.user' }));
  };
  changeInOtherTab({ ...mina, displayName: 'Mina' });
  expect(reload).not.toHaveBeenCalled();
  changeInOtherTab({ ...mina, id: mina.id + 1 });
  changeInOtherTab(null);
  expect(reload).toHaveBeenCalledTimes(2);
});
