/*
 * A type the file declares wins over its name; the ending of the name decides only when the type
 * is empty or generic.
 */
import { expect, test } from 'vitest';
import { guessFileMime } from './guessFileMime';

// A name without a dot has no ending, so "jpg" alone stays unknown.
test.each([
  ['a.MOV', '', 'video/quicktime'],
  ['a.b.heic', 'application/octet-stream', 'image/heic'],
  ['a.jpg', 'Image/PNG; x=y', 'image/png'],
  ['jpg', '', 'application/octet-stream'],
  ['a.exe', '', 'application/octet-stream'],
  ['a.constructor', '', 'application/octet-stream'],
])('%s of the type “%s” is %s', (name, type, expected) => {
  // Files tidy up their own types.
  expect(guessFileMime(Object.defineProperty(new File([], name), 'type', { value: type }))).toBe(
    expected,
  );
});
