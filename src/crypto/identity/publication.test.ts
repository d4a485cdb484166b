/*
 * Signs up a new account while chosen calls to the key server fail, and checks what the server
 * holds in the end. It covers failures that are tried again, refusals that are final, and the
 * notice shown when the backup is refused.
 */
import { beforeEach, expect, test } from 'vitest';
import type { CurrentUser } from '@/contract/users';
import {
  getCapabilityStatement,
  getE2eeDevices,
  getKeyBackup,
  getPrekeyStatus,
} from '@/crypto/keyServer';
import { sendPageEvent } from '@/lib/pageEvents';
import { requestLog, whenQuiet } from '@/testing/network';
import { signInNewAccount } from '@/testing/people';
import { controlServer } from '@/testing/world';
import { setNoticeDisplay } from '@/ui/overlays/toast';
import type { Fault } from '../../../server/faults';
import { useE2eeStore } from './e2eeStore';
import { resolveKeyState } from './keyService';

let user: CurrentUser;

beforeEach(async () => {
  // Faults left by the test before would otherwise break this sign-up, and keys still in the store
  // would belong to another account.
  await controlServer({ clear: true });
  user = await signInNewAccount();
  useE2eeStore.getState().clear();
});

/**
 * Without other settings, the first matching call is answered with 503 and later ones go through.
 */
const breakCalls = (method: string, path: string, fault: Partial<Fault> = {}) =>
  controlServer({
    fault: { path: `/api/e2ee/${path}`, method, kind: 'refuse', status: 503, times: 1, ...fault },
  });

async function whatIsMissing(): Promise<string[]> {
  const [prekeys, { capabilities }, { devices }, { hasBackup }] = await Promise.all([
    getPrekeyStatus(),
    getCapabilityStatement(user.id),
    getE2eeDevices(),
    getKeyBackup(),
  ]);
  // Prekeys count as there only with a signed prekey and at least one left in available.opk.
  const there = {
    prekeys: prekeys.hasSignedPrekey && prekeys.available.opk > 0,
    statement: capabilities !== null,
    device: devices.length > 0,
    backup: hasBackup,
  };
  // Keeps the names of what is absent: with everything there but a device, the answer is
  // ['device'].
  return Object.entries(there).flatMap(([name, isThere]) => (isThere ? [] : name));
}

test.each<[string, string, Partial<Fault>]>([
  ['GET', 'prekeys/status', {}],
  ['POST', 'prekeys', {}],
  ['POST', 'prekeys', { kind: 'lose-answer' }],
  ['GET', 'capabilities', {}],
  ['PUT', 'capabilities', { status: 429 }],
  ['POST', 'devices', {}],
  ['POST', 'key-backup', { times: 3 }],
])('a sign-up whose %s %s fails goes on until all is there', async (method, path, fault) => {
  await breakCalls(method, path, fault);
  await resolveKeyState(user.id);
  // resolveKeyState may return before the repeated attempts are done, so the server is asked until
  // nothing is missing. The timeout leaves room for the pauses between attempts.
  await expect.poll(whatIsMissing, { timeout: 8000 }).toEqual([]);
});

test('what waits goes on with the next connection, and what the server refuses does not', async () => {
  const calls = (call: string) => requestLog.filter((each) => each === call).length;
  await breakCalls('POST', 'prekeys', { times: 99 });
  // A 400 ends the publication as refused, while the 503 above leaves the prekeys waiting.
  await breakCalls('POST', 'devices', { times: 99, status: 400 });
  await resolveKeyState(user.id);
  await expect.poll(() => calls('POST /api/e2ee/prekeys')).toBeGreaterThan(0);
  await whenQuiet();
  // Counted once the network is quiet, so that a request still under way is not taken for a new
  // attempt.
  const refused = calls('POST /api/e2ee/devices');
  await controlServer({ clear: true });
  // The event runs every publication again, but one that was refused returns at once: the device
  // stays missing and its call count does not move.
  sendPageEvent('osmire:connected');
  await expect.poll(whatIsMissing).toEqual(['device']);
  expect(calls('POST /api/e2ee/devices')).toBe(refused);
});

test('a backup that the server refuses is no secret', async () => {
  const notices: string[] = [];
  setNoticeDisplay(({ description = '' }) => notices.push(description));
  await breakCalls('POST', 'key-backup', { times: 99, status: 400 });
  await resolveKeyState(user.id);
  await expect.poll(() => notices).toContainEqual(expect.stringContaining('The server refused it'));
});
