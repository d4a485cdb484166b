import type { Presence } from '../../src/contract/users.ts';
import { isRecord } from '../../src/lib/isRecord.ts';
import { addUserChange } from '../journal.ts';
import { defineTable } from '../tables.ts';
import type { World } from '../world.ts';
import { contactAlias } from './contacts.ts';
import { findUser, type UserRow } from './users.ts';

type Preferences = Record<string, unknown>;

export const preferencesTable = defineTable<Preferences>('preferences');

type AudienceChoice = 'lastSeen' | 'onlineStatus' | 'bio' | 'profilePhoto';
type SwitchChoice = 'readReceipts' | 'typingIndicators';

function privacyOf(world: World, userId: number): Record<string, unknown> {
  const stored = world.table(preferencesTable).get(userId)?.privacy;
  return isRecord(stored) ? stored : {};
}

/** Whether the viewer belongs to the audience that `ownerId` chose. "contacts": people saved by the owner. */
export function maySee(
  world: World,
  ownerId: number,
  viewerId: number,
  choice: AudienceChoice,
): boolean {
  if (ownerId === viewerId) return true;
  const audience = privacyOf(world, ownerId)[choice];
  if (audience === 'nobody') return false;
  return audience !== 'contacts' || contactAlias(world, ownerId, viewerId) !== undefined;
}

/** Whether this account lets others know that it types, or what it has read. */
export function hasSwitchedOn(world: World, userId: number, choice: SwitchChoice): boolean {
  return privacyOf(world, userId)[choice] !== false;
}

export function presenceFor(world: World, user: UserRow, viewerId: number): Presence {
  return {
    userId: user.id,
    isOnline: world.hub.isOnline(user.id) && maySee(world, user.id, viewerId, 'onlineStatus'),
    lastSeenAt: maySee(world, user.id, viewerId, 'lastSeen') ? user.lastSeenAt : null,
  };
}

export function avatarFor(world: World, user: UserRow, viewerId: number): string | null {
  return maySee(world, user.id, viewerId, 'profilePhoto') ? user.avatarUrl : null;
}

/** What somebody lets these people see has changed, also for those who have been told otherwise since they connected. */
export function tellWhatIsShown(world: World, userId: number, viewerIds: Iterable<number>): void {
  const user = findUser(world, userId);
  const viewers = [...viewerIds];
  if (user === undefined || viewers.length === 0) return;
  addUserChange(world, userId, viewers);
  for (const viewerId of viewers) {
    world.hub.toUser(viewerId, 'presence_update', presenceFor(world, user, viewerId));
  }
}

export function showsMoreToContacts(world: World, userId: number): boolean {
  return Object.values(privacyOf(world, userId)).includes('contacts');
}
