/*
 * Checks what a change of session does to the data on the device: settings, keys scoped to an
 * account, sealed drafts and the cached user. The tests drive the real auth store, whose actions
 * run the registered account hooks before they change the state. Some of that work ends later, so
 * its results are polled.
 */
import { beforeEach, expect, test } from 'vitest';
import type { CurrentUser } from '@/contract/users';
import { useChatUiStore } from '@/messaging/drafts/chatUiStore';
import { loadComposerDrafts, persistComposerDraft } from '@/messaging/drafts/draftRecords';
import { useChatPrefsStore } from '@/preferences/chatPrefsStore';
import { accountScopedKey } from '@/preferences/localState';
import { useAuthStore } from './authStore';
import { readCachedUser, writeCachedUser } from './cachedUser';

const user = (id: number): CurrentUser => ({
  id,
  username: `user${id}`,
  displayName: null,
  avatarUrl: null,
  email: null,
  emailVerified: false,
  platformRole: 'user',
});

const auth = () => useAuthStore.getState();
const MARKER = 'osmire.local-state.account';
const LAST_ROUTE = 'osmire.last-route';

// Signing out comes first, since it may touch the storage itself; clearing afterwards leaves
// neither marker nor cached user.
beforeEach(() => {
  auth().setUnauthenticated();
  localStorage.clear();
});

/** What a signed-in account leaves behind: one setting, one scoped key, one sealed draft. */
async function leaveTraces(userId: number): Promise<void> {
  // Differs from the value after a reset, so a lost setting shows.
  useChatPrefsStore.getState().setEnterSends(true);
  localStorage.setItem(accountScopedKey(LAST_ROUTE, userId), '/chat/5');
  await persistComposerDraft(userId, 5, 'half a sentence');
}

async function traces(userId: number) {
  return {
    setting: useChatPrefsStore.getState().enterSends,
    scopedKey: localStorage.getItem(accountScopedKey(LAST_ROUTE, userId)) !== null,
    draft: (await loadComposerDrafts(userId)).size === 1,
  };
}

// Drafts are deleted behind the scenes, so every case has an account of its own.
let lastId = 100;

// `marked` and `cached` say how the device knows the owner of its data: by the marker or by the
// cached user. In `markerAfter`, "same" stands for the id of the row's account and null for a
// removed marker.
test.each([
  {
    event: 'the same account again',
    marked: true,
    act: (id: number) => auth().setAuthenticated(user(id)),
    kept: { setting: true, scopedKey: true, draft: true },
    markerAfter: 'same',
  },
  {
    event: 'another account',
    marked: true,
    // The scoped key may stay, because its name holds the old id and the new account does not read
    // it.
    act: () => auth().setAuthenticated(user(999)),
    kept: { setting: false, scopedKey: true, draft: false },
    markerAfter: '999',
  },
  {
    event: 'the known account on a device without marker',
    cached: true,
    act: (id: number) => auth().setAuthenticated(user(id)),
    kept: { setting: true, scopedKey: true, draft: true },
    markerAfter: 'same',
  },
  {
    event: 'an account that the device does not know',
    // Nothing tells whose setting this is, so it goes. The key and the draft are stored under the
    // id and remain.
    act: (id: number) => auth().setAuthenticated(user(id)),
    kept: { setting: false, scopedKey: true, draft: true },
    markerAfter: 'same',
  },
  {
    event: 'an expired session of the known account',
    marked: true,
    cached: true,
    // Nobody is signed in within the store at this point, so the id to clean up after comes from
    // the cached user.
    act: () => auth().setUnauthenticated(),
    kept: { setting: false, scopedKey: false, draft: false },
    markerAfter: null,
  },
])('$event keeps and removes what belongs to the account', async (row) => {
  lastId += 1;
  const id = lastId;
  await leaveTraces(id);
  if (row.marked) localStorage.setItem(MARKER, String(id));
  if (row.cached) writeCachedUser(user(id));
  row.act(id);
  await expect.poll(() => traces(id)).toEqual(row.kept);
  expect(localStorage.getItem(MARKER)).toBe(row.markerAfter === 'same' ? `${id}` : row.markerAfter);
});

test('entries of an earlier version move to the account that they belonged to', () => {
  // Names the owner of the unscoped entry. `setAuthenticated` binds the account before it writes
  // the cache, so the earlier user can still be read then.
  writeCachedUser(user(7));
  localStorage.setItem(LAST_ROUTE, '/settings');
  auth().setAuthenticated(user(7));
  expect(localStorage.getItem(accountScopedKey(LAST_ROUTE, 7))).toBe('/settings');
  expect(localStorage.getItem(LAST_ROUTE)).toBeNull();
});

test('the session version rises with every change of the session, not of the profile', () => {
  const start = auth().sessionVersion;
  auth().setAuthenticated(user(7));
  auth().setUser({ ...user(7), displayName: 'Mina' });
  // The sign-in adds one and `setUser` nothing; invalidating and signing out below add one each,
  // which makes three.
  expect(auth().sessionVersion).toBe(start + 1);
  expect(readCachedUser()?.displayName).toBe('Mina');
  auth().invalidateSession();
  auth().setUnauthenticated();
  expect(auth()).toMatchObject({ sessionVersion: start + 3, status: 'unauthenticated' });
  expect(readCachedUser()).toBeNull();
});

test.each([0, -3, 2.5])('an account with the id %s is refused, and nothing changes', (id) => {
  auth().setAuthenticated(user(7));
  const before = auth();
  expect(() => before.setAuthenticated(user(id))).toThrow('Invalid account ID');
  // Compares the state object itself: an update would have put a new one in its place.
  expect(auth()).toBe(before);
});

// In turn: an id that is a string, an id of zero, a missing username, broken JSON, and valid JSON
// that is no object.
test.each(['{"id":"7","username":"a"}', '{"id":0,"username":"a"}', '{"id":7}', '{', 'null'])(
  'the damaged cached user %s reads as none',
  (stored) => {
    localStorage.setItem('osmire.user', stored);
    expect(readCachedUser()).toBeNull();
  },
);

test('a stored draft that arrives late stands before what has been typed meanwhile', async () => {
  await persistComposerDraft(11, 1, 'stored');
  await persistComposerDraft(11, 2, 'stored');
  await persistComposerDraft(11, 3, 'stored');
  // Signing in starts loading the drafts but does not wait for them, so the typing below comes
  // before the stored words.
  auth().setAuthenticated(user(11));
  const { setDraft, clearDraft } = useChatUiStore.getState();
  setDraft(2, 'typed');
  // Sent: the stored words were not part of it.
  setDraft(3, 'typed');
  clearDraft(3);
  const all = { 1: 'stored', 2: 'stored\ntyped', 3: 'stored' };
  await expect.poll(() => useChatUiStore.getState().drafts).toEqual(all);
  // The joined text must reach the storage too, or the next start would bring back the old words.
  const sealed = async () => Object.fromEntries(await loadComposerDrafts(11));
  await expect.poll(sealed).toEqual(all);
});
