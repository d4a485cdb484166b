import { create } from 'zustand';

interface Drag {
  /** How far the page is pulled aside, in CSS pixels. */
  backX: number;
  /** From 0 (not pulled) to 1 (far enough to go back). */
  backProgress: number;
  isDragging: boolean;
}

/** The gesture that pulls a conversation aside, back to the list. */
export interface DmTransitionState extends Drag {
  /** The page is on its way out after a completed gesture. */
  isExiting: boolean;
  setDrag: (backX: number, backProgress: number, isDragging: boolean) => void;
  setExiting: (isExiting: boolean) => void;
  reset: () => void;
}

const initialDrag: Drag = { backX: 0, backProgress: 0, isDragging: false };

/** The gesture that pulls a full-screen page aside and shows the conversation list below it. */
export const useDmTransitionStore = create<DmTransitionState>()((set) => {
  let pending: Drag = initialDrag;
  let frame: number | null = null;
  const cancelFrame = () => {
    if (frame !== null) cancelAnimationFrame(frame);
    frame = null;
  };
  return {
    ...initialDrag,
    isExiting: false,
    setDrag: (backX, backProgress, isDragging) => {
      pending = { backX, backProgress, isDragging };
      if (!isDragging) {
        cancelFrame();
        set(pending);
        return;
      }
      // Fingers report more moves than the screen draws.
      frame ??= requestAnimationFrame(() => {
        frame = null;
        set(pending);
      });
    },
    setExiting: (isExiting) => {
      cancelFrame();
      set({ isExiting });
    },
    reset: () => {
      cancelFrame();
      set({ ...initialDrag, isExiting: false });
    },
  };
});
