/*
 * Groups saved expressions into packs, which exist only as a name on each record, and deletes a
 * pack by deleting its records one by one.
 */
import type { ExpressionKind } from '@/contract/expressions';
import type { SavedExpression } from '@/expressions/catalogue/expressionItem';
import { text } from '@/i18n/text';
import { translate } from '@/i18n/translate';
import { deleteSavedExpression, listSavedExpressions } from './savedExpressions';

const defaultNames: Readonly<Partial<Record<ExpressionKind, string>>> = {
  sticker: text('My stickers'),
  customEmoji: text('My emoji'),
  gift: text('My gifts'),
  gif: text('My GIFs'),
};

export function packNameOf({ pack, kind }: Pick<SavedExpression, 'pack' | 'kind'>): string {
  return pack?.trim() || translate(defaultNames[kind] ?? text('My set'));
}

/**
 * Compares the name as shown, so records without a pack go when the default name of their kind is
 * given in the current language.
 */
export async function deleteExpressionPack(name: string, kind: ExpressionKind): Promise<void> {
  for (const saved of await listSavedExpressions()) {
    if (saved.kind === kind && packNameOf(saved) === name) await deleteSavedExpression(saved.id);
  }
}
