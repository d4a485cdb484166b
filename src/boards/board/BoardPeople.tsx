/*
 * Shows the first few members of a board as faces, next to a button with words. Both open the same
 * member panel.
 */
import { BoardAvatar } from '@/boards/parts/BoardAvatar';
import type { BoardMember } from '@/contract/boards';
import { translate, useLanguage } from '@/i18n/translate';
import { classNames } from '@/ui/classNames';

/**
 * With five members the first three are drawn, in the order given, and nothing tells of the other
 * two.
 */
const FACES = 3;

interface BoardPeopleProps {
  members: readonly BoardMember[];
  onOpen: () => void;
  className: string;
}

export function BoardPeople({ members, onOpen, className }: BoardPeopleProps) {
  useLanguage();
  return (
    <span className={classNames('board-people', className)}>
      <button type="button" aria-label={translate('Manage board members')} onClick={onOpen}>
        {members.slice(0, FACES).map(({ id, name, username }) => (
          <BoardAvatar key={id} small name={name || username} />
        ))}
      </button>
      <button type="button" onClick={onOpen}>
        {translate('Members')}
      </button>
    </span>
  );
}
