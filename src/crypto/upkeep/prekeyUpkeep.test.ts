/*
 * Plays a connected page minute by minute on a faked clock, and checks which notices its person
 * sees and how many one-time keys the server holds. Each test sets up the account's keys, makes
 * some requests fail, connects and lets time pass. Notices and the request log gather in shared
 * arrays that the tests read afterwards.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { CurrentUser } from '@/contract/users';
import { useE2eeStore } from '@/crypto/identity/e2eeStore';
import { resolveKeyState } from '@/crypto/identity/keyService';
import { getPrekeyStatus } from '@/crypto/keyServer';
import { sendPageEvent } from '@/lib/pageEvents';
import { connect, part } from '@/testing/device';
import { requestLog, whenQuiet } from '@/testing/network';
import { signInNewAccount } from '@/testing/people';
import { controlServer } from '@/testing/world';
import { setNoticeDisplay } from '@/ui/overlays/toast';

let user: CurrentUser;
let notices: string[];

beforeEach(async () => {
  // Only the clock and intervals are faked; `setTimeout` stays real.
  vi.useFakeTimers({ toFake: ['Date', 'setInterval'] });
  notices = [];
  setNoticeDisplay(({ title }) => notices.push(title));
  user = await signInNewAccount();
  // Drops the key state left by signing in, so each test starts its keys through
  // `resolveKeyState`.
  useE2eeStore.getState().clear();
});

afterEach(async () => {
  vi.useRealTimers();
  await part();
});

/**
 * Goes one minute at a time and lets the requests of each round finish. A single jump would fire
 * all rounds before the first had its answer.
 */
async function passMinutes(minutes: number): Promise<void> {
  for (let minute = 0; minute < minutes; minute += 1) {
    vi.advanceTimersByTime(60_000);
    await whenQuiet();
  }
}

/**
 * Refuses so many times that the fault lasts until a test clears it.
 */
const breakCalls = (path: string, method: string) =>
  controlServer({
    fault: { path: `/api/e2ee/${path}`, method, kind: 'refuse', status: 503, times: 999 },
  });

const cutOff = 'Nobody can start a new chat with you yet';

test('who is connected and cannot be reached for five minutes is told, and told when they can', async () => {
  await breakCalls('prekeys', 'POST');
  await resolveKeyState(user.id);
  await connect();
  // The wait counts from the first look, a minute after connecting: at minute 5 only 4 have
  // passed, at minute 6 it is 5 and the notice is due.
  await passMinutes(5);
  expect(notices).toEqual([]);
  await expect.poll(() => passMinutes(1).then(() => notices)).toEqual([cutOff]);
  // Ten more minutes bring no second notice, as the list checked below holds the first one once.
  await passMinutes(10);
  await controlServer({ clear: true });
  sendPageEvent('osmire:connected');
  await expect
    .poll(() => passMinutes(1).then(() => notices))
    .toEqual([cutOff, 'Encryption finished setting up']);
  expect((await getPrekeyStatus()).hasSignedPrekey).toBe(true);
});

test('who only lacks fresh keys is told nothing', async () => {
  await resolveKeyState(user.id);
  await expect.poll(async () => (await getPrekeyStatus()).available.opk).toBe(100);
  // Leaves 10 of the 100 keys, so others can still begin a chat though fresh keys cannot be
  // uploaded.
  await controlServer({ takeBundles: { of: user.id, count: 90 } });
  await breakCalls('prekeys', 'POST');
  await resolveKeyState(user.id);
  await connect();
  await passMinutes(10);
  requestLog.length = 0;
  await passMinutes(60);
  expect(notices).toEqual([]);
  // Nor is the server asked each minute what it has said already.
  const questions = requestLog.filter((line) => line === 'GET /api/e2ee/prekeys/status');
  // Sixty rounds pass in that hour, so asking in each would give about 60 questions.
  expect(questions.length).toBeLessThan(20);
});

test('a page that began without the server publishes once it is connected', async () => {
  await resolveKeyState(user.id);
  await expect.poll(async () => (await getPrekeyStatus()).available.opk).toBe(100);
  await controlServer({ takeBundles: { of: user.id, count: 90 } });
  vi.setSystemTime(Date.now() + 24 * 3600_000);
  await breakCalls('status', 'GET');
  await resolveKeyState(user.id);
  await controlServer({ clear: true });
  await connect();
  await passMinutes(1);
  // The 10 keys that were left and 100 new ones.
  await expect.poll(async () => (await getPrekeyStatus()).available.opk).toBe(110);
});
