/*
 * Pins down the rules for the stored folders: how names are compared and cut, which message ids
 * survive, when a change is refused and how damaged text is read. The document functions are
 * tested as plain functions that return a new document or the one they were given. One test turns
 * to the store of active branches, whose state is shared by the whole module.
 */
import { expect, test } from 'vitest';
import { useActiveBranchStore } from './activeBranchStore';
import {
  addCustomCategory,
  assignMessageToCategory,
  countIdsAfter,
  createCategory,
  emptyCategoriesDocument,
  normalizeCategoryName,
  normalizeMessageIds,
  parseCategoriesDocument,
  removeCategory,
  serializeCategoriesDocument,
} from './categoriesDocument';

// The pairs cover letter case and outer spaces, Arabic and Persian forms of kaf and yeh, and a
// zero-width non-joiner, which counts as a space and is trimmed at the edge.
test.each([
  ['Work', ' work '],
  ['كار', 'کار'],
  ['علي', 'علی'],
  ['موسى', 'موسی'],
  ['برنامه\u200cها', 'برنامه ها'],
  ['\u200cکار', 'کار'],
])('%j and %j are one name', (one, other) => {
  expect(normalizeCategoryName(one)).toBe(normalizeCategoryName(other));
});

test('a category needs a name of its own', () => {
  const empty = emptyCategoriesDocument();
  expect(addCustomCategory(empty, { name: '  ' })).toEqual({
    document: empty,
    error: 'Give the category a name.',
  });
  // Of these ids 0, -2 and 2.5 are not positive whole numbers, and the second 5 is a duplicate;
  // sorting leaves 3 and 5.
  const { document } = addCustomCategory(empty, {
    name: ' Work ',
    messageIds: [5, 3, 5, 0, -2, 2.5],
  });
  expect(document.categories).toMatchObject([
    { name: 'Work', emoji: '🏷️', source: 'custom', messageIds: [3, 5] },
  ]);
  expect(addCustomCategory(document, { name: 'WORK' })).toEqual({
    document,
    error: 'There is already a category with that name.',
  });
  // Adding has built a new document and left the given one untouched.
  expect(empty.categories).toEqual([]);
});

test('a message is in one category at most', () => {
  const [work, home] = ['Work', 'Home'].map((name) => createCategory({ name, source: 'ai' }));
  // Satisfies the type checker, for which elements taken out of an array may be undefined.
  if (!work || !home) throw new Error('No categories');
  const before = { version: 2 as const, categories: [work, home] };
  const filed = assignMessageToCategory(before, work.id, 17);
  expect(filed.categories.map(({ messageIds }) => messageIds)).toEqual([[17], []]);
  // Here toBe asks for the very same object, which is how a caller can tell that nothing changed.
  expect(assignMessageToCategory(filed, home.id, 17)).toBe(filed);
  expect(assignMessageToCategory(filed, 'c_missing', 18)).toBe(filed);
  expect(assignMessageToCategory(filed, home.id, -4)).toBe(filed);
  expect(removeCategory(filed, work.id).categories).toEqual([home]);
});

test('a name that is cut keeps whole characters', () => {
  // The emoji takes two UTF-16 units, so the name has 49. Cutting at 48 would split the pair, and
  // the whole emoji goes instead.
  const { name } = createCategory({ name: `${'a'.repeat(47)}😀`, source: 'ai' });
  expect(name).toBe('a'.repeat(47));
});

test('ids are counted from a known one on', () => {
  expect(countIdsAfter(10, [8, 11, 12])).toBe(2);
  expect(countIdsAfter(null, [8])).toBe(0);
  // The text '3' is dropped and not converted; only the number stays.
  expect(normalizeMessageIds(['3', null, 3])).toEqual([3]);
});

test('a conversation shows all its messages, one branch, or has not been asked', () => {
  const { setActive, clear } = useActiveBranchStore.getState();
  setActive(1, 'c_a', 40);
  // Without a category the entry becomes null, which differs from having no entry, as clear leaves
  // it.
  setActive(2);
  expect(useActiveBranchStore.getState().active).toEqual({
    1: { categoryId: 'c_a', since: 40 },
    2: null,
  });
  clear(1);
  expect(useActiveBranchStore.getState().active).toEqual({ 2: null });
});

test('stored text is read as far as it can be', () => {
  const none = { version: 2, categories: [] };
  // Null is parsed as an empty text and fails like the next two; the last is valid JSON, but its
  // categories are no array.
  for (const json of [null, '', 'no json', '{"categories":7}']) {
    expect(parseCategoriesDocument(json)).toEqual(none);
  }
  const read = parseCategoriesDocument(
    JSON.stringify({
      version: 1,
      categories: [
        { name: ' Trips ', messageIds: [5, 3, 3, -1, 2.5, '7'], source: 'other' },
        { id: 'c_kept', name: 'Work', emoji: '💼', source: 'custom', createdAt: '2026-01-01' },
        { name: '  ' },
        null,
      ],
    }),
  );
  // The nameless entry and the null are gone, while a missing id and emoji have been filled in.
  expect(read.categories).toMatchObject([
    { id: expect.stringMatching(/^c_\w+$/), emoji: '🏷️', name: 'Trips', messageIds: [3, 5] },
    { id: 'c_kept', source: 'custom', createdAt: '2026-01-01' },
  ]);
  // Holds because a stored id and creation time are kept on reading instead of being made anew.
  expect(parseCategoriesDocument(serializeCategoriesDocument(read))).toEqual(read);
});
