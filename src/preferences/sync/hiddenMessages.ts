import type { Preferences } from '@/contract/preferences';
import { isPositiveId } from '@/lib/ids';
import { useHiddenMessagesStore } from '@/preferences/hiddenMessagesStore';
import { updatePreferences } from '@/preferences/preferencesApi';
import { keepInStep, watchFields } from './keepInStep';

const MOST_HIDDEN = 5000;

/** Gives whether this device has hidden more than the server knows of. */
function addHidden({ chat }: Preferences): boolean {
  const there = (chat?.hiddenMessageIds ?? []).filter(isPositiveId);
  useHiddenMessagesStore.getState().merge(there);
  return useHiddenMessagesStore.getState().hidden.size > there.length;
}

/**
 * Hidden messages add up on all devices. They go without the other settings, which would become newer by that than what
 * another device has changed offline.
 */
export function keepHiddenMessages(): () => void {
  return keepInStep({
    pushDelay: 600,
    watch: (onChange) => [watchFields(useHiddenMessagesStore, ['hidden'], onChange)],
    receive: addHidden,
    noteChange: () => undefined,
    push: () => {
      const hiddenMessageIds = [...useHiddenMessagesStore.getState().hidden].slice(-MOST_HIDDEN);
      return updatePreferences({ chat: { hiddenMessageIds } });
    },
  });
}
