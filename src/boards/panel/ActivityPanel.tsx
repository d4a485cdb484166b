/*
 * Lists what has happened on a board, with who did it, what it was and when, or a friendly notice
 * while there is nothing. It only reads `board`, and rows keep the order of `board.activity`.
 */
import { BoardAvatar } from '@/boards/parts/BoardAvatar';
import type { Board } from '@/contract/boards';
import { formatDateTime } from '@/i18n/dates';
import { translate, useLanguage } from '@/i18n/translate';
import { localizeActivity } from '@/tools/boards/boardWording';

export function ActivityPanel({ board }: { board: Board }) {
  useLanguage();
  // Returns early, so an empty board gets the notice and not an empty list.
  if (board.activity.length === 0) {
    return (
      <div className="empty-state">
        <h3 className="font-semibold">{translate('Every project begins with a first step.')}</h3>
        <p className="text-muted">{translate('Your board activity will appear here.')}</p>
      </div>
    );
  }
  return (
    <ul>
      {board.activity.map(({ id, name, text, createdAt }) => (
        <li key={id} className="board-event">
          <BoardAvatar name={name} />
          <div>
            <p>
              <b dir="auto">{name}</b> {localizeActivity(text)}
            </p>
            <time dateTime={createdAt}>{formatDateTime(createdAt)}</time>
          </div>
        </li>
      ))}
    </ul>
  );
}
