/*
 * Holds the chat choices of this device in a persisted store and decides from them whether a
 * conversation may notify. Choices made here go through the toggles and setters, those from the
 * server through the two applySynced actions. Nothing here sends anything to the server. The
 * functions at the end read the state at the moment of the call and do not subscribe, so they also
 * work outside components.
 */
import { create } from 'zustand';
import { persist } from 'zustand/middleware';
import { type IdMap, sameIds, toIdMap, withId, withoutId } from '@/lib/idMap';
import { patchState, storedFields, storedState } from '@/lib/storedState';

/** What all devices of the account choose together. */
export interface SharedChoices {
  muted: IdMap;
  archived: IdMap;
  notifPreviews: boolean;
  /** Epoch milliseconds until which nothing may ring. */
  dndUntil: number | null;
}

interface ChatPrefs extends SharedChoices {
  /** What the server had of them when this device last heard of it: by that, its own changes are known. */
  heard: Partial<SharedChoices>;
  enterSends: boolean;
  shareTyping: boolean;
  sendReadReceipts: boolean;
  privacyScreen: boolean;
}

/**
 * A missing field means that the server said nothing of it, and the present choice stays. For
 * dndUntil, null is an answer of its own: quiet time is off.
 */
interface SyncedNotifications {
  mutedDialogIds?: readonly number[];
  dndUntil?: number | null;
  previews?: boolean;
}

interface ChatPrefsState extends ChatPrefs {
  toggleMute: (dialogId: number) => void;
  toggleArchive: (dialogId: number) => void;
  setNotifPreviews: (on: boolean) => void;
  /**
   * No hours, null and 0 all end the quiet time.
   */
  setDnd: (hours?: number | null) => void;
  setEnterSends: (on: boolean) => void;
  setShareTyping: (on: boolean) => void;
  setSendReadReceipts: (on: boolean) => void;
  setPrivacyScreen: (on: boolean) => void;
  applySyncedNotifications: (synced: SyncedNotifications) => void;
  applySyncedChat: (synced: { archivedDialogIds?: readonly number[] }) => void;
}

const HOUR = 3_600_000;

const defaults: ChatPrefs = {
  muted: {},
  archived: {},
  notifPreviews: true,
  dndUntil: null,
  heard: {},
  enterSends: false,
  shareTyping: true,
  sendReadReceipts: true,
  privacyScreen: false,
};

function toggled(map: IdMap, id: number): IdMap {
  return map[id] ? withoutId(map, id) : withId(map, id);
}

/** The present map when the server names the same ids, so that nobody is told of a change. */
function synced(current: IdMap, ids: readonly number[] | undefined): IdMap {
  // An empty list is different from none: it clears the map.
  if (ids === undefined) return current;
  const next = toIdMap(ids);
  return sameIds(current, next) ? current : next;
}

export const useChatPrefsStore = create<ChatPrefsState>()(
  persist(
    (set) => {
      const patch = (fields: Partial<ChatPrefs>) => set((state) => patchState(state, fields));
      return {
        ...defaults,
        toggleMute: (dialogId) => set((state) => ({ muted: toggled(state.muted, dialogId) })),
        toggleArchive: (dialogId) =>
          set((state) => ({ archived: toggled(state.archived, dialogId) })),
        setNotifPreviews: (notifPreviews) => patch({ notifPreviews }),
        // Stores the end, not the length, so a reload does not start the time anew: 2 hours become
        // now plus 7,200,000.
        setDnd: (hours) => patch({ dndUntil: hours ? Date.now() + hours * HOUR : null }),
        setEnterSends: (enterSends) => patch({ enterSends }),
        setShareTyping: (shareTyping) => patch({ shareTyping }),
        setSendReadReceipts: (sendReadReceipts) => patch({ sendReadReceipts }),
        setPrivacyScreen: (privacyScreen) => patch({ privacyScreen }),
        // Only undefined keeps the present dndUntil, since ?? would take the server's null for
        // silence and never switch it off. For previews ?? is enough, as false passes through it.
        applySyncedNotifications: ({ mutedDialogIds, dndUntil, previews }) =>
          set((state) =>
            patchState(state, {
              muted: synced(state.muted, mutedDialogIds),
              dndUntil: dndUntil === undefined ? state.dndUntil : dndUntil,
              notifPreviews: previews ?? state.notifPreviews,
            }),
          ),
        applySyncedChat: ({ archivedDialogIds }) =>
          set((state) =>
            patchState(state, { archived: synced(state.archived, archivedDialogIds) }),
          ),
      };
    },
    {
      name: 'osmire.chatprefs',
      storage: storedState<ChatPrefs>(),
      partialize: (state) => storedFields(defaults, state),
      // Laid over the fresh state, which supplies the actions.
      merge: (stored, state) => ({ ...state, ...storedFields(defaults, stored) }),
    },
  ),
);

function isDialogMuted(dialogId: number): boolean {
  return useChatPrefsStore.getState().muted[dialogId] === true;
}

/**
 * Nothing resets dndUntil when it runs out, so compare it with the clock and never with null
 * alone. At the very millisecond of dndUntil, notifying is allowed again.
 */
export function isDndActive(): boolean {
  const { dndUntil } = useChatPrefsStore.getState();
  return dndUntil !== null && Date.now() < dndUntil;
}

/**
 * Decides only whether to notify; notifPreviews has no part in it.
 */
export function canNotify(dialogId: number): boolean {
  return !isDialogMuted(dialogId) && !isDndActive();
}
