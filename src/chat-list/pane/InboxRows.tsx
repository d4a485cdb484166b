/*
 * Gives a long inbox its full height while drawing only a slice of rows, each placed by its index.
 * `useRowsInView` measures the list against the scroller and sends back the slice and row height.
 * Arrow keys, Home and End move the focus in two steps: `onKeyDown` picks the target and scrolls,
 * then the layout effect focuses its link once it is in the DOM. Both share `focusedKey` and
 * `wantsFocus`.
 */
import { type KeyboardEvent, type RefObject, useLayoutEffect, useRef, useState } from 'react';
import { BotInboxRow } from '@/chat-list/rows/BotInboxRow';
import { DialogRow } from '@/chat-list/rows/DialogRow';
import { translate } from '@/i18n/translate';
import type { InboxEntry } from '@/messaging/bots/botInbox';
import { ErrorBoundary } from '@/ui/controls/ErrorBoundary';
import { keyOfEntry } from './inbox';
import { useRowsInView } from './useRowsInView';

interface InboxRowsProps {
  label: string;
  entries: readonly InboxEntry[];
  scroller: RefObject<HTMLElement | null>;
  /** The open conversation, as `keyOfEntry` names it. */
  activeKey: string | null;
}

const steps: Readonly<Record<string, number>> = { ArrowDown: 1, ArrowUp: -1 };

/** Whatever others call a group or write there, it closes nobody's list. */
const unshownRow = () => (
  <p className="list-row text-muted">{translate('This conversation cannot be shown')}</p>
);

/** Conversations one below the other, of which only those in view are drawn. */
export function InboxRows({ label, entries, scroller, activeKey }: InboxRowsProps) {
  const list = useRef<HTMLUListElement>(null);
  const { first, end, rowHeight } = useRowsInView(list, scroller, entries.length);
  // Kept as a key, not an index, so that the focus follows its conversation when the entries are
  // reordered.
  const [focusedKey, setFocusedKey] = useState<string | null>(null);
  // Set only by the key handler. Without it, the effect below would take the focus on every
  // render.
  const wantsFocus = useRef(false);

  // -1 when the conversation is filtered out or nothing was focused; `isDrawn` then fails, as
  // `first` is never negative.
  const focused = entries.findIndex((entry) => keyOfEntry(entry) === focusedKey);
  const active = entries.findIndex((entry) => keyOfEntry(entry) === activeKey);
  // `end` is exclusive. With rows 6 to 23 drawn, nothing focused and row 30 active, Tab stops at
  // row 6.
  const isDrawn = (place: number) => place >= first && place < end;
  // One stop for Tab, whatever is in view.
  const tabStop = [focused, active].find(isDrawn) ?? first;
  const drawn = entries
    .slice(first, end)
    .map((entry, offset) => ({ entry, place: first + offset }));
  // A row that has the focus stays, or the next key would go nowhere.
  const outside = entries[focused];
  // Read before the new rows are committed, so after a key press the link being left still counts.
  // That gets a target outside the slice drawn at once, without waiting for the scroll.
  const isHeld = list.current?.contains(document.activeElement) === true;
  if (outside && !isDrawn(focused) && isHeld) drawn.push({ entry: outside, place: focused });

  // Has no dependency list on purpose: it runs after each commit and acts only when a key has
  // asked for focus.
  useLayoutEffect(() => {
    if (!wantsFocus.current) return;
    wantsFocus.current = false;
    // The quotes are needed because the keys of bots contain a colon. The link must stay the
    // grandchild of the `li`, or nothing is found and the focus stays put.
    const row = list.current?.querySelector<HTMLElement>(`[data-key="${focusedKey}"] > * > a`);
    row?.focus({ preventScroll: true });
    row?.scrollIntoView({ block: 'nearest' });
  });

  function onKeyDown(event: KeyboardEvent) {
    const { key, target } = event;
    // An open menu has the arrow keys, and so has the button that opens it.
    if (!(target instanceof HTMLAnchorElement)) return;
    const from = entries.findIndex((entry) => keyOfEntry(entry) === focusedKey);
    const ends: Record<string, number> = { Home: 0, End: entries.length - 1 };
    // Other keys give NaN, which finds no entry, so they keep their usual effect. So does ArrowUp
    // on the first row.
    const to = ends[key] ?? from + (steps[key] ?? Number.NaN);
    const entry = entries[to];
    if (entry === undefined) return;
    event.preventDefault();
    wantsFocus.current = true;
    setFocusedKey(keyOfEntry(entry));
    const top = (list.current?.offsetTop ?? 0) + to * rowHeight;
    const view = scroller.current;
    // Scrolls only when the row is not wholly in view, and puts its top at the middle. With rows
    // of 60, a view of 600 at 0 and row 20, `top` is 1200 and `scrollTop` becomes 900.
    if (view && (top < view.scrollTop || top + rowHeight > view.scrollTop + view.clientHeight)) {
      view.scrollTop = top - view.clientHeight / 2;
    }
  }
  return (
    <ul
      ref={list}
      aria-label={translate(label)}
      className="inbox-rows"
      style={{ blockSize: `calc(var(--chat-row) * ${entries.length})` }}
      onKeyDown={onKeyDown}
    >
      {drawn.map(({ entry, place }) => {
        const key = keyOfEntry(entry);
        return (
          <li
            key={key}
            data-key={key}
            aria-setsize={entries.length}
            aria-posinset={place + 1}
            style={{ insetBlockStart: `calc(var(--chat-row) * ${place})` }}
            onFocus={() => setFocusedKey(key)}
          >
            <ErrorBoundary fallback={unshownRow} subject={entry}>
              {entry.kind === 'bot' ? (
                <BotInboxRow
                  bot={entry.bot}
                  active={key === activeKey}
                  isTabStop={place === tabStop}
                />
              ) : (
                <DialogRow
                  dialog={entry.dialog}
                  active={key === activeKey}
                  isTabStop={place === tabStop}
                />
              )}
            </ErrorBoundary>
          </li>
        );
      })}
    </ul>
  );
}
