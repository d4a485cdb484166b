import {
  type PointerEvent,
  useEffect,
  useEffectEvent,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import { holdStart, letStartGo } from '@/conversation/list/heldStart';
import { AIMING_MS } from '@/page/aiming';

/** Closer to the end than this, in pixels, counts as there. */
const AT_END = 72;

const isAtEndOf = ({ scrollHeight, scrollTop, clientHeight }: HTMLElement) =>
  scrollHeight - scrollTop - clientHeight < AT_END;

/** Keeps the view at the newest message, or at what is being read. `content` changes when something is added. */
export function useTalkScroll(content: unknown) {
  const area = useRef<HTMLDivElement>(null);
  const flow = useRef<HTMLDivElement>(null);
  const sticks = useRef(true);
  const kept = useRef<{ row: Element; bottom: number } | null>(null);
  const [isAtEnd, setAtEnd] = useState(true);

  const aiming = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(aiming.current), []);

  const follow = () => {
    if (!area.current || !sticks.current || aiming.current !== undefined) return;
    area.current.scrollTop = area.current.scrollHeight;
  };
  const endAim = () => {
    clearTimeout(aiming.current);
    aiming.current = undefined;
    if (area.current) letStartGo(area.current);
    follow();
  };

  function aim({ target, currentTarget }: PointerEvent<HTMLElement>) {
    if (!(target as Element).closest('a, button')) return;
    if (aiming.current === undefined) holdStart(currentTarget);
    clearTimeout(aiming.current);
    aiming.current = setTimeout(endAim, AIMING_MS);
  }

  // biome-ignore lint/correctness/useExhaustiveDependencies: it looks where things are once there is something new
  useLayoutEffect(() => {
    const place = kept.current;
    kept.current = null;
    if (area.current && place?.row.isConnected) {
      area.current.scrollTop += place.row.getBoundingClientRect().bottom - place.bottom;
    } else {
      follow();
    }
  }, [content]);

  const onResize = useEffectEvent(follow);
  // The keyboard of a phone, a growing field and late pictures move the end as well.
  useEffect(() => {
    const observer = new ResizeObserver(() => onResize());
    for (const element of [area.current, flow.current]) if (element) observer.observe(element);
    return () => observer.disconnect();
  }, []);

  return {
    /** For the buttons of a bot: its next words push no other one under the pointer. */
    aimingHandlers: { onPointerMove: aim, onPointerDown: aim },
    area,
    flow,
    isAtEnd,
    onScroll: () => {
      if (!area.current) return;
      sticks.current = isAtEndOf(area.current);
      setAtEnd(sticks.current);
    },
    /** What is at the top of the list now stays in its place when older messages come before it. */
    keepPlace: () => {
      // Its day may go, but its lower edge stays.
      const row = flow.current?.querySelector('[data-bot-row]');
      if (row) kept.current = { row, bottom: row.getBoundingClientRect().bottom };
    },
    stick: () => {
      sticks.current = true;
      endAim();
      setAtEnd(true);
    },
  };
}
