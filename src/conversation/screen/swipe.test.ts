import { expect, test } from 'vitest';
import { beginSwipe, leadsBack, moveSwipe } from './swipe';

/** One move of a finger: how far, in how many milliseconds, on a screen of which width. */
test.each([
  ['slowly over a third of the screen', 300, 3000, 1000, true],
  ['slowly over a tenth', 100, 1000, 1000, false],
  ['a quick flick', 25, 10, 390, true],
  ['a quick twitch', 20, 5, 390, false],
  ['to the left', -300, 100, 390, false],
])('a finger that moves %s', (_, distance, time, width, isBack) => {
  const swipe = moveSwipe(beginSwipe(5, 0), 5 + distance, time);
  expect(leadsBack(swipe, width)).toBe(isBack);
});
