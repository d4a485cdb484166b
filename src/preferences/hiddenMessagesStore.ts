/*
 * Keeps a set of message ids in memory and, as a JSON array, in storage. Hiding one and merging
 * many take the same path, which only adds; clear alone removes ids, from both places.
 */
import { create } from 'zustand';
import { isPositiveId } from '@/lib/ids';
import { safeStorage } from '@/lib/storage';

const STORAGE_KEY = 'osmire.hidden.v1';

interface HiddenMessagesState {
  hidden: ReadonlySet<number>;
  hide: (messageId: number) => void;
  merge: (messageIds: readonly number[]) => void;
  clear: () => void;
}

/**
 * Missing or unreadable storage gives an empty set, and entries that are no positive ids are
 * dropped.
 */
function readHidden(): ReadonlySet<number> {
  try {
    const ids: unknown = JSON.parse(safeStorage.get(STORAGE_KEY) ?? '[]');
    return new Set(Array.isArray(ids) ? ids.filter(isPositiveId) : []);
  } catch {
    return new Set();
  }
}

/** Messages that this person removed for themselves only. */
export const useHiddenMessagesStore = create<HiddenMessagesState>()((set, get) => {
  const add = (messageIds: readonly number[]) => {
    const { hidden } = get();
    // Without a new id the set stays the same object, so nothing is written and no subscriber is
    // told.
    if (messageIds.every((id) => hidden.has(id))) return;
    // Another tab may have hidden others, which would come back with the next start.
    const next = new Set([...readHidden(), ...hidden, ...messageIds]);
    safeStorage.set(STORAGE_KEY, JSON.stringify([...next]));
    set({ hidden: next });
  };
  return {
    hidden: readHidden(),
    hide: (messageId) => add([messageId]),
    merge: add,
    clear: () => {
      safeStorage.remove(STORAGE_KEY);
      set({ hidden: new Set() });
    },
  };
});
