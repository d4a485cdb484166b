/*
 * Checks the two things a local message takes from the clock: a time behind the newest message of
 * its conversation, and an id that tells which page made it.
 */
import { expect, test } from 'vitest';
import type { CurrentUser } from '@/contract/users';
import { testMessage } from '@/testing/messages';
import { createLocalMessage, isLeftBehind } from './localMessage';
import { useMessageStore } from './messageStore';

test('an answer stands below what it answers, also where the clock is slow', () => {
  const { addOptimistic } = useMessageStore.getState();
  // The clock is an hour behind the question, so `answer` gets the question's time plus 1 ms and
  // `more` plus 2 ms.
  const inAnHour = new Date(Date.now() + 3_600_000).toISOString();
  addOptimistic(7, testMessage({ id: 5, content: 'question', createdAt: inAnHour }));
  const me = { id: 1, username: 'ada' } as CurrentUser;
  for (const content of ['answer', 'more']) {
    addOptimistic(7, createLocalMessage(me, content, { dialogId: 7, type: 'text', content }));
  }
  const contents = useMessageStore.getState().byDialog[7]?.items.map(({ content }) => content);
  expect(contents).toEqual(['question', 'answer', 'more']);
});

test('what another tab made a moment ago is none of this page', () => {
  const me = { id: 1, username: 'ada' } as CurrentUser;
  const own = createLocalMessage(me, 'own', { dialogId: 7, type: 'text' });
  // An id is the negated moment, so one less means a millisecond later, which this page never
  // handed out.
  expect([own, { id: own.id - 1 }].map(isLeftBehind)).toEqual([false, true]);
});
