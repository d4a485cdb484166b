import { type RefObject, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { flushSync } from 'react-dom';

/** Rows beyond the edges, so that a key or a flick finds something there; whole steps of them change at once. */
const STEP = 6;
const SMALLEST_ROW = 60;

interface RowsInView {
  first: number;
  end: number;
  /** In pixels. */
  rowHeight: number;
}

/** Which of so many rows of equal height are in view. */
export function useRowsInView(
  list: RefObject<HTMLElement | null>,
  scroller: RefObject<HTMLElement | null>,
  count: number,
): RowsInView {
  // As many as there is room for: the first picture must not wait for more.
  const [range, setRange] = useState(() => ({
    first: 0,
    end: Math.ceil(innerHeight / SMALLEST_ROW),
    rowHeight: SMALLEST_ROW,
  }));

  const measure = () => {
    const view = scroller.current;
    if (view === null || list.current === null || count === 0) return;
    const rowHeight = list.current.offsetHeight / count;
    // Not laid out at the moment.
    if (rowHeight === 0) return;
    const top = view.scrollTop - list.current.offsetTop;
    const first = Math.max(0, Math.floor(top / rowHeight / STEP - 1) * STEP);
    const end = Math.ceil((top + view.clientHeight) / rowHeight / STEP + 1) * STEP;
    setRange((before) =>
      before.first === first && before.end === end && before.rowHeight === rowHeight
        ? before
        : { first, end, rowHeight },
    );
  };
  const latest = useRef(measure);
  useLayoutEffect(() => {
    latest.current = measure;
  });
  // More rows may come into view when there are more.
  const wasCount = useRef(count);
  useLayoutEffect(() => {
    if (wasCount.current !== count) latest.current();
    wasCount.current = count;
  }, [count]);

  useEffect(() => {
    const view = scroller.current;
    if (view === null) return;
    // Drawn with this frame, or a quick scroll would show gaps.
    const onScroll = () => flushSync(latest.current);
    const resizes = new ResizeObserver(() => latest.current());
    resizes.observe(view);
    if (list.current) resizes.observe(list.current);
    view.addEventListener('scroll', onScroll, { passive: true });
    return () => {
      resizes.disconnect();
      view.removeEventListener('scroll', onScroll);
    };
  }, [list, scroller]);
  return { ...range, end: Math.min(range.end, count) };
}
