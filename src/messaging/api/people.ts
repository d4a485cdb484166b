/*
 * Searches people and reads or changes contacts, profiles and presences. The readings take one
 * field out of the answer, and the changes to contacts are repeated when needed. The search is the
 * one reading here that is asked again by itself.
 */
import { answerField } from '@/api/answerField';
import { askAgain, repeatIfLost, repeatRemoval } from '@/api/askAgain';
import { apiDelete, apiGet, apiPost } from '@/api/client';
import type { Contact, Presence, UserProfile, UserSearchHit } from '@/contract/users';

const CHAT = '/api/chat';

export function searchUsers(query: string, signal?: AbortSignal): Promise<UserSearchHit[]> {
  // Encoded so that signs such as & or # in a typed name do not cut the search short.
  const path = `${CHAT}/users/search?q=${encodeURIComponent(query)}`;
  // Nothing else would ask before somebody types another name.
  return askAgain(() => answerField(apiGet(path, { signal }), 'users'));
}

export function getContacts(): Promise<Contact[]> {
  return answerField(apiGet(`${CHAT}/contacts`), 'contacts');
}

/** Adds a contact or gives it another name. */
export function saveContact(body: { userId: number; alias: string }): Promise<unknown> {
  // Adding and renaming are the same request, so a repeat sends the same alias for the same
  // person.
  return repeatIfLost(() => apiPost(`${CHAT}/contacts`, body));
}

export function deleteContact(contactId: number): Promise<unknown> {
  return repeatRemoval(() => apiDelete(`${CHAT}/contacts/${contactId}`));
}

export function getUserProfile(userId: number, signal?: AbortSignal): Promise<UserProfile> {
  const path = `/api/user/profile/${userId}`;
  return answerField(apiGet(path, { signal }), 'profile');
}

export function getPresences(): Promise<Presence[]> {
  return answerField(apiGet('/api/user/presence'), 'presences');
}
