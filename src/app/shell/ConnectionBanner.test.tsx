/*
 * Tests the banner and the probe for the other server separately. The banner is driven through the
 * connection status store under fake timers, and its text is compared after every step.
 * `findFailover` is called directly with a page address and a pair of hosts, while `fetch` is
 * replaced or watched, so no test here really leaves the page.
 */
import { flushSync } from 'react-dom';
import { MemoryRouter } from 'react-router';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import {
  type ConnectionStatus,
  useConnectionStatusStore,
} from '@/messaging/store/connectionStatusStore';
import { findFailover } from '@/messaging/sync/failoverProbe';
import { setBusy } from '@/page/busy';
import { ConnectionBanner } from './ConnectionBanner';

beforeEach(() => {
  // The store belongs to the module, so the last status of one test would otherwise be the first
  // of the next.
  useConnectionStatusStore.setState(useConnectionStatusStore.getInitialState());
  // Has to come before the banner renders, or its timers would be real ones and
  // `advanceTimersByTime` would not move them.
  vi.useFakeTimers();
});

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

/**
 * A number lets that many milliseconds pass, a string sets the status; the second entry is the
 * text expected right afterwards.
 */
type Step = [ConnectionStatus | number, string];

// The steps add up. A drop of 1000 ms stays silent, then 'Back online' stands for 2199 + 1 = 2200
// ms. A drop that lasts is told of at 1500 ms, and 1499 ms are still too few.
test.each<[string, ...Step[]]>([
  ['a start shows nothing', ['connecting', ''], [9000, ''], ['connected', '']],
  [
    'a short drop is told of when it is over',
    ['reconnecting', ''],
    [1000, ''],
    ['connected', 'Back online'],
    [2199, 'Back online'],
    [1, ''],
  ],
  [
    'a longer one while it lasts',
    ['reconnecting', ''],
    [1500, 'Reconnecting…'],
    ['offline', 'No internet connection'],
    ['reconnecting', ''],
    [1500, 'Reconnecting…'],
  ],
  [
    'a new drop ends the good news',
    ['offline', 'No internet connection'],
    ['connected', 'Back online'],
    [1000, 'Back online'],
    ['reconnecting', ''],
    [1499, ''],
    [1, 'Reconnecting…'],
  ],
])('%s', async (_, ...steps) => {
  const { getByRole } = await render(<ConnectionBanner />, { wrapper: MemoryRouter });
  const { setStatus } = useConnectionStatusStore.getState();
  for (const [change, expected] of steps) {
    // Renders the change before the callback returns, so the text can be read at once without
    // polling, which fake timers would stall.
    flushSync(() => {
      if (typeof change === 'number') vi.advanceTimersByTime(change);
      else setStatus(change);
    });
    expect(getByRole('status').first().element().textContent).toBe(expected);
  }
});

const hosts = { primaryHost: 'chat.example', failoverOrigin: 'https://other.example' };
const address = 'https://chat.example/login?next=1#top';
const elsewhere = 'https://other.example/login?next=1#top';

// The columns are the page, the answers of its own host and of the other, and the expected target;
// `null` as an answer is a failed request. A 503 of its own is reason enough to move, even if the
// other is silent, but silence of its own needs a 200 from the other. A 404 counts as being up.
// The login page keeps its query and hash, while a conversation becomes plain `/login`.
test.each<[string, number | null, number | null, string | null]>([
  [address, 503, null, elsewhere],
  ['https://chat.example/chat/5?a=1', 503, null, 'https://other.example/login'],
  [address, 200, null, null],
  [address, 404, null, null],
  [address, null, 200, elsewhere],
  [address, null, null, null],
  ['https://other.example/login', 503, 200, null],
])(
  'from %s, with the answers %s and %s, the page moves to %s',
  async (page, own, other, expected) => {
    vi.spyOn(window, 'fetch').mockImplementation(async (input) => {
      const status = String(input).startsWith(hosts.failoverOrigin) ? other : own;
      // `fetch` rejects with a `TypeError` when the network fails, whereas an error status still
      // resolves.
      if (status === null) throw new TypeError('Failed to fetch');
      return new Response(null, { status });
    });
    const { signal } = new AbortController();
    expect(await findFailover(signal, new URL(page), hosts)).toBe(expected);
  },
);

test('nobody is moved away from a call', async () => {
  vi.spyOn(window, 'fetch').mockResolvedValue(new Response(null, { status: 503 }));
  const { signal } = new AbortController();
  // The same 503 moves the page in the table above, so only the call can be what holds it here.
  setBusy('call', true);
  expect(await findFailover(signal, new URL(address), hosts)).toBeNull();
  setBusy('call', false);
});

test('without a network nobody is asked, and nobody is moved', async () => {
  const fetches = vi.spyOn(window, 'fetch');
  vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false);
  const { signal } = new AbortController();
  expect(await findFailover(signal, new URL(address), hosts)).toBeNull();
  expect(fetches).not.toHaveBeenCalled();
});
