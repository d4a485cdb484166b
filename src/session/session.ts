import type { CurrentUser } from '@/contract/users';
import { text } from '@/i18n/text';
import { CodedError } from '@/lib/codedError';
import { type AuthState, useAuthStore } from './authStore';
import { CACHED_USER_KEY, readCachedUser } from './cachedUser';

export interface Session {
  readonly userId: number;
  /** With the profile as it is by now. */
  readonly user: CurrentUser;
  /**
   * Aborted when somebody signs out or the account changes, in another tab too; not when the server confirms
   * the account that is in already, as it does at every start.
   */
  readonly ended: AbortSignal;
}

export class AccountChangedError extends CodedError {
  override readonly name = 'AccountChangedError';

  constructor() {
    super(text('Not signed in.'), 'ACCOUNT_CHANGED');
  }
}

interface Running {
  session: Session;
  end: AbortController;
  /** Where storage is blocked, tabs do not know of each other, and there is nothing to compare with. */
  isSharedWithTabs: boolean;
}

let running: Running | null = null;

function begin(whoEnters: CurrentUser): Running {
  const userId = whoEnters.id;
  const end = new AbortController();
  let known = whoEnters;
  const session: Session = {
    userId,
    get user() {
      const { user } = useAuthStore.getState();
      if (user?.id === userId) known = user;
      return known;
    },
    ended: end.signal,
  };
  return { session, end, isSharedWithTabs: readCachedUser()?.id === userId };
}

function follow({ user, isInvalidated }: AuthState): void {
  const present = isInvalidated ? null : user;
  if (present?.id === running?.session.userId) return;
  const before = running;
  running = present && begin(present);
  before?.end.abort(new AccountChangedError());
}

follow(useAuthStore.getState());
useAuthStore.subscribe(follow);

function hasLeftInOtherTab(): boolean {
  return running?.isSharedWithTabs === true && readCachedUser()?.id !== running.session.userId;
}

window.addEventListener('storage', ({ key }) => {
  const isAboutUser = key === CACHED_USER_KEY || key === null;
  if (isAboutUser && hasLeftInOtherTab()) endSession();
});

/** Ends what runs for the account, which is about to leave. */
export function endSession(): void {
  useAuthStore.setState({ isInvalidated: true });
}

/** Null when nobody is signed in or somebody is just leaving; with an id, also when it is another account. */
export function currentSession(userId?: number): Session | null {
  const session = running?.session ?? null;
  return userId === undefined || userId === session?.userId ? session : null;
}

/** What work asks after a wait that knows its account only by the id. */
export function isSignedIn(userId: number): boolean {
  return currentSession(userId) !== null;
}

/**
 * For whatever is written for an account, here or at the server, which takes it for whoever is signed in by
 * then. Looks at the other tabs itself: their news may come late.
 */
export function requireSession(userId: number): Session {
  const session = currentSession(userId);
  if (session === null || hasLeftInOtherTab()) throw new AccountChangedError();
  return session;
}
