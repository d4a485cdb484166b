import { type PointerEvent, useLayoutEffect, useMemo, useRef, useState } from 'react';
import type { WorkflowStep } from '@/contract/botWorkflow';
import { movedBy, type Point } from './geometry';

/** In units of the canvas; less is a press that was not quite still. */
const LEAST_TRAVEL = 3;

interface Drag {
  step: WorkflowStep;
  start: Point;
  hasMoved: boolean;
}

export interface StepPlace extends Point {
  id: string;
}

/** Moves a card with the finger. Gives where it is meanwhile, and the handlers of every card, always the same. */
export function useStepDrag(zoom: number, onMove: (place: StepPlace) => void) {
  const [place, setPlace] = useState<StepPlace | null>(null);
  const latest = useRef({ zoom, onMove, place });
  useLayoutEffect(() => {
    latest.current = { zoom, onMove, place };
  });

  const handlers = useMemo(() => {
    let drag: Drag | null = null;
    let endedDrag = false;
    const stop = () => {
      drag = null;
      setPlace(null);
    };
    return {
      begin(event: PointerEvent, step: WorkflowStep) {
        if (!event.isPrimary || event.button !== 0) return;
        event.currentTarget.setPointerCapture(event.pointerId);
        drag = { step, start: { x: event.clientX, y: event.clientY }, hasMoved: false };
        endedDrag = false;
      },
      move(event: PointerEvent) {
        if (drag === null || !event.isPrimary) return;
        const dx = (event.clientX - drag.start.x) / latest.current.zoom;
        const dy = (event.clientY - drag.start.y) / latest.current.zoom;
        drag.hasMoved ||= Math.abs(dx) + Math.abs(dy) > LEAST_TRAVEL;
        if (!drag.hasMoved) return;
        const next = { id: drag.step.id, ...movedBy(drag.step.position, dx, dy) };
        // The release may come before this is drawn.
        latest.current.place = next;
        setPlace(next);
      },
      end(event: PointerEvent) {
        if (drag === null || !event.isPrimary) return;
        endedDrag = drag.hasMoved;
        if (drag.hasMoved && latest.current.place) latest.current.onMove(latest.current.place);
        stop();
      },
      cancel: stop,
      /** Whether the click that is being handled is the release of a card. */
      tookClick() {
        const isRelease = endedDrag;
        endedDrag = false;
        return isRelease;
      },
    };
  }, []);
  return { place, handlers };
}

export type StepDragHandlers = ReturnType<typeof useStepDrag>['handlers'];
