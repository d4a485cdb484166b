/*
 * Draws a bot as its picture or, without a usable one, as its initials, with a mark that tells it
 * from people. Picture, initials and mark all scale with `size`, and the colour reaches the style
 * sheet as `--bot-color`.
 */
import { type CSSProperties, useState } from 'react';
import type { BotAppearance } from '@/contract/bots';
import { translate, useLanguage } from '@/i18n/translate';
import { initials } from '@/ui/format';
import { BotIcon } from '@/ui/icons';
import { botProfileColors, defaultBotAppearance } from './botAppearance';
import './botAvatar.css';

export interface BotAvatarProps {
  bot: { name: string; appearance: BotAppearance | null };
  /** In pixels. */
  size?: number;
  /** The mark that tells bots from people. */
  badge?: boolean;
}

/**
 * A bot without an appearance gets the default blue, and so does an unknown colour such as "gold".
 * `Object.hasOwn` keeps inherited names like "constructor" from passing as colours.
 */
function colorOf(appearance: BotAppearance | null): string {
  const { color } = appearance ?? defaultBotAppearance;
  // A later version may have more colours.
  return botProfileColors[Object.hasOwn(botProfileColors, color) ? color : 'blue'];
}

/** Nothing else is loaded: a link would tell its owner who looks at the bot. */
const isPhoto = (avatar: string | null | undefined): avatar is string =>
  avatar?.startsWith('data:image/jpeg;base64,') === true;

export function BotAvatar({ bot, size = 44, badge = true }: BotAvatarProps) {
  useLanguage();
  // Holds the picture that failed, not a mere flag: a different picture is tried without any
  // reset.
  const [failedAvatar, setFailedAvatar] = useState<string | null>(null);
  const avatar = bot.appearance?.avatar;
  // At 44 pixels 32% would be 14, so the least size of 17 applies; at 100 the mark is 32.
  const mark = Math.max(17, Math.round(size * 0.32));
  return (
    <span
      className="bot-avatar"
      style={{ width: size, height: size, '--bot-color': colorOf(bot.appearance) } as CSSProperties}
    >
      {isPhoto(avatar) && avatar !== failedAvatar ? (
        <img
          src={avatar}
          alt={bot.name}
          decoding="async"
          draggable={false}
          onError={() => setFailedAvatar(avatar)}
        />
      ) : (
        <span
          aria-hidden="true"
          className="avatar-initials"
          data-initials={initials(bot.name)}
          style={{ fontSize: Math.max(12, Math.round(size * 0.37)) }}
        />
      )}
      {badge && (
        <span
          role="img"
          aria-label={translate('Bot')}
          className="bot-mark"
          style={{ width: mark, height: mark }}
        >
          <BotIcon size={Math.max(11, Math.round(size * 0.21))} />
        </span>
      )}
    </span>
  );
}
