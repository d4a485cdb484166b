import { BotAvatar } from '@/messaging/bots/BotAvatar';
import type { BotDirectoryEntry } from '@/messaging/bots/botsApi';

export interface BotResultRowProps {
  bot: BotDirectoryEntry;
  onSelect: () => void;
  disabled?: boolean;
}

/** A bot that was found in the public directory. */
export function BotResultRow({ bot, onSelect, disabled = false }: BotResultRowProps) {
  return (
    <button type="button" className="list-row" disabled={disabled} onClick={onSelect}>
      <BotAvatar bot={bot} />
      <bdi>{bot.name}</bdi>
    </button>
  );
}
