/*
 * Lets a card be dragged by its grip with pointer events, from the press to the drop. A press only
 * records a drag; once the pointer has moved far enough, a loop of animation frames places the
 * preview, scrolls what lies near an edge and finds the drop place. The running drag lives in a
 * closure, and React state holds only the card and its target, so that a moving pointer does not
 * render the board each time. Release, cancel and unmounting all end in the same `stop`.
 */
import './draggedCard.css';
import {
  type PointerEvent,
  type ReactNode,
  type RefObject,
  useEffect,
  useMemo,
  useRef,
  useState,
} from 'react';
import { createPortal } from 'react-dom';
import { GripIcon } from '@/ui/icons';
import { useLatest } from '@/ui/useLatest';
import { edgeSpeed, framesSince, isNear, previewPlace, SmoothScroll } from './dragMotion';
import { type DropTarget, findDropTarget, findList, findPlace } from './dropTarget';

/**
 * Pixels in a straight line from the press: 3 across and 4 down make 5 and remain a click, 6 and 6
 * make about 8.5 and begin a drag.
 */
const DRAG_BEGINS = 8;
const CLICKS_IGNORED_MS = 400;

interface DraggedCard {
  id: string;
  title: string;
}

interface Drag {
  card: DraggedCard;
  pointerId: number;
  x: number;
  y: number;
  startX: number;
  startY: number;
  isActive: boolean;
  handle: Element;
  frame: number;
  /**
   * Undefined until the first frame, which then counts as exactly one.
   */
  frameTime: number | undefined;
  scroll: SmoothScroll;
}

/** What a grip does. The functions stay the same as long as the board is open. */
export interface GripHandlers {
  start: (event: PointerEvent, id: string, title: string) => void;
  move: (event: PointerEvent) => void;
  end: (event: PointerEvent) => void;
  cancel: () => void;
  /** Not right after a drag: the browser reports its end as a click. */
  allowClick: () => boolean;
}

interface CardDrag extends GripHandlers {
  active: DraggedCard | null;
  target: DropTarget | null;
  /** To be rendered by the screen. */
  preview: ReactNode;
}

/**
 * Two nulls are the same place. The end of a list differs from null by its `listId`, and from a
 * place before a card by the missing `beforeId`.
 */
const isSamePlace = (a: DropTarget | null, b: DropTarget | null) =>
  a?.listId === b?.listId && a?.beforeId === b?.beforeId;

/** Moves cards by their grips, alike for mouse, pen and finger. */
export function useCardDrag(
  lists: RefObject<HTMLElement | null>,
  onDrop: (cardId: string, target: DropTarget) => void,
): CardDrag {
  const [active, setActive] = useState<DraggedCard | null>(null);
  const [target, setTarget] = useState<DropTarget | null>(null);
  const preview = useRef<HTMLDivElement>(null);
  const drop = useLatest(onDrop);

  // The handlers share the variables below, so they must come from one run of this function. If
  // `lists` or `drop` changed identity, a new set would start without a drag, and the cleanup of
  // the effect would cancel the running one.
  const grip = useMemo((): GripHandlers => {
    let drag: Drag | null = null;
    let shownTarget: DropTarget | null = null;
    let clicksFrom = 0;

    function show(next: DropTarget | null) {
      // Runs every frame with a newly made object, which React would take for a change each time.
      if (isSamePlace(next, shownTarget)) return;
      shownTarget = next;
      setTarget(next);
    }

    function stop() {
      // Releasing the capture below makes the browser report its loss, which calls this again. As
      // `drag` is cleared first, that second call ends here.
      if (drag === null) return;
      const { frame, isActive, handle, pointerId } = drag;
      drag = null;
      cancelAnimationFrame(frame);
      if (isActive) clicksFrom = performance.now() + CLICKS_IGNORED_MS;
      if (handle.hasPointerCapture(pointerId)) handle.releasePointerCapture(pointerId);
      setActive(null);
      show(null);
    }

    function step(now: number) {
      const area = lists.current;
      if (!drag?.isActive || area === null) return;
      // A card that somebody else has moved or archived takes its grip along, and no event would end the drag.
      if (!drag.handle.isConnected) return stop();
      const { x, y, card, scroll } = drag;
      const frames = framesSince(drag.frameTime, now);
      drag.frameTime = now;
      // First all that is read, then all that moves: a look after each step would lay out the page several times a frame.
      const edges = area.getBoundingClientRect();
      const list = findList(area, x, y);
      const cards = list?.querySelector('[data-cards]');
      const cardEdges = cards?.getBoundingClientRect();
      const place = list && findPlace(list, y, card.id);

      if (preview.current) {
        const at = previewPlace(x, y, window.innerWidth);
        preview.current.style.transform = `translate3d(${at.x}px, ${at.y}px, 0) rotate(-2deg)`;
        preview.current.style.visibility = 'visible';
      }
      // Up to 20 px outside the area still scrolls it, and beyond that it rests.
      if (isNear(x, y, edges)) {
        scroll.by(
          area,
          edgeSpeed(x, edges.left, edges.right) * frames,
          edgeSpeed(y, edges.top, edges.bottom) * frames,
        );
      }
      if (cards && cardEdges) {
        // Only the visible part of the list counts. With cards from 50 to 900 in an area from 100
        // to 700, the edges are 100 and 700; otherwise the pointer could not reach the zones where
        // scrolling begins.
        const top = Math.max(cardEdges.top, edges.top);
        const bottom = Math.min(cardEdges.bottom, edges.bottom);
        scroll.by(cards, 0, edgeSpeed(y, top, bottom) * frames);
      }
      show(place);
      // Asks for the next frame even if the pointer rests, so that scrolling goes on while it is
      // held at an edge.
      drag.frame = requestAnimationFrame(step);
    }

    return {
      start(event, id, title) {
        // A press that has not become a drag has no frame running to notice that its grip is gone,
        // and would block every later start.
        if (drag !== null && !drag.handle.isConnected) stop();
        if (!event.isPrimary || event.button !== 0 || drag !== null) return;
        // Otherwise the browser's own drag takes the pointer away after two moves.
        event.preventDefault();
        const { currentTarget: handle, pointerId, clientX: x, clientY: y } = event;
        handle.setPointerCapture(pointerId);
        drag = {
          card: { id, title },
          pointerId,
          x,
          y,
          startX: x,
          startY: y,
          isActive: false,
          handle,
          frame: 0,
          frameTime: undefined,
          scroll: new SmoothScroll(),
        };
      },
      move({ pointerId, clientX, clientY }) {
        // Without a drag the left side is undefined, so this also turns away moves that follow a
        // cancel, and those of another finger.
        if (drag?.pointerId !== pointerId) return;
        drag.x = clientX;
        drag.y = clientY;
        const distance = Math.hypot(clientX - drag.startX, clientY - drag.startY);
        if (drag.isActive || distance < DRAG_BEGINS) return;
        drag.isActive = true;
        setActive(drag.card);
        drag.frame = requestAnimationFrame(step);
      },
      end({ pointerId, clientX, clientY }) {
        if (drag?.pointerId !== pointerId) return;
        const { isActive, card } = drag;
        const area = lists.current;
        // Looked up at the point of release, as the last frame may have seen an older one. A mere
        // press, or a release outside the lists, gives null and moves nothing.
        const place =
          isActive && area !== null ? findDropTarget(area, clientX, clientY, card.id) : null;
        stop();
        // Called after `stop`, so the drag is already over when the board changes.
        if (place !== null) drop(card.id, place);
      },
      cancel: stop,
      allowClick: () => performance.now() > clicksFrom,
    };
  }, [lists, drop]);

  // Covers the ends that the grip itself gets no event for. The cleanup cancels too, so no frame
  // runs on after unmounting.
  useEffect(() => {
    const onKeyDown = ({ key }: KeyboardEvent) => {
      if (key === 'Escape') grip.cancel();
    };
    window.addEventListener('keydown', onKeyDown);
    window.addEventListener('blur', grip.cancel);
    document.addEventListener('visibilitychange', grip.cancel);
    return () => {
      window.removeEventListener('keydown', onKeyDown);
      window.removeEventListener('blur', grip.cancel);
      document.removeEventListener('visibilitychange', grip.cancel);
      grip.cancel();
    };
  }, [grip]);

  return {
    ...grip,
    active,
    target,
    // On phones the screen itself is moved, and what is fixed in it would move along.
    preview:
      active &&
      createPortal(
        <div ref={preview} className="dragged-card" aria-hidden="true">
          <GripIcon size={18} />
          <span dir="auto">{active.title}</span>
        </div>,
        document.body,
      ),
  };
}
