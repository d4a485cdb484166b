/*
 * Runs push registration against an imitated Android shell and a test server whose requests can be
 * refused or delayed. Each test starts signed in to a fresh account, and the ones that need a
 * shell enter it with a function that answers its requests. Most expectations read the shell's
 * recorded actions in order, since that order shows how far a registration came before it stopped.
 * The state inside the push module outlives a test, so a test awaits the registrations it started
 * before it ends.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { toCurrentUser } from '@/contract/users';
import { useAuthStore } from '@/session/authStore';
import { enterAndroidShell, leaveAndroidShell, type ShellAnswer } from '@/testing/androidShell';
import { requestLog } from '@/testing/network';
import { registerTestAccount } from '@/testing/people';
import { controlServer } from '@/testing/world';
import {
  disableNativePush,
  type NativePushState,
  nativePushRequest,
  syncNativePush,
  unbindNativePush,
} from './nativePush';

/**
 * Enough for a registration to go through: no `userId`, so nothing has to be unbound first.
 */
const ready: NativePushState = {
  enabled: true,
  asked: true,
  optedIn: true,
  permission: true,
  token: 'fcm-token',
  appInstanceId: 'installation',
};
/**
 * Faults, the request log and the resource timings are matched by these paths, so they must equal
 * the ones that the push module builds.
 */
const REGISTER = '/api/notifications/mobile/register';
const UNREGISTER = '/api/notifications/mobile/unregister';

/** A shell that delivers to the account that it was last bound to. */
function shellBoundTo(userId?: string): ShellAnswer {
  // Kept between requests, so a later `state` shows what an earlier `bind` or `unbind` did.
  let bound = userId;
  return ({ action, userId: next }) => {
    if (action === 'bind') bound = String(next);
    if (action === 'unbind') bound = undefined;
    return { ...ready, userId: bound };
  };
}

async function signIn() {
  const user = toCurrentUser(await registerTestAccount());
  useAuthStore.getState().setAuthenticated(user);
  return String(user.id);
}

beforeEach(async () => void (await signIn()));
afterEach(async () => {
  leaveAndroidShell();
  vi.useRealTimers();
  await controlServer({ clear: true });
});

test('a shell that delivered to somebody else is taken over; who asks meanwhile gets the same answer', async () => {
  const me = await signIn();
  const shell = enterAndroidShell(shellBoundTo('999'));
  // The first call sets `running` before the second begins, so the second gets the same result and
  // its `true` is dropped: no `enable` reaches the shell.
  const [first, second] = await Promise.all([syncNativePush(), syncNativePush(true)]);
  expect(first.userId).toBe(me);
  expect(second).toBe(first);
  expect(shell.actions).toEqual(['state', 'unbind', 'bind']);
});

test.each([
  ['permission', { permission: false }],
  ['a token', { token: undefined }],
])('without %s nothing is registered', async (_, missing) => {
  const shell = enterAndroidShell(() => ({ ...ready, ...missing }));
  await syncNativePush(true);
  expect(shell.actions).toEqual(['enable']);
});

test('the shell stays unbound when the server refuses the device', async () => {
  const shell = enterAndroidShell(shellBoundTo());
  // Used up by the first attempt, which rejects before `bind`; the second starts again from
  // `state`.
  await controlServer({ fault: { path: REGISTER, kind: 'refuse', status: 500, times: 1 } });
  await expect(syncNativePush()).rejects.toMatchObject({ status: 500 });
  expect(shell.actions).toEqual(['state']);
  await syncNativePush();
  expect(shell.actions).toEqual(['state', 'state', 'bind']);
});

test('push that is switched off during a registration stays off', async () => {
  const shell = enterAndroidShell(shellBoundTo());
  await controlServer({ fault: { path: REGISTER, kind: 'delay', ms: 300, times: 1 } });
  const registration = syncNativePush();
  // The expectation is attached before push is switched off, so that the rejection never goes
  // unhandled.
  const refused = expect(registration).rejects.toMatchObject({ code: 'ACCOUNT_CHANGED' });
  // Nothing is awaited since the registration began, so it finds itself outdated as soon as
  // `state` is answered.
  await disableNativePush();
  await refused;
  expect(shell.actions).toEqual(['state', 'disable']);
});

test('the server forgets the device also when push is switched off while it is being told of it', async () => {
  enterAndroidShell(shellBoundTo());
  await controlServer({ fault: { path: REGISTER, kind: 'delay', ms: 300, times: 1 } });
  requestLog.length = 0;
  // Entries of earlier tests have the same paths and would be found first.
  performance.clearResourceTimings();
  const refused = expect(syncNativePush()).rejects.toMatchObject({ code: 'ACCOUNT_CHANGED' });
  // Here push may be switched off only once the registration is on its way to the server.
  await expect.poll(() => requestLog).toContain(`POST ${REGISTER}`);
  await disableNativePush();
  await refused;
  const timingOf = (path: string) =>
    vi.waitUntil(() => performance.getEntriesByName(location.origin + path)[0]);
  const told = await timingOf(REGISTER);
  const takenBack = await timingOf(UNREGISTER);
  // Browsers round both.
  expect(takenBack.startTime).toBeGreaterThanOrEqual(told.startTime + told.duration);
});

test('the next account does not wait for the registration of the one before', async () => {
  const shell = enterAndroidShell(shellBoundTo());
  await controlServer({ fault: { path: REGISTER, kind: 'delay', ms: 300, times: 1 } });
  const before = expect(syncNativePush()).rejects.toMatchObject({ code: 'ACCOUNT_CHANGED' });
  await vi.waitFor(() => expect(shell.actions).toEqual(['state']));
  await unbindNativePush();
  const me = await signIn();
  expect((await syncNativePush()).userId).toBe(me);
  await before;
  // The outdated registration ends without a `bind`, so the only one names the new account.
  expect(shell.requests.filter(({ action }) => action === 'bind')).toMatchObject([{ userId: me }]);
});

test('a shell that does not answer cannot keep the device registered at the server', async () => {
  enterAndroidShell(() => new Promise(() => {}));
  // The shell's half stays pending for good, so a rejection with 418 can only come from the
  // server's half.
  await controlServer({ fault: { path: UNREGISTER, kind: 'refuse', status: 418, times: 1 } });
  await expect(disableNativePush()).rejects.toMatchObject({ status: 418 });
});

test('without an answer a request fails after a minute, and a late one changes nothing', async () => {
  // Only these two are faked; everything else keeps real time.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const answers: ((result: string) => void)[] = [];
  enterAndroidShell(() => new Promise((resolve) => answers.push(resolve)));
  const request = expect(nativePushRequest('state')).rejects.toMatchObject({ code: 'TIMED_OUT' });
  await vi.advanceTimersByTimeAsync(60_000);
  await request;
  const next = nativePushRequest('settings');
  // Belongs to the request that has timed out; the one now waiting must not take it as its own.
  answers[0]?.('late');
  answers[1]?.('in time');
  expect(await next).toBe('in time');
});

test('outside the shell a request says what is missing', async () => {
  await expect(nativePushRequest('state')).rejects.toMatchObject({ code: 'MISSING' });
  // With no shell both calls must simply resolve; a rejection would fail the test.
  await disableNativePush();
  await unbindNativePush();
});
