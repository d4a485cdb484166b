/*
 * Holds which accounts may use AI, keyed by user id: that a row exists is the permission itself,
 * and deleting the account removes it.
 */
import { defineTable } from '../tables.ts';
import type { World } from '../world.ts';
import { whenAccountDeleted } from './users.ts';

/** That staff let this account use AI. */
export interface AiAccessRow {
  userId: number;
  grantedAt: string;
  grantedById: number;
  note: string | null;
}

export const aiAccessTable = defineTable<AiAccessRow>('aiAccess');

export function hasAiAccess(world: World, userId: number): boolean {
  return world.table(aiAccessTable).has(userId);
}

whenAccountDeleted((world, userId) => {
  world.table(aiAccessTable).delete(userId);
});
