/** A row of the message list and where it stands, so that it stays there while others come in above. */
export interface ScrollAnchor {
  /** The message id, as the row carries it in `data-mid`. */
  id: string;
  /** Pixels from the top of the list to the top of the row. */
  offset: number;
  /** Of the row, in pixels. */
  height?: number;
}

/** Smaller differences come from rounding. */
const TOLERANCE = 0.5;

/** The first row that reaches below a line, which lies `inset` pixels under the upper edge of the list. */
export function rowAtTop(list: HTMLElement, inset = 0): HTMLElement | undefined {
  const { top, bottom } = list.getBoundingClientRect();
  const rows = list.querySelectorAll<HTMLElement>('[data-mid]');
  // They stand in order, and each look costs: this happens at every frame of a scroll.
  let [first, end] = [0, rows.length];
  while (first < end) {
    const middle = (first + end) >> 1;
    if ((rows[middle]?.getBoundingClientRect().bottom ?? 0) > top + inset) end = middle;
    else first = middle + 1;
  }
  const row = rows[first];
  return row && row.getBoundingClientRect().top < bottom ? row : undefined;
}

export function captureScrollAnchor(list: HTMLElement): ScrollAnchor | undefined {
  const row = rowAtTop(list);
  if (row === undefined) return undefined;
  const { top, height } = row.getBoundingClientRect();
  return { id: row.dataset.mid ?? '', offset: top - list.getBoundingClientRect().top, height };
}

const findRow = (list: HTMLElement, id: string) =>
  list.querySelector(`[data-mid="${CSS.escape(id)}"]`);

/** The same place after the lines have broken elsewhere: of a long message, as large a part is above the list. */
export function rewrapScrollAnchor(list: HTMLElement, anchor: ScrollAnchor): ScrollAnchor {
  const { offset, height } = anchor;
  const row = findRow(list, anchor.id);
  if (!row || !height || offset >= 0) return anchor;
  const { height: newHeight } = row.getBoundingClientRect();
  return { ...anchor, offset: (offset * newHeight) / height, height: newHeight };
}

export function restoreScrollAnchor(list: HTMLElement, { id, offset }: ScrollAnchor): void {
  const row = findRow(list, id);
  if (!row) return;
  const moved = row.getBoundingClientRect().top - list.getBoundingClientRect().top - offset;
  if (Math.abs(moved) > TOLERANCE) list.scrollTop += moved;
}
