/*
 * Checks which topics are counted in texts, in what order they come out, and which texts pass for
 * small talk.
 */
import { expect, test } from 'vitest';
import { isSmallTalk } from './smallTalk';
import { TopicCounter } from './topicCounter';

function topicsOf(texts: readonly string[], language: 'en' | 'fa' = 'en') {
  const counter = new TopicCounter();
  for (const text of texts) counter.add(text);
  return counter.topics(language);
}

// Keywords match whole words only, so "aimless" and "warden" find nothing. Topics with equal
// counts from one text follow the dictionary, hence AI before crypto. The 800 repeats fill exactly
// 4,000 characters, so the piano lies past the cut.
test.for([
  ['The sourdough is ready.', ['food']],
  ['Take aim, aimless warden!', []],
  ['Netflix has a new film', ['Movies']],
  ['From BITCOIN to machine-learning', ['AI', 'crypto']],
  ['برنامه‌نویسي با كتاب', ['Tech']],
  [`${'word '.repeat(800)} piano`, []],
] as const)('%s', ([text, topics]) => {
  expect(topicsOf([text])).toEqual(topics);
});

test('the most frequent topic comes first, and a text that is repeated counts once', () => {
  const texts = ['A piano', 'a piano!', 'A piano…', 'My recipe', 'This telescope', 'That recipe'];
  // Food counts two. Music and astronomy have one each, and the piano was found earlier.
  expect(topicsOf(texts, 'fa')).toEqual(['food', 'موسیقی', 'نجوم']);
});

test('greetings and thanks say nothing about anybody', () => {
  const said = ['Hello!', 'ok thx 🙏', 'How’s it going', 'صبح بخیر ☀️', 'خواهش می‌کنم', '…', '👍'];
  expect(said.filter((text) => !isSmallTalk(text))).toEqual(['How’s it going']);
  expect(isSmallTalk('Good morning, any news of the telescope?')).toBe(false);
});
