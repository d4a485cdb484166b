/*
 * Shows the start page of the boards: figures, a shortcut to the latest board, tabs with a search,
 * the grid and the templates. One polled query feeds all of these, and each render derives the
 * figures, the latest board and the visible boards from its data, so no copy has to be kept in
 * step. The person's own choices, which are the search, the tab and the template, are local state.
 * The template also decides whether the dialog for a new board is open.
 */
import './boardsHome.css';
import '@/tools/boards/boardColors.css';
import { useQuery } from '@tanstack/react-query';
import { useId, useState } from 'react';
import { useNavigate } from 'react-router';
import { readFailure } from '@/api/readFailure';
import { useEasyModeStore } from '@/appearance/easyModeStore';
import { toggleStar } from '@/boards/parts/toggleStar';
import type { BoardSummary, BoardTemplate } from '@/contract/boards';
import { text } from '@/i18n/text';
import { formatNumber, translate, useLanguage } from '@/i18n/translate';
import { boardsQuery } from '@/tools/boards/boardQueries';
import { Button } from '@/ui/controls/Button';
import { IconButton } from '@/ui/controls/IconButton';
import { Skeleton } from '@/ui/controls/Skeleton';
import { TabBar } from '@/ui/controls/TabBar';
import { BoardsIcon, CloudOffIcon, ForwardArrowIcon, PlusIcon, XIcon } from '@/ui/icons';
import { SearchInput } from '@/ui/search/SearchInput';
import { BoardSummaryCard } from './BoardSummaryCard';
import { type BoardCollection, chooseBoards, countWork, latestBoard } from './boardChoice';
import { templateOffers } from './boardTemplates';
import { NewBoardDialog } from './NewBoardDialog';

/**
 * Time between two readings of the boards while the page is shown, 15 seconds. It is set after the
 * spread of `boardsQuery`, so it wins over an interval that the query might bring along.
 */
const POLL_MS = 15_000;

/**
 * A tab and the notice for it. Label and notice stay untranslated here and go through `translate`
 * when the page is drawn.
 */
interface Collection {
  id: BoardCollection;
  label: string;
  /** What stands there while there is nothing else. */
  empty: string;
}

/**
 * Stands apart from the list because the page starts with it. The state holds one of these objects
 * and not an id, so the first selection is the very object that is also the first tab.
 */
const allBoards: Collection = {
  id: 'all',
  label: text('All boards'),
  empty: text('Your workspace is ready. Start with your first board.'),
};

const collections: readonly Collection[] = [
  allBoards,
  { id: 'starred', label: text('Starred'), empty: text('Star a board to keep it close.') },
  { id: 'archived', label: text('Archived'), empty: text('Archived boards will appear here.') },
];

/**
 * Three figures about all boards, whatever tab or search is chosen below. Until the boards are
 * there each figure is a dash, so that a zero is shown only when it has been counted.
 */
function Overview({ boards }: { boards: BoardSummary[] | undefined }) {
  useLanguage();
  // An empty list is truthy in JavaScript, so a person without boards gets three zeros and not
  // dashes. Archived boards are left out: two active boards with 10 and 5 cards, of which 4 and 5
  // are completed, give 2 boards, 6 open and 9 completed, and an archived third one adds nothing.
  const counts = boards && countWork(boards);
  // The translated label serves as the React key too, so the three labels have to differ from each
  // other in every language.
  const figures = [
    [translate('Active boards'), counts?.boards],
    [translate('Open tasks'), counts?.open],
    [translate('Completed'), counts?.completed],
  ] as const;
  return (
    <section className="boards-overview" aria-label={translate('Workspace overview')}>
      {figures.map(([label, count]) => (
        <p key={label}>
          <b>{count === undefined ? '—' : formatNumber(count)}</b> {label}
        </p>
      ))}
    </section>
  );
}

/** All boards of a person. */
export function BoardsHome({ userId }: { userId: number }) {
  useLanguage();
  const navigate = useNavigate();
  const contentId = useId();
  // Simple mode leaves out the figures, the shortcut to the latest board and the template tiles.
  // Templates can still be reached, since the button beside their heading opens the dialog, which
  // has a list of them.
  const isSimple = useEasyModeStore(({ enabled }) => enabled);
  const [search, setSearch] = useState('');
  const [collection, setCollection] = useState(allBoards);
  // Null keeps the dialog closed and a template opens it with that one selected. The dialog writes
  // another choice back through `onTemplate`, so there is no separate flag that could disagree
  // with the choice.
  const [template, setTemplate] = useState<BoardTemplate | null>(null);
  const reading = useQuery({ ...boardsQuery(userId), refetchInterval: POLL_MS });
  const { data, refetch } = reading;
  // A failed reading does not hide boards that came earlier. With data, the failure is a status
  // line above the grid; without data, it is an alert in place of the grid. Both offer to read
  // again.
  const isError = readFailure(reading) !== null;
  // True only before the first answer, good or bad. Later polls leave `data` in place, so the
  // skeletons don't come back every 15 seconds.
  const isPending = data === undefined && !isError;
  const boards = data?.boards;
  // Taken from all boards and not from the chosen tab, so searching doesn't move the shortcut. It
  // is undefined when there are no boards or all are archived, and the shortcut is then not drawn.
  const latest = boards && latestBoard(boards);
  // Undefined until boards have arrived, so the notice for an empty tab waits for a list that is
  // really empty. Of three boards, one starred and another archived, the first tab shows two and
  // each of the others one. When nothing is left, any text in the search, even a single blank,
  // selects the wording about the search over that of the tab.
  const chosen = boards && chooseBoards(boards, collection.id, search);
  const create = () => setTemplate('simple');

  return (
    <>
      <header className="screen-bar boards-bar">
        <span className="board-tile" data-board-color="violet">
          <BoardsIcon />
        </span>
        <p>
          <b>{translate('Osmire Boards')}</b>
          <small>{translate('Your workspace')}</small>
        </p>
        <Button leftIcon={<PlusIcon />} onClick={create}>
          {translate('New board')}
        </Button>
      </header>
      <div className="boards-home">
        <header className="boards-heading">
          <small>{translate(isSimple ? 'Tasks' : 'A PLACE FOR YOUR PLANS')}</small>
          <h1>{translate('Your boards')}</h1>
          {!isSimple && <p>{translate('Less scattered. More done.')}</p>}
        </header>
        {!isSimple && <Overview boards={boards} />}
        {/* Most people have a board: what stands below keeps its place when theirs arrive. */}
        {!isSimple && isPending && <Skeleton rounded="xl" className="h-16" />}
        {!isSimple && latest && (
          <button
            type="button"
            className="boards-resume"
            data-board-color={latest.color}
            onClick={() => navigate(`/chat/boards/${latest.id}`)}
          >
            <span className="board-tile">
              <BoardsIcon />
            </span>
            <span>
              <small>{translate('Pick up where you left off')}</small>
              <b>
                <bdi>{latest.title}</bdi>
              </b>
            </span>
            <span>{translate('Open board')}</span>
            <ForwardArrowIcon size={18} />
          </button>
        )}
        <div className="boards-tools">
          <TabBar
            label={translate('Board collection')}
            tabs={collections}
            selected={collection}
            onSelect={setCollection}
            controls={contentId}
          />
          <SearchInput
            type="search"
            aria-label={translate('Search boards')}
            placeholder={translate('Find a board…')}
            value={search}
            onType={setSearch}
            rightSlot={
              search && (
                <IconButton label={translate('Clear search')} onClick={() => setSearch('')}>
                  <XIcon />
                </IconButton>
              )
            }
          />
        </div>
        <div id={contentId} role="tabpanel" aria-label={translate(collection.label)}>
          {isPending && (
            <div
              role="status"
              className="boards-grid"
              aria-label={translate('Opening your workspace…')}
            >
              {['first', 'second', 'third'].map((place) => (
                <Skeleton key={place} rounded="xl" className="h-48" />
              ))}
            </div>
          )}
          {isError && (
            <div role={boards ? 'status' : 'alert'} className="boards-failure">
              <CloudOffIcon size={18} />
              <p>
                {boards
                  ? translate('Connection lost. These boards may have changed since.')
                  : translate('Could not load your boards.')}
              </p>
              <Button variant="subtle" onClick={() => refetch()}>
                {translate('Try again')}
              </Button>
            </div>
          )}
          {chosen?.length === 0 && (
            <p role="status" className="boards-none">
              {translate(search ? 'No boards match your search.' : collection.empty)}
            </p>
          )}
          {chosen && (
            <div className="boards-grid">
              {chosen.map((board) => (
                <BoardSummaryCard
                  key={board.id}
                  board={board}
                  onStar={() => toggleStar(userId, board)}
                />
              ))}
              {collection.id !== 'archived' && (
                <button type="button" className="boards-create" onClick={create}>
                  <PlusIcon />
                  <b>{translate('Create a new board')}</b>
                  {!isSimple && <small>{translate('One place for your next plan.')}</small>}
                </button>
              )}
            </div>
          )}
        </div>
        <section className="boards-templates" aria-label={translate('Board templates')}>
          <div>
            <p>
              <b>{translate('Board templates')}</b>
              {!isSimple && <small>{translate('Projects, tasks and weekly plans.')}</small>}
            </p>
            <Button variant="secondary" onClick={create}>
              {translate('Choose template')}
            </Button>
          </div>
          {!isSimple &&
            templateOffers.map(({ id, name, description, color }) => (
              <button
                key={id}
                type="button"
                data-board-color={color}
                onClick={() => setTemplate(id)}
              >
                <span className="board-tile">
                  <BoardsIcon />
                </span>
                <span>
                  <b>{translate(name)}</b>
                  <small>{translate(description)}</small>
                </span>
              </button>
            ))}
        </section>
      </div>
      <NewBoardDialog
        userId={userId}
        template={template}
        onTemplate={setTemplate}
        onClose={() => setTemplate(null)}
      />
    </>
  );
}
