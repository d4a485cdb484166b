/*
 * Draws the bar at the top of an open board: the way back, the title, the state of saving, the
 * star, the members and the settings. It holds no state of its own. Saving and failure come in as
 * two flags that SaveState turns into one message, and the panels are opened by the owner through
 * onPanel. The star takes another way than the panels: toggleStar gets the person and the board
 * directly.
 */
import { useNavigate } from 'react-router';
import type { BoardPanel } from '@/boards/panel/BoardPanelDialog';
import { toggleStar } from '@/boards/parts/toggleStar';
import type { Board } from '@/contract/boards';
import { text } from '@/i18n/text';
import { translate, useLanguage } from '@/i18n/translate';
import { classNames } from '@/ui/classNames';
import { IconButton } from '@/ui/controls/IconButton';
import { Spinner } from '@/ui/controls/Spinner';
import {
  BackIcon,
  BoardsIcon,
  CheckIcon,
  CloudOffIcon,
  LockIcon,
  SettingsIcon,
  StarIcon,
} from '@/ui/icons';
import { BoardPeople } from './BoardPeople';

interface BoardHeaderProps {
  board: Board;
  userId: number;
  busy: boolean;
  hasFailed: boolean;
  onPanel: (panel: BoardPanel) => void;
}

/**
 * Saving comes before failure: while a change is under way the spinner shows even if the last
 * reading failed. Only with neither flag set does it say that all is saved.
 */
function SaveState({ busy, hasFailed }: Pick<BoardHeaderProps, 'busy' | 'hasFailed'>) {
  if (busy) {
    return (
      <>
        <Spinner size={14} aria-hidden="true" />
        {translate('Saving…')}
      </>
    );
  }
  // The words are marked with text here and translated where they are drawn, so icon and words are
  // chosen together as a pair.
  const [Icon, words] = hasFailed
    ? [CloudOffIcon, text('Connection lost')]
    : [CheckIcon, text('Saved')];
  return (
    <>
      <Icon size={14} />
      {translate(words)}
    </>
  );
}

/**
 * Both member controls and the settings button only name a panel; which one is open is for the
 * caller to remember.
 */
export function BoardHeader({ board, userId, busy, hasFailed, onPanel }: BoardHeaderProps) {
  useLanguage();
  // The way back replaces the board's entry in the history, so the browser's own back button does
  // not lead from the overview into the board just left.
  const navigate = useNavigate();
  const { title, starred, members, role, color } = board;
  return (
    <header className="screen-bar board-bar">
      <IconButton
        label={translate('All boards')}
        onClick={() => navigate('/chat/boards', { replace: true })}
      >
        <BackIcon />
      </IconButton>
      <span className="board-mark" data-board-color={color}>
        <BoardsIcon size={20} />
      </span>
      <div className="board-name">
        <h1>
          <bdi>{title}</bdi>
        </h1>
        <p>
          {role === 'viewer' ? (
            translate('View only')
          ) : (
            <>
              <LockIcon size={14} />
              <span className="board-kind max-sm:sr-only">{translate('Private workspace')}</span>
            </>
          )}
          <span role="status">
            <SaveState busy={busy} hasFailed={hasFailed} />
          </span>
        </p>
      </div>
      <IconButton
        label={translate(starred ? 'Unstar board' : 'Star board')}
        className={classNames(starred && 'board-starred')}
        onClick={() => toggleStar(userId, board)}
      >
        <StarIcon />
      </IconButton>
      <BoardPeople members={members} className="max-sm:hidden" onOpen={() => onPanel('members')} />
      <IconButton label={translate('Board settings')} onClick={() => onPanel('settings')}>
        <SettingsIcon />
      </IconButton>
    </header>
  );
}
