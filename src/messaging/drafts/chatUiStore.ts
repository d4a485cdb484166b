/*
 * Holds what the chat screens share while the page lives: drafts by conversation, the chosen
 * folder, the scroll position, the targets of the composer, the right panel and files that wait.
 * The store itself writes nothing to the device. A draft that somebody types goes through
 * `setDraft`, which shows it and hands it to the queue of composerDrafts; one that comes from
 * there is only shown, by `showDraft`.
 */
import { create } from 'zustand';
import type { ChatMessage } from '@/contract/messages';
import { safeStorage } from '@/lib/storage';
import { recordDraftChange } from './composerDrafts';

/** Folders of the conversation list; `all` is the one that everybody has. */
export type FolderId = 'all' | number;

export interface ChatUiState {
  drafts: Readonly<Record<number, string>>;
  activeFolderId: FolderId;
  sidebarScrollTop: number;
  replyTarget: ChatMessage | null;
  editTarget: ChatMessage | null;
  rightPanelOpen: boolean;
  pendingMediaFiles: readonly File[];
  /** Puts a draft on show that is stored already. */
  showDraft: (dialogId: number, text: string) => void;
  setDraft: (dialogId: number, text: string) => void;
  clearDraft: (dialogId: number) => void;
  getDraft: (dialogId: number) => string;
  setActiveFolderId: (folderId: FolderId) => void;
  setSidebarScrollTop: (top: number) => void;
  setReplyTarget: (message: ChatMessage | null) => void;
  setEditTarget: (message: ChatMessage | null) => void;
  clearComposerTargets: () => void;
  toggleRightPanel: (open?: boolean) => void;
  setPendingMediaFiles: (files: readonly File[]) => void;
}

// Earlier versions kept drafts in the clear.
safeStorage.remove('osmire.chat-ui.v2');

export const useChatUiStore = create<ChatUiState>()((set, get) => ({
  drafts: {},
  activeFolderId: 'all',
  sidebarScrollTop: 0,
  replyTarget: null,
  editTarget: null,
  rightPanelOpen: false,
  pendingMediaFiles: [],
  // The old entry is taken out first, so an empty text leaves no key behind: with drafts for 5 and
  // 6, showing '' for 5 leaves an object with 6 alone.
  showDraft: (dialogId, text) =>
    set(({ drafts: { [dialogId]: _previous, ...others } }) => ({
      drafts: text === '' ? others : { ...others, [dialogId]: text },
    })),
  // Use this for changes made here, and `showDraft` for stored ones, which would otherwise be
  // written again. An empty text is written without the usual pause.
  setDraft: (dialogId, text) => {
    get().showDraft(dialogId, text);
    recordDraftChange(dialogId, text);
  },
  clearDraft: (dialogId) => get().setDraft(dialogId, ''),
  getDraft: (dialogId) => get().drafts[dialogId] ?? '',
  setActiveFolderId: (activeFolderId) => set({ activeFolderId }),
  setSidebarScrollTop: (sidebarScrollTop) => set({ sidebarScrollTop }),
  // Replying and editing exclude each other. Null clears the other target as well.
  setReplyTarget: (replyTarget) => set({ replyTarget, editTarget: null }),
  setEditTarget: (editTarget) => set({ editTarget, replyTarget: null }),
  clearComposerTargets: () => set({ replyTarget: null, editTarget: null }),
  // Without an argument the panel changes sides; an explicit false closes it even if it is closed
  // already.
  toggleRightPanel: (open) =>
    set(({ rightPanelOpen }) => ({ rightPanelOpen: open ?? !rightPanelOpen })),
  setPendingMediaFiles: (pendingMediaFiles) => set({ pendingMediaFiles }),
}));
