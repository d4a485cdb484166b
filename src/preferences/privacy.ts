import { useQuery } from '@tanstack/react-query';
import { create } from 'zustand';
import { askAgain } from '@/api/askAgain';
import { queryClient } from '@/api/queryClient';
import { queryKeys } from '@/api/queryKeys';
import type { PrivacyPreferences } from '@/contract/preferences';
import { TaskChains } from '@/lib/taskChains';
import { requireSession } from '@/session/session';
import { useChatPrefsStore } from './chatPrefsStore';
import { getPreferences, preferencesQuery, updatePreferences } from './preferencesApi';

export type PrivacyField = keyof PrivacyPreferences;

const defaults: PrivacyPreferences = {
  lastSeen: 'everyone',
  onlineStatus: 'everyone',
  bio: 'everyone',
  profilePhoto: 'everyone',
  readReceipts: true,
  typingIndicators: true,
};

/** Choices on their way to the server. They count more than what it says. */
const useUnsavedPrivacy = create<Partial<PrivacyPreferences>>()(() => ({}));

/** The last change of each field: an earlier one that comes to its end must not end it. */
const latest = new Map<PrivacyField, object>();
const saves = new TaskChains<number>();

/** The choices of the account, and which of them are being saved. */
export function usePrivacy() {
  const reading = useQuery(preferencesQuery());
  const unsaved = useUnsavedPrivacy();
  return { privacy: { ...defaults, ...reading.data?.privacy, ...unsaved }, unsaved, reading };
}

/** Shows at once everywhere. When it cannot be saved, this field alone is again what it was. */
export async function savePrivacy<Field extends PrivacyField>(
  userId: number,
  field: Field,
  value: PrivacyPreferences[Field],
): Promise<void> {
  const change = {};
  latest.set(field, change);
  useUnsavedPrivacy.setState({ [field]: value });
  try {
    await saves.run(userId, async () => {
      requireSession(userId);
      // Another device may have changed another field.
      const before = await askAgain(getPreferences);
      requireSession(userId);
      const privacy = { ...defaults, ...before.privacy, [field]: value };
      const preferences = await updatePreferences({ privacy }).catch(async (failure) => {
        // The answer may have been lost on its way.
        const present = await askAgain(getPreferences).catch(() => null);
        if (present?.privacy?.[field] !== value) throw failure;
        return present;
      });
      requireSession(userId);
      queryClient.setQueryData(queryKeys.preferences, preferences);
    });
  } finally {
    if (latest.get(field) === change) {
      latest.delete(field);
      useUnsavedPrivacy.setState(({ [field]: _over, ...others }) => others as object, true);
    }
  }
}

/**
 * Holds this device to the two switches of the account that it has to obey itself. Until the account's choice is
 * known, it stays with the last one that it has heard of.
 */
export function followPrivacy(): () => void {
  const follow = () => {
    const preferences = queryClient.getQueryData(queryKeys.preferences);
    if (preferences === undefined) return;
    const privacy = { ...defaults, ...preferences.privacy, ...useUnsavedPrivacy.getState() };
    const { setShareTyping, setSendReadReceipts } = useChatPrefsStore.getState();
    setShareTyping(privacy.typingIndicators);
    setSendReadReceipts(privacy.readReceipts);
  };
  follow();
  const stops = [
    useUnsavedPrivacy.subscribe(follow),
    queryClient.getQueryCache().subscribe(({ query }) => {
      if (query.queryKey[0] === queryKeys.preferences[0]) follow();
    }),
  ];
  return () => {
    for (const stop of stops) stop();
  };
}
