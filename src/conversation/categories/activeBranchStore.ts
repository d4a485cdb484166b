import { create } from 'zustand';
import { useMessageStore } from '@/messaging/store/messageStore';
import { whenAccountLeaves } from '@/session/accounts';

export interface ActiveBranch {
  categoryId: string;
  /** The newest message that was loaded when the branch was chosen: later ones show in it too. */
  since: number;
}

interface ActiveBranchState {
  /** By conversation. Without a branch, all messages show. */
  active: Readonly<Record<number, ActiveBranch | null>>;
  setActive: (dialogId: number, categoryId?: string | null, since?: number) => void;
  clear: (dialogId: number) => void;
}

export const useActiveBranchStore = create<ActiveBranchState>()((set) => ({
  active: {},
  setActive: (dialogId, categoryId, since = 0) =>
    set(({ active }) => ({
      active: { ...active, [dialogId]: categoryId ? { categoryId, since } : null },
    })),
  clear: (dialogId) => set(({ active: { [dialogId]: _, ...active } }) => ({ active })),
}));

whenAccountLeaves(() => useActiveBranchStore.setState({ active: {} }));

/** 0 when no stored message is loaded: what only this device has is numbered below that. */
export function latestLoadedMessageId(dialogId: number): number {
  const items = useMessageStore.getState().byDialog[dialogId]?.items ?? [];
  return items.reduce((latest, { id }) => Math.max(latest, id), 0);
}

/** Shows one branch: its messages, and what is said from now on. Without a category, all messages. */
export function showBranch(dialogId: number, categoryId: string | null): void {
  const since = categoryId === null ? 0 : latestLoadedMessageId(dialogId);
  useActiveBranchStore.getState().setActive(dialogId, categoryId, since);
}
