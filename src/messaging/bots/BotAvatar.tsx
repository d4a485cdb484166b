/*
 * Draws the face of a bot: its photo if that is an embedded JPEG, otherwise its initials on a
 * gradient of its colour, with an optional mark on top. The colour comes from a fixed table,
 * through a lookup that falls back to blue. A photo that cannot be drawn is remembered, which
 * makes the next render show the initials.
 */
import { useState } from 'react';
import type { BotAppearance, BotColor } from '@/contract/bots';
import { translate, useLanguage } from '@/i18n/translate';
import { MAX_FACE_PIXELS } from '@/lib/pictureSize';
import { MeasuredPicture } from '@/ui/controls/MeasuredPicture';
import { initials } from '@/ui/format';
import { BotIcon } from '@/ui/icons';
import './botAvatar.css';

/**
 * The Record type asks for an entry for each BotColor, so a colour added to the contract does not
 * compile until it has one here.
 */
export const botProfileColors: Readonly<Record<BotColor, string>> = {
  blue: '#2366d1',
  mint: '#14846b',
  violet: '#7852c2',
  rose: '#b44c79',
  amber: '#9b681c',
  slate: '#536582',
};

/** The colour of a bot, also of one that has none or one that this version does not know. */
export const botColor = (appearance: Partial<BotAppearance> | null | undefined): string =>
  botProfileColors[appearance?.color ?? 'blue'] ?? botProfileColors.blue;

/** What a bot without an appearance of its own looks like. */
export const defaultBotAppearance: Readonly<BotAppearance> = Object.freeze({
  avatar: null,
  color: 'blue',
  intro: '',
  category: 'general',
});

interface BotAvatarProps {
  bot: { name: string; appearance: Partial<BotAppearance> | null };
  size?: number;
  /** Whether a mark says that this is a bot. */
  badge?: boolean;
}

export function BotAvatar({ bot: { name, appearance }, size = 44, badge = true }: BotAvatarProps) {
  useLanguage();
  // Holds the photo that failed, not just a flag: once the bot has another one, the two differ and
  // the new photo is tried.
  const [failed, setFailed] = useState<string | null>(null);
  const photo = appearance?.avatar;
  const color = botColor(appearance);
  // Small faces keep a mark of 17 pixels: 44 × 0.32 rounds to 14, so 17 is used, while a face of
  // 100 gets 32.
  const mark = Math.max(17, Math.round(size * 0.32));
  return (
    <span className="avatar" style={{ width: size, height: size }}>
      {photo?.startsWith('data:image/jpeg;base64,') && photo !== failed ? (
        <MeasuredPicture
          src={photo}
          alt={name}
          decoding="async"
          draggable={false}
          maxPixels={MAX_FACE_PIXELS}
          onError={() => setFailed(photo)}
        />
      ) : (
        <span
          aria-hidden="true"
          className="avatar-initials"
          data-initials={initials(name)}
          style={{
            fontSize: Math.max(12, Math.round(size * 0.37)),
            backgroundImage: `linear-gradient(145deg, color-mix(in oklab, ${color}, #fff 16%), ${color})`,
          }}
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
