import type { CSSProperties } from 'react';
import { type Accent, ensureAccentContrast, rgbToHsl } from '@/appearance/accent';

export const chatColorChoices = [
  '#7C5CFF',
  '#5B8DEF',
  '#06B6D4',
  '#10B981',
  '#F59E0B',
  '#FB7185',
  '#EC4899',
  '#A855F7',
] as const;

/** Takes three or six hexadecimal digits, with or without the number sign. */
export function hexToHsl(color: string): Accent | null {
  let digits = color.replace('#', '').trim();
  if (digits.length === 3) digits = digits.replace(/./g, '$&$&');
  if (!/^[0-9a-f]{6}$/i.test(digits)) return null;
  const channel = (start: number) => Number.parseInt(digits.slice(start, start + 2), 16);
  return rgbToHsl(channel(0), channel(2), channel(4));
}

const tone = (h: number, s: number, l: number) => `${h} ${s}% ${l}%`;
const hoverLightness = (l: number) => Math.max(8, l - 7);

/** What `data-chat-theme` needs to recolour an element; null for a colour that is none. */
export function chatAccentCssVars(
  color: string | null | undefined,
): Record<`--chat-accent-${string}`, string> | null {
  const accent = color ? hexToHsl(color) : null;
  if (accent === null) return null;
  const { h, s, l } = accent;
  const light = ensureAccentContrast(accent);
  return {
    '--chat-accent-dark': tone(h, s, l),
    '--chat-accent-dark-hover': tone(h, s, hoverLightness(l)),
    '--chat-accent-dark-muted': tone(h, Math.round(s * 0.5), 26),
    '--chat-accent-light': tone(light.h, light.s, light.l),
    '--chat-accent-light-hover': tone(light.h, light.s, hoverLightness(light.l)),
    '--chat-accent-light-muted': tone(h, Math.min(s, 80), 94),
  };
}

/** The properties that give an element and all in it the colour of a conversation. */
export function chatTheme(color: string | null | undefined) {
  const variables = chatAccentCssVars(color);
  if (variables === null) return {};
  return { 'data-chat-theme': 'on', style: variables as CSSProperties };
}
