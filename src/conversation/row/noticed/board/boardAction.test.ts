/*
 * Checks which messages detectBoardAction turns into a decision, task or deadline and which it
 * leaves alone, then how a passed date and a title are handled. Sending time, present time and
 * zone are all given, so the expected dates do not depend on the clock or zone of the machine.
 */
import { expect, test } from 'vitest';
import { detectBoardAction, extractActionTitle } from './boardAction';

/**
 * This is 10:00 on 25 June in Tehran, so “tomorrow” is 2025-06-26.
 */
const sentAt = '2025-06-25T06:30:00Z';

/**
 * The present defaults to the sending time, which keeps “tomorrow” ahead. A null result passes
 * through as null.
 */
function detect(text: string, now = sentAt) {
  const found = detectBoardAction(text, sentAt, new Date(now), 'Asia/Tehran');
  return found && [found.kind, found.title, found.dueDate];
}

test.for([
  ['Can you send the report by Friday?', 'task', 'send the report by Friday', null],
  ['We decided to launch on Monday', 'decision', 'launch on Monday', null],
  ['Final decision: blue, not green. Thanks!', 'decision', 'blue, not green', null],
  [
    'Please send the contract tomorrow at 10',
    'deadline',
    'send the contract tomorrow at 10',
    '2025-06-26',
  ],
  ['Hi! We’ll book the hall.\nSee you', 'task', 'book the hall', null],
  ['TODO: the map', 'task', 'the map', null],
  ['قرار شد از دروازهٔ شمالی برویم', 'decision', 'قرار شد از دروازهٔ شمالی برویم', null],
  ['لطفاً قرارداد را فردا بفرست. ممنون', 'deadline', 'قرارداد را فردا بفرست', '2025-06-26'],
  ['فردا گزارش را می‌فرستم', 'deadline', 'فردا گزارش را می‌فرستم', '2025-06-26'],
] as const)('“%s” is a %s', ([text, ...found]) => {
  expect(detect(text)).toEqual(found);
});

test.for([
  'Maybe we should send it tomorrow',
  '> send it tomorrow',
  'We won’t send the report',
  'Should we book the hall?',
  'send it',
  'The weather is lovely today',
  'شاید فردا بفرستم',
])('“%s” is nothing for a board', (text) => {
  expect(detect(text)).toBe(null);
});

test('a date that has passed by now is left for somebody to choose', () => {
  const text = 'Please send the contract tomorrow at 10';
  const late = detectBoardAction(text, sentAt, new Date('2025-06-28T06:30:00Z'), 'Asia/Tehran');
  expect(late).toMatchObject({ kind: 'task', dueDate: null, pastDate: true });
});

// Place 7 is just after “Hello. ”; the label, the extra spaces and the “!!” then fall away.
test('a title ends with its sentence', () => {
  expect(extractActionTitle('Hello. Task:  call   Omid!! Then rest', 7)).toBe('call Omid');
  expect(extractActionTitle('x'.repeat(300), 0)).toHaveLength(200);
});
