/*
 * Covers the banner that leads towards encryption and the check that runs before something private
 * is sent. The banner is tested as a pure function; the check first with levels put into the query
 * cache, then against the test server.
 */
import { expect, test } from 'vitest';
import { queryClient } from '@/api/queryClient';
import { queryKeys } from '@/api/queryKeys';
import type { DialogSummary, SecurityLevel } from '@/contract/dialogs';
import type { DialogSecurity } from '@/contract/encryption';
import { createTestDialog } from '@/testing/conversations';
import { registerPerson } from '@/testing/people';
import { controlServer } from '@/testing/world';
import {
  type EncryptionBannerState,
  encryptionBannerAction,
  requireSendSecurityLevel,
} from './securityLevels';

/**
 * Unchanged, this leads to the last step, a request to the other person; each row below alters
 * only what it needs to stop earlier.
 */
const state: EncryptionBannerState = {
  canChange: true,
  level: 'off',
  myReady: true,
  peerReady: false,
  peerName: 'Nima',
  requestPending: false,
};

test.each<[Partial<EncryptionBannerState>, string, string]>([
  [{ canChange: false, level: 'ratchet' }, 'none', ''],
  [{ level: 'hybrid' }, 'details', 'Encryption details'],
  [{ myReady: false, peerReady: true }, 'self-setup', 'Set up end-to-end encryption'],
  [{ peerReady: true, requestPending: true }, 'enable', 'Turn on end-to-end encryption'],
  [{ requestPending: true }, 'details', 'Waiting for Nima'],
  [{}, 'request', 'Ask Nima to use encryption'],
])('offers the next step towards encryption: %o', (change, kind, label) => {
  expect(encryptionBannerAction({ ...state, ...change })).toMatchObject({ kind, label });
});

test('nothing private is sent in a conversation below its protection', async () => {
  const refused = 'Set up post-quantum end-to-end encryption before sending private messages.';
  const cache = (dialogId: number, level: SecurityLevel) =>
    queryClient.setQueryData(queryKeys.dialogSecurity(dialogId), {
      dialogId,
      level,
    } as DialogSecurity);
  // These two have no security entry of their own, so their level has to come from the list of
  // conversations.
  queryClient.setQueryData(queryKeys.dialogs, [
    { dialogId: 903, securityLevel: 'classic' },
    { dialogId: 904, securityLevel: 'off', participant: { encryptionReady: false } },
  ] as DialogSummary[]);
  cache(901, 'hybrid');
  cache(902, 'ratchet');
  // Hybrid is encrypted too, but a direct conversation needs exactly `ratchet`, and a group
  // exactly `senderkey`.
  await expect(requireSendSecurityLevel(901, 'direct')).rejects.toThrow(refused);
  await expect(requireSendSecurityLevel(902, 'group')).rejects.toThrow(refused);
  await expect(requireSendSecurityLevel(903, 'direct')).rejects.toThrow(refused);
  const notReady = 'This contact has not set up encryption yet.';
  await expect(requireSendSecurityLevel(904, 'direct')).rejects.toThrow(notReady);
  expect(await requireSendSecurityLevel(902, 'direct')).toBe('ratchet');
  // A channel gets `off` without a look at the level, even though `hybrid` is cached under this
  // id.
  expect(await requireSendSecurityLevel(901, 'channel')).toBe('off');
});

test('asks the server once for a level that nobody knows', async () => {
  const alice = await registerPerson();
  const bob = await registerPerson();
  const dialogId = await createTestDialog(alice.userId, bob.userId);
  const fault = { path: '/api/e2ee/dialogs', times: 1, kind: 'refuse', status: 503 } as const;
  // The fault hits one request only. If the query retried, the second attempt would succeed and
  // the first call would not reject.
  await controlServer({ fault });
  await expect(requireSendSecurityLevel(dialogId, 'direct')).rejects.toMatchObject({ status: 503 });
  expect(await requireSendSecurityLevel(dialogId, 'direct')).toBe('ratchet');
  // The fault is set again, yet the call succeeds, because the level now comes from the cache.
  await controlServer({ fault });
  expect(await requireSendSecurityLevel(dialogId, 'direct')).toBe('ratchet');
});
