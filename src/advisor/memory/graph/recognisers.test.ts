/*
 * Holds short English and Persian texts against the recogniser patterns and the label maker. Two
 * tables ask for a yes or no, one for the names found in a text, and the last for the finished
 * label, which takes off the lead-ins that the first two recognise. The texts that must not match
 * keep the word borders in place.
 */
import { expect, test } from 'vitest';
import { memoryNodeLabel } from './nodeLabels';
import { decisionPattern, findMentions, taskPattern } from './recognisers';

const NON_JOINER = '\u200c';

// 'decided today' fails because the word needs "we" before it or "to" after it, and 'indecision:
// none' because no word begins at its "decision".
test.each([
  ['We decided to ship', true],
  ['we decided today', true],
  ['decided today', false],
  ['Approved : the budget', true],
  ['indecision: none', false],
  ['decisions: two', false],
  ['تصمیم گرفتیم فردا برویم', true],
  [`تصمیم${NON_JOINER}گرفتیم فردا برویم`, true],
  ['تصمیمگرفتیم فردا برویم', true],
  [`بودجه تصویب${NON_JOINER}شد`, true],
  ['تصمیم: فردا', true],
  ['تصمیم سختی است', false],
])('%s: a decision is %s', (text, isDecision) => {
  expect(decisionPattern.test(text)).toBe(isDecision);
});

test.each([
  ['TODO: buy tea', true],
  ['to do: buy tea', true],
  ['please  send it', true],
  ['please sing', false],
  ['We need to go', true],
  ['overdue by two days', false],
  ['لطفاً بفرست', true],
  ['لطفًا بفرست', true],
  ['لطفا بفرست', false],
  ['باید برویم', true],
  ['مهلت : فردا', true],
])('%s: a task is %s', (text, isTask) => {
  expect(taskPattern.test(text)).toBe(isTask);
});

// Names come in the order of the patterns, not of the text. '#a' is shorter than the two
// characters needed, and b.docx follows a comma where only a blank or the start will do.
test.each([
  ['#a #12 page#section', ['topic 12', 'topic section']],
  [`#برنامه${NON_JOINER}ریزی`, [`topic برنامه${NON_JOINER}ریزی`]],
  ['project Atlas launch', ['topic Atlas launch']],
  ['project Atlas is late', ['topic Atlas']],
  ['project Atlas on-time', ['topic Atlas']],
  ['Project: Atlas, subproject Atlas', []],
  ['پروژه آلفا تا فردا', ['topic آلفا']],
  ['Thanks @sara.', ['person sara.']],
  ['two files a.pdf b.docx', ['file a.pdf', 'file b.docx']],
  ['a.pdf,b.docx see report.final.pdf', ['file a.pdf']],
  ['2025/3/7 or 7-3-2025', ['date 2025/3/7', 'date 7-3-2025']],
  ['2025-03-07T10:00', []],
])('%s names %j', (text, found) => {
  expect(findMentions(text).map(({ kind, name }) => `${kind} ${name}`)).toEqual(found);
});

// Without a blank to cut at, 100 letters end at the limit for decisions: 1 + 75 = 76. The long
// topic has a blank at 58, exactly its limit, and is cut there.
test.each([
  ['decision', 'We decided to move the launch to May. Thanks @sara', 'Move the launch to May'],
  ['decision', 'We decided: ship it', 'We decided: ship it'],
  ['decision', 'a'.repeat(100), `A${'a'.repeat(75)}…`],
  ['decision', `تصمیم${NON_JOINER}گرفتیم که فردا برویم؟`, 'فردا برویم'],
  ['task', 'Please send the report.pdf by Friday', 'Send the report.pdf by Friday'],
  ['task', 'لطفًا گزارش را بفرست', 'گزارش را بفرست'],
  ['topic', 'Topic: Budget review; next steps', 'Budget review'],
  ['topic', 'To do', 'To do'],
  [
    'topic',
    'Quarterly planning for the northern region sales expansion programme',
    'Quarterly planning for the northern region sales expansion…',
  ],
  ['conversation', '# general', 'general'],
  ['message', '[x](https://osmire.test/a)', 'x'],
  ['message', 'https://osmire.test/a', 'https://osmire.test/a'],
] as const)('a %s "%s" is called "%s"', (kind, text, label) => {
  expect(memoryNodeLabel(kind, text)).toBe(label);
});
