import { create } from 'zustand';
import type { CurrentUser } from '@/contract/users';
import { bindAccount, releaseAccount } from './accounts';
import { readCachedUser, writeCachedUser } from './cachedUser';

type SessionStatus = 'loading' | 'authenticated' | 'unauthenticated';

export interface AuthState {
  status: SessionStatus;
  user: CurrentUser | null;
  /** What the socket presents; null where the session cookie serves. */
  token: string | null;
  /**
   * Rises with every sign-in, sign-out and invalidation, also when the server only confirms who is there. Work that
   * waits asks whether its `Session` has ended instead.
   */
  sessionVersion: number;
  /** The account is still named, but leaving: nothing may begin for it any more. */
  isInvalidated: boolean;
  setAuthenticated: (user: CurrentUser, token?: string | null) => void;
  setUnauthenticated: () => void;
  /** The same account with a changed profile or encryption mode. */
  setUser: (user: CurrentUser) => void;
  setStatus: (status: SessionStatus) => void;
  /** Stops the work of a session that is about to be torn down. */
  invalidateSession: () => void;
}

export const useAuthStore = create<AuthState>()((set, get) => ({
  status: 'loading',
  user: null,
  token: null,
  sessionVersion: 0,
  isInvalidated: false,
  setAuthenticated: (user, token = null) => {
    bindAccount(user.id);
    writeCachedUser(user);
    set(({ sessionVersion }) => ({
      status: 'authenticated',
      user,
      token,
      sessionVersion: sessionVersion + 1,
      isInvalidated: false,
    }));
  },
  setUnauthenticated: () => {
    releaseAccount((get().user ?? readCachedUser())?.id ?? null);
    writeCachedUser(null);
    set(({ sessionVersion }) => ({
      status: 'unauthenticated',
      user: null,
      token: null,
      sessionVersion: sessionVersion + 1,
      isInvalidated: false,
    }));
  },
  setUser: (user) => {
    writeCachedUser(user);
    set({ user });
  },
  setStatus: (status) => set({ status }),
  invalidateSession: () =>
    set(({ sessionVersion }) => ({ sessionVersion: sessionVersion + 1, isInvalidated: true })),
}));

export function currentUserId(): number | null {
  return useAuthStore.getState().user?.id ?? null;
}
