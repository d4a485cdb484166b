/*
 * Checks the rules of the pairs board without drawing it, by running turnCard and turnBack on a
 * dealt board with a known order: places 0 and 1, 2 and 3, 4 and 5 match.
 */
import { expect, test } from 'vitest';
import {
  arePairsFound,
  arePairsLost,
  isTurningBack,
  type PairsBoard,
  turnBack,
  turnCard,
} from './pairs';

const dealt: PairsBoard = {
  cards: ['star', 'star', 'moon', 'moon', 'heart', 'heart'],
  open: [],
  matched: [],
  moves: 0,
};
const turn = (board: PairsBoard, ...places: number[]) => places.reduce(turnCard, board);
const miss = (board: PairsBoard) => turnBack(turn(board, 0, 2));

test('a card that is up, or a third one, changes nothing', () => {
  // toBe asks for the same object, not an equal one: a turn that is refused hands back the board
  // it was given.
  const one = turn(dealt, 0);
  expect(turn(one, 0)).toBe(one);
  const two = turn(one, 2);
  expect(two).toMatchObject({ open: [0, 2], moves: 1 });
  expect(turn(two, 4)).toBe(two);
  const matched = turn(dealt, 0, 1);
  expect(turn(matched, 0)).toBe(matched);
});

test('the eighth move still wins; without a pair it loses once it has been looked at', () => {
  let board = turn(dealt, 0, 1, 2, 3);
  // Two hits and five misses make 7 moves. matched is emptied for each miss so that cards 0 and 2
  // can be turned again, and is put back afterwards.
  for (let move = 0; move < 5; move += 1) board = turnBack(turn({ ...board, matched: [] }, 0, 2));
  board = { ...board, matched: [0, 1, 2, 3] };
  expect(board.moves).toBe(7);
  const won = turn(board, 4, 5);
  expect([won.moves, arePairsFound(won), arePairsLost(won)]).toEqual([8, true, false]);

  // A miss on the eighth move is not lost yet while its cards are up; turnBack makes it so.
  const last = turn({ ...dealt, moves: 7 }, 0, 2);
  expect([isTurningBack(last), arePairsLost(last)]).toEqual([true, false]);
  const lost = turnBack(last);
  expect(arePairsLost(lost)).toBe(true);
  expect(turn(lost, 0)).toBe(lost);
  expect(arePairsLost(miss(dealt))).toBe(false);
});
