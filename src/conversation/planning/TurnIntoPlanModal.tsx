/*
 * Offers the boards that the user can edit and shows the planning panel for the chosen one, fed
 * with an excerpt of a conversation. The run function given to the panel writes to the board,
 * passes the answer to boardChanged and returns the new board, which tells the review that it
 * worked. The applying flag lives in the modal, because the modal must not be dismissed during a
 * write, while PlanForBoard sets it.
 */
import './planning.css';
import { useQuery } from '@tanstack/react-query';
import { useRef, useState } from 'react';
import { Link } from 'react-router';
import { readFailure } from '@/api/readFailure';
import { translate, useLanguage } from '@/i18n/translate';
import { useAuthStore } from '@/session/authStore';
import { currentSession } from '@/session/session';
import { boardChanged } from '@/tools/boards/boardChanged';
import { boardQuery, boardsQuery } from '@/tools/boards/boardQueries';
import { canEdit } from '@/tools/boards/boardRecords';
import { updateBoard } from '@/tools/boards/updateBoard';
import type { RunBoardOperation } from '@/tools/boards/useBoardOperations';
import { Button } from '@/ui/controls/Button';
import { Spinner } from '@/ui/controls/Spinner';
import { FormError } from '@/ui/forms/FormError';
import { FormField } from '@/ui/forms/FormField';
import { Modal } from '@/ui/overlays/Modal';
import { BoardIntelligencePanel } from './BoardIntelligencePanel';
import type { PlanSource } from './usePlanRequest';

interface TurnIntoPlanModalProps {
  /** Nothing closes it. */
  source: PlanSource | null;
  onClose: () => void;
}

/**
 * The source is never null here, as the modal mounts this part only when there is one. Closing
 * unmounts it, so the chosen board and the messages do not carry over to the next excerpt.
 */
interface PlanForBoardProps extends TurnIntoPlanModalProps {
  source: PlanSource;
  isApplying: boolean;
  setApplying: (isApplying: boolean) => void;
}

function PlanForBoard({ source, onClose, isApplying, setApplying }: PlanForBoardProps) {
  const userId = useAuthStore(({ user }) => user?.id ?? 0);
  const [boardId, setBoardId] = useState('');
  const [error, setError] = useState('');
  const [isSaved, setSaved] = useState(false);
  // A ref changes at once, whereas the applying state is seen only after a render. A second call
  // in between would otherwise start a second write.
  const isRunning = useRef(false);
  const all = useQuery(boardsQuery(userId));
  // No board is chosen while the id is empty, so the query stays off. The flag comes after the
  // spread so that it wins over one from boardQuery.
  const chosen = useQuery({ ...boardQuery(userId, boardId), enabled: boardId !== '' });
  // Undefined until the boards have loaded, which differs from an empty list: only the latter
  // brings the hint to create a board.
  const boards = all.data?.boards.filter(canEdit);
  const board = boardId === '' ? undefined : chosen.data?.board;

  const run: RunBoardOperation = async (operation, version) => {
    // Taken before the write, so that the answer is judged by the session that asked for it, not
    // by one that began later.
    const session = currentSession(userId);
    if (isRunning.current || board === undefined || session === null) return undefined;
    isRunning.current = true;
    setApplying(true);
    setError('');
    try {
      const answer = await updateBoard(session, board, operation, version);
      // If the session ended during the write, its answer must not reach the cached boards or the
      // screen.
      if (session.ended.aborted) return undefined;
      void boardChanged(userId, board.id, answer);
      setSaved(true);
      // PlanReview takes any returned board as success and then clears the plan; each undefined
      // leaves the plan in place.
      return answer.board;
    } catch {
      if (session.ended.aborted) return undefined;
      setError(
        translate('Could not apply changes. Review the refreshed board and prepare a new plan.'),
      );
      // The write may have failed because the board had moved on. Fetching it again brings the
      // newer version, at which the review locks the outdated plan.
      void chosen.refetch();
      return undefined;
    } finally {
      // This runs for the early returns inside the try as well. The check before the try returns
      // without coming here, so a refused second call does not release the lock of the first.
      isRunning.current = false;
      setApplying(false);
    }
  };
  function retry() {
    void all.refetch();
    // A manual refetch ignores the enabled flag, so without this check an empty id would be
    // requested.
    if (boardId !== '') void chosen.refetch();
  }

  return (
    <div className="plan-import">
      <p className="text-muted">
        {translate(
          'Only selected text is used. Review extracted tasks before sharing them with board members.',
        )}
      </p>
      <FormField label={translate('Destination board')}>
        <select
          className="field"
          value={boardId}
          disabled={isApplying}
          onChange={(event) => {
            // The messages belong to the previous board. A leftover success message would link to
            // the newly chosen board, where nothing was saved.
            setBoardId(event.target.value);
            setError('');
            setSaved(false);
          }}
        >
          <option value="">{translate('Choose a board')}</option>
          {boards?.map(({ id, title }) => (
            <option key={id} value={id}>
              {title}
            </option>
          ))}
        </select>
      </FormField>
      {all.isLoading && (
        <p role="status" className="text-muted">
          {translate('Loading boards…')}
        </p>
      )}
      {boards?.length === 0 && (
        <p className="text-muted">
          {translate('Create a board or ask for editing access to import tasks.')}
        </p>
      )}
      {[all, chosen].some((query) => readFailure(query) !== null) && (
        <Button variant="subtle" onClick={retry}>
          {translate('Could not load boards. Retry')}
        </Button>
      )}
      <FormError error={error} />
      {isSaved && (
        <p role="status" className="plan-saved">
          {translate('Selected tasks saved to the board.')}{' '}
          <Link to={`/chat/boards/${encodeURIComponent(boardId)}`} onClick={onClose}>
            {translate('Open board')}
          </Link>
        </p>
      )}
      {chosen.isLoading && <Spinner />}
      {board && (
        <BoardIntelligencePanel
          key={board.id}
          board={board}
          source={source}
          busy={isApplying}
          run={run}
          onCard={() => setError(translate('Open the destination board to inspect this card.'))}
        />
      )}
    </div>
  );
}

/** Turns words of a conversation into tasks on a board. */
export function TurnIntoPlanModal({ source, onClose }: TurnIntoPlanModalProps) {
  useLanguage();
  const [isApplying, setApplying] = useState(false);
  return (
    <Modal
      open={source !== null}
      onClose={onClose}
      size="lg"
      dismissable={!isApplying}
      title={translate('Turn conversation into a plan')}
    >
      {source && (
        <PlanForBoard
          source={source}
          onClose={onClose}
          isApplying={isApplying}
          setApplying={setApplying}
        />
      )}
    </Modal>
  );
}
