import { asciiDigits } from '@/lib/asciiDigits';

export interface CodeEdit {
  digits: string;
  /** The box that the person goes on in. */
  focus: number;
}

function boxesOf(value: string, length: number): string[] {
  return Array.from({ length }, (_, box) => value[box] ?? '');
}

/** Digits typed into a box write over it and the boxes after it. Null when nothing was typed that counts. */
export function typeDigits(
  value: string,
  length: number,
  box: number,
  typed: string,
): CodeEdit | null {
  const digits = asciiDigits(typed);
  if (digits === '') return null;
  const boxes = boxesOf(value, length);
  for (let i = 0; i < digits.length && box + i < length; i += 1) boxes[box + i] = digits.charAt(i);
  return { digits: boxes.join(''), focus: Math.min(box + digits.length, length - 1) };
}

export function deleteDigit(value: string, length: number, box: number): CodeEdit {
  const boxes = boxesOf(value, length);
  const deleted = boxes[box] === '' && box > 0 ? box - 1 : box;
  boxes[deleted] = '';
  return { digits: boxes.join(''), focus: deleted };
}

/** A pasted code replaces all of it, whichever box has the focus. */
export function pasteDigits(length: number, pasted: string): CodeEdit | null {
  const digits = asciiDigits(pasted).slice(0, length);
  return digits === '' ? null : { digits, focus: Math.min(digits.length, length - 1) };
}
