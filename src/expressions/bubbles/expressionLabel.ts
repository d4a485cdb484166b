/*
 * Turns the tag of an expression into a short text such as GIF 😂: first the kind in the reader's
 * language, then the name if there is one.
 */
import type { ExpressionKind, ExpressionTag } from '@/contract/expressions';
import { text } from '@/i18n/text';
import { translate } from '@/i18n/translate';

const labels: Readonly<Partial<Record<ExpressionKind, string>>> = {
  sticker: text('Sticker'),
  gift: text('Gift'),
  customEmoji: text('Emoji'),
};

/** Names an expression where there is only room for a line. */
export function expressionLabel(tag: ExpressionTag | null | undefined): string | undefined {
  if (!tag) return undefined;
  const kind = tag.k === 'gif' ? 'GIF' : translate(labels[tag.k] ?? text('Sticker'));
  return tag.n ? `${kind} ${tag.n}` : kind;
}
