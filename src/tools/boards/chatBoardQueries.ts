import { queryOptions } from '@tanstack/react-query';
import { boardsApi } from './boardsApi';

/** What conversations keep of boards; behind these stands the id of each one. */
export const dialogBoardKeys = { own: ['chat-board-picker'], linked: ['chat-dialog-boards'] };

/** A board as a message shows it. */
export const chatBoardQuery = (boardId: string) =>
  queryOptions({
    queryKey: ['chat-board-card', boardId],
    queryFn: ({ signal }) => boardsApi.get(boardId, signal),
    staleTime: 15_000,
    refetchInterval: 30_000,
    retry: false,
  });

/** The boards of the signed-in person, for the panel of a conversation. */
export const ownBoardsQuery = (dialogId: number) =>
  queryOptions({
    queryKey: [...dialogBoardKeys.own, dialogId],
    queryFn: ({ signal }) => boardsApi.list(signal),
    staleTime: 0,
  });

/** The boards that the members of a conversation can open. */
export const linkedBoardsQuery = (dialogId: number) =>
  queryOptions({
    queryKey: [...dialogBoardKeys.linked, dialogId],
    queryFn: ({ signal }) => boardsApi.inDialog(dialogId, signal),
    staleTime: 0,
  });
