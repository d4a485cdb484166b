/*
 * Sends the requests for boards and types their answers. A call that names a board builds its path
 * through `pathOf`, so an id that cannot stand in a path is rejected before anything is sent.
 * Answers with a full board pass through `boardOf`, which replaces roles unknown here, while
 * summaries, plans and links are given on as they come. The keys at the end name the cached
 * answers by user as well as by board.
 */
import type { QueryKey } from '@tanstack/react-query';
import { repeatIfLost } from '@/api/askAgain';
import { apiDelete, apiGet, apiPatch, apiPost, apiPut } from '@/api/client';
import { ApiError } from '@/api/errors';
import { isPathId } from '@/api/isPathId';
import type { RefreshedBy } from '@/api/queryKeys';
import type {
  Board,
  BoardOperation,
  BoardPlan,
  BoardRole,
  BoardSummary,
  ChangeBoardRequest,
  ChatBoardLink,
  CreateBoardRequest,
  PlanBoardRequest,
  ShareBoardRequest,
} from '@/contract/boards';

/** Ids come from addresses and links: one that would lead a request elsewhere is no board's. */
async function pathOf(boardId: string): Promise<string> {
  // Since the function is async, the throw becomes a rejected promise: callers meet a bad id in
  // the same way as a 404 from the server.
  if (!isPathId(boardId)) {
    throw new ApiError(404, { code: 'BOARD_NOT_FOUND' }, 'This board was not found.');
  }
  return `/api/boards/${boardId}`;
}

/**
 * Typed as unknown so that `includes` accepts a value outside the union, while `satisfies` still
 * checks the entries. A role added to `BoardRole` but not here is treated as 'viewer'.
 */
const roles: readonly unknown[] = ['owner', 'editor', 'viewer'] satisfies BoardRole[];
const withKnownRole = <Holder extends { role: BoardRole }>(holder: Holder): Holder =>
  roles.includes(holder.role) ? holder : { ...holder, role: 'viewer' };

/** Whoever has a role of a newer release may read, which all roles allow. */
async function boardOf(answer: Promise<{ board: Board }>): Promise<{ board: Board }> {
  const { board } = await answer;
  return { board: { ...withKnownRole(board), members: board.members.map(withKnownRole) } };
}

export const boardsApi = {
  list: (signal?: AbortSignal) => apiGet<{ boards: BoardSummary[] }>('/api/boards', { signal }),

  get: async (boardId: string, signal?: AbortSignal) =>
    boardOf(apiGet(await pathOf(boardId), { signal })),

  create: (
    title: string,
    color: CreateBoardRequest['color'],
    template: CreateBoardRequest['template'],
    language: CreateBoardRequest['language'] = 'en',
  ) => {
    const request: CreateBoardRequest = { title, color, template, language };
    return boardOf(apiPost('/api/boards', request));
  },

  /** Fails with 409 when the board has changed since `version`. */
  update: async (boardId: string, version: Board['version'], operation: BoardOperation) => {
    // Not wrapped in `repeatIfLost`: if the first request arrived and only its answer was lost,
    // the board is past `version` and a repeat would get 409.
    const request: ChangeBoardRequest = { version, operation };
    return boardOf(apiPatch(await pathOf(boardId), request));
  },

  /** Proposes changes. To be called with consent to AI alone. */
  plan: async (boardId: string, request: PlanBoardRequest, signal: AbortSignal) =>
    apiPost<BoardPlan>(`${await pathOf(boardId)}/intelligence`, request, { signal }),

  star: async (boardId: string, starred: boolean) => {
    // Awaited before the repeats begin, so a bad id fails at once. The request carries the wanted
    // state and not a toggle, so sending it twice leaves the same star.
    const path = `${await pathOf(boardId)}/star`;
    return repeatIfLost(() => apiPut<unknown>(path, { starred }));
  },

  member: async (boardId: string, username: string, role: ShareBoardRequest['role']) => {
    const request: ShareBoardRequest = { username, role };
    const path = `${await pathOf(boardId)}/members`;
    return repeatIfLost(() => apiPost<unknown>(path, request));
  },

  inDialog: (dialogId: number, signal?: AbortSignal) =>
    apiGet<{ boards: ChatBoardLink[] }>(`/api/boards/dialog/${dialogId}`, { signal }),

  linkDialog: async (boardId: string, dialogId: number, role: ChatBoardLink['role']) => {
    const path = `${await pathOf(boardId)}/dialogs/${dialogId}`;
    return repeatIfLost(() => apiPut<unknown>(path, { role }));
  },

  unlinkDialog: async (boardId: string, dialogId: number) => {
    const path = `${await pathOf(boardId)}/dialogs/${dialogId}`;
    return repeatIfLost(() => apiDelete<unknown>(path));
  },
};

/**
 * The cast adds a mark for the type checker alone; at run time the key is the plain array of its
 * parts.
 */
const boardKey = (...parts: QueryKey) => parts as QueryKey & RefreshedBy<'boardChanged'>;

/** What is kept under these keys are the answers of `list` and `get`. */
export const boardKeys = {
  list: (userId: number) => boardKey('boards', userId),
  board: (userId: number, boardId: string) => boardKey('board', userId, boardId),
};
