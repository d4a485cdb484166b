import type { PlatformRole } from '../../src/contract/users.ts';
import type { World } from '../world.ts';
import { avatarFor } from './privacy.ts';
import { findUser, type UserRow } from './users.ts';

/** An account that is gone leaves its messages behind in groups. */
const nobody = {
  username: 'deleted',
  displayName: 'Deleted account',
  avatarUrl: null,
  platformRole: 'user' as PlatformRole,
};

/** Owns the boards of the bots that come with the server. */
const server = { ...nobody, username: 'osmire', displayName: 'Osmire' };

export function personOf(world: World, userId: number): UserRow | typeof nobody {
  return findUser(world, userId) ?? (userId === 0 ? server : nobody);
}

export function displayNameOf(world: World, userId: number): string {
  const person = personOf(world, userId);
  return person.displayName || person.username;
}

/** Null also when the person does not show it to this viewer. */
export function avatarOf(world: World, userId: number, viewerId: number): string | null {
  const user = findUser(world, userId);
  return user === undefined ? null : avatarFor(world, user, viewerId);
}
