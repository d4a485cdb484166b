import { createJSONStorage, type PersistStorage } from 'zustand/middleware';
import { isRecord } from './isRecord';
import { safeStorage } from './storage';

/**
 * For zustand's `persist`: a write that fails leaves memory ahead of storage, instead of throwing. `persist` writes
 * after every call, also when nothing has changed, which would undo what another tab has just stored.
 */
export function storedState<S>(): PersistStorage<S> | undefined {
  let known: string | null = null;
  return createJSONStorage<S>(() => ({
    getItem: (key) => {
      known = safeStorage.get(key);
      return known;
    },
    setItem: (key, value) => {
      if (value !== known && safeStorage.set(key, value)) known = value;
    },
    removeItem: safeStorage.remove,
  }));
}

function isSameKind(stored: unknown, fallback: unknown): boolean {
  // Null stands for "not set" where a number or a text may follow.
  if (fallback === null) return stored === null || typeof stored !== 'object';
  return isRecord(fallback) ? isRecord(stored) : typeof stored === typeof fallback;
}

/** The fields of a stored record that still have the kind of their default; the rest keep the default. */
export function storedFields<S extends object>(defaults: S, stored: unknown): S {
  if (!isRecord(stored)) return defaults;
  const kept = Object.entries(defaults).map(([key, fallback]) => [
    key,
    Object.hasOwn(stored, key) && isSameKind(stored[key], fallback) ? stored[key] : fallback,
  ]);
  return Object.fromEntries(kept) as S;
}

/** The state itself when the patch changes nothing, so that the store notifies nobody. */
export function patchState<S extends object>(state: S, patch: Partial<S>): S | Partial<S> {
  const changes = (Object.keys(patch) as (keyof S)[]).some(
    (key) => !Object.is(state[key], patch[key]),
  );
  return changes ? patch : state;
}
