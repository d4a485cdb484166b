/*
 * Keeps the switch for Simple Mode in a store, in storage and as `data-easy` on the root element.
 * Changes go through `setEnabled`, which updates all three.
 */
import { create } from 'zustand';
import { safeStorage } from '@/lib/storage';

export const EASY_MODE_KEY = 'osmire.easyMode';

interface EasyModeState {
  /** Simple Mode: a plainer app with fewer explanations. */
  enabled: boolean;
  setEnabled: (enabled: boolean) => void;
  toggle: () => void;
}

function writeAttribute(enabled: boolean): void {
  document.documentElement.dataset.easy = enabled ? 'on' : 'off';
}

export const useEasyModeStore = create<EasyModeState>()((set, get) => ({
  enabled: safeStorage.get(EASY_MODE_KEY) === 'on',
  setEnabled: (enabled) => {
    safeStorage.set(EASY_MODE_KEY, enabled ? 'on' : 'off');
    writeAttribute(enabled);
    set({ enabled });
  },
  toggle: () => get().setEnabled(!get().enabled),
}));

/**
 * Creating the store reads storage but leaves the attribute alone, so this has to run once at the
 * start.
 */
export function applyEasyModeAttribute(): void {
  writeAttribute(useEasyModeStore.getState().enabled);
}
