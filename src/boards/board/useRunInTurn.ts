import { useEffect, useRef } from 'react';
import type { RunBoardOperation } from '@/tools/boards/useBoardOperations';
import { useLatest } from '@/ui/useLatest';

/**
 * The board takes one change at a time, and `run` drops a second one. What is given to this waits instead. Once the board
 * is left, nothing more is begun.
 */
export function useRunInTurn(run: RunBoardOperation, isBusy: boolean): RunBoardOperation {
  const line = useRef<Promise<unknown>>(Promise.resolve());
  const board = useRef({ isBusy, isOpen: true, goOn: () => {} });
  useEffect(() => {
    board.current.isBusy = isBusy;
    if (!isBusy) board.current.goOn();
  }, [isBusy]);
  useEffect(() => {
    const { current } = board;
    current.isOpen = true;
    return () => {
      current.isOpen = false;
      current.goOn();
    };
  }, []);

  return useLatest((operation, version) => {
    const turn = line.current.then(async () => {
      if (board.current.isBusy) {
        await new Promise<void>((resolve) => {
          board.current.goOn = resolve;
        });
      }
      return board.current.isOpen ? run(operation, version) : undefined;
    });
    line.current = turn;
    return turn;
  });
}
