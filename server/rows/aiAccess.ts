import { defineTable } from '../tables.ts';
import type { World } from '../world.ts';
import { whenAccountDeleted } from './users.ts';

/** What staff decided about an account and AI. */
interface AiAccessRow {
  userId: number;
  granted: boolean;
  decidedAt: string;
  decidedById: number;
  note: string | null;
}

export const aiAccessTable = defineTable<AiAccessRow>('aiAccess');

/** Everybody may use the assistant of this server, until staff take it away. */
export function hasAiAccess(world: World, userId: number): boolean {
  return world.table(aiAccessTable).get(userId)?.granted ?? true;
}

export function decideAiAccess(
  world: World,
  userId: number,
  decision: Pick<AiAccessRow, 'granted' | 'decidedById' | 'note'>,
): void {
  world.table(aiAccessTable).set(userId, { userId, decidedAt: world.isoNow(), ...decision });
}

whenAccountDeleted((world, userId) => {
  world.table(aiAccessTable).delete(userId);
});
