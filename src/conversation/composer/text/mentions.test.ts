/*
 * Checks the three steps of a mention: finding the query at the caret, choosing members for it,
 * and putting the chosen name into the text.
 */
import { expect, test } from 'vitest';
import type { GroupMember } from '@/contract/groups';
import { filterMentionCandidates, findMentionQuery, insertMention } from './mentions';

test.each([
  ['@', 1, ''],
  ['Ask @mi', 7, 'mi'],
  ['(@mi', 4, 'mi'],
  ['first line\n@a_1', 15, 'a_1'],
  ['mina@home', 9, null],
  ['Ask @mina now', 7, null],
  ['Ask @mina now', 9, 'mina'],
  ['Ask @mina now', 10, null],
  [`@${'a'.repeat(33)}`, 34, null],
  ['@mi', 9, null],
])('in “%s” with the caret at %i the mention being typed is %j', (text, caret, query) => {
  expect(findMentionQuery(text, caret)?.query ?? null).toBe(query);
});

test('nobody is mentioned over a selection', () => {
  expect(findMentionQuery('@mina', 1, 3)).toBeNull();
});

test('members are offered whose user name begins so, then whose names contain it', () => {
  const members = [
    { id: 1, username: 'me_too', display_name: 'Me' },
    { id: 2, username: 'zara', display_name: 'Romeo' },
    { id: 3, username: 'Melody', display_name: null },
    { id: 4, username: 'ame', display_name: null },
    { id: 5, username: 'omid', display_name: 'Omid' },
  ] as GroupMember[];
  const ids = (query: string) => filterMentionCandidates(members, query, 1).map(({ id }) => id);
  // Melody begins with "me"; ame and Romeo only contain it and follow by user name. The user's own
  // entry, id 1, is left out.
  expect(ids('me')).toEqual([3, 4, 2]);
  // An empty query fits everybody as a beginning, which leaves plain alphabetical order.
  expect(ids('')).toEqual([4, 3, 5, 2]);
});

test.each([
  ['Ask @mi', { start: 4, end: 7 }, 'Ask @mina ', 10],
  ['Ask @mi now', { start: 4, end: 7 }, 'Ask @mina now', 9],
])('a mention in “%s” ends with one blank', (text, range, value, caret) => {
  expect(insertMention(text, range, 'mina')).toEqual({ value, caret });
});
