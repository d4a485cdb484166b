import { useAuthStore } from '@/account/authStore';
import type { CurrentUser } from '@/account/currentUser';
import { isSignOutPending } from '@/account/sessionExchange';

/** Rises when somebody signs out or the account changes. */
let stay = 0;

useAuthStore.subscribe((now, before) => {
  if (now.sessionVersion === before.sessionVersion) return;
  // At every start the server confirms the account that is in already. What was sent before that must go on.
  const isConfirmed =
    now.user !== null && now.user.id === before.user?.id && now.status === 'authenticated';
  if (!isConfirmed || isSignOutPending()) stay += 1;
});

export interface SendSession {
  user: CurrentUser;
  /** Whether the account has been left since. */
  isOver: () => boolean;
}

/** The session that a message is sent in; null when nobody is signed in. */
export function currentSendSession(): SendSession | null {
  const { user } = useAuthStore.getState();
  const startedIn = stay;
  return user && { user, isOver: () => stay !== startedIn };
}
