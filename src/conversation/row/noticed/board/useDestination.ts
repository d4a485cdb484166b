/*
 * Works out the board and list for a card from the place picked or remembered and from what has
 * loaded. The picked ids are only wishes: each render looks them up among editable boards and
 * unarchived lists, so an id that is returned is either among those or empty. Picks live in state
 * and are not stored here.
 */
import { type UseQueryResult, useQuery } from '@tanstack/react-query';
import { useState } from 'react';
import { readFailure } from '@/api/readFailure';
import { boardQuery, boardsQuery } from '@/tools/boards/boardQueries';
import { canEdit } from '@/tools/boards/boardRecords';
import { readWorkspaceDestination } from './boardCard';

const isWaitedFor = (query: UseQueryResult) => query.isPending && readFailure(query) === null;

/** Where a card may go, and where it will go: the last place first, else the only one there is. */
export function useDestination(userId: number, isOpen: boolean) {
  const [picked, setPicked] = useState(
    () => readWorkspaceDestination(userId) ?? { boardId: '', listId: '' },
  );
  const allBoards = useQuery({ ...boardsQuery(userId), enabled: isOpen });
  const boards = (allBoards.data?.boards ?? []).filter(canEdit);
  const onlyBoard = boards.length === 1 ? boards[0] : undefined;
  // With several boards and no match the id stays empty, so somebody has to choose.
  const boardId = (boards.find(({ id }) => id === picked.boardId) ?? onlyBoard)?.id ?? '';

  const chosen = useQuery({ ...boardQuery(userId, boardId), enabled: isOpen && boardId !== '' });
  const board = chosen.data?.board;
  const lists = (board?.lists ?? []).filter(({ archived }) => !archived);
  const listId = (lists.find(({ id }) => id === picked.listId) ?? lists[0])?.id ?? '';

  return {
    boards,
    board,
    lists,
    boardId,
    listId,
    isLoadingBoards: isWaitedFor(allBoards),
    isLoadingBoard: boardId !== '' && isWaitedFor(chosen),
    hasFailed: [allBoards, chosen].some((query) => readFailure(query) !== null),
    retry: () => {
      void allBoards.refetch();
      if (boardId !== '') void chosen.refetch();
    },
    pickBoard: (id: string) => setPicked({ boardId: id, listId: '' }),
    // The board in use is stored, not picked.boardId, which may be empty when the only board was
    // filled in.
    pickList: (id: string) => setPicked({ boardId, listId: id }),
  };
}
