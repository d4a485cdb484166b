/*
 * Works out the board and list for a new card from a remembered choice and from what the server
 * offers now. The list of boards settles `boardId`, which in turn starts the reading of that board
 * and its lists.
 */
import { useQuery } from '@tanstack/react-query';
import { useState } from 'react';
import { boardKeys, boardsApi } from '@/tools/boards/boardsApi';
import { canEdit, readWorkspaceDestination } from './boardCard';

/** Where a card may go, and where it will go: the last place first, else the only one there is. */
export function useDestination(userId: number, isOpen: boolean) {
  // Read from storage once, on mount. These ids are only a wish, checked against the loaded boards
  // and lists below.
  const [picked, setPicked] = useState(
    () => readWorkspaceDestination(userId) ?? { boardId: '', listId: '' },
  );
  const boardsQuery = useQuery({
    queryKey: boardKeys.list(userId),
    queryFn: ({ signal }) => boardsApi.list(signal),
    enabled: isOpen,
  });
  const boards = (boardsQuery.data?.boards ?? []).filter(canEdit);
  const onlyBoard = boards.length === 1 ? boards[0] : undefined;
  // A remembered board that is gone or cannot be edited is passed over. With two others left, the
  // result is '' and somebody must choose.
  const boardId = (boards.find(({ id }) => id === picked.boardId) ?? onlyBoard)?.id ?? '';

  const boardQuery = useQuery({
    queryKey: boardKeys.board(userId, boardId),
    queryFn: ({ signal }) => boardsApi.get(boardId, signal),
    enabled: isOpen && boardId !== '',
  });
  const board = boardQuery.data?.board;
  const lists = (board?.lists ?? []).filter(({ archived }) => !archived);
  // Unlike the board, the list falls back to the first one that is not archived.
  const listId = (lists.find(({ id }) => id === picked.listId) ?? lists[0])?.id ?? '';

  return {
    boards,
    board,
    lists,
    boardId,
    listId,
    isLoadingBoards: boardsQuery.isLoading,
    isLoadingBoard: boardQuery.isLoading,
    hasFailed: boardsQuery.isError || boardQuery.isError,
    retry: () => {
      void boardsQuery.refetch();
      // Without a board there is nothing to fetch, and `refetch` would run even though the query
      // is disabled.
      if (boardId !== '') void boardQuery.refetch();
    },
    // The old list belongs to another board, so it is cleared.
    pickBoard: (id: string) => setPicked({ boardId: id, listId: '' }),
    // Stores the resolved board, which may be the only one and never have been picked.
    pickList: (id: string) => setPicked({ boardId, listId: id }),
  };
}
