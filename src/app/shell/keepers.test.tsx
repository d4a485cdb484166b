/*
 * Tests three parts that live beside the screens: the wake lock, the message banner and the push
 * registration. A visibility that can be switched and a set of held locks replace the browser's
 * own, so a test can hide the page and count what is left. The stores are shared by all tests
 * here, so each has to leave them in a state the next can start from.
 */
import { Link, MemoryRouter } from 'react-router';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { useCallStore } from '@/calls/callStore';
import { useRoomStore } from '@/calls/rooms/roomStore';
import { toCurrentUser } from '@/contract/users';
import { useMessageBannerStore } from '@/messaging/notifications/messageBannerStore';
import { useAuthStore } from '@/session/authStore';
import { enterAndroidShell, leaveAndroidShell } from '@/testing/androidShell';
import { registerTestAccount } from '@/testing/people';
import { InAppMessageBanner } from './InAppMessageBanner';
import { NativePushKeeper } from './NativePushKeeper';
import { useCallWakeLock } from './useCallWakeLock';

let visibility: DocumentVisibilityState = 'visible';
/** The locks that were given and not released. */
const locks = new Set<EventTarget>();

/**
 * An EventTarget with a release method is as much of a sentinel as the hook uses. `delete` tells
 * whether the lock was still held, so a second release sends no second event.
 */
async function requestLock(): Promise<WakeLockSentinel> {
  const lock = new EventTarget();
  locks.add(lock);
  const release = async () => {
    if (locks.delete(lock)) lock.dispatchEvent(new Event('release'));
  };
  return Object.assign(lock, { release }) as unknown as WakeLockSentinel;
}

function show(state: DocumentVisibilityState): void {
  visibility = state;
  // The system takes the locks of hidden pages.
  if (state === 'hidden') {
    // Goes over a copy, since each release deletes from the set. Nothing in `release` is awaited,
    // so the locks are gone before visibilitychange is sent.
    for (const lock of [...locks] as unknown as WakeLockSentinel[]) void lock.release();
  }
  document.dispatchEvent(new Event('visibilitychange'));
}

beforeEach(() => {
  // The getter reads the variable anew each time, so show() still has an effect after the spy is
  // set.
  vi.spyOn(document, 'visibilityState', 'get').mockImplementation(() => visibility);
  vi.spyOn(navigator, 'wakeLock', 'get').mockReturnValue({ request: requestLock } as WakeLock);
});
afterEach(() => {
  visibility = 'visible';
  leaveAndroidShell();
  vi.restoreAllMocks();
});

function Frame() {
  useCallWakeLock();
  return null;
}

test('the screen stays on from a call over a hidden page to the room that follows', async () => {
  await render(<Frame />);
  expect(locks.size).toBe(0);
  useCallStore.getState().patch({ status: 'incoming' });
  await expect.poll(() => locks.size).toBe(1);
  show('hidden');
  expect(locks.size).toBe(0);
  show('visible');
  await expect.poll(() => locks.size).toBe(1);

  // The room begins before the call ends, so one of the two is in progress throughout and the hook
  // keeps its lock.
  useRoomStore.getState().patch({ status: 'lobby' });
  useCallStore.getState().reset();
  // A poll would pass at once, as the count is 1 already; the pause gives a wrong release time to
  // happen.
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect(locks.size).toBe(1);
  useRoomStore.getState().patch({ status: 'ended' });
  await expect.poll(() => locks.size).toBe(0);
});

test('a lock that arrives after the call has ended is given back', async () => {
  let give = () => {};
  // Holds the request open until give() is called, which puts the end of the call between asking
  // for the lock and getting it.
  const gate = new Promise<void>((resolve) => {
    give = resolve;
  });
  vi.spyOn(navigator, 'wakeLock', 'get').mockReturnValue({
    request: async () => {
      await gate;
      return requestLock();
    },
  } as WakeLock);
  await render(<Frame />);
  useCallStore.getState().patch({ status: 'outgoing' });
  await new Promise((resolve) => setTimeout(resolve, 20));
  useCallStore.getState().reset();
  await new Promise((resolve) => setTimeout(resolve, 20));
  give();
  await new Promise((resolve) => setTimeout(resolve, 20));
  // The lock was granted after the hook had stopped, so it is released at once instead of being
  // held.
  expect(locks.size).toBe(0);
});

const banner = { dialogId: 7, title: 'Ada', body: 'See you at five', avatarUrl: null };

test('whoever opens the conversation by another way is told no more of its message', async () => {
  useMessageBannerStore.getState().push(banner);
  const frame = await render(
    <MemoryRouter>
      <InAppMessageBanner />
      <Link to="/chat/8">Bea</Link>
      <Link to="/chat/7">Ada</Link>
    </MemoryRouter>,
  );
  // Dialog 8 is not the banner's dialog 7, so its message stays; only the link to /chat/7 takes it
  // away.
  await frame.getByRole('link', { name: 'Bea' }).click();
  await expect.element(frame.getByText('See you at five')).toBeVisible();
  await frame.getByRole('link', { name: 'Ada' }).click();
  await expect.element(frame.getByText('See you at five')).not.toBeInTheDocument();
});

test('what was announced to one account does not greet the next', async () => {
  useMessageBannerStore.getState().push(banner);
  const frame = await render(<InAppMessageBanner />, { wrapper: MemoryRouter });
  await expect.element(frame.getByText('See you at five')).toBeVisible();
  // The store outlives the component, so the unmount itself has to empty it.
  await frame.unmount();
  expect(useMessageBannerStore.getState().current).toBeNull();
});

test('the shell delivers to the account while its frame stands', async () => {
  const user = toCurrentUser(await registerTestAccount());
  useAuthStore.getState().setAuthenticated(user);
  const state = { optedIn: true, permission: true, token: 'one', appInstanceId: 'phone' };
  // Only the 'state' action is answered with asked: false, so each registration goes on to
  // 'enable' and 'bind'.
  const shell = enterAndroidShell(({ action }) => ({ ...state, asked: action !== 'state' }));
  const frame = await render(<NativePushKeeper />);
  await expect.poll(() => shell.actions).toEqual(['state', 'enable', 'bind']);

  show('hidden');
  // Sent while the page is hidden, this asks the shell for nothing. The return to the page then
  // brings exactly one new round, the fourth to sixth action.
  window.dispatchEvent(new Event('osmire:native-push-token'));
  show('visible');
  await expect.poll(() => shell.actions.slice(3)).toEqual(['state', 'enable', 'bind']);
  await frame.unmount();
  // The listener went with the frame, so this adds nothing after 'unbind'.
  window.dispatchEvent(new Event('online'));
  expect(shell.actions.slice(6)).toEqual(['unbind']);
});
