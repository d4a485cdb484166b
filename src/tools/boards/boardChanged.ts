import type { QueryKey } from '@tanstack/react-query';
import { queryClient } from '@/api/queryClient';
import { boardKeys } from './boardsApi';
import { chatBoardQuery, dialogBoardKeys } from './chatBoardQueries';
import type { BoardAnswer } from './keepUnchanged';

/**
 * After each change of a board: whatever the app keeps of it is as the server has it now. The board itself takes the
 * answer, where the change had one. Settles when all that is on the screen has been read again.
 */
export async function boardChanged(
  userId: number,
  boardId: string,
  answer?: BoardAnswer,
): Promise<void> {
  const own: QueryKey = boardKeys.board(userId, boardId);
  if (answer !== undefined) queryClient.setQueryData<BoardAnswer>(own, answer);
  const others: QueryKey[] = [
    boardKeys.list(userId),
    chatBoardQuery(boardId).queryKey,
    dialogBoardKeys.own,
    dialogBoardKeys.linked,
  ];
  const outdated = answer === undefined ? [own, ...others] : others;
  await Promise.all(outdated.map((queryKey) => queryClient.invalidateQueries({ queryKey })));
}
