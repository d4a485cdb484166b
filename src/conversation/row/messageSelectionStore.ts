import { create } from 'zustand';
import { toggled } from '@/lib/toggled';
import { whenAccountLeaves } from '@/session/accounts';

interface MessageSelectionState {
  active: boolean;
  /** In the order of selecting. */
  ids: readonly number[];
  /** Begins with this one alone. */
  start: (id: number) => void;
  /** Without any message left, selecting is over. */
  toggle: (id: number) => void;
  clear: () => void;
}

const nothing = { active: false, ids: [] };

export const useMessageSelectionStore = create<MessageSelectionState>()((set) => ({
  ...nothing,
  start: (id) => set({ active: true, ids: [id] }),
  toggle: (id) =>
    set(({ active, ids }) => {
      const next = toggled(ids, id);
      return next.length > 0 ? { active, ids: next } : nothing;
    }),
  clear: () => set(nothing),
}));

whenAccountLeaves(() => useMessageSelectionStore.getState().clear());
