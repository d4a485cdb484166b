import { withoutUnauthorizedHandler } from '@/api/client';
import { safeStorage } from '@/lib/storage';

const MARK = 'osmire.signout-pending';
const LOCK = 'osmire.session-exchange';

// Stands in for the mark where storage is blocked.
let markedInMemory = false;

/**
 * The session cookie outlives a sign-out that the server never heard of. While this mark is set nobody
 * is signed in on this device, whatever the cookie says.
 */
export function markSignOut(): void {
  markedInMemory = !safeStorage.set(MARK, '1');
}

export function isSignOutPending(): boolean {
  return markedInMemory || safeStorage.get(MARK) !== null;
}

export function forgetSignOut(): void {
  markedInMemory = false;
  isLeavingElsewhere = false;
  safeStorage.remove(MARK);
}

let isLeaving = false;
/** The session of all tabs ends with a sign-out in one of them, before the others hear that nobody is signed in. */
let isLeavingElsewhere = false;

window.addEventListener('storage', ({ key, newValue }) => {
  if (key === MARK && newValue !== null) isLeavingElsewhere = true;
});

/** Set while somebody signs out on purpose: a refused request then surprises nobody. */
export function setLeaving(leaving: boolean): void {
  isLeaving = leaving;
}

export function isLeavingOnPurpose(): boolean {
  return isLeaving || isLeavingElsewhere;
}

/** For calls after which the server ends every session: whoever makes one signs out next. */
export async function leaveOnPurpose(call: () => Promise<void>): Promise<void> {
  setLeaving(true);
  try {
    await call();
  } catch (error) {
    setLeaving(false);
    throw error;
  }
}

/**
 * Runs server calls that open a session. Sign-outs of all tabs wait for them, or a late one would end
 * the new session.
 */
export function signInExchange<T>(exchange: () => Promise<T>): Promise<T> {
  return navigator.locks.request(LOCK, { mode: 'shared' }, () =>
    withoutUnauthorizedHandler(exchange),
  ) as Promise<T>;
}

export function signOutExchange(exchange: () => Promise<void>, signal: AbortSignal): Promise<void> {
  return navigator.locks.request(LOCK, { signal }, () => withoutUnauthorizedHandler(exchange));
}
