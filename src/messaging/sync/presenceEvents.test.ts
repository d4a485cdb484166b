import { afterEach, expect, test } from 'vitest';
import type { Presence } from '@/contract/users';
import { usePresenceStore } from '@/messaging/store/presenceStore';
import { serve } from '@/testing/network';
import { signInNewAccount } from '@/testing/people';
import { loadPresence, presenceEvents } from './presenceEvents';

const PATH = '/api/user/presence';
const lastSeenAt = '2026-01-01T10:00:00.000Z';

afterEach(() => serve(PATH));

test('who comes online while the list is on its way stays online', async () => {
  await signInNewAccount();
  const presences: Presence[] = [
    { userId: 501, isOnline: false, lastSeenAt },
    { userId: 502, isOnline: true, lastSeenAt },
  ];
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
