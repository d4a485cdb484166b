import { sharedTime } from '@/api/serverTime';
import type { Preferences } from '@/contract/preferences';
import { isPositiveId } from '@/lib/ids';
import { safeStorage } from '@/lib/storage';
import { accountScopedKey } from '@/preferences/localState';
import { getPreferences, updatePreferences } from '@/preferences/preferencesApi';
import { requireSession } from '@/session/session';
import { asReceived, keepInStep, type SyncedSettings } from './keepInStep';

/** Settings of which the latest change wins, on whatever device it was made. */
interface StampedSettings extends Pick<SyncedSettings, 'watch'> {
  /** Keeps the time of the last change that this device knows of, in epoch milliseconds. */
  storageKey: string;
  stampOf: (preferences: Preferences) => number;
  /** Takes over what is newer than the settings of this device. */
  apply: (preferences: Preferences) => void;
  snapshot: (stamp: number) => Preferences;
}

export function keepLatest(userId: number, settings: StampedSettings): () => void {
  const { storageKey, watch, stampOf, apply, snapshot } = settings;
  const key = accountScopedKey(storageKey, userId);
  const ownStamp = () => Number(safeStorage.get(key)) || 0;
  const keepStamp = (stamp: number) => safeStorage.set(key, String(stamp));
  const nextStamp = () => Math.max(sharedTime(), ownStamp() + 1);

  return keepInStep({
    pushDelay: 600,
    watch,
    receive: (preferences, hasOwnChanges) => {
      const stamp = stampOf(preferences);
      const own = ownStamp();
      const isNewer = stamp > own;
      if (isNewer && !hasOwnChanges) apply(preferences);
      // What has changed here since the server was asked is newer still.
      if (isNewer) keepStamp(hasOwnChanges ? stamp + 1 : stamp);
      return stamp < own;
    },
    noteChange: () => void keepStamp(nextStamp()),
    push: async () => {
      // The time of the last change, not of this push: made without a connection, it may be older than what another
      // device has changed since.
      const there = await getPreferences();
      requireSession(userId);
      const stamp = ownStamp();
      if (stampOf(there) > stamp) {
        asReceived(() => apply(there));
        keepStamp(stampOf(there));
        return;
      }
      const stored = stampOf(await updatePreferences(snapshot(stamp)));
      if (isPositiveId(stored) && ownStamp() === stamp) keepStamp(stored);
    },
  });
}
