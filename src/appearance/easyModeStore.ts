import { create } from 'zustand';
import { safeStorage } from '@/lib/storage';

const STORAGE_KEY = 'osmire.easyMode';

export interface EasyModeState {
  /** Simple Mode: a plainer app with fewer explanations. */
  enabled: boolean;
  setEnabled: (enabled: boolean) => void;
  toggle: () => void;
}

function writeAttribute(enabled: boolean): void {
  document.documentElement.dataset.easy = enabled ? 'on' : 'off';
}

export const useEasyModeStore = create<EasyModeState>()((set, get) => ({
  enabled: safeStorage.get(STORAGE_KEY) === 'on',
  setEnabled: (enabled) => {
    safeStorage.set(STORAGE_KEY, enabled ? 'on' : 'off');
    writeAttribute(enabled);
    set({ enabled });
  },
  toggle: () => get().setEnabled(!get().enabled),
}));

export function applyEasyModeAttribute(): void {
  writeAttribute(useEasyModeStore.getState().enabled);
}
