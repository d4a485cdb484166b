import type { Preferences } from '@/contract/preferences';
import type { IdMap } from '@/lib/idMap';
import { safeStorage } from '@/lib/storage';
import { useChatPrefsStore } from '@/preferences/chatPrefsStore';
import { updatePreferences } from '@/preferences/preferencesApi';
import { keepInStep, watchFields } from './keepInStep';
import { noteUnsentNotifications, unsentNotificationsKey } from './unsentNotifications';

const idsOf = (map: IdMap) => Object.keys(map).map(Number);

function buildNotificationSnapshot(): Preferences {
  const { muted, archived, dndUntil, notifPreviews } = useChatPrefsStore.getState();
  const updatedAt = Date.now();
  return {
    notifications: { mutedDialogIds: idsOf(muted), dndUntil, previews: notifPreviews, updatedAt },
    chat: { archivedDialogIds: idsOf(archived), updatedAt },
  };
}

function applyNotificationSettings({ notifications, chat }: Preferences): void {
  const { applySyncedNotifications, applySyncedChat } = useChatPrefsStore.getState();
  if (notifications) {
    const { mutedDialogIds, dndUntil, previews } = notifications;
    applySyncedNotifications({
      mutedDialogIds: Array.isArray(mutedDialogIds) ? mutedDialogIds : undefined,
      dndUntil: dndUntil === null || typeof dndUntil === 'number' ? dndUntil : undefined,
      previews: typeof previews === 'boolean' ? previews : undefined,
    });
  }
  if (Array.isArray(chat?.archivedDialogIds)) {
    applySyncedChat({ archivedDialogIds: chat.archivedDialogIds });
  }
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
      const { notifications, chat } = preferences;
      const hasUnsent = Number(safeStorage.get(key)) > (notifications?.updatedAt ?? 0);
      if (!hasOwnChanges && !hasUnsent) applyNotificationSettings(preferences);
      return hasUnsent || !notifications || !chat;
    },
    noteChange: () => noteUnsentNotifications(userId),
    push: async () => {
      const unsentSince = safeStorage.get(key);
      await updatePreferences(buildNotificationSnapshot());
      if (safeStorage.get(key) === unsentSince) safeStorage.remove(key);
    },
  });
}
