/*
 * Checks how the client turns answers, refusals and broken connections into results or an
 * `ApiError`. Some tests replace `window.fetch` to form an answer exactly, others have the test
 * server refuse or delay. A recurring rule is that status 0 with the code OFFLINE stands for a
 * lost connection, which must neither pass as an empty success nor sign anybody out.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { withoutPatience } from '@/testing/network';
import { controlServer } from '@/testing/world';
import {
  apiDelete,
  apiGet,
  apiPost,
  apiUpload,
  setUnauthorizedHandler,
  withoutUnauthorizedHandler,
} from './client';
import { ApiError, describeError } from './errors';
import { inTime } from './inTime';

afterEach(() => {
  // The handler is module state of the client, so it would be called in later tests too.
  setUnauthorizedHandler(null);
  vi.restoreAllMocks();
});

test('a stale CSRF token is replaced once, without the caller noticing', async () => {
  // biome-ignore lint/suspicious/noDocumentCookie: the cookie store has no synchronous form
  document.cookie = 'csrf_token=stale; path=/';
  const sent: (string | undefined)[] = [];
  // Kept before the spy replaces it, so that later requests can still reach the server.
  const realFetch = window.fetch;
  vi.spyOn(window, 'fetch').mockImplementation((input, init) => {
    const headers = new Headers(init?.headers);
    sent.push(headers.get('X-CSRF-Token') ?? undefined);
    // The server takes its own cookie as valid, so the first answer is made here.
    if (sent.length === 1) {
      return Promise.resolve(Response.json({ error: 'Invalid CSRF token' }, { status: 403 }));
    }
    return realFetch(input, init);
  });
  await controlServer({ clear: true });
  // The refused call, the request for a new token and the repeated call. A second repeat would
  // make more.
  expect(sent).toHaveLength(3);
});

test('a 401 signs out, except during a sign-in', async () => {
  const handler = vi.fn();
  setUnauthorizedHandler(handler);
  // The fault serves one request, so it is set anew for each of the two calls.
  const refuse = () =>
    controlServer({ fault: { path: '/api/health', times: 1, kind: 'refuse', status: 401 } });
  await refuse();
  await expect(withoutUnauthorizedHandler(() => apiGet('/api/health'))).rejects.toThrow();
  // Has to be checked before the second refusal, which does call the handler.
  expect(handler).not.toHaveBeenCalled();
  await refuse();
  await expect(apiGet('/api/health')).rejects.toMatchObject({ code: 'UNAUTHORIZED' });
  expect(handler).toHaveBeenCalledOnce();
});

test('a route that the server lacks is a failure', async () => {
  await expect(apiDelete('/api/nothing')).rejects.toMatchObject({ status: 501, code: 'SERVER' });
});

test('only who has no network is told that they are offline', () => {
  // The same error with status 0 reads differently while the browser reports a network: see the
  // first row of the table below.
  vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false);
  expect(describeError(new ApiError(0))).toBe(
    'You appear to be offline. Check your connection and try again.',
  );
  vi.restoreAllMocks();
});

// A sentence from the server wins over the general one for its status, and an empty `error` gives
// way to `message`. A body that is no object, such as the text with 503, is not shown.
test.each([
  [0, undefined, 'OFFLINE', 'No answer came from the server. Check your connection and try again.'],
  [403, { code: 'E2EE_REQUIRED' }, 'E2EE_REQUIRED', /end-to-end encrypted/],
  [418, undefined, 'UNKNOWN', 'Request failed (418)'],
  [422, { error: '', message: 'Too short' }, 'VALIDATION', 'Too short'],
  [429, { error: 'Wait a minute' }, 'RATE_LIMITED', 'Wait a minute'],
  [429, undefined, 'RATE_LIMITED', 'Too many requests — please slow down and retry shortly.'],
  [503, '<html>', 'SERVER', 'Something went wrong on our end. Please try again in a moment.'],
])('status %s with %j becomes %s', (status, body, code, sentence) => {
  const error = new ApiError(status, body);
  expect(error.code).toBe(code);
  expect(describeError(error)).toMatch(sentence);
});

test('an answer that breaks off is a lost connection, not an empty answer', async () => {
  const half = new ReadableStream({
    start(controller) {
      controller.enqueue(new TextEncoder().encode('{"user":'));
      // The status and headers have arrived by then, so the failure comes while the body is read.
      // Only JSON that arrived whole but cannot be parsed becomes undefined.
      setTimeout(() => controller.error(new TypeError('network error')), 5);
    },
  });
  const headers = { 'Content-Type': 'application/json' };
  vi.spyOn(window, 'fetch').mockResolvedValue(new Response(half, { headers }));
  await expect(apiGet('/api/auth/me')).rejects.toMatchObject({ status: 0, code: 'OFFLINE' });
});

test.each([
  ['the request itself', '/api/health', () => apiGet('/api/health', { signal: inTime() })],
  ['the token before it', '/api/csrf', () => apiPost('/api/health', {}, { signal: inTime() })],
])('without an answer in half a minute there is no connection: %s', async (_, path, call) => {
  // In the second case the delay sits on the token. Deleting the cookie makes the client fetch
  // one; with a cookie it would skip that request and miss the fault.
  await controlServer({ fault: { path, kind: 'delay', ms: 8000, times: 1 } });
  // biome-ignore lint/suspicious/noDocumentCookie: the cookie store has no synchronous form
  document.cookie = 'csrf_token=; path=/; max-age=0';
  await withoutPatience(() => expect(call()).rejects.toMatchObject({ code: 'OFFLINE' }));
});

test.each([200, 401, 403])(
  'the sign-in page of a train (%s) is a lost connection: nothing is done, and nobody is signed out',
  async (status) => {
    const handler = vi.fn();
    setUnauthorizedHandler(handler);
    const headers = { 'Content-Type': 'text/html; charset=utf-8' };
    // Makes a new response for each call, because a body can be read only once and a POST may ask
    // for a token first.
    vi.spyOn(window, 'fetch').mockImplementation(
      async () => new Response('<h1>Welcome on board</h1>', { status, headers }),
    );
    const lost = { status: 0, code: 'OFFLINE' };
    await expect(apiGet('/api/auth/me')).rejects.toMatchObject(lost);
    await expect(apiPost('/api/auth/logout')).rejects.toMatchObject(lost);
    // The page is recognised before its status counts, so even the 401 reaches the session check
    // as status 0.
    expect(handler).not.toHaveBeenCalled();
  },
);

// Uploads go through XMLHttpRequest, which has its own check for a page in place of an answer.
test('a file that a page answers for is not uploaded', async () => {
  // The server's own start page.
  await expect(apiUpload('/gallery.html', new FormData())).rejects.toMatchObject({ status: 0 });
});
