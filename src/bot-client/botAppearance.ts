import type { BotAppearance, BotCategory, BotColor } from '@/contract/bots';
import { text } from '@/i18n/text';

/** What a bot without an appearance of its own looks like. */
export const defaultBotAppearance: Readonly<BotAppearance> = Object.freeze({
  avatar: null,
  color: 'blue',
  intro: '',
  category: 'general',
});

export const botProfileColors: Readonly<Record<BotColor, string>> = Object.freeze({
  blue: '#2366d1',
  mint: '#14846b',
  violet: '#7852c2',
  rose: '#b44c79',
  amber: '#9b681c',
  slate: '#536582',
});

export const botCategoryLabels: Readonly<Record<BotCategory, string>> = Object.freeze({
  general: text('General'),
  productivity: text('Productivity'),
  support: text('Customer support'),
  education: text('Education'),
  community: text('Community'),
  personal: text('Personal assistant'),
});

/** English; a category that this version does not know counts as general. */
export function botCategoryLabel(category: string | null | undefined): string {
  const isKnown = category != null && Object.hasOwn(botCategoryLabels, category);
  return botCategoryLabels[isKnown ? (category as BotCategory) : defaultBotAppearance.category];
}
