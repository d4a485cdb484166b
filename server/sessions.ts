import { createHash, randomBytes } from 'node:crypto';
import { defineTable, type Index } from './tables.ts';
import type { World } from './world.ts';

export interface SessionRow {
  id: string;
  userId: number;
  createdAt: number;
  /** When the password was last proven in this session; protected calls want a recent proof. */
  provenAt: number;
  /** Where it is, once that device has registered itself: all names that it has given, since a thief may change them. */
  deviceIds?: string[];
  /** Devices that were removed while nobody knew where it is: it ends when it turns out to be on one of them. */
  removedIds?: string[];
}

export const SESSION_SECONDS = 90 * 24 * 3600;
const sessionsTable = defineTable<SessionRow>('sessions');
const byUser: Index<SessionRow> = (session) => session.userId;

/** Names a session to whom its id would sign in. */
export const sessionTag = ({ id }: Pick<SessionRow, 'id'>): string =>
  createHash('sha256').update(id).digest('base64url');
const byTag: Index<SessionRow> = sessionTag;

export function isTagOfSession(world: World, tag: string): boolean {
  return world.table(sessionsTable).where(byTag, tag).length > 0;
}

type SessionEnd = (world: World, tag: string) => void;
const endings = new Set<SessionEnd>();

/** For lines of their own, which the end of a session would leave open. */
export function whenSessionEnds(finish: SessionEnd): void {
  endings.add(finish);
}

/** `withPassword`: the password has just been proven, which a passkey does not do. */
export function openSession(world: World, userId: number, withPassword = true): SessionRow {
  const id = randomBytes(32).toString('base64url');
  const createdAt = world.now();
  const provenAt = withPassword ? createdAt : 0;
  return world.table(sessionsTable).set(id, { id, userId, createdAt, provenAt });
}

export function findSession(world: World, id: string | undefined): SessionRow | undefined {
  if (id === undefined) return undefined;
  const session = world.table(sessionsTable).get(id);
  if (session === undefined) return undefined;
  if (world.now() - session.createdAt <= SESSION_SECONDS * 1000) return session;
  endSession(world, id);
  return undefined;
}

export function markProven(world: World, id: string): void {
  const session = world.table(sessionsTable).get(id);
  // It may have been ended while the proof was on its way.
  if (session === undefined) return;
  world.table(sessionsTable).set(id, { ...session, provenAt: world.now() });
}

/** False when the session may not go on there. */
export function noteDevice(world: World, id: string, deviceId: string): boolean {
  const session = findSession(world, id);
  if (session === undefined) return false;
  if (session.removedIds?.includes(deviceId)) {
    endSession(world, id);
    return false;
  }
  const deviceIds = [...new Set(session.deviceIds).add(deviceId)];
  world.table(sessionsTable).set(id, { ...session, deviceIds });
  return true;
}

export function endSession(world: World, id: string): void {
  world.table(sessionsTable).delete(id);
  world.hub.disconnect({ sessionId: id });
  for (const finish of endings) finish(world, sessionTag({ id }));
}

export function endAllSessions(world: World, userId: number, exceptId?: string): void {
  for (const { id } of world.table(sessionsTable).where(byUser, userId)) {
    if (id !== exceptId) endSession(world, id);
  }
}

/** All but the one that asks for it. */
export function endSessionsOn(world: World, deviceId: string, { id, userId }: SessionRow): void {
  const others = world.table(sessionsTable).where(byUser, userId);
  for (const session of others.filter((other) => other.id !== id)) {
    const { deviceIds, removedIds = [] } = session;
    if (deviceIds?.includes(deviceId)) endSession(world, session.id);
    else if (deviceIds === undefined) {
      const marked = { ...session, removedIds: [...removedIds, deviceId] };
      world.table(sessionsTable).set(session.id, marked);
    }
  }
}
