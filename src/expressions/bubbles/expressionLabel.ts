import { type ExpressionKind, type ExpressionTag, isExpressionKind } from '@/contract/expressions';
import { text } from '@/i18n/text';
import { translate } from '@/i18n/translate';
import { isRecord } from '@/lib/ids';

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

/** The tag among what the sender's app noted of a media message. Unknown kinds are shown as stickers. */
export function readExpressionTag({ exp }: Record<string, unknown>): ExpressionTag | null {
  if (!isRecord(exp) || typeof exp.k !== 'string') return null;
  return {
    k: isExpressionKind(exp.k) ? exp.k : 'sticker',
    ...(typeof exp.n === 'string' && { n: exp.n }),
    ...(exp.a === true && { a: true }),
  };
}
