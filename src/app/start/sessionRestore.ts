import { leaveReplacedAccount } from '@/account/completeSignIn';
import { setUnauthorizedHandler } from '@/api/client';
import { getCsrfToken } from '@/api/csrf';
import { describeError, isApiError } from '@/api/errors';
import type { CurrentUser } from '@/contract/users';
import { useE2eeStore } from '@/crypto/identity/e2eeStore';
import { prepareKeys } from '@/crypto/identity/prepareKeys';
import { sendPageEvent } from '@/lib/pageEvents';
import { replaceRoute } from '@/page/backNavigation';
import type { Leaving } from '@/session/accounts';
import { currentUserId, useAuthStore } from '@/session/authStore';
import { CACHED_USER_KEY, readCachedUser } from '@/session/cachedUser';
import { fetchCurrentUser } from '@/session/fetchCurrentUser';
import { finishSignOut } from '@/session/finishSignOut';
import { leaveAccount } from '@/session/leaveAccount';
import { isLeavingOnPurpose, isSignOutPending } from '@/session/sessionExchange';
import { toast } from '@/ui/overlays/toast';
import { rememberReturnRoute } from './returnRoute';

/** How long somebody who is not known here looks at the splash screen while the server is asked. */
const SPLASH_PATIENCE = 10_000;

/** A server that could not end a session when somebody signed out is asked again after so long. */
const SIGN_OUT_PAUSE = 15_000;

/** Tells of every sign-in and sign-out, also to somebody who began without a session. */
const sessionVersion = () => useAuthStore.getState().sessionVersion;

function showSignIn(): void {
  const userId = currentUserId() ?? readCachedUser()?.id ?? null;
  // Otherwise, where they begin next would depend on whether a request was refused before they were out.
  if (!isLeavingOnPurpose()) {
    rememberReturnRoute(location.pathname + location.search + location.hash, userId);
  }
  useAuthStore.getState().setUnauthenticated();
}

/** The server knows no session any more: nothing of the account may stay on the device. */
function expireSession(why: Leaving = 'refused'): void {
  void leaveAccount(why);
  showSignIn();
}

/** Empties the device, and tells whoever was signed in that the session has expired. */
function endRefusedSession(): void {
  const isUnexpected = currentUserId() !== null && !isLeavingOnPurpose();
  expireSession();
  if (isUnexpected) toast.info('Your session has expired. Please sign in again.');
}

function signIn(user: CurrentUser): void {
  useAuthStore.getState().setAuthenticated(user);
  sendPageEvent('osmire:register-push');
}

async function restore(isStopped: () => boolean): Promise<void> {
  if (isSignOutPending()) {
    expireSession('signed-out');
    return;
  }
  const cached = readCachedUser();
  let keysReady: Promise<unknown> = Promise.resolve();
  if (cached !== null && useAuthStore.getState().status === 'loading') {
    signIn(cached);
    keysReady = prepareKeys(cached.id).catch(() => undefined);
  }
  let version = sessionVersion();
  // Whoever signed in or out meanwhile has decided the matter.
  const isOutdated = () => isStopped() || sessionVersion() !== version;

  const splash = setTimeout(() => {
    if (isOutdated() || useAuthStore.getState().status !== 'loading') return;
    showSignIn();
    // An answer that comes after all still counts.
    version = sessionVersion();
  }, SPLASH_PATIENCE);
  let user: CurrentUser;
  try {
    await getCsrfToken();
    user = await fetchCurrentUser();
  } catch (error) {
    if (isOutdated()) return;
    if (isApiError(error) && error.status === 403) {
      expireSession();
      toast.error(describeError(error));
    } else if (useAuthStore.getState().status === 'loading') showSignIn();
    return;
  } finally {
    clearTimeout(splash);
  }
  if (isOutdated()) return;
  await leaveReplacedAccount(user.id);
  if (isOutdated()) return;
  // The page on the screen is that of the other account.
  if (cached !== null && cached.id !== user.id) replaceRoute('/');
  signIn(user);
  version = sessionVersion();
  await keysReady;
  if (isOutdated()) return;
  const isSameAccount = cached?.id === user.id && cached.encryptionMode === user.encryptionMode;
  if (!isSameAccount || useE2eeStore.getState().status === 'error') await prepareKeys(user.id);
}

function retrySignOut(): void {
  if (isSignOutPending()) void finishSignOut();
}

/**
 * Shows the known account at once and asks the server who is signed in. Until the returned function is
 * called, the session also follows the server's refusals and the other tabs.
 */
export function restoreSession(reload = () => location.reload()): () => void {
  let stopped = false;
  const followOtherTabs = () => {
    const userId = currentUserId();
    // All tabs share one session cookie: this one would go on under the other account's session.
    if (userId !== null && readCachedUser()?.id !== userId) reload();
  };
  const followStorage = ({ key }: StorageEvent) => {
    if (key === CACHED_USER_KEY || key === null) followOtherTabs();
  };
  // A page that the browser had put aside was told of nothing.
  const followReturn = ({ persisted }: PageTransitionEvent) => {
    if (persisted) followOtherTabs();
  };
  setUnauthorizedHandler(endRefusedSession, sessionVersion);
  window.addEventListener('storage', followStorage);
  window.addEventListener('pageshow', followReturn);
  window.addEventListener('online', retrySignOut);
  const signOutTimer = setInterval(retrySignOut, SIGN_OUT_PAUSE);
  retrySignOut();
  restore(() => stopped).catch((error) => {
    console.error('[Session]', error);
    // Whatever went wrong, nobody is left waiting.
    if (!stopped && useAuthStore.getState().status === 'loading') showSignIn();
  });
  return () => {
    stopped = true;
    setUnauthorizedHandler(null);
    window.removeEventListener('storage', followStorage);
    window.removeEventListener('pageshow', followReturn);
    window.removeEventListener('online', retrySignOut);
    clearInterval(signOutTimer);
  };
}
