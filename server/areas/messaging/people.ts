/*
 * Gives a name to show for any user id, with a fixed placeholder for accounts that no longer
 * exist.
 */
import type { World } from '../../world.ts';
import { findUser, type PlatformRole, type UserRow } from '../users.ts';

/** An account that is gone leaves its messages behind in groups. */
const nobody = {
  username: 'deleted',
  displayName: 'Deleted account',
  avatarUrl: null,
  platformRole: 'user' as PlatformRole,
};

export function personOf(world: World, userId: number): UserRow | typeof nobody {
  return findUser(world, userId) ?? nobody;
}

export function displayNameOf(world: World, userId: number): string {
  const person = personOf(world, userId);
  // An empty display name counts as missing here, which ?? would let through.
  return person.displayName || person.username;
}
