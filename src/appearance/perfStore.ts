import { create } from 'zustand';
import { persist } from 'zustand/middleware';
import { storedFields, storedState } from '@/lib/storedState';

/** What people switch off when their device is slow or their data is dear. */
interface PerfState {
  /** Animations, transitions and view transitions are allowed. */
  motion: boolean;
  /** Media of messages load without a tap. */
  mediaAutoload: boolean;
  setMotion: (motion: boolean) => void;
  setMediaAutoload: (mediaAutoload: boolean) => void;
}

export const usePerfStore = create<PerfState>()(
  persist(
    (set) => ({
      motion: true,
      mediaAutoload: true,
      setMotion: (motion) => set({ motion }),
      setMediaAutoload: (mediaAutoload) => set({ mediaAutoload }),
    }),
    {
      name: 'osmire.perf',
      storage: storedState(),
      merge: (stored, current) => storedFields(current, stored),
    },
  ),
);

/** By the setting of the app or that of the platform. */
export function isMotionOff(): boolean {
  return !usePerfStore.getState().motion || matchMedia('(prefers-reduced-motion: reduce)').matches;
}

function applyMotion(): void {
  if (typeof document === 'undefined') return;
  document.documentElement.dataset.motion = usePerfStore.getState().motion ? 'on' : 'off';
}

export function watchPerf(): () => void {
  applyMotion();
  return usePerfStore.subscribe(applyMotion);
}

applyMotion();
