/*
 * Hands `doOnce` the creation together with a way to recognise its result in the list of boards.
 * An own board with the same title and color counts as the one wanted; the template is not
 * compared.
 */
import { doOnce, inList } from '@/api/doOnce';
import type { BoardSummary, CreateBoardRequest } from '@/contract/boards';
import { getLanguage } from '@/i18n/translate';
import type { Session } from '@/session/session';
import { boardsApi } from './boardsApi';

type NewBoard = Pick<BoardSummary, 'id' | 'title'>;

/** Creates a board, once, however often it has to be tried. */
export function createBoard(
  { ended }: Session,
  { title, color, template }: Omit<CreateBoardRequest, 'language'>,
): Promise<NewBoard> {
  const list = async () => (await boardsApi.list(ended)).boards;
  const create = async (): Promise<NewBoard> =>
    (await boardsApi.create(title, color, template, getLanguage())).board;
  // Without the check of the role, a board shared by somebody else under the same title and color
  // could be taken for the new one.
  const { before, find } = inList(
    list,
    (board) => board.role === 'owner' && board.title === title && board.color === color,
  );
  return doOnce(ended, ['board', title, color, template], { before, work: create, find });
}
