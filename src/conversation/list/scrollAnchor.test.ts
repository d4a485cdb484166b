/*
 * Checks on really laid out rows that restoring an anchor undoes the shift caused by rows added
 * above it.
 */
import { afterEach, expect, test } from 'vitest';
import { captureScrollAnchor, restoreScrollAnchor } from './scrollAnchor';

const list = document.createElement('div');
// With the browser's own scroll anchoring on, `scrollTop` could change without the code under
// test.
list.style.cssText = 'height: 100px; overflow-y: scroll; overflow-anchor: none';

afterEach(() => list.remove());

function addRow(id: string, height: number, place: 'prepend' | 'append' = 'append') {
  const row = document.createElement('div');
  row.dataset.mid = id;
  row.style.height = `${height}px`;
  list[place](row);
}

test('a row stays where it was while others come in above', () => {
  document.body.append(list);
  for (const id of ['10', '11', '12', '13']) addRow(id, 80);
  list.scrollTop = 100;
  const anchor = captureScrollAnchor(list);
  // Row 11 begins at 80, which is 20 above the scroll position of 100.
  expect(anchor).toMatchObject({ id: '11', offset: -20 });
  if (!anchor) return;
  addRow('9', 0.4, 'prepend');
  restoreScrollAnchor(list, anchor);
  expect(list.scrollTop).toBe(100);
  // Together with the 0.4 left uncorrected before, the row has moved by 30.4.
  addRow('8', 30, 'prepend');
  restoreScrollAnchor(list, anchor);
  expect(list.scrollTop).toBeCloseTo(130, 0);
  restoreScrollAnchor(list, { id: 'gone', offset: 0 });
  expect(list.scrollTop).toBeCloseTo(130, 0);
});
