/*
 * Checks how presence answers and pushed changes are merged, and when a changed dialog list causes
 * a new reading. Both tests replace the answer of the presence route and watch the store or the
 * calls.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { queryClient } from '@/api/queryClient';
import { queryKeys } from '@/api/queryKeys';
import type { DialogSummary } from '@/contract/dialogs';
import type { Presence } from '@/contract/users';
import { usePresenceStore } from '@/messaging/store/presenceStore';
import { serve } from '@/testing/network';
import { signInNewAccount } from '@/testing/people';
import { followNewPeople, loadPresence, presenceEvents } from './presenceEvents';

const PATH = '/api/user/presence';
const lastSeenAt = '2026-01-01T10:00:00.000Z';

afterEach(() => serve(PATH));

test('who comes online while the list is on its way stays online', async () => {
  await signInNewAccount();
  const presences: Presence[] = [
    { userId: 501, isOnline: false, lastSeenAt },
    { userId: 502, isOnline: true, lastSeenAt },
  ];
  // The change comes after `loadPresence` has cleared its set and before the answer is there. So
  // 501 is in the set, and the answer's offline value for it is skipped.
  serve(PATH, () => {
    presenceEvents.presence_update({ userId: 501, isOnline: true, lastSeenAt });
    return { presences };
  });
  await loadPresence();
  expect(usePresenceStore.getState().online).toEqual({ 501: true, 502: true });

  // What is asked for later knows better.
  serve(PATH, () => ({ presences }));
  await loadPresence();
  expect(usePresenceStore.getState().online).toEqual({ 501: false, 502: true });
});

test('whoever is online shows so in a conversation that has just begun', async () => {
  await signInNewAccount();
  const listed = (...ids: number[]) =>
    queryClient.setQueryData(
      queryKeys.dialogs,
      ids.map((id) => ({ dialogId: id, type: 'direct', participant: { id } }) as DialogSummary),
    );
  const load = vi.fn(() => ({ presences: [{ userId: 502, isOnline: true, lastSeenAt }] }));
  serve(PATH, load);
  const page = new AbortController();
  // This list is known from the start as {501}. Listing 501 again adds nobody, but 502 is missing
  // from that set and causes the reading.
  listed(501);
  followNewPeople(page.signal);
  listed(501);
  expect(load).not.toHaveBeenCalled();
  listed(502, 501);
  await expect.poll(() => usePresenceStore.getState().online[502]).toBe(true);
  // Ends the cache subscription, which would otherwise outlive the test.
  page.abort();
});
