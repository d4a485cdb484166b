/*
 * Gives applySyncEvents made-up journal events about a user and checks what the queries and the
 * session's user hold afterwards. The events carry no data, so whatever is new has to be read from
 * the server. Each test therefore changes the server first and calls hearOf last. Where another
 * account makes the change, controlServer has to switch back before hearOf, or the answers would
 * be those for the wrong account.
 */
import { expect, test } from 'vitest';
import { postProfileImage } from '@/account/profileApi';
import { apiDelete, apiPost } from '@/api/client';
import { queryClient } from '@/api/queryClient';
import { queryKeys } from '@/api/queryKeys';
import { dialogQuery, rosterQuery } from '@/messaging/api/queries';
import { updatePreferences } from '@/preferences/preferencesApi';
import { useAuthStore } from '@/session/authStore';
import { connectTestSocket, createTestDialog, createTestGroup } from '@/testing/conversations';
import { requestLog } from '@/testing/network';
import { registerTestAccount, signInNewAccount } from '@/testing/people';
import { controlServer } from '@/testing/world';
import { applySyncEvents } from './applySyncEvents';

const hearOf = (userId: number, times = 1) => {
  const entry = { eventType: 'user.updated', entityType: 'user', entityId: userId } as const;
  // Without a dialogId in the payload, the branches for conversations do not match and the one for
  // users is reached.
  const events = Array.from({ length: times }, (_, n) => ({ ...entry, sequence: n, payload: {} }));
  return applySyncEvents(events, () => undefined);
};

test('what somebody hides goes from what this device has stored of them', async () => {
  const bea = await registerTestAccount();
  // This has to come before the next sign-in, while requests still count as those of the first
  // account.
  await postProfileImage(new File(['me'], 'me.png', { type: 'image/png' }), 'avatar');
  (await connectTestSocket(bea.id)).disconnect();
  const ada = await signInNewAccount();
  const direct = await createTestDialog(ada.id, bea.id);
  const group = await createTestGroup([ada.id, bea.id]);
  const seen = async () => {
    const { participant } = await queryClient.fetchQuery(dialogQuery(direct));
    // For ten minutes a stored roster counts as fresh, so the second look shows the old picture
    // unless the event has reached the roster.
    const roster = await queryClient.fetchQuery({ ...rosterQuery(group), staleTime: 600_000 });
    const inGroup = Array.isArray(roster) ? [] : roster.members.map((each) => each.avatar_url);
    return [participant?.avatarUrl, participant?.lastSeenAt, inGroup[1]];
  };
  const picture = expect.stringContaining('/uploads/');
  expect(await seen()).toEqual([picture, expect.any(String), picture]);

  await controlServer({ actAs: bea.id });
  await updatePreferences({ privacy: { profilePhoto: 'nobody', lastSeen: 'nobody' } });
  await controlServer({ actAs: ada.id });
  await hearOf(bea.id);
  expect(await seen()).toEqual([null, null, null]);
});

test('who joins the staff or leaves it is told without a reload', async () => {
  const owner = await registerTestAccount({ platformRole: 'owner' });
  const ada = await signInNewAccount();
  const roleAfter = async (change: () => Promise<unknown>) => {
    await controlServer({ actAs: owner.id });
    await change();
    await controlServer({ actAs: ada.id });
    // The id is that of the signed-in account, so its own profile is read again. Each call of
    // hearOf starts with an empty set of people already read, which lets the second change through
    // as well.
    await hearOf(ada.id);
    return useAuthStore.getState().user?.platformRole;
  };
  const path = '/api/admin/admins';
  const admission = { userId: ada.id, permissions: ['members.view'] };
  expect(await roleAfter(() => apiPost(path, admission))).toBe('admin');
  expect(await roleAfter(() => apiDelete(`${path}/${ada.id}`))).toBe('user');
});

test('the settings that another device has saved all day are read once', async () => {
  const ada = await signInNewAccount();
  await updatePreferences({ chat: { enterSends: false, updatedAt: Date.now() } });
  // Saving the setting made requests too; they are dropped so that only those caused by the events
  // count.
  requestLog.length = 0;
  // All 20 go in with one call and share its set of people: the first reads the settings, the
  // other 19 are skipped.
  await hearOf(ada.id, 20);
  expect(queryClient.getQueryData(queryKeys.preferences)?.chat?.enterSends).toBe(false);
  expect(requestLog.filter((line) => line.includes('preferences'))).toHaveLength(1);
});
