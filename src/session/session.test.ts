/*
 * Takes one account through a profile change, a switch in another tab, a new sign-in and an
 * invalidation, all on the shared auth store.
 */
import { expect, test } from 'vitest';
import type { CurrentUser } from '@/contract/users';
import { useAuthStore } from './authStore';
import { currentSession, requireSession } from './session';

const mina = { id: 21, username: 'mina' } as CurrentUser;
const auth = () => useAuthStore.getState();

test('a session lives until its account leaves, in this tab or another one', () => {
  auth().setAuthenticated(mina);
  const session = currentSession();
  auth().setAuthenticated({ ...mina, displayName: 'Mina' });
  // The id is the same, so the session object is kept, and its user getter picks up the new
  // profile.
  expect(currentSession()).toBe(session);
  expect(session).toMatchObject({ ended: { aborted: false }, user: { displayName: 'Mina' } });
  expect(requireSession(mina.id)).toBe(session);

  // The news of another tab may come late; what is written for the account does not wait for it.
  localStorage.setItem('osmire.user', JSON.stringify({ ...mina, id: 22 }));
  // Storage already names 22 instead of 21, and requireSession reads it directly. The session
  // itself ends only with the event.
  expect(() => requireSession(mina.id)).toThrow('Not signed in.');
  expect(session?.ended.aborted).toBe(false);
  // Sent by hand, because a browser does not tell the page that wrote.
  window.dispatchEvent(new StorageEvent('storage', { key: 'osmire.user' }));
  expect([session?.ended.aborted, currentSession()]).toEqual([true, null]);

  auth().setAuthenticated(mina);
  const next = currentSession();
  expect(next?.ended.aborted).toBe(false);
  auth().invalidateSession();
  expect([next?.ended.aborted, currentSession()]).toEqual([true, null]);
});
