import { EASY_MODE_KEY, useEasyModeStore } from '@/appearance/easyModeStore';
import { usePerfStore } from '@/appearance/perfStore';
import { rereadSounds } from '@/appearance/sounds';
import { useThemeStore } from '@/appearance/themeStore';
import { isRecord } from '@/lib/isRecord';
import { useAiSettingsStore } from '@/preferences/aiSettingsStore';
import { useChatPrefsStore } from '@/preferences/chatPrefsStore';

const stores = [useThemeStore, usePerfStore, useChatPrefsStore, useAiSettingsStore];

let isFollowing = false;

/** Whether settings change because another tab has changed them, which also tells the server. */
export function isFollowingOtherTab(): boolean {
  return isFollowing;
}

function takeOver(key: string, value: string | null): void {
  if (key === EASY_MODE_KEY) useEasyModeStore.getState().setEnabled(value === 'on');
  if (key.startsWith('osmire.sound')) rereadSounds();
  const store = stores.find(({ persist }) => persist.getOptions().name === key);
  if (store === undefined) return;
  const { storage, version } = store.persist.getOptions();
  const stored: unknown = storage?.getItem(key);
  // Two releases side by side would convert the settings for each other without end.
  if (isRecord(stored) && stored.version === version) void store.persist.rehydrate();
}

/** Tabs share what is stored. With old values in memory, this one would store them again with its next change. */
window.addEventListener('storage', ({ key, newValue }) => {
  isFollowing = true;
  try {
    if (key !== null) takeOver(key, newValue);
  } finally {
    isFollowing = false;
  }
});
