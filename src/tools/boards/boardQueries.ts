/*
 * Defines how the list of boards and a single board are read and cached, with keys built from the
 * user id and an abort signal passed to each request.
 */
import { queryOptions } from '@tanstack/react-query';
import { boardKeys, boardsApi } from './boardsApi';
import { keepUnchanged } from './keepUnchanged';

export const boardsQuery = (userId: number) =>
  queryOptions({
    queryKey: boardKeys.list(userId),
    queryFn: ({ signal }) => boardsApi.list(signal),
  });

export const boardQuery = (userId: number, boardId: string) =>
  queryOptions({
    queryKey: boardKeys.board(userId, boardId),
    queryFn: ({ signal }) => boardsApi.get(boardId, signal),
    structuralSharing: keepUnchanged,
  });
