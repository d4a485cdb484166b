import { randomBytes } from 'node:crypto';
import { defineTable } from './tables.ts';
import type { World } from './world.ts';

export interface SessionRow {
  id: string;
  userId: number;
  createdAt: number;
  /** When the password was last proven in this session; protected calls want a recent proof. */
  provenAt: number;
}

export const SESSION_COOKIE = 'osmire_session';
export const SESSION_SECONDS = 90 * 24 * 3600;
const sessionsTable = defineTable<SessionRow>('sessions');

export function openSession(world: World, userId: number): SessionRow {
  const id = randomBytes(32).toString('base64url');
  const now = world.now();
  return world.table(sessionsTable).set(id, { id, userId, createdAt: now, provenAt: now });
}

export function findSession(world: World, id: string | undefined): SessionRow | undefined {
  if (id === undefined) return undefined;
  const session = world.table(sessionsTable).get(id);
  if (session === undefined) return undefined;
  if (world.now() - session.createdAt <= SESSION_SECONDS * 1000) return session;
  endSession(world, id);
  return undefined;
}

export function markProven(world: World, session: SessionRow): void {
  world.table(sessionsTable).set(session.id, { ...session, provenAt: world.now() });
}

export function endSession(world: World, id: string): void {
  world.table(sessionsTable).delete(id);
  world.hub.disconnect({ sessionId: id });
}

export function endAllSessions(world: World, userId: number): void {
  world.table(sessionsTable).deleteWhere((session) => session.userId === userId);
  world.hub.disconnect({ userId });
}
