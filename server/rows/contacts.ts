import { defineTable } from '../tables.ts';
import type { World } from '../world.ts';

/** A person saved by `ownerId` under a name of their own. */
export interface ContactRow {
  ownerId: number;
  userId: number;
  alias: string;
}

export const contactsTable = defineTable<ContactRow>('contacts');

export function contactKey(ownerId: number, userId: number): string {
  return `${ownerId}:${userId}`;
}

/** The name under which `ownerId` saved this person; undefined: not a contact. */
export function contactAlias(world: World, ownerId: number, userId: number): string | undefined {
  return world.table(contactsTable).get(contactKey(ownerId, userId))?.alias;
}

export function contactsOf(world: World, ownerId: number): ContactRow[] {
  return world.table(contactsTable).filter((contact) => contact.ownerId === ownerId);
}
