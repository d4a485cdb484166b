import { useState } from 'react';
import type { MessageReactions } from '@/contract/messages';
import { formatNumber } from '@/i18n/translate';
import type { ScreenPoint } from './toggleReaction';

/** What was there before the message was drawn has come by then. */
const SETTLING_MS = 1000;

interface ReactionChipsProps {
  reactions: MessageReactions;
  myId: number;
  /** When the message was drawn, by `performance.now()`. */
  drawnAt: number;
  onToggle: (emoji: string, point: ScreenPoint) => void;
}

interface ReactionChipProps extends Pick<ReactionChipsProps, 'drawnAt' | 'onToggle'> {
  emoji: string;
  count: number;
  isMine: boolean;
}

function ReactionChip({ emoji, count, isMine, drawnAt, onToggle }: ReactionChipProps) {
  // Only what comes while somebody reads jumps: otherwise each conversation would open with a flutter.
  const [isNew] = useState(() => performance.now() - drawnAt > SETTLING_MS);
  return (
    <button
      type="button"
      className="reaction"
      data-new={isNew || undefined}
      aria-pressed={isMine}
      onClick={({ clientX: x, clientY: y }) => onToggle(emoji, { x, y })}
    >
      <span className="reaction-emoji">{emoji}</span>
      {formatNumber(count)}
    </button>
  );
}

export function ReactionChips({ reactions, myId, drawnAt, onToggle }: ReactionChipsProps) {
  return Object.entries(reactions).map(([emoji, { count, userIds }]) => (
    <ReactionChip
      // Another count is another chip: it comes with its little jump.
      key={`${emoji}${count}`}
      emoji={emoji}
      count={count}
      isMine={userIds.includes(myId)}
      drawnAt={drawnAt}
      onToggle={onToggle}
    />
  ));
}
