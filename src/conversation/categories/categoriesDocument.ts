import type { CategoriesRecord } from '@/contract/ai';
import { text } from '@/i18n/text';
import { isPositiveId } from '@/lib/ids';
import { isRecord } from '@/lib/isRecord';
import { cutText } from '@/lib/texts';

export const LONGEST_NAME = 48;
const LONGEST_SUMMARY = 160;
const LABEL = '🏷️';

export interface DialogCategory {
  id: string;
  emoji: string;
  name: string;
  summary: string;
  /** Ascending. */
  messageIds: number[];
  source: 'ai' | 'custom';
  createdAt: string;
}

/** The branches of one conversation. A message is in one of them, unless somebody has put it into another as well. */
export interface CategoriesDocument {
  version: 2;
  categories: DialogCategory[];
}

export const emptyCategoriesDocument = (): CategoriesDocument => ({ version: 2, categories: [] });

/** Whatever else the object carries is left out. */
export const serializeCategoriesDocument = ({ categories }: CategoriesDocument): string =>
  JSON.stringify({ version: 2, categories });

const newCategoryId = () => `c_${Math.random().toString(36).slice(2, 10).padEnd(8, '0')}`;

/** Equal for names that people take for the same one, whichever keyboard wrote them. Only for comparing. */
export function normalizeCategoryName(name: string): string {
  return name
    .normalize('NFKC')
    .toLowerCase()
    .replace(/[\u064a\u0649]/g, '\u06cc')
    .replaceAll('\u0643', '\u06a9')
    .replace(/(?:\u200c|\u200d|\s)+/g, ' ')
    .trim();
}

export function normalizeMessageIds(ids: readonly unknown[]): number[] {
  return [...new Set(ids.filter(isPositiveId))].sort((a, b) => a - b);
}

export interface NewCategory {
  emoji?: string;
  name: string;
  summary?: string;
  messageIds?: readonly unknown[];
}

export function createCategory({
  emoji = '',
  name,
  summary = '',
  messageIds = [],
  source,
}: NewCategory & Pick<DialogCategory, 'source'>): DialogCategory {
  return {
    id: newCategoryId(),
    emoji: emoji.trim() || LABEL,
    name: cutText(name.trim(), LONGEST_NAME),
    summary: cutText(summary.trim(), LONGEST_SUMMARY),
    messageIds: normalizeMessageIds(messageIds),
    source,
    createdAt: new Date().toISOString(),
  };
}

function readCategory(entry: unknown): DialogCategory[] {
  if (!isRecord(entry)) return [];
  const read = (field: keyof DialogCategory) => {
    const value = entry[field];
    return typeof value === 'string' ? value : '';
  };
  if (!read('name').trim()) return [];
  const category = createCategory({
    emoji: read('emoji'),
    name: read('name'),
    summary: read('summary'),
    messageIds: Array.isArray(entry.messageIds) ? entry.messageIds : [],
    source: entry.source === 'custom' ? 'custom' : 'ai',
  });
  return [
    {
      ...category,
      id: read('id') || category.id,
      createdAt: read('createdAt') || category.createdAt,
    },
  ];
}

/** Of what others have stored, whatever can be read. */
export function parseCategoriesDocument(json: string | null | undefined): CategoriesDocument {
  try {
    const stored: unknown = JSON.parse(json ?? '');
    if (!isRecord(stored) || !Array.isArray(stored.categories)) return emptyCategoriesDocument();
    return { version: 2, categories: stored.categories.flatMap(readCategory) };
  } catch {
    return emptyCategoriesDocument();
  }
}

export const assignedMessageIds = ({ categories }: CategoriesDocument): Set<number> =>
  new Set(categories.flatMap(({ messageIds }) => messageIds));

/** With an error, in English, the document is the one that was given. */
export function addCustomCategory(
  document: CategoriesDocument,
  category: NewCategory,
): { document: CategoriesDocument; error?: string } {
  if (!category.name.trim()) return { document, error: text('Give the category a name.') };
  // Names are compared as they are kept: two long ones may differ only in what is cut off.
  const added = createCategory({ ...category, source: 'custom' });
  const key = normalizeCategoryName(added.name);
  if (document.categories.some(({ name }) => normalizeCategoryName(name) === key)) {
    return { document, error: text('There is already a category with that name.') };
  }
  return { document: { version: 2, categories: [...document.categories, added] } };
}

/** The same object comes back when there is nothing to change. */
export function assignMessageToCategory(
  document: CategoriesDocument,
  categoryId: string,
  messageId: number,
): CategoriesDocument {
  const { categories } = document;
  if (!isPositiveId(messageId) || !categories.some(({ id }) => id === categoryId)) return document;
  if (categories.some(({ messageIds }) => messageIds.includes(messageId))) return document;
  return addMessageTo(document, categoryId, messageId);
}

/** Also when other categories have it: somebody wants it here. */
export const addMessageTo = (
  { categories }: CategoriesDocument,
  categoryId: string,
  messageId: number,
): CategoriesDocument => ({
  version: 2,
  categories: categories.map((category) =>
    category.id === categoryId
      ? { ...category, messageIds: normalizeMessageIds([...category.messageIds, messageId]) }
      : category,
  ),
});

export const removeCategory = (
  { categories }: CategoriesDocument,
  categoryId: string,
): CategoriesDocument => ({
  version: 2,
  categories: categories.filter(({ id }) => id !== categoryId),
});

/** Who had AI sort the messages. */
export const categoryGeneratorName = (
  record: Pick<CategoriesRecord, 'generatedByDisplayName' | 'generatedByUsername'>,
): string | undefined => record.generatedByDisplayName || record.generatedByUsername || undefined;

/** How many messages came after one; none when there is no such one. */
export const countIdsAfter = (id: number | null | undefined, ids: readonly number[]): number =>
  id == null ? 0 : ids.filter((other) => other > id).length;
