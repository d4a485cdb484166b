import { nextTurn } from './nextTurn';

const STEP = 8;

/**
 * For long work in small steps: called between them, it gives something to wait for once the work has held the page for
 * 8 ms. Works that run side by side and share one count as one.
 */
export function pageTurns(): () => Promise<void> | undefined {
  let end = performance.now() + STEP;
  let turn: Promise<void> | undefined;
  return () => {
    if (turn === undefined && performance.now() >= end) {
      turn = nextTurn().then(() => {
        turn = undefined;
        end = performance.now() + STEP;
      });
    }
    return turn;
  };
}
