/*
 * Lets a finger pull the conversation aside from the edge. Pressing begins a swipe, each move
 * carries it on and puts the distance into the transition store, and letting go either leaves or
 * drops the drag.
 */
import { type PointerEvent, useRef } from 'react';
import { useDmTransitionStore } from '@/messaging/dialogs/dmTransitionStore';
import { hapticLight } from '@/ui/haptics';
import { beginSwipe, leadsBack, moveSwipe, type Swipe, swipeDistance } from './swipe';

/** The edge by which a finger pulls the conversation aside. */
export function SwipeBackStrip({ leave }: { leave: () => void }) {
  // A ref and not state, since a move must not redraw the strip. Null means that no swipe is under
  // way.
  const swipe = useRef<Swipe | null>(null);

  function end(event: PointerEvent) {
    const ended = swipe.current;
    swipe.current = null;
    if (ended === null) return;
    // A cancelled pointer never leads back, however far it came; the drag is only reset.
    const isBack = event.type === 'pointerup' && leadsBack(ended, window.innerWidth);
    if (isBack) {
      hapticLight();
      // Before the drag ends, or the page would start on its way back.
      leave();
    }
    useDmTransitionStore.getState().setDrag(0, 0, false);
  }

  return (
    <div
      className="swipe-back"
      onPointerDown={(event) => {
        if (!event.isPrimary) return;
        // Without capture the moves would stop arriving once the finger leaves the narrow strip.
        event.currentTarget.setPointerCapture(event.pointerId);
        swipe.current = beginSwipe(event.clientX, event.timeStamp);
        useDmTransitionStore.getState().setDrag(0, 0, true);
      }}
      onPointerMove={(event) => {
        if (swipe.current === null) return;
        swipe.current = moveSwipe(swipe.current, event.clientX, event.timeStamp);
        const distance = swipeDistance(swipe.current, window.innerWidth);
        // The second value is the share of the width: 100 of 400 pixels give 0.25.
        useDmTransitionStore.getState().setDrag(distance, distance / window.innerWidth, true);
      }}
      onPointerUp={end}
      onPointerCancel={end}
    />
  );
}
