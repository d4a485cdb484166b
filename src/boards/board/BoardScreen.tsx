/*
 * Reads one board, keeps it fresh by polling and puts the whole screen together around it.
 * BoardScreen owns the query and decides between waiting, refusal and the open board. OpenBoard
 * owns what the person is doing: layout, filter, open card, open panel and dragging. Data flows
 * down from the query, while onRest flows back up, so that polling pauses during a drag or a save.
 * Changes go through one run function shared by all parts of the screen.
 */
import './board.css';
import './cardTile.css';
import '@/tools/boards/boardColors.css';
import { useQuery } from '@tanstack/react-query';
import { type ReactNode, useLayoutEffect, useRef, useState } from 'react';
import { isApiError } from '@/api/errors';
import { readFailure } from '@/api/readFailure';
import { isMotionOff } from '@/appearance/perfStore';
import { CardDetailsDialog } from '@/boards/card/CardDetailsDialog';
import { type BoardPanel, BoardPanelDialog } from '@/boards/panel/BoardPanelDialog';
import type { Board, BoardCard } from '@/contract/boards';
import { BoardIntelligencePanel } from '@/conversation/planning/BoardIntelligencePanel';
import { translate, useLanguage } from '@/i18n/translate';
import { boardQuery } from '@/tools/boards/boardQueries';
import { canEdit, filterBoardCards } from '@/tools/boards/boardRecords';
import { useBoardOperations } from '@/tools/boards/useBoardOperations';
import { Spinner } from '@/ui/controls/Spinner';
import { useLatest } from '@/ui/useLatest';
import { BoardFooter } from './BoardFooter';
import { BoardHeader } from './BoardHeader';
import { BoardLists } from './BoardLists';
import { BoardNotices } from './BoardNotices';
import { BoardTools, isFilterSet, noFilter } from './BoardTools';
import { BoardUnavailable } from './BoardUnavailable';
import { BoardBusy } from './boardActions';
import { readBoardLayout, writeBoardLayout } from './boardLayout';
import { useReturnToCard } from './useReturnToCard';
import { useShownCards } from './useShownCards';

const POLL_MS = 8000;

interface BoardScreenProps {
  userId: number;
  boardId: string;
}

/** One board. Made anew for every person and every board. */
export function BoardScreen({ userId, boardId }: BoardScreenProps) {
  useLanguage();
  // Starts true because nothing can be dragged or saved before OpenBoard is there to report it.
  const [isResting, setResting] = useState(true);
  const reading = useQuery({
    ...boardQuery(userId, boardId),
    // Nothing may change under a hand that holds a card, nor before a change has its answer.
    refetchInterval: isResting && POLL_MS,
    refetchOnMount: 'always',
    refetchOnWindowFocus: false,
    retry: false,
  });
  const { data, refetch, isPending } = reading;
  const error = readFailure(reading);
  // These answers mean that the person may not see the board or that it is gone, so a board read
  // earlier must give way. Any other failure, such as a 500, leaves the last board on the screen
  // with a notice.
  const isRefused = isApiError(error) && [401, 403, 404].includes(error.status);
  // A failure can be known while the query still counts as pending; then the refusal below is
  // shown instead of an endless spinner.
  if (isPending && error === null) {
    return (
      <p className="empty-state" role="status">
        <Spinner size={24} aria-hidden="true" />
        {translate('Opening board…')}
      </p>
    );
  }
  // Used in two places: alone when no board has ever arrived, and inside OpenBoard when one has.
  // In the second case OpenBoard stays mounted, and with it the state of its dialogs.
  const refusal = <BoardUnavailable error={error} onRetry={refetch} />;
  if (data === undefined) return refusal;
  return (
    <OpenBoard
      board={data.board}
      userId={userId}
      refusal={isRefused ? refusal : null}
      hasFailed={error !== null}
      refresh={refetch}
      onRest={setResting}
    />
  );
}

interface OpenBoardProps {
  board: Board;
  userId: number;
  /** Stands in the place of a board that its reader has lost. A card in which they write stays over it. */
  refusal: ReactNode;
  hasFailed: boolean;
  refresh: () => Promise<unknown>;
  /** Hears whether nobody is moving or saving anything. */
  onRest: (isResting: boolean) => void;
}

function OpenBoard({ board, userId, refusal, hasFailed, refresh, onRest }: OpenBoardProps) {
  const area = useRef<HTMLDivElement>(null);
  const [layout, setLayout] = useState(readBoardLayout);
  const [filter, setFilter] = useState(noFilter);
  // Only the id is kept. The card is looked up in the current board on every render, so an open
  // dialog follows each new reading and goes away when its card is no longer there.
  const [cardId, setCardId] = useState<string | null>(null);
  const [panel, setPanel] = useState<BoardPanel | null>(null);
  const [isDragging, setDragging] = useState(false);
  const { runBoardOperation, isSaving } = useBoardOperations(userId, board);
  // The memoized lists and their actions depend on run, so it is passed through useLatest rather
  // than handed down anew with each render.
  const run = useLatest(runBoardOperation);
  const isResting = !isDragging && !isSaving;
  // Reported before the paint, so that the interval stops as early as possible once a drag or a
  // save begins.
  useLayoutEffect(() => onRest(isResting), [isResting, onRest]);

  const editable = canEdit(board);
  const shown = useShownCards(board, filter, userId);
  const openCard = board.cards.find(({ id }) => id === cardId);

  // Asks the same filter that picks the shown cards, on a board of just this one card. An empty
  // result means that the filter hides it. This way a single card and the whole lane cannot be
  // judged by different rules.
  const isHidden = useLatest(
    (card: BoardCard) => filterBoardCards({ cards: [card] }, filter, userId).length === 0,
  );

  useReturnToCard(area, cardId, openCard?.listId);

  function jumpTo(listId: string) {
    // The id goes into a selector, so it is escaped; a quote in it would otherwise break the
    // query. For a list without a lane nothing happens.
    const lane = area.current?.querySelector<HTMLElement>(`[data-list-id="${CSS.escape(listId)}"]`);
    lane?.scrollIntoView({
      block: 'nearest',
      inline: 'start',
      behavior: isMotionOff() ? 'instant' : 'smooth',
    });
    // The lane can take the focus because of its tabIndex of -1. Scrolling is held back here, as
    // it would interfere with the movement just started.
    lane?.focus({ preventScroll: true });
  }

  // The busy flag is put around everything, the dialogs included, so forms deep in the lanes can
  // read it without a prop. A refusal replaces only the board itself: both dialogs stand outside
  // that choice.
  return (
    <BoardBusy value={isSaving}>
      {refusal ?? (
        <>
          <BoardHeader
            board={board}
            userId={userId}
            busy={isSaving}
            hasFailed={hasFailed}
            onPanel={setPanel}
          />
          <BoardTools
            filter={filter}
            onFilter={setFilter}
            layout={layout}
            onLayout={(chosen) => {
              // The state changes the screen now, and the write hands the choice to the store that
              // readBoardLayout starts from.
              setLayout(chosen);
              writeBoardLayout(chosen);
            }}
            members={board.members}
            lists={shown.lists}
            onJump={jumpTo}
            onPanel={setPanel}
          />
          <BoardNotices board={board} hasFailed={hasFailed} onReconnect={refresh} run={run} />
          <div className="board-plan">
            <BoardIntelligencePanel board={board} busy={isSaving} run={run} onCard={setCardId} />
          </div>
          <BoardLists
            area={area}
            board={board}
            lists={shown.lists}
            cardsOf={shown.cardsOf}
            layout={layout}
            isFiltered={isFilterSet(filter)}
            isHidden={isHidden}
            run={run}
            openCard={setCardId}
            onDragging={setDragging}
          />
          <BoardFooter
            cards={shown.counted}
            completed={shown.completed}
            lists={shown.lists.length}
            editable={editable}
          />
        </>
      )}
      {openCard && (
        <CardDetailsDialog
          key={openCard.id}
          card={openCard}
          board={board}
          editable={editable}
          isLost={refusal !== null}
          busy={isSaving}
          run={run}
          onClose={() => setCardId(null)}
        />
      )}
      {panel && (
        <BoardPanelDialog
          key={panel}
          panel={panel}
          board={board}
          busy={isSaving}
          run={run}
          onClose={() => setPanel(null)}
        />
      )}
    </BoardBusy>
  );
}
