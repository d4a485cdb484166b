/*
 * Pins down the text rules for memories: which category a message suggests, which memories answer
 * a question, and how a missing title is made.
 */
import { expect, test } from 'vitest';
import { detectMemoryCategory } from './memoryCategories';
import { memoryContent } from './memoryContent';
import { rankMemoriesByQuestion } from './rankMemories';

test.each([
  ['see http:/x', undefined],
  ['https://a.b', undefined],
  ['https://a.bc', 'links'],
  ['I promise: https://a.bc', 'links'],
  ['I’ll make sure it is there', 'promises'],
  ['we decided to remember', 'decisions'],
  ['یادمون باشه نان بخریم', 'reminders'],
  ['See you on friday', undefined],
  ['See you on friday at 8', 'appointments'],
  ['Maybe tomorrow,\nin the cafe', undefined],
  ['سه\u200cشنبه ساعت هشت', 'appointments'],
  [`remember ${'x'.repeat(4000)}`, undefined],
])('“%s” could become: %s', (message, category) => {
  expect(detectMemoryCategory(message)).toBe(category);
});

test('a question finds what answers it best, whichever keyboard it was typed on', () => {
  const [tea, lake, both] = [
    { title: 'Tea', text: 'green' },
    { title: 'کلید', text: 'کنار دریاچه' },
    { title: 'Tea', text: 'کلید' },
  ];
  const rows = [tea, lake, both];
  expect(rankMemoriesByQuestion(rows, ' ')).toBe(rows);
  // Stop words and the single letter are dropped, which leaves no word to score.
  expect(rankMemoriesByQuestion(rows, 'Where was the a?')).toEqual([]);
  expect(rankMemoriesByQuestion(rows, 'كليد')).toEqual([lake, both]);
  // `both` contains two words and the others one each; equal scores keep their input order.
  expect(rankMemoriesByQuestion(rows, 'tea کلید')).toEqual([both, tea, lake]);
});

test('a memory without a title begins with its own words, cut between two characters', () => {
  // The emoji takes UTF-16 units 70 and 71, so a plain cut at 70 would split it.
  const words = `${'x'.repeat(69)}🌿 and more`;
  expect(memoryContent(' ', ` ${words} `)).toEqual({ title: 'x'.repeat(69), text: words });
});
