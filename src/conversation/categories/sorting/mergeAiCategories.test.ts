/*
 * Checks in one pass how suggestions are merged into an own and an AI category: by normalized
 * name, and only with messages that have no category yet.
 */
import { expect, test } from 'vitest';
import { createCategory } from '@/conversation/categories/categoriesDocument';
import { mergeAiCategories } from './mergeAiCategories';

test('what AI finds joins what is there, and moves nothing', () => {
  const own = createCategory({
    name: 'علی',
    summary: 'Ours',
    messageIds: [1, 2],
    source: 'custom',
  });
  const found = createCategory({ name: 'Food', summary: 'Old', messageIds: [3], source: 'ai' });
  const long = 'A very long name that somebody has given to these messages of ours';
  // Message 4 goes to the first taker, so Food gains only 5. The long name is added with 6 and
  // found again for 7 in its shortened form. The last four have no free message, no name or no
  // messages, and are skipped.
  const { document, added, updated } = mergeAiCategories({ version: 2, categories: [own, found] }, [
    { name: 'علي', summary: 'Theirs', messageIds: [2, 4] },
    { name: 'FOOD ', summary: 'New', messageIds: [5, 4] },
    { name: long, emoji: ' ', messageIds: [6] },
    { name: long, messageIds: [7] },
    { name: 'Nothing new', messageIds: [1, 6] },
    { name: ' ', messageIds: [8] },
    { messageIds: [9] },
    { name: 'Without messages' },
  ]);
  expect([added, updated]).toEqual([1, 3]);
  expect(document.categories).toMatchObject([
    { id: own.id, name: 'علی', summary: 'Ours', messageIds: [1, 2, 4], source: 'custom' },
    { id: found.id, name: 'Food', summary: 'New', messageIds: [3, 5] },
    { emoji: '🏷️', messageIds: [6, 7], source: 'ai' },
  ]);
  // The merge builds new objects, so the input keeps its ids.
  expect(own.messageIds).toEqual([1, 2]);
});
