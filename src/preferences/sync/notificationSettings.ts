import type { Preferences } from '@/contract/preferences';
import type { IdMap } from '@/lib/idMap';
import { useChatPrefsStore } from '@/preferences/chatPrefsStore';
import { updatePreferences } from '@/preferences/preferencesApi';
import { keepInStep, watchFields } from './settingsSync';

const idsOf = (map: IdMap) => Object.keys(map).map(Number);

export function buildNotificationSnapshot(): Preferences {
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
export function keepNotificationSettings(): () => void {
  return keepInStep({
    pushDelay: 350,
    watch: (onChange) => [
      watchFields(useChatPrefsStore, ['muted', 'archived', 'dndUntil', 'notifPreviews'], onChange),
    ],
    receive: (preferences, hasOwnChanges) => {
      if (!hasOwnChanges) applyNotificationSettings(preferences);
      return !preferences.notifications || !preferences.chat;
    },
    push: () => updatePreferences(buildNotificationSnapshot()),
  });
}
