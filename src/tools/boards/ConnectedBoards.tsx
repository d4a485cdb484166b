/*
 * Lists the boards linked to the conversation, opens one on a click and lets its owner disconnect
 * it. The rows come from `linked`, while `own` tells which of them belong to the person. Removal
 * takes two steps: the cross only stores the board in `removing`, which brings up a question, and
 * the button in that question does the unlinking.
 */
import { useState } from 'react';
import { useNavigate } from 'react-router';
import type { ChatBoardLink } from '@/contract/boards';
import { formatNumber, translate, useLanguage } from '@/i18n/translate';
import { Button } from '@/ui/controls/Button';
import { BoardsIcon, XIcon } from '@/ui/icons';
import type { useChatBoards } from './useChatBoards';

interface ConnectedBoardsProps {
  boards: ReturnType<typeof useChatBoards>;
  onClose: () => void;
}

/** The boards that the members of the conversation can open already. */
export function ConnectedBoards({ boards, onClose }: ConnectedBoardsProps) {
  useLanguage();
  const navigate = useNavigate();
  // Keeps the whole link, as the question shows its title and the removal needs its id. With
  // `null` no question is shown.
  const [removing, setRemoving] = useState<ChatBoardLink | null>(null);
  const { own, isBusy } = boards;
  const linked = boards.linked.data?.boards ?? [];
  // Covers loading and a failed read as well, since missing data became an empty list above. It
  // has to stay below the hooks, which React needs to run in the same order at each render.
  if (linked.length === 0) return null;
  // Ownership is looked up in the person's own boards. Until those are loaded this gives
  // `undefined`, and the cross stays hidden.
  const isOwner = (boardId: string) =>
    own.data?.boards.some(({ id, role }) => id === boardId && role === 'owner');

  return (
    <section aria-label={translate('Already connected')}>
      <h3>
        {translate('Already connected')} <span>{formatNumber(linked.length)}</span>
      </h3>
      <ul>
        {linked.map((board) => (
          <li key={board.id} data-board-color={board.color}>
            <button
              type="button"
              className="list-row"
              onClick={() => {
                // The route change does not itself call `onClose`, so the dialog is told to close
                // here.
                onClose();
                navigate(`/chat/boards/${board.id}`);
              }}
            >
              <span className="board-tile">
                <BoardsIcon />
              </span>
              <span>
                <b>
                  <bdi>{board.title}</bdi>
                </b>
                <small>
                  {board.role === 'editor' ? translate('Can edit') : translate('View only')}
                </small>
              </span>
            </button>
            {isOwner(board.id) && (
              <button
                type="button"
                className="icon-button icon-button-ghost icon-button-md"
                aria-label={translate('Remove {0} from this chat', [board.title])}
                title={translate('Remove from chat')}
                disabled={isBusy}
                onClick={() => setRemoving(board)}
              >
                <XIcon />
              </button>
            )}
          </li>
        ))}
      </ul>
      {removing && (
        <div role="alert" className="chat-boards-removal">
          <b>{translate('Remove this board from the chat?')}</b>
          <bdi>{removing.title}</bdi>
          <p>
            {translate(
              'Chat members will lose board access unless you added them directly. Existing board messages will show that the board is unavailable.',
            )}
          </p>
          <div>
            <Button variant="secondary" disabled={isBusy} onClick={() => setRemoving(null)}>
              {translate('Keep connected')}
            </Button>
            <Button
              variant="danger"
              disabled={isBusy}
              onClick={async () => {
                // The question goes away only after success. After `false` it stays, so that the
                // person can try again or keep the board.
                if (await boards.unlinkBoardFromChat(removing.id)) setRemoving(null);
              }}
            >
              {isBusy ? translate('Removing…') : translate('Remove access')}
            </Button>
          </div>
        </div>
      )}
    </section>
  );
}
