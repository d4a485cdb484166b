import type { Removal } from './withoutForgotten';

/** What goes within this time is taken out in one write: each one seals all that is remembered. */
export const GATHER = 3000;

/** Without a removal, AI may read less than before. */
type Listener = (userId: number, removal: Removal | null) => void;

/** Reading takes a while: what is taken away meanwhile must not come back with it. */
const told: { userId: number; at: number; removal: Removal }[] = [];
const listeners: Listener[] = [];

export function hearRemovals(listener: Listener): void {
  listeners.push(listener);
}

export function tellRemoval(userId: number | null, removal: Removal | null): void {
  if (userId === null) return;
  if (removal !== null) told.push({ userId, at: Date.now(), removal });
  for (const hear of listeners) hear(userId, removal);
}

/** What may still be in something of this account that was read, or stored, at that time. */
export const removedSince = (userId: number, time: number): Removal[] =>
  told.filter((each) => each.userId === userId && each.at >= time).map(({ removal }) => removal);
