/*
 * Reads a person's boards and those linked to a chat, and offers three actions on them: share,
 * create and unlink. The actions go through `run`, which lets one work at a time, keeps the error
 * to show and answers with a boolean instead of failing. Sharing links the board first and sends
 * its message last, so the chat has access before the card appears. Between the steps `stillHere`
 * stops the work if the session has ended.
 */
import { useQuery } from '@tanstack/react-query';
import { useRef, useState } from 'react';
import { describeError } from '@/api/errors';
import type { BoardColor, BoardTemplate, ChatBoardLink } from '@/contract/boards';
import { text } from '@/i18n/text';
import { translate } from '@/i18n/translate';
import { CodedError } from '@/lib/codedError';
import { AccountChangedError, currentSession, type Session } from '@/session/session';
import { boardChanged } from './boardChanged';
import { boardsApi } from './boardsApi';
import { linkedBoardsQuery, ownBoardsQuery } from './chatBoardQueries';
import { createBoard } from './createBoard';

export type ChatRole = ChatBoardLink['role'];

/** What a message names of a board. */
export interface SharedBoard {
  id: string;
  title: string;
}

export interface NewBoard {
  title: string;
  color: BoardColor;
  template: BoardTemplate;
}

export const accessUnknown = text(
  'Could not confirm this chat’s board access. Reopen this panel and try again.',
);

class ChatBoardError extends CodedError {
  override readonly name = 'ChatBoardError';
}

/** Connects boards to a conversation and takes them away again, one after the other. */
export function useChatBoards(
  dialogId: number,
  isOpen: boolean,
  onShare: (board: SharedBoard) => Promise<boolean>,
) {
  const own = useQuery({ ...ownBoardsQuery(dialogId), enabled: isOpen });
  const linked = useQuery({ ...linkedBoardsQuery(dialogId), enabled: isOpen });
  // A ref besides the state, because it changes at once: a second click before the next render
  // would still see `isBusy` as false.
  const isRunning = useRef(false);
  const [isBusy, setBusy] = useState(false);
  const [error, setError] = useState('');

  /** Gives whether it is done and the same person is still there. */
  async function run(
    failure: string,
    work: (stillHere: () => void, session: Session) => Promise<unknown>,
  ): Promise<boolean> {
    const session = currentSession();
    // Gives false without setting an error, so a call during another one leaves no trace on the
    // screen.
    if (isRunning.current || session === null) return false;
    isRunning.current = true;
    setBusy(true);
    setError('');
    const stillHere = () => {
      if (session.ended.aborted) throw new AccountChangedError();
    };
    try {
      await work(stillHere, session);
      // The session may have ended during the last wait, after which no `stillHere` was called.
      return !session.ended.aborted;
    } catch (reason) {
      // `failure` is shown only when something other than an Error was thrown.
      setError(reason instanceof Error ? describeError(reason) : translate(failure));
      return false;
    } finally {
      isRunning.current = false;
      setBusy(false);
    }
  }

  async function shareBoardToChat(
    userId: number,
    board: SharedBoard,
    role: ChatRole,
    stillHere: () => void,
  ) {
    // Until the links have been read, it cannot be told whether the board is connected, so nothing
    // is linked or sent.
    if (!linked.isSuccess) throw new ChatBoardError(accessUnknown, 'BOARD_ACCESS_UNKNOWN');
    // A board that is already linked keeps its access: the `role` passed here is then not sent.
    if (!linked.data.boards.some(({ id }) => id === board.id)) {
      await boardsApi.linkDialog(board.id, dialogId, role);
    }
    stillHere();
    await boardChanged(userId, board.id);
    stillHere();
    // When this gives false, the link stays in place. The next try finds it once the links have
    // been read again, and only sends the message.
    if (await onShare(board)) return;
    throw new ChatBoardError(
      text(
        'The board is connected to this chat, but the message was not sent. Try sharing it again.',
      ),
      'BOARD_CARD_NOT_SENT',
    );
  }

  return {
    own,
    linked,
    isBusy,
    error,
    share: (boardId: string, role: ChatRole) =>
      run(text('Could not share this board.'), async (stillHere, { userId }) => {
        // Read anew for its current title; if the board can no longer be opened, this fails before
        // anything is linked.
        const { board } = await boardsApi.get(boardId);
        stillHere();
        await shareBoardToChat(userId, board, role, stillHere);
      }),

    /** `onCreated` runs even if the new board cannot be shared then: another try must not make a second one. */
    create: (wanted: NewBoard, role: ChatRole, onCreated: () => void) =>
      run(text('Could not create this board.'), async (stillHere, session) => {
        const board = await createBoard(session, wanted);
        // Must stand before `stillHere`, which may throw although the board already exists.
        onCreated();
        stillHere();
        await boardChanged(session.userId, board.id);
        stillHere();
        await shareBoardToChat(session.userId, board, role, stillHere);
      }),

    unlinkBoardFromChat: (boardId: string) =>
      run(text('Could not remove this board from the chat.'), async (stillHere, { userId }) => {
        await boardsApi.unlinkDialog(boardId, dialogId);
        stillHere();
        await boardChanged(userId, boardId);
      }),
  };
}
