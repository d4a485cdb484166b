import type { MessageReactions } from '@/contract/messages';
import { formatNumber } from '@/i18n/translate';
import type { ScreenPoint } from './toggleReaction';

interface ReactionChipsProps {
  reactions: MessageReactions;
  myId: number;
  onToggle: (emoji: string, point: ScreenPoint) => void;
}

export function ReactionChips({ reactions, myId, onToggle }: ReactionChipsProps) {
  return Object.entries(reactions).map(([emoji, { count, userIds }]) => (
    <button
      // Another count is another chip: it comes with its little jump.
      key={`${emoji}${count}`}
      type="button"
      className="reaction"
      aria-pressed={userIds.includes(myId)}
      onClick={({ clientX: x, clientY: y }) => onToggle(emoji, { x, y })}
    >
      <span className="reaction-emoji">{emoji}</span>
      {formatNumber(count)}
    </button>
  ));
}
