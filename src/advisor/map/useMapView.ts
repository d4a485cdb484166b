import { type RefObject, useEffect, useLayoutEffect, useMemo, useRef, useState } from 'react';
import { followGestures } from './followGestures';
import type { MapLayout, MapPoint } from './layoutMemoryGraph';
import { centredOn, type MapView, moved, type StageSize, wholeMap, zoomed } from './mapView';

/** A memory that was chosen in a list. Each choice is a new object, so that the same one can be asked for again. */
export interface MapFocus {
  id: string;
}

interface MapViewOptions {
  layout: MapLayout;
  /** Changes with what the person is looking for. */
  question: string;
  focus: MapFocus | null;
  /** 1 where names stand to the right of their dots, else -1. */
  nameSide: 1 | -1;
}

function useSize(element: RefObject<HTMLElement | null>): StageSize {
  const [size, setSize] = useState<StageSize>({ width: 0, height: 0 });
  useLayoutEffect(() => {
    const measured = element.current;
    if (measured === null) return;
    const measure = () => {
      const { clientWidth: width, clientHeight: height } = measured;
      setSize((now) => (now.width === width && now.height === height ? now : { width, height }));
    };
    measure();
    const observer = new ResizeObserver(measure);
    observer.observe(measured);
    return () => observer.disconnect();
  }, [element]);
  return size;
}

/** Which part of the map is on the screen, and what moves it. */
export function useMapView({ layout, question, focus, nameSide }: MapViewOptions) {
  const stage = useRef<HTMLDivElement>(null);
  const size = useSize(stage);
  const [view, setView] = useState<MapView>({ x: 0, y: 0, zoom: 1 });
  const whole = useMemo(
    () => (size.width > 0 ? wholeMap(layout.bounds, size, nameSide) : null),
    [layout, size, nameSide],
  );
  const lowest = useRef(1);
  const isMoved = useRef(false);
  const metFocus = useRef<MapFocus | null>(null);

  // biome-ignore lint/correctness/useExhaustiveDependencies: another question or window begins with the whole map
  useLayoutEffect(() => {
    isMoved.current = false;
  }, [question, size]);
  // While somebody looks at one corner, a message that arrives must not take it away.
  useLayoutEffect(() => {
    if (whole === null) return;
    lowest.current = whole.zoom;
    setView((now) => (isMoved.current && now.zoom >= whole.zoom ? now : whole));
  }, [whole]);
  // Comes last: what a focus brings onto the map is laid out and shown whole first.
  useLayoutEffect(() => {
    const place = focus && layout.places.get(focus.id);
    if (!place || size.width === 0 || metFocus.current === focus) return;
    metFocus.current = focus;
    isMoved.current = true;
    setView((now) => centredOn(now, place, size));
  }, [focus, layout, size]);

  useEffect(() => {
    if (stage.current === null) return;
    const leaving = new AbortController();
    const change = (next: (now: MapView) => MapView) => {
      isMoved.current = true;
      setView(next);
    };
    const gestures = {
      onMove: (dx: number, dy: number) => change((now) => moved(now, dx, dy)),
      onZoom: (factor: number, at: MapPoint) =>
        change((now) => zoomed(now, factor, at, lowest.current)),
    };
    followGestures(stage.current, gestures, leaving.signal);
    return () => leaving.abort();
  }, []);

  return {
    stage,
    view,
    size,
    /** Null until the stage has been measured. */
    whole,
    zoomBy(factor: number) {
      isMoved.current = true;
      const middle = { x: size.width / 2, y: size.height / 2 };
      setView((now) => zoomed(now, factor, middle, lowest.current));
    },
    /** For somebody who walks over the map by keyboard. */
    reveal(place: MapPoint) {
      const x = (place.x - view.x) * view.zoom;
      const y = (place.y - view.y) * view.zoom;
      if (x >= 0 && x <= size.width && y >= 0 && y <= size.height) return;
      isMoved.current = true;
      setView({
        ...view,
        x: place.x - size.width / view.zoom / 2,
        y: place.y - size.height / view.zoom / 2,
      });
    },
  };
}
