/*
 * Tests polls in a browser against a server that can be told to fail: which polls may be sent,
 * what becomes of one whose message was not sent, how the form keeps its draft, and what the card
 * shows as message, record and connection change. Each test starts with a new person in a new
 * group and an empty query cache. Requests are noted in a shared log, which a test empties before
 * relying on what it holds.
 */
import '@/appearance/styles.css';
import '@/conversation/row/row.css';
import { QueryClientProvider } from '@tanstack/react-query';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { apiGet } from '@/api/client';
import { queryClient } from '@/api/queryClient';
import { createTestGroup } from '@/testing/conversations';
import { findBarriers } from '@/testing/findBarriers';
import { findCutOff } from '@/testing/findCutOff';
import { requestLog, serve } from '@/testing/network';
import { actAs, type Person, registerPerson } from '@/testing/people';
import { controlServer } from '@/testing/world';
import { ChatPollCard } from './ChatPollCard';
import { PollComposer } from './PollComposer';
import { canAsk } from './pollRules';
import { pollsApi } from './pollsApi';
import { sendPoll } from './sendPoll';

let ada: Person;
let dialogId = 0;

beforeEach(async () => {
  ada = await registerPerson();
  await actAs(ada);
  dialogId = await createTestGroup([ada.userId]);
  // The query client is shared by all tests here, so answers from an earlier one could still be in
  // it.
  queryClient.clear();
});
afterEach(async () => {
  await controlServer({ clear: true });
});

// One case for each rule: three letters are enough for a question and two are not, one choice is
// too few, two that differ only in case count as the same, and an empty one spoils the rest.
test.each<[boolean, string, string[]]>([
  [true, 'Who', ['Mina', 'Sara']],
  [false, 'Hm', ['Mina', 'Sara']],
  [false, 'Who', ['Mina']],
  [false, 'Who', ['Mina', 'MINA']],
  [false, 'Who', ['Mina', 'Sara', '']],
])('that a poll can be sent is %s: %s %j', (expected, question, choices) => {
  expect(canAsk(question, choices)).toBe(expected);
});

test('a poll whose message was not sent is gone from the server', async () => {
  // Reports that the message was not sent without throwing, which is the way that leads to the
  // withdrawal.
  const sendText = vi.fn().mockResolvedValue(false);
  requestLog.length = 0;
  expect(await sendPoll(dialogId, 'When?', ['Now', 'Later'], sendText)).toBe(false);
  const [question, { operationId, payload }] = sendText.mock.lastCall ?? [];
  expect([question, payload.options]).toEqual(['When?', ['Now', 'Later']]);
  // The form of a UUID: 36 characters, hexadecimal digits and hyphens.
  expect(operationId).toMatch(/^[\da-f-]{36}$/);
  // The withdrawal must be the last request, and must name the very poll that the message would
  // have carried.
  expect(requestLog.at(-1)).toBe(`DELETE /api/polls/${payload.pollId}/draft`);
  await expect(apiGet(`/api/polls/${payload.pollId}`)).rejects.toThrow();
});

test('the form keeps what was written until it is sent', async () => {
  // The first send is turned down and later ones succeed, so one test goes both ways.
  const onCreate = vi.fn().mockResolvedValueOnce(false).mockResolvedValue(true);
  const onClose = vi.fn();
  const form = (open: boolean) => (
    <PollComposer dialogId={dialogId} open={open} onClose={onClose} onCreate={onCreate} />
  );
  const screen = await render(form(true));
  const choice = (number: number) => page.getByRole('textbox', { name: `Choice ${number}` });
  const send = page.getByRole('button', { name: 'Send poll' });
  const question = page.getByRole('textbox', { name: 'Question' });
  // The spaces stay in the field and in the draft, but must be gone from what is sent.
  await question.fill(' When? ');
  // Enter leads from field to field, and sends nothing on the way.
  await userEvent.keyboard('{Enter}Now{Enter}Never');
  await expect.element(choice(2)).toHaveValue('Never');
  // The poll is complete by now and could be sent, yet Enter in the first choice must still only
  // lead to the second.
  await choice(1).click();
  await userEvent.keyboard('{Enter}');
  await expect.element(choice(2)).toHaveFocus();
  expect(onCreate).not.toHaveBeenCalled();
  await page.getByRole('button', { name: 'Add another choice' }).click();
  await expect.element(choice(3)).toHaveFocus();
  await choice(3).fill(' Later');
  // Takes Never out from between Now and Later, so the send below also shows that the others keep
  // their order.
  await page.getByRole('button', { name: 'Remove choice 2' }).click();
  expect(await findBarriers()).toEqual([]);
  await send.click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('The poll was not sent.');
  expect(onClose).not.toHaveBeenCalled();

  // Closing takes the fields off the page, so what comes back on opening can only be the kept
  // draft.
  await screen.rerender(form(false));
  await expect.element(question).not.toBeInTheDocument();
  await screen.rerender(form(true));
  await expect.element(question).toHaveValue(' When? ');
  await send.click();
  expect(onCreate).toHaveBeenLastCalledWith('When?', ['Now', 'Later']);
  await vi.waitFor(() => expect(onClose).toHaveBeenCalledOnce());
  // The mocked onClose closes nothing, so the form is still there to show that it is blank again.
  await expect.element(question).toHaveValue('');
});

test('a message shows its own poll alone, and keeps it while the line is broken', async () => {
  const { id: pollId } = await pollsApi.create(dialogId, crypto.randomUUID(), 2);
  const path = `/api/polls/${pollId}`;
  // Changes the record on its way to the card. No message was sent for this poll, so it is given
  // to message 7, with votes of 1 and 2 out of 3; the second choice then shows 67%.
  serve<object>(path, (poll) => ({ ...poll, messageId: 7, total: 3, counts: [1, 2], myVote: 1 }));
  // Sixty letters without a place to break, to see that a long choice is not cut off.
  const link = `https://maps.example.org/${'a'.repeat(60)}`;
  const card = (messageId: number, options = [link, 'Later'], isEdited = false) => (
    <QueryClientProvider client={queryClient}>
      <main>
        <h1>Osmire</h1>
        <ChatPollCard {...{ pollId, dialogId, messageId, options, isEdited }} question="When?" />
      </main>
    </QueryClientProvider>
  );
  const gone = page.getByText('This poll is unavailable in this conversation.');
  requestLog.length = 0;
  // A message with a negative id must not ask for its poll: the card stands there with no votes,
  // and the log stays empty.
  const screen = await render(card(-1));
  await expect.element(page.getByText('0 votes')).toBeVisible();
  expect(requestLog).toEqual([]);

  await screen.rerender(card(7));
  await expect.element(page.getByRole('button', { name: 'Later' })).toHaveTextContent('67%');
  expect(await findBarriers()).toEqual([]);
  expect(findCutOff()).toEqual([]);
  // One failure that is no refusal: the votes read before must stay.
  await controlServer({ fault: { path, kind: 'refuse', status: 503, times: 1 } });
  await queryClient.refetchQueries();
  await expect.element(page.getByText('3 votes')).toBeVisible();
  // A refusal, unlike the failure above, must hide votes that are already in the cache.
  await controlServer({ fault: { path, kind: 'refuse', status: 403, times: 1 } });
  await queryClient.refetchQueries();
  await expect.element(gone).toBeVisible();

  // The fault was for one request only, so the next answer brings the card back.
  await queryClient.refetchQueries();
  await expect.element(gone).not.toBeInTheDocument();
  // The record still names message 7, so message 8 may not show it.
  await screen.rerender(card(8));
  await expect.element(gone).toBeVisible();
  // Right message, but three choices against a record made for two.
  await screen.rerender(card(7, ['Now', 'Later', 'Never']));
  await expect.element(gone).toBeVisible();

  // Whoever asks could put another question under the votes.
  await screen.rerender(card(7, [link, 'Later'], true));
  await expect.element(page.getByText('changed after it was sent')).toBeVisible();
  await expect.element(page.getByRole('button')).not.toBeInTheDocument();
  serve(path);
});
