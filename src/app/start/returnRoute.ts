import { isRecord } from '@/lib/isRecord';

const KEY = 'osmire.return-route';

/** The entrance itself, the start, and paths that a browser would take for the address of another site. */
const notAskedFor = /^\/($|login\b|register\b|direct-connect\b|\/)/;

// Signing in may lead through other pages, so the tab remembers where it was asked to go.

/** `userId` is the account that was there, or null for a link that somebody opened while signed out. */
export function rememberReturnRoute(route: string, userId: number | null): void {
  if (notAskedFor.test(route)) return;
  try {
    sessionStorage.setItem(KEY, JSON.stringify({ route, userId }));
  } catch {
    // Signing in then leads to the start.
  }
}

export function forgetReturnRoute(): void {
  try {
    sessionStorage.removeItem(KEY);
  } catch {
    // Nothing is stored where storage is blocked.
  }
}

/** Null when nothing was asked for, or when the page belongs to another account than the one signing in. */
export function returnRouteFor(userId: number): string | null {
  try {
    const stored: unknown = JSON.parse(sessionStorage.getItem(KEY) ?? 'null');
    if (!isRecord(stored) || typeof stored.route !== 'string') return null;
    return stored.userId === null || stored.userId === userId ? stored.route : null;
  } catch {
    return null;
  }
}
