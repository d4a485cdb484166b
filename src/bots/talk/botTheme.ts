import type { CSSProperties } from 'react';
import type { BotProfile } from '@/contract/bots';
import { chatAccentCssVars, hexToHsl } from '@/conversation/appearance/chatAccent';
import { botColor } from '@/messaging/bots/BotAvatar';

/** The colours of bots are deep enough for white letters. As letters on a dark ground they have to be lighter. */
const LIGHTNESS_ON_DARK = 64;

/** The properties that tint an element, and all in it, with the colour of a bot. */
export function botTheme(bot: Pick<BotProfile, 'appearance'> | undefined) {
  const color = botColor(bot?.appearance);
  const { h, s } = hexToHsl(color) ?? { h: 0, s: 0 };
  const variables = {
    ...chatAccentCssVars(color),
    '--chat-accent-dark': `${h} ${s}% ${LIGHTNESS_ON_DARK}%`,
    '--chat-accent-dark-hover': `${h} ${s}% ${LIGHTNESS_ON_DARK - 7}%`,
  };
  return { 'data-chat-theme': 'on', style: variables as CSSProperties };
}
