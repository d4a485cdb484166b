/*
 * Remembers for each account the last path worth going back to. One pattern guards both
 * directions: the recorder stores only paths that match, and the reader falls back to /chat when
 * nobody is signed in or the stored path is absent or does not match.
 */
import { useEffect } from 'react';
import { useLocation } from 'react-router';
import { safeStorage } from '@/lib/storage';
import { accountScopedKey } from '@/preferences/localState';
import { currentUserId, useAuthStore } from '@/session/authStore';

const KEY = 'osmire.last-route';
const START = '/chat';

/**
 * Each alternative is anchored at both ends: /chat/12 passes, /chat/12/info does not.
 */
const appRoute = new RegExp(
  [
    '^/chat(/\\d+)?$',
    '^/settings(/[a-z-]+)?$',
    '^(/chat)?/(explore|zubi)$',
    '^/chat/bots(/[0-9a-f-]{36}|/talk/[a-z][a-z0-9_]{4,31})?$',
    '^/chat/boards(/[0-9a-f-]{36})?$',
  ].join('|'),
);

/** Where the signed-in account was last, so that the next start goes on there. */
export function readLastRoute(): string {
  const userId = currentUserId();
  const route = userId === null ? null : safeStorage.get(accountScopedKey(KEY, userId));
  return route !== null && appRoute.test(route) ? route : START;
}

export function LastRouteRecorder(): null {
  const { pathname } = useLocation();
  const userId = useAuthStore(({ user }) => user?.id ?? null);
  useEffect(() => {
    if (userId === null || !appRoute.test(pathname)) return;
    safeStorage.set(accountScopedKey(KEY, userId), pathname);
  }, [pathname, userId]);
  return null;
}
