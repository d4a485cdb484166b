/*
 * Finds the token for requests that change something, from the cookie if it has one and otherwise
 * from the server.
 */
import { isRecord } from '@/lib/isRecord';
import { inTime } from './inTime';

let pending: Promise<string | null> | null = null;

function readCookie(): string | null {
  const entry = document.cookie.split('; ').find((part) => part.startsWith('csrf_token='));
  if (entry === undefined) return null;
  const value = entry.slice('csrf_token='.length);
  try {
    return decodeURIComponent(value) || null;
  } catch {
    // A malformed percent sequence makes decoding throw; the raw value is used then.
    return value || null;
  }
}

async function fetchToken(): Promise<string | null> {
  try {
    const response = await fetch('/api/csrf', {
      credentials: 'include',
      cache: 'no-store',
      headers: { Accept: 'application/json' },
      // Whatever changes something waits for it.
      signal: inTime(),
    });
    const body: unknown = response.ok ? await response.json() : null;
    if (isRecord(body) && typeof body.csrfToken === 'string') return body.csrfToken;
  } catch {
    // The cookie may still serve.
  }
  return readCookie();
}

export function getFreshCsrfToken(): Promise<string | null> {
  // Callers that come while a request is under way share it. Clearing it afterwards lets the next
  // call fetch anew.
  pending ??= fetchToken().finally(() => {
    pending = null;
  });
  return pending;
}

export async function getCsrfToken(): Promise<string | null> {
  return readCookie() ?? getFreshCsrfToken();
}
