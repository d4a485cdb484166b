/*
 * Checks that a paste brings a warning only when it is longer than the room left in a field of ten
 * characters.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { toast } from '@/ui/overlays/toast';
import { tellOfCutPastes } from './cutPaste';

let stop = () => {};
afterEach(() => {
  stop();
  vi.restoreAllMocks();
  document.body.replaceChildren();
});

// Eight of ten are taken, so the room is 2: `\r\n9` counts as 2 once its line break is one
// character, `901` as 3. Replacing the last four makes room for 6.
test.each([
  ['what fits', 8, '\r\n9', 0],
  ['what takes the place of other words', 4, '345678', 0],
  ['one letter too many', 8, '901', 1],
])('%s', (_, selectFrom, pasted, notices) => {
  stop = tellOfCutPastes();
  const warn = vi.spyOn(toast, 'warning');
  const field = document.createElement('textarea');
  field.maxLength = 10;
  field.value = '12345678';
  document.body.append(field);
  field.setSelectionRange(selectFrom, 8);
  const clipboardData = new DataTransfer();
  clipboardData.setData('text/plain', pasted);
  field.dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true }));
  expect(warn).toHaveBeenCalledTimes(notices);
});
