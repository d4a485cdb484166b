import { create } from 'zustand';
import type { ChatMessage, MessagePage, MessageReactions, SendStatus } from '@/contract/messages';
import { isPositiveId } from '@/lib/ids';
import { mergeDialogMessages, mergeIntoItems } from './mergeMessages';
import { operationKeyOf } from './messageIdentity';
import { foundUntil, type ReadHistory, type Stretch, withStretch } from './readHistory';

export interface DialogMessages extends ReadHistory {
  /** Oldest first, each message once. */
  items: ChatMessage[];
  /** Whether a first page has been applied. */
  loaded: boolean;
  /** When the conversation was last read from the server; 0 asks for a fresh page. */
  syncedAt: number;
}

export type MessagesByDialog = Readonly<Record<number, DialogMessages>>;

interface MessageState {
  byDialog: MessagesByDialog;
  /** Lays saved conversations under what is already there. */
  restoreCache: (saved: MessagesByDialog) => void;
  hydrateCache: (conversations: MessagesByDialog) => void;
  clearAll: () => void;
  /** Keeps what arrives from now on: the first page, on its way, may be older. */
  expectMessages: (dialogId: number) => void;
  /** Applies the newest page. */
  setInitial: (dialogId: number, page: MessagePage) => void;
  /** With `beforeId`, a page that was asked for under another cursor is dropped: it would leave a gap. */
  prependOlder: (dialogId: number, page: MessagePage, beforeId?: number) => void;
  /** Adds messages of any place in the conversation, whatever is missing around them. */
  mergeSearchPage: (dialogId: number, page: Pick<MessagePage, 'messages'>) => void;
  /** Adds messages of any place in the conversation, between which none is missing. */
  addStretch: (dialogId: number, messages: readonly ChatMessage[], stretch: Stretch) => void;
  addOptimistic: (dialogId: number, message: ChatMessage) => void;
  reconcileAck: (dialogId: number, operationId: string, message: ChatMessage) => void;
  setSendStatus: (dialogId: number, operationId: string, status: SendStatus) => void;
  removeOptimistic: (dialogId: number, operationId: string) => void;
  /** Takes a message that has arrived, unless the conversation has never been opened. */
  upsertIncoming: (dialogId: number, message: ChatMessage) => void;
  patchMessage: (dialogId: number, messageId: number, patch: Partial<ChatMessage>) => void;
  applyReaction: (
    dialogId: number,
    messageId: number,
    emoji: string,
    summary: MessageReactions[string] | null,
  ) => void;
  markSeen: (dialogId: number, messageIds: readonly number[], seenAt: string) => void;
  /** Notes what this account has read. */
  markRead: (dialogId: number, messageIds: ReadonlySet<number>) => void;
  clearDialog: (dialogId: number) => void;
  removeMessages: (dialogId: number, messageIds: ReadonlySet<number>) => void;
  /** Messages may be missing from now on: the next visit asks the server. */
  markBehind: (dialogId: number) => void;
  removeBySender: (dialogId: number, userId: number) => void;
}

export const emptyDialogEntry: DialogMessages = {
  items: [],
  hasMore: false,
  nextBeforeId: null,
  loaded: false,
  syncedAt: 0,
};

const stretched = (entry: DialogMessages, messages: readonly ChatMessage[], stretch: Stretch) => ({
  ...entry,
  ...withStretch(entry, stretch),
  items: mergeIntoItems(entry.items, messages),
});

/** Between the page and what was there before it, messages may be missing. */
function withNewestPage(entry: DialogMessages, page: MessagePage): DialogMessages {
  const { messages, hasMore, nextBeforeId } = page;
  const oldestId = Math.min(...messages.map(({ id }) => id).filter((id) => id > 0));
  const isContinued = entry.items.some(({ id }) => id === oldestId);
  const leavesGap = hasMore && Number.isFinite(oldestId) && !(entry.loaded && isContinued);
  const isApart = ({ id }: ChatMessage) => leavesGap && id > 0 && id < oldestId;
  const before = entry.loaded ? (entry.items.findLast(isApart)?.id ?? 0) : 0;
  return {
    ...entry,
    ...(leavesGap || !entry.loaded ? { hasMore, nextBeforeId } : {}),
    found: leavesGap ? foundUntil(entry, before) : entry.found,
    // What has arrived before the first page may be an old message that was changed.
    items: mergeIntoItems(
      entry.loaded ? entry.items : entry.items.filter((item) => !isApart(item)),
      messages,
    ),
    loaded: true,
    syncedAt: Date.now(),
  };
}

function restoredEntry(saved: DialogMessages, current: DialogMessages | undefined): DialogMessages {
  const entry = { ...saved, items: mergeDialogMessages([], saved.items), syncedAt: 0 };
  if (current === undefined) return entry;
  if (!current.loaded) return { ...entry, items: mergeIntoItems(entry.items, current.items) };
  // Opened while a slow device was still reading: the server's messages are newer than any that it had saved.
  const unsent = entry.items.filter(({ id }) => id <= 0);
  return unsent.length === 0
    ? current
    : { ...current, items: mergeDialogMessages(unsent, current.items) };
}

/** Text and keys of a message belong together: what was read from the content before is no longer its text. */
function patched(message: ChatMessage, patch: Partial<ChatMessage>): ChatMessage {
  const hasOtherText = patch.content !== undefined && patch.content !== message.content;
  if (!hasOtherText) return { ...message, ...patch };
  const { _plaintext, _captionPlain, ...rest } = message;
  return { ...rest, ...patch };
}

/** An old message that has changed, with others missing between it and those at hand. */
const isFarBack = ({ items, hasMore, nextBeforeId }: DialogMessages, { id }: ChatMessage) =>
  hasMore && id > 0 && id < (nextBeforeId ?? 0) && !items.some((item) => item.id === id);

const isWaiting = (message: ChatMessage, operationId: string) =>
  message.id <= 0 && operationKeyOf(message) === operationId;

export const useMessageStore = create<MessageState>()((set) => {
  /** Does nothing when the change leaves the entry as it is. */
  const changeEntry = (
    dialogId: number,
    change: (entry: DialogMessages) => DialogMessages,
    fallback?: DialogMessages,
  ) =>
    set((state) => {
      const entry = state.byDialog[dialogId] ?? fallback;
      if (entry === undefined) return state;
      const changed = change(entry);
      return changed === entry ? state : { byDialog: { ...state.byDialog, [dialogId]: changed } };
    });
  const changeItems = (
    dialogId: number,
    concerns: (message: ChatMessage) => boolean,
    change: (message: ChatMessage) => ChatMessage,
  ) =>
    changeEntry(dialogId, (entry) =>
      entry.items.some(concerns)
        ? {
            ...entry,
            items: entry.items.map((message) => (concerns(message) ? change(message) : message)),
          }
        : entry,
    );
  return {
    byDialog: {},
    restoreCache: (saved) =>
      set(({ byDialog }) => {
        const next: Record<number, DialogMessages> = { ...byDialog };
        for (const [key, entry] of Object.entries(saved)) {
          const dialogId = Number(key);
          if (isPositiveId(dialogId)) next[dialogId] = restoredEntry(entry, byDialog[dialogId]);
        }
        return { byDialog: next };
      }),
    hydrateCache: (conversations) =>
      set({
        byDialog: Object.fromEntries(
          Object.entries(conversations).map(([dialogId, entry]) => [
            dialogId,
            { ...entry, items: mergeDialogMessages([], entry.items) },
          ]),
        ),
      }),
    clearAll: () => set({ byDialog: {} }),
    expectMessages: (dialogId) =>
      set(({ byDialog }) => ({ byDialog: { [dialogId]: emptyDialogEntry, ...byDialog } })),
    setInitial: (dialogId, page) =>
      changeEntry(dialogId, (entry) => withNewestPage(entry, page), emptyDialogEntry),
    prependOlder: (dialogId, { messages, nextBeforeId }, beforeId) =>
      changeEntry(
        dialogId,
        (entry) =>
          beforeId !== undefined && beforeId !== entry.nextBeforeId
            ? entry
            : stretched(entry, messages, { from: nextBeforeId ?? 0, to: Number.POSITIVE_INFINITY }),
        emptyDialogEntry,
      ),
    addStretch: (dialogId, messages, stretch) =>
      changeEntry(dialogId, (entry) => stretched(entry, messages, stretch)),
    mergeSearchPage: (dialogId, { messages }) =>
      changeEntry(
        dialogId,
        (entry) => ({ ...entry, items: mergeIntoItems(entry.items, messages), loaded: true }),
        emptyDialogEntry,
      ),
    addOptimistic: (dialogId, message) =>
      changeEntry(
        dialogId,
        (entry) => ({ ...entry, items: mergeIntoItems(entry.items, [message]) }),
        emptyDialogEntry,
      ),
    reconcileAck: (dialogId, operationId, message) =>
      changeEntry(dialogId, (entry) => {
        const acknowledged = { ...message, operationId: message.operationId || operationId };
        return { ...entry, items: mergeIntoItems(entry.items, [acknowledged]) };
      }),
    setSendStatus: (dialogId, operationId, status) =>
      changeItems(
        dialogId,
        (message) => isWaiting(message, operationId),
        (message) => ({ ...message, _status: status }),
      ),
    removeOptimistic: (dialogId, operationId) =>
      changeEntry(dialogId, (entry) => ({
        ...entry,
        items: entry.items.filter((message) => !isWaiting(message, operationId)),
      })),
    upsertIncoming: (dialogId, message) =>
      changeEntry(dialogId, (entry) => ({
        ...entry,
        items: isFarBack(entry, message) ? entry.items : mergeIntoItems(entry.items, [message]),
        // One new message does not bring those that a stale conversation has missed.
        syncedAt: entry.syncedAt && Date.now(),
      })),
    patchMessage: (dialogId, messageId, patch) =>
      changeItems(
        dialogId,
        ({ id }) => id === messageId,
        (message) => patched(message, patch),
      ),
    applyReaction: (dialogId, messageId, emoji, summary) =>
      changeItems(
        dialogId,
        ({ id }) => id === messageId,
        (message) => {
          const { [emoji]: _before, ...others } = message.reactions;
          const isGone = summary === null || summary.count <= 0;
          // Set in its place: the reactions under a message must not change places with every tap.
          const reactions = isGone ? others : { ...message.reactions, [emoji]: summary };
          return { ...message, reactions };
        },
      ),
    markSeen: (dialogId, messageIds, seenAt) => {
      const seen = new Set(messageIds);
      changeItems(
        dialogId,
        ({ id }) => seen.has(id),
        (message) => ({ ...message, seenAt }),
      );
    },
    markRead: (dialogId, messageIds) =>
      changeItems(
        dialogId,
        ({ id, isRead }) => !isRead && messageIds.has(id),
        (message) => ({ ...message, isRead: true }),
      ),
    clearDialog: (dialogId) =>
      set(({ byDialog }) => {
        const { [dialogId]: _cleared, ...others } = byDialog;
        return { byDialog: others };
      }),
    removeMessages: (dialogId, messageIds) =>
      changeEntry(dialogId, (entry) => ({
        ...entry,
        items: entry.items.filter(({ id }) => !messageIds.has(id)),
      })),
    markBehind: (dialogId) => changeEntry(dialogId, (entry) => ({ ...entry, syncedAt: 0 })),
    removeBySender: (dialogId, userId) =>
      changeEntry(dialogId, (entry) => ({
        ...entry,
        items: entry.items.filter(({ senderId }) => senderId !== userId),
        syncedAt: 0,
      })),
  };
});

/** What is known of a conversation, be it nothing. */
export function dialogEntry(dialogId: number) {
  return useMessageStore.getState().byDialog[dialogId] ?? emptyDialogEntry;
}
