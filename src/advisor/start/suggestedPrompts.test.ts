/*
 * Pins down which suggestions appear, and in what order, for a given hour and situation. Each case
 * overrides a few fields of `nothing`, and `now` is passed in, so the results do not hang on the
 * clock.
 */
import { expect, test } from 'vitest';
import type { DialogSummary } from '@/contract/dialogs';
import { type Situation, suggestedAdvisorPrompts } from './suggestedPrompts';

/**
 * The same day for the commitments and for `now`, at half past the hour.
 */
const at = (hour: number) => new Date(2027, 0, 1, hour, 30);
const commitment = (title: string, hour: number, priority = 'normal') =>
  ({ title, due_at: at(hour).toISOString(), priority }) as Situation['commitments'][number];
const dialogs = [{ dialogId: 4, title: 'Harbour club' }] as DialogSummary[];
const answer = (content: string) => [{ role: 'assistant' as const, content }];
/**
 * "saved_only" matches no dialog id, so the source adds no suggestion.
 */
const nothing: Situation = { commitments: [], dialogs, sourceId: 'saved_only', turns: [] };

test.each([
  [9, {}, ['morning-brief', 'formal-letter']],
  [17, { sourceId: 'all' }, ['synthesis-all', 'midday-status', 'formal-letter']],
  [3, { sourceId: '7', turns: answer('Yes') }, ['action-plan', 'evening-review', 'formal-letter']],
  [
    12,
    {
      commitments: [commitment('Late', 8), commitment('Now', 20, 'urgent')],
      sourceId: '4',
      turns: answer('A Letter'),
    },
    [
      'urgent-target',
      'today-agenda',
      'summarize-chat',
      'reply-chat',
      'refine-formal',
      'make-concise',
    ],
  ],
] as const)('at %i:30 with %o it suggests %o', (hour, situation, ids) => {
  const suggested = suggestedAdvisorPrompts({ ...nothing, ...situation } as Situation, at(hour));
  // In the last case commitments, source and answer give two each. That fills the limit of six, so
  // the suggestions for the time of day and the letter drop out.
  expect(suggested.map(({ id }) => id)).toEqual(ids);
});

test('what is urgent goes before what is late', () => {
  // The late one stands first in the list, so position alone would pick the wrong one.
  const commitments = [commitment('Late', 8), commitment('Now', 20, 'urgent')];
  const first = (given: Situation['commitments']) =>
    suggestedAdvisorPrompts({ ...nothing, commitments: given }, at(12))[0]?.label;
  expect(first(commitments)).toBe('Urgent: Now...');
  expect(first(commitments.slice(0, 1))).toBe('Urgent: Late...');
});
