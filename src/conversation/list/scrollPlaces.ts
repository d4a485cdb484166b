import { isRecord } from '@/lib/isRecord';
import { safeStorage } from '@/lib/storage';
import { accountScopedKey } from '@/preferences/localState';
import type { ScrollAnchor } from './scrollAnchor';

const KEPT = 50;

const storageKey = (userId: number) => accountScopedKey('osmire.scroll-places', userId);

/** By conversation; those that were read last come last. */
function storedPlaces(userId: number): [dialogId: number, place: ScrollAnchor][] {
  try {
    const stored: unknown = JSON.parse(safeStorage.get(storageKey(userId)) ?? '[]');
    return Array.isArray(stored) ? stored.filter((entry) => isRecord(entry?.[1])) : [];
  } catch {
    return [];
  }
}

/** Where somebody stopped reading, as a message and its offset: a distance would be wrong with the next message. */
export function readScrollPlace(userId: number, dialogId: number): ScrollAnchor | null {
  const place = storedPlaces(userId).find(([id]) => id === dialogId)?.[1];
  return place && typeof place.id === 'string' && typeof place.offset === 'number' ? place : null;
}

/** Null stands for the newest message, where every conversation begins. */
export function saveScrollPlace(
  userId: number,
  dialogId: number,
  place: ScrollAnchor | null,
): void {
  const others = storedPlaces(userId).filter(([id]) => id !== dialogId);
  const places = place === null ? others : [...others, [dialogId, place] as const];
  safeStorage.set(storageKey(userId), JSON.stringify(places.slice(-KEPT)));
}
