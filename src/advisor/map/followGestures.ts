import type { MapPoint } from './layoutMemoryGraph';
import { wheelFactor } from './mapView';

interface MapGestures {
  onMove: (dx: number, dy: number) => void;
  /** `at` is in pixels from the stage's corner. */
  onZoom: (factor: number, at: MapPoint) => void;
}

/** So far a finger may slip while it presses. */
const SLIP = 6;

/** Wheel, drag and pinch on the map, until the signal ends. */
export function followGestures(stage: HTMLElement, gestures: MapGestures, signal: AbortSignal) {
  const pointers = new Map<number, MapPoint>();
  let slipped = 0;
  let isDragging = false;

  const within = (point: MapPoint): MapPoint => {
    const { left, top } = stage.getBoundingClientRect();
    return { x: point.x - left, y: point.y - top };
  };

  /** Where the fingers are together, and how far apart. */
  function hold(): MapPoint & { spread: number } {
    const [a = { x: 0, y: 0 }, b = a] = pointers.values();
    const dx = b.x - a.x;
    const dy = b.y - a.y;
    return { x: (a.x + b.x) / 2, y: (a.y + b.y) / 2, spread: Math.sqrt(dx * dx + dy * dy) || 1 };
  }

  function press({ pointerId, clientX, clientY, button }: PointerEvent) {
    if (button !== 0 || pointers.size === 2) return;
    if (pointers.size === 0) {
      slipped = 0;
      isDragging = false;
    }
    pointers.set(pointerId, { x: clientX, y: clientY });
  }

  function move({ pointerId, clientX, clientY }: PointerEvent) {
    const known = pointers.get(pointerId);
    if (known === undefined) return;
    const before = hold();
    slipped += Math.abs(clientX - known.x) + Math.abs(clientY - known.y);
    pointers.set(pointerId, { x: clientX, y: clientY });
    if (!isDragging) {
      if (slipped < SLIP && pointers.size === 1) return;
      isDragging = true;
      for (const id of pointers.keys()) stage.setPointerCapture(id);
    }
    const after = hold();
    gestures.onMove(after.x - before.x, after.y - before.y);
    if (pointers.size === 2) gestures.onZoom(after.spread / before.spread, within(after));
  }

  const release = ({ pointerId }: PointerEvent) => void pointers.delete(pointerId);

  stage.addEventListener('pointerdown', press, { signal });
  stage.addEventListener('pointermove', move, { signal });
  stage.addEventListener('pointerup', release, { signal });
  stage.addEventListener('pointercancel', release, { signal });
  // Until it is a drag, a mouse may leave unnoticed and come back without its button.
  stage.addEventListener('pointerleave', release, { signal });
  // A drag that ends on a memory does not choose it.
  stage.addEventListener(
    'click',
    (event) => {
      if (isDragging && event.detail > 0) event.stopPropagation();
      isDragging = false;
    },
    { signal, capture: true },
  );
  // React listens passively, and then the page would scroll while the map zooms.
  stage.addEventListener(
    'wheel',
    (event) => {
      event.preventDefault();
      gestures.onZoom(wheelFactor(event), within({ x: event.clientX, y: event.clientY }));
    },
    { signal, passive: false },
  );
}
