/*
 * Checks account deletion, preferences, profiles, pictures and presence by calling the client's
 * own API functions and looking at what the server answers. Every test starts with a fresh world
 * and registers the people it needs; the person registered last is the one who is signed in. To
 * see something through another person's eyes, a test switches with actAs, and later requests stay
 * with that person until the next switch. Refusals are compared by HTTP status.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { loginWithPassword } from '@/account/accountApi';
import { deleteAccount, proveForDeletion } from '@/account/password/deleteAccount';
import { getProfile, postProfileImage, updateProfile } from '@/account/profileApi';
import { apiDelete, apiPost } from '@/api/client';
import { getPresences, getUserProfile } from '@/messaging/api/people';
import { getPreferences, updatePreferences } from '@/preferences/preferencesApi';
import { fetchCurrentUser } from '@/session/fetchCurrentUser';
import { connectTestSocket, createTestDialog, nextEvent } from '@/testing/conversations';
import { hugePicture } from '@/testing/hugePicture';
import { registerTestAccount, testPassword } from '@/testing/people';
import { controlServer, enterFreshWorld } from '@/testing/world';

beforeEach(enterFreshWorld);

test('an account is deleted only with its own password', async () => {
  const peter = await registerTestAccount({ username: 'peter' });
  // Peter's password is right, but the proof belongs to his account. Once Mary has registered, she
  // is the one signed in, so using it must fail with 403.
  const stolen = await proveForDeletion('peter', testPassword);
  const mary = await registerTestAccount({ username: 'mary' });
  await expect(deleteAccount(stolen.M1hex, stolen.deleteSessionId)).rejects.toMatchObject({
    status: 403,
  });
  // Asking for a proof with a wrong password still succeeds; only the deletion that uses it is
  // refused.
  const wrong = await proveForDeletion('mary', 'a wrong guess');
  await expect(deleteAccount(wrong.M1hex, wrong.deleteSessionId)).rejects.toMatchObject({
    status: 403,
  });
  const { M1hex, deleteSessionId } = await proveForDeletion('mary', testPassword);
  await deleteAccount(M1hex, deleteSessionId);
  // Three traces of the account are checked: the session has ended, the right password no longer
  // signs in, and others cannot find the profile. The last check needs Peter, because Mary can no
  // longer ask.
  await expect(fetchCurrentUser()).rejects.toMatchObject({ status: 401 });
  await expect(loginWithPassword('mary', testPassword)).rejects.toMatchObject({ status: 401 });
  await controlServer({ actAs: peter.id });
  await expect(getUserProfile(mary.id)).rejects.toMatchObject({ status: 404 });
});

test('preferences are merged field by field', async () => {
  await registerTestAccount();
  expect(await getPreferences()).toEqual({});
  await updatePreferences({ chat: { archivedDialogIds: [4], enterSends: true } });
  // The second update names only enterSends within chat, so archivedDialogIds must survive from
  // the first one. A merge of the top level alone would lose it.
  const stored = await updatePreferences({
    chat: { enterSends: false },
    privacy: { lastSeen: 'nobody' },
  });
  expect(stored).toEqual({
    chat: { archivedDialogIds: [4], enterSends: false },
    privacy: { lastSeen: 'nobody' },
  });
  expect(await getPreferences()).toEqual(stored);
});

test('a picture that would stop the pages of others is refused', async () => {
  await registerTestAccount({ username: 'mary' });
  const upload = async (side: number, kind: 'avatar' | 'banner') =>
    postProfileImage(new File([await hugePicture(side)], 'me.png', { type: 'image/png' }), kind);
  // The same side of 2100 is too much for an avatar but fine for a banner, so the limit depends on
  // the kind of picture. A banner has its own limit, somewhere below 8300.
  await expect(upload(2100, 'avatar')).rejects.toMatchObject({ status: 413 });
  await upload(2100, 'banner');
  await expect(upload(8300, 'banner')).rejects.toMatchObject({ status: 413 });
});

test('a profile keeps what was written, and hides it from whom its owner says', async () => {
  const peter = await registerTestAccount({ username: 'peter' });
  const mary = await registerTestAccount({ username: 'mary', displayName: 'Mary' });
  const picture = new File([new Uint8Array([1, 2, 3])], 'me.png', { type: 'image/png' });
  const avatarUrl = (await postProfileImage(picture, 'avatar'))?.url ?? '';
  await updateProfile({ bio: 'Hello', website: 'example.org', accentColor: '#3366ff' });
  // An empty string clears a field, which then reads as null, while fields that are not named,
  // here bio and accentColor, keep their values.
  await updateProfile({ website: '', displayName: '' });
  expect(await getProfile()).toMatchObject({
    displayName: null,
    avatarUrl,
    bio: 'Hello',
    website: null,
    accentColor: '#3366ff',
  });
  // The value holds characters that would end a CSS declaration and its rule, so it must not be
  // stored as a colour.
  await expect(updateProfile({ accentColor: 'red;}' })).rejects.toMatchObject({ status: 400 });

  // Switches back to Mary after looking, because the updates between the looks must be hers.
  const seenByPeter = async () => {
    await controlServer({ actAs: peter.id });
    const { bio, avatarUrl } = await getUserProfile(mary.id);
    await controlServer({ actAs: mary.id });
    return { bio, avatarUrl };
  };
  expect(await seenByPeter()).toEqual({ bio: 'Hello', avatarUrl });
  // Peter is not yet among Mary's contacts, so 'contacts' hides the bio from him just as 'nobody'
  // hides the photo. Mary herself still sees both.
  await updatePreferences({ privacy: { bio: 'contacts', profilePhoto: 'nobody' } });
  expect(await seenByPeter()).toEqual({ bio: null, avatarUrl: null });
  expect(await getUserProfile(mary.id)).toMatchObject({ bio: 'Hello', avatarUrl });
  // What counts is whom the owner has added: once Mary adds Peter, her bio comes back to him, but
  // the photo stays hidden.
  await apiPost('/api/chat/contacts', { userId: peter.id, alias: 'Pete' });
  expect(await seenByPeter()).toEqual({ bio: 'Hello', avatarUrl: null });
});

test('pictures come back as they were, and nothing else is taken', async () => {
  await registerTestAccount();
  const bytes = crypto.getRandomValues(new Uint8Array(60_000));
  // The file is the random bytes followed by zeros up to the wanted size, so size must not be less
  // than 60,000.
  const upload = (type: string, size = bytes.length) =>
    postProfileImage(
      new File([bytes, new Uint8Array(size - bytes.length)], 'me', { type }),
      'banner',
    );
  const first = (await upload('image/webp'))?.url ?? '';
  const response = await fetch(first);
  expect(response.headers.get('Content-Type')).toBe('image/webp');
  expect(new Uint8Array(await response.arrayBuffer())).toEqual(bytes);

  await expect(upload('image/svg+xml')).rejects.toMatchObject({ status: 400 });
  await expect(upload('image/png', 11 * 1024 * 1024)).rejects.toMatchObject({ status: 413 });
  // A new banner replaces the old one, whose address must then answer 404. The fetch bypasses the
  // browser's cache, which could otherwise still supply the first picture.
  await upload('image/png');
  expect((await fetch(first, { cache: 'no-store' })).status).toBe(404);
});

test('presence is told to those who share a conversation, unless it is hidden', async () => {
  const mary = await registerTestAccount();
  const peter = await registerTestAccount();
  const stranger = await registerTestAccount();
  await createTestDialog(peter.id, mary.id);
  const peters = await connectTestSocket(peter.id);
  const strangers = await connectTestSocket(stranger.id);
  const heard = vi.fn();
  strangers.on('presence_update', heard);
  const seenByPeter = async () => {
    await controlServer({ actAs: peter.id });
    return getPresences();
  };

  // Listening starts before Mary connects, as her event could otherwise arrive unheard.
  const online = nextEvent(peters, 'presence_update');
  const marys = await connectTestSocket(mary.id);
  const seen = { userId: mary.id, isOnline: true, lastSeenAt: expect.any(String) };
  expect(await online).toEqual(seen);
  expect(await seenByPeter()).toEqual([seen]);

  // Whoever has the app open hears of every change of what they may see.
  const hidden = { userId: mary.id, isOnline: false, lastSeenAt: null };
  // Makes a change as Mary and returns the next event that reaches Peter. The wait is set up
  // before the change for the same reason as above.
  const told = async (change: () => Promise<unknown>) => {
    await controlServer({ actAs: mary.id });
    const update = nextEvent(peters, 'presence_update');
    await change();
    return update;
  };
  // With no contact between them, 'contacts' makes Mary look offline to Peter although her socket
  // is open. Adding him shows her online again, while lastSeen stays null because it is set to
  // 'nobody'.
  const privacy = { lastSeen: 'nobody', onlineStatus: 'contacts' } as const;
  expect(await told(() => updatePreferences({ privacy }))).toEqual(hidden);
  expect(await seenByPeter()).toEqual([hidden]);
  const contact = { userId: peter.id, alias: 'Pete' };
  const shown = { ...hidden, isOnline: true };
  expect(await told(() => apiPost('/api/chat/contacts', contact))).toEqual(shown);
  expect(await told(() => apiDelete(`/api/chat/contacts/${peter.id}`))).toEqual(hidden);
  // Checked at the end, so it covers the connection and all three changes after it.
  expect(heard).not.toHaveBeenCalled();
  for (const socket of [marys, peters, strangers]) socket.disconnect();
});
