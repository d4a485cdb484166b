import type { CurrentUser } from '@/contract/users';
import { useAuthStore } from './authStore';
import { isSignOutPending } from './sessionExchange';

/** Rises when somebody signs out or the account changes. */
let sessionNumber = 0;

useAuthStore.subscribe((now, before) => {
  if (now.sessionVersion === before.sessionVersion) return;
  // At every start the server confirms the account that is in already. What was sent before that must go on.
  const isConfirmed =
    now.user !== null && now.user.id === before.user?.id && now.status === 'authenticated';
  if (!isConfirmed || isSignOutPending()) sessionNumber += 1;
});

export interface AccountSession {
  user: CurrentUser;
  /** Whether the account has been left since. */
  isOver: () => boolean;
}

/** For work that outlives a request and must not go on for another account. Null when nobody is signed in. */
export function currentAccountSession(): AccountSession | null {
  const { user } = useAuthStore.getState();
  const startedIn = sessionNumber;
  return user && { user, isOver: () => sessionNumber !== startedIn };
}
