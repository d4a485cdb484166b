import type { CategorySuggestion } from '@/contract/ai';
import {
  assignedMessageIds,
  type CategoriesDocument,
  createCategory,
  type DialogCategory,
  normalizeCategoryName,
  normalizeMessageIds,
} from '@/conversation/categories/categoriesDocument';

export interface MergedCategories {
  document: CategoriesDocument;
  added: number;
  updated: number;
}

/** Adds what AI has found. Nothing goes away, and no message that has a category gets another one. */
export function mergeAiCategories(
  document: CategoriesDocument,
  suggestions: readonly Partial<CategorySuggestion>[],
): MergedCategories {
  const categories = new Map(document.categories.map((category) => [category.id, category]));
  const idsByName = new Map(
    document.categories.map(({ id, name }) => [normalizeCategoryName(name), id]),
  );
  const assigned = assignedMessageIds(document);
  let added = 0;
  let updated = 0;

  function join(known: DialogCategory, { summary, messageIds }: DialogCategory): DialogCategory {
    return {
      ...known,
      // People describe their own categories themselves.
      summary: known.source === 'ai' && summary ? summary : known.summary,
      messageIds: normalizeMessageIds([...known.messageIds, ...messageIds]),
    };
  }

  for (const { emoji, name, summary, messageIds = [] } of suggestions) {
    const free = messageIds.filter((id) => !assigned.has(id));
    const found = createCategory({
      emoji,
      name: name ?? '',
      summary,
      messageIds: free,
      source: 'ai',
    });
    if (!found.name || found.messageIds.length === 0) continue;
    for (const id of found.messageIds) assigned.add(id);
    // As it is kept: a long name would not be found again by what was cut off.
    const key = normalizeCategoryName(found.name);
    const known = categories.get(idsByName.get(key) ?? '');
    if (known === undefined) {
      idsByName.set(key, found.id);
      categories.set(found.id, found);
      added += 1;
    } else {
      categories.set(known.id, join(known, found));
      updated += 1;
    }
  }
  return { document: { version: 2, categories: [...categories.values()] }, added, updated };
}
