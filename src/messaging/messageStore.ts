/*
 * Holds the messages of each conversation in a zustand store, keyed by dialog id. Restored lists
 * and newly added messages go through one merge, which lets the later copy of a message win and
 * sorts the result by time. Changes to a message that is still being sent find it by its operation
 * id instead. Updates build new objects along the changed path and leave the previous state as it
 * was.
 */
import { create } from 'zustand';
import { isPositiveId } from '@/lib/ids';
import {
  type ChatMessage,
  isSameMessage,
  type MessagePage,
  type MessageReactions,
  operationKeyOf,
  type SendStatus,
} from './records';

export interface DialogMessages {
  /** Oldest first, each message once. */
  items: ChatMessage[];
  /** Whether the server holds older messages. */
  hasMore: boolean;
  nextBeforeId: number | null;
  /** Whether a first page has been applied. */
  loaded: boolean;
  /** When the conversation was last read from the server; 0 asks for a fresh page. */
  syncedAt: number;
}

export type MessagesByDialog = Readonly<Record<number, DialogMessages>>;

export interface MessageState {
  byDialog: MessagesByDialog;
  /** Lays saved conversations under what is already there. */
  restoreCache: (saved: MessagesByDialog) => void;
  hydrateCache: (conversations: MessagesByDialog) => void;
  clearAll: () => void;
  /** Applies the newest page. */
  setInitial: (dialogId: number, page: MessagePage) => void;
  prependOlder: (dialogId: number, page: MessagePage) => void;
  mergeSearchPage: (dialogId: number, page: MessagePage) => void;
  addOptimistic: (dialogId: number, message: ChatMessage) => void;
  reconcileAck: (dialogId: number, operationId: string, message: ChatMessage) => void;
  setSendStatus: (dialogId: number, operationId: string, status: SendStatus) => void;
  removeOptimistic: (dialogId: number, operationId: string) => void;
  /** Takes a message that has arrived, unless the conversation has never been loaded. */
  upsertIncoming: (dialogId: number, message: ChatMessage) => void;
  patchMessage: (dialogId: number, messageId: number, patch: Partial<ChatMessage>) => void;
  applyReaction: (
    dialogId: number,
    messageId: number,
    emoji: string,
    summary: MessageReactions[string] | null,
  ) => void;
  markSeen: (dialogId: number, messageIds: readonly number[], seenAt: string) => void;
  clearDialog: (dialogId: number) => void;
  removeBySender: (dialogId: number, userId: number) => void;
}

/**
 * Shared as a starting point, so it must be spread into a new entry and never changed itself.
 */
export const emptyDialogEntry: DialogMessages = {
  items: [],
  hasMore: false,
  nextBeforeId: null,
  loaded: false,
  syncedAt: 0,
};

function byTime(a: ChatMessage, b: ChatMessage): number {
  // Equal times subtract to 0, and an unreadable date gives NaN; both are falsy, so the id
  // decides. At one instant, id -1 stands before id 12.
  return Date.parse(a.createdAt) - Date.parse(b.createdAt) || a.id - b.id;
}

function merged(existing: readonly ChatMessage[], incoming: readonly ChatMessage[]) {
  const items: ChatMessage[] = [];
  // Incoming messages come last, so their copy replaces the known one whole, not field by field:
  // A, B with B', C gives A, B', C. Duplicates within one list collapse too.
  for (const message of [...existing, ...incoming]) {
    const known = items.findIndex((other) => isSameMessage(other, message));
    if (known === -1) items.push(message);
    else items[known] = message;
  }
  // Sorting in place is harmless here, since the array was made above and neither argument is
  // touched.
  return items.sort(byTime);
}

function restoredEntry(saved: DialogMessages, current: DialogMessages | undefined): DialogMessages {
  // Without an entry in memory the saved time of reading is dropped, so that the conversation is
  // read afresh.
  if (current === undefined) return { ...saved, items: merged([], saved.items), syncedAt: 0 };
  // What is in memory goes in as incoming and thereby wins over the saved copy.
  return {
    items: merged(saved.items, current.items),
    hasMore: saved.hasMore || current.hasMore,
    nextBeforeId: current.nextBeforeId ?? saved.nextBeforeId,
    loaded: saved.loaded || current.loaded,
    syncedAt: current.syncedAt,
  };
}

const notBuilt = () => {
  throw new Error('not built yet');
};

/**
 * The id keeps a stored message out: once its id is positive, neither a new status nor a removal
 * reaches it, even under the same operation key.
 */
const isOptimistic = (message: ChatMessage, operationId: string) =>
  message.id <= 0 && operationKeyOf(message) === operationId;

export const useMessageStore = create<MessageState>()((set) => {
  const changeItems = (dialogId: number, change: (items: ChatMessage[]) => ChatMessage[]) =>
    set(({ byDialog }) => {
      const entry = byDialog[dialogId];
      // An unknown conversation stays unknown: no entry is created just to change nothing in it.
      if (entry === undefined) return {};
      return { byDialog: { ...byDialog, [dialogId]: { ...entry, items: change(entry.items) } } };
    });
  return {
    byDialog: {},
    restoreCache: (saved) =>
      set(({ byDialog }) => {
        // Starting from the present entries keeps conversations that the saved ones lack.
        const next: Record<number, DialogMessages> = { ...byDialog };
        for (const [key, entry] of Object.entries(saved)) {
          // Object keys are strings, and one that is no positive id is skipped.
          const dialogId = Number(key);
          if (isPositiveId(dialogId)) next[dialogId] = restoredEntry(entry, byDialog[dialogId]);
        }
        return { byDialog: next };
      }),
    // Replaces the whole map, unlike restoreCache: conversations not given here are gone, and the
    // given syncedAt stays.
    hydrateCache: (conversations) =>
      set({
        byDialog: Object.fromEntries(
          Object.entries(conversations).map(([dialogId, entry]) => [
            dialogId,
            { ...entry, items: merged([], entry.items) },
          ]),
        ),
      }),
    clearAll: () => set({ byDialog: {} }),
    setInitial: notBuilt,
    prependOlder: notBuilt,
    mergeSearchPage: notBuilt,
    reconcileAck: notBuilt,
    upsertIncoming: notBuilt,
    patchMessage: notBuilt,
    applyReaction: notBuilt,
    markSeen: notBuilt,
    clearDialog: notBuilt,
    removeBySender: notBuilt,
    addOptimistic: (dialogId, message) =>
      set(({ byDialog }) => {
        // A first message may create the entry, which then still counts as not loaded.
        const entry = byDialog[dialogId] ?? emptyDialogEntry;
        return {
          byDialog: {
            ...byDialog,
            [dialogId]: { ...entry, items: merged(entry.items, [message]) },
          },
        };
      }),
    setSendStatus: (dialogId, operationId, status) =>
      changeItems(dialogId, (items) =>
        items.map((item) =>
          isOptimistic(item, operationId) ? { ...item, _status: status } : item,
        ),
      ),
    removeOptimistic: (dialogId, operationId) =>
      changeItems(dialogId, (items) => items.filter((item) => !isOptimistic(item, operationId))),
  };
});
