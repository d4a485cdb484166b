import { create } from 'zustand';

interface Drag {
  /** How far the page is pulled aside, in CSS pixels. */
  backX: number;
  /** From 0 (not pulled) to 1 (far enough to go back). */
  backProgress: number;
  isDragging: boolean;
}

/** How a conversation comes over the list, and the gesture that pulls it aside again. */
interface DmTransitionState extends Drag {
  /** The conversation that was pressed, until its screen is drawn. */
  openingId: number | null;
  /** The page is on its way out after a completed gesture. */
  isExiting: boolean;
  setDrag: (backX: number, backProgress: number, isDragging: boolean) => void;
  setExiting: (isExiting: boolean) => void;
  setOpening: (openingId: number | null) => void;
  reset: () => void;
}

const initialDrag: Drag = { backX: 0, backProgress: 0, isDragging: false };

export const useDmTransitionStore = create<DmTransitionState>()((set) => {
  let pending: Drag = initialDrag;
  let frame: number | null = null;
  const cancelFrame = () => {
    if (frame !== null) cancelAnimationFrame(frame);
    frame = null;
  };
  return {
    ...initialDrag,
    openingId: null,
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
    setOpening: (openingId) => set({ openingId }),
    reset: () => {
      cancelFrame();
      set({ ...initialDrag, isExiting: false });
    },
  };
});
