/*
 * Draws one directory bot as a search result row, with its picture, handle, category and, if there
 * is one, its description. It holds no state: a press goes straight to the caller's onSelect,
 * which decides where to go.
 */
import { translate, useLanguage } from '@/i18n/translate';
import { BotAvatar } from '@/messaging/bots/BotAvatar';
import type { BotDirectoryEntry } from '@/messaging/bots/botInboxApi';
import { botCategoryLabel } from '@/messaging/bots/botTexts';
import { Badge } from '@/ui/controls/Badge';
import { ChevronEndIcon } from '@/ui/icons';
import { Handle, ResultRow } from '@/ui/search/ResultRow';

interface BotResultRowProps {
  /**
   * A missing appearance is allowed: the category lookup then gets undefined.
   */
  bot: BotDirectoryEntry;
  /** Of the picture, in pixels. */
  size?: number;
  onSelect: () => void;
  /**
   * Callers set this while another conversation is being opened, so that a second press does not
   * start one more.
   */
  disabled?: boolean;
}

/** A bot that was found in the public directory. */
export function BotResultRow({ bot, size, onSelect, disabled = false }: BotResultRowProps) {
  useLanguage();
  return (
    <ResultRow
      picture={<BotAvatar bot={bot} size={size} />}
      name={bot.name}
      mark={<Badge>{translate('Bot')}</Badge>}
      end={<ChevronEndIcon size={18} />}
      disabled={disabled}
      onPress={onSelect}
    >
      <span className="result-detail">
        <Handle name={bot.handle} /> · {translate(botCategoryLabel(bot.appearance?.category))}
      </span>
      {bot.description && (
        <span dir="auto" className="result-detail">
          {bot.description}
        </span>
      )}
    </ResultRow>
  );
}
