/*
 * Checks that a saved name keeps a fitting ending, swaps a wrong picture ending and gains a
 * missing one.
 */
import { expect, test } from 'vitest';
import { savedName } from './savedName';

// In `plan v1.2` the `2` counts as an ending, so none is added.
test.each<[string | null, string | undefined, string]>([
  ['beach.jpg', 'image/jpeg', 'beach.jpg'],
  ['beach.PNG', 'image/jpeg', 'beach.jpg'],
  ['IMG_0042', 'image/jpeg', 'IMG_0042.jpg'],
  ['IMG_0042.heic', 'image/png', 'IMG_0042.heic'],
  ['film.mov', 'video/mp4', 'film.mov'],
  ['plan v1.2', 'application/pdf', 'plan v1.2'],
  ['notes', undefined, 'notes'],
  [null, 'video/webm;codecs=vp8', 'file.webm'],
])('%s of the type %s is saved as %s', (name, type, expected) => {
  expect(savedName(name, type)).toBe(expected);
});
