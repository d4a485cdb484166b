/*
 * Keeps the notification choices and the archived conversations in step with the server, which
 * stores whole lists. An answer is normally taken over as it is. With unsent changes, a push reads
 * the server first, joins its state with what changed here since `heard`, the state last received,
 * and sends the result. A marker in storage remembers unsent changes beyond the life of the page.
 */
import { clockAhead, sharedTime } from '@/api/serverTime';
import type { Preferences } from '@/contract/preferences';
import { type IdMap, toIdMap } from '@/lib/idMap';
import { safeStorage } from '@/lib/storage';
import { type SharedChoices, useChatPrefsStore } from '@/preferences/chatPrefsStore';
import { getPreferences, updatePreferences } from '@/preferences/preferencesApi';
import { currentSession } from '@/session/session';
import { asReceived, keepInStep, watchFields } from './keepInStep';
import { noteUnsentNotifications, unsentNotificationsKey } from './unsentNotifications';
import { withOwnChanges } from './withOwnChanges';

/**
 * Object keys are strings, so they are turned back into numbers for the server and the store.
 */
const idsOf = (map: IdMap) => Object.keys(map).map(Number);

function buildNotificationSnapshot(): Preferences {
  const { muted, archived, dndUntil: end, notifPreviews } = useChatPrefsStore.getState();
  const updatedAt = sharedTime();
  // An hour of quiet is one on all devices, whatever their clocks say.
  const dndUntil = end && end - clockAhead();
  return {
    notifications: { mutedDialogIds: idsOf(muted), dndUntil, previews: notifPreviews, updatedAt },
    chat: { archivedDialogIds: idsOf(archived), updatedAt },
  };
}

/** What is missing, or of no use, stays as it is here. */
function choicesIn({ notifications, chat }: Preferences, own: SharedChoices): SharedChoices {
  const { mutedDialogIds, dndUntil, previews } = notifications ?? {};
  // Reverses the shift made in the snapshot: with `clockAhead()` at 5,000, an end of 100,000 here
  // is sent as 95,000 and read as 100,000 again. `null` passes through and ends the quiet.
  const end = typeof dndUntil === 'number' ? dndUntil + clockAhead() : dndUntil;
  const archivedDialogIds = chat?.archivedDialogIds;
  return {
    muted: Array.isArray(mutedDialogIds) ? toIdMap(mutedDialogIds) : own.muted,
    archived: Array.isArray(archivedDialogIds) ? toIdMap(archivedDialogIds) : own.archived,
    dndUntil: end === null || typeof end === 'number' ? end : own.dndUntil,
    notifPreviews: typeof previews === 'boolean' ? previews : own.notifPreviews,
  };
}

function show(next: SharedChoices, heard: SharedChoices): void {
  const store = useChatPrefsStore.getState();
  const { muted, archived, dndUntil, notifPreviews } = next;
  store.applySyncedNotifications({
    mutedDialogIds: idsOf(muted),
    dndUntil,
    previews: notifPreviews,
  });
  store.applySyncedChat({ archivedDialogIds: idsOf(archived) });
  // Compared as text, because `choicesIn` builds a new object each time and a comparison by
  // reference would store it again for nothing.
  if (JSON.stringify(store.heard) !== JSON.stringify(heard)) useChatPrefsStore.setState({ heard });
}

function takeOver(preferences: Preferences): void {
  const theirs = choicesIn(preferences, useChatPrefsStore.getState());
  show(theirs, theirs);
}

/** The server keeps whole lists: with the one of this device, it would forget what another one has muted since. */
function join(preferences: Preferences): void {
  const own = useChatPrefsStore.getState();
  const theirs = choicesIn(preferences, own);
  // The initial state fills in what has not been heard yet, so the merge has a complete base.
  const heard = { ...useChatPrefsStore.getInitialState(), ...own.heard };
  show(withOwnChanges(theirs, heard, own), theirs);
}

/** Keeps muted and archived conversations and the other settings of notifications the same on all devices. */
export function keepNotificationSettings(userId: number): () => void {
  const key = unsentNotificationsKey(userId);
  return keepInStep({
    pushDelay: 350,
    watch: (onChange) => [
      watchFields(useChatPrefsStore, ['muted', 'archived', 'dndUntil', 'notifPreviews'], onChange),
    ],
    receive: (preferences, hasOwnChanges) => {
      // After a reload `hasOwnChanges` starts as false, and just this marker tells of changes from
      // the earlier page. They are then not overwritten, and the `true` returned below gets them
      // pushed.
      const hasUnsent = safeStorage.get(key) !== null;
      if (!hasOwnChanges && !hasUnsent) takeOver(preferences);
      return hasUnsent || !preferences.notifications || !preferences.chat;
    },
    noteChange: () => noteUnsentNotifications(userId),
    push: async () => {
      // Without a session for this account nothing is sent, and the marker stays for a later push.
      const session = currentSession(userId);
      if (session === null) return;
      const take = (preferences: Preferences) => {
        // The account may have been left during the request; its answer must not reach the stores
        // then.
        session.ended.throwIfAborted();
        asReceived(() => join(preferences));
      };
      // Read before the requests, to be compared after them: if a change in the meantime has
      // altered the marker, it stays.
      const unsentSince = safeStorage.get(key);
      // The order matters: the snapshot is built from the stores after this join, so it contains
      // what other devices have added to the lists.
      take(await getPreferences());
      take(await updatePreferences(buildNotificationSnapshot()));
      if (safeStorage.get(key) === unsentSince) safeStorage.remove(key);
    },
  });
}
