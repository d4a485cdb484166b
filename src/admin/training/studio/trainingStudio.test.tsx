/*
 * Drives the whole training studio against a test server whose world is made anew before each
 * test, with an owner and two examples. The tests act on the screen but also call the app's own
 * API functions, to change a record behind the screen's back or to check what was stored. Requests
 * can be held back, answered by the test or made to lose their answer, which gives a fixed order
 * to events that would otherwise race.
 */
import { QueryClientProvider } from '@tanstack/react-query';
import { MemoryRouter } from 'react-router';
import { beforeEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import {
  changeTrainingRecord,
  getTrainingCapabilities,
  getTrainingRecords,
  giveTrainingConsent,
  makeTrainingExample,
} from '@/admin/training/trainingApi';
import { queryClient } from '@/api/queryClient';
import type { TrainingRecordPage } from '@/contract/training';
import { toCurrentUser } from '@/contract/users';
import { useAuthStore } from '@/session/authStore';
import { createTestDialog } from '@/testing/conversations';
import { holdRequests, requestLog, serve } from '@/testing/network';
import { registerTestAccount } from '@/testing/people';
import { controlServer, enterFreshWorld } from '@/testing/world';
import { FineTuneDatasetStudio } from './FineTuneDatasetStudio';

const train = 'The early train leaves from platform four';
const key = 'The key lies under the blue flower pot';
const RECORDS = '/api/training/records';

/**
 * The consent comes first because each example names its id; the endpoint and the model are those
 * the server reports.
 */
async function makeExamples(userId: number, ...texts: string[]): Promise<void> {
  const dialogId = await createTestDialog(userId);
  const consentId = await giveTrainingConsent(dialogId);
  const { endpoint, model } = (await getTrainingCapabilities()).distillation;
  // Each example is awaited before the next, so they are made in the given order.
  for (const [place, text] of texts.entries()) {
    const sources = [{ messageId: place + 1, text }];
    const provider = { endpoint, model, consentId };
    await makeTrainingExample({
      ...{ dialogId, ...provider, sources },
      ...{ domain: 'personal', mode: 'personal' },
    });
  }
}

const recordOf = async (text: string) => {
  const { records } = await getTrainingRecords();
  // Compares the whole third message, which in these tests starts out equal to the source text.
  // Once reworded, an example is found only under its new words.
  const found = records.find((record) => record.messages_json[2]?.content === text);
  if (found === undefined) throw new Error(`No example says “${text}”.`);
  return found;
};

const show = () =>
  render(
    <QueryClientProvider client={queryClient}>
      <MemoryRouter>
        <FineTuneDatasetStudio />
      </MemoryRouter>
    </QueryClientProvider>,
  );

const button = (name: string) => page.getByRole('button', { name, exact: true });
const card = (text: string) => page.getByRole('article').filter({ hasText: text });
const review = (text: string) => card(text).getByRole('button', { name: 'Review example' }).click();
const answer = () => page.getByRole('textbox', { name: 'The answer AI should learn' });
const note = () => page.getByRole('textbox', { name: 'What did you change?' });
const approve = () => button('Approve this example');
const save = () => button('Save changes');
const status = () => page.getByRole('combobox', { name: 'Status' });

beforeEach(async () => {
  enterFreshWorld();
  const owner = toCurrentUser(await registerTestAccount({ platformRole: 'owner' }));
  useAuthStore.getState().setAuthenticated(owner);
  await makeExamples(owner.id, train, key);
});

test('an example is corrected, approved as it was saved, and never over the change of somebody else', async () => {
  await show();
  await review(train);
  await expect.element(answer()).toHaveValue(train);
  await answer().fill('It leaves at ten.');
  // Approval applies to the saved words, so it is off while the field differs from them and comes
  // back when the old words are restored.
  await expect.element(approve()).toBeDisabled();
  await answer().fill(train);
  await expect.element(approve()).toBeEnabled();
  await answer().fill('It leaves at ten.');
  // Changed words need a note before they can be saved.
  await expect.element(save()).toBeDisabled();
  await note().fill('New timetable');

  // On another device.
  const { id, messages_json: messages, revision_number: revision } = await recordOf(train);
  // Even with the same words this raises the revision on the server, while the screen still holds
  // the old number.
  const changed = await changeTrainingRecord(id, { revision, messages, note: 'Same words' });
  await save().click();
  await expect
    .element(page.getByText('This example was changed elsewhere. Reload the list'))
    .toBeVisible();
  // The refusal must not cost the person what they typed.
  await expect.element(answer()).toHaveValue('It leaves at ten.');

  // Opening an example again and changing the filter would both drop the unsaved words, so both
  // ask first.
  await review(train);
  await button('Keep editing').click();
  await expect.element(answer()).toHaveValue('It leaves at ten.');
  await status().selectOptions('Needs review');
  await button('Keep editing').click();
  await review(train);
  await button('Discard changes').click();
  // The reopened example carries the newer revision, so the next save is accepted.
  await expect.element(page.getByText(`Version ${changed.revision_number}`)).toBeVisible();
  await answer().fill('It leaves at ten.');
  await note().fill('New timetable');
  await save().click();
  await expect.element(page.getByText('Revision saved.')).toBeVisible();
  await button('Previous versions').click();
  await expect.element(page.getByText('Initial synthesis')).toBeVisible();
  await page
    .getByRole('combobox', { name: 'How useful is this example?' })
    .selectOptions('5 · Excellent');
  await expect.element(card('It leaves at ten.')).toHaveTextContent('5/5 quality');
  await approve().click();
  await expect.element(answer()).not.toBeInTheDocument();
  expect(await recordOf('It leaves at ten.')).toMatchObject({
    review_status: 'approved',
    quality_score: 5,
  });
});

test('a change whose answer is lost is not taken for that of somebody else', async () => {
  await show();
  await review(train);
  const { id } = await recordOf(train);
  await answer().fill('It leaves at ten.');
  await note().fill('New timetable');
  const path = `/api/training/records/${id}`;
  // The server carries out the change, but its one answer is lost on the way back.
  const fault = { path, method: 'PATCH', times: 1, kind: 'lose-answer' } as const;
  await controlServer({ fault });
  await save().click();
  await expect.element(page.getByText('Revision saved.')).toBeVisible();
  await expect.element(page.getByText('Version 2')).toBeVisible();
  await controlServer({ fault });
  await approve().click();
  await expect.element(answer()).not.toBeInTheDocument();
  // Still 2: the rewording counted once despite the lost answer, and a verdict leaves the number
  // alone.
  expect(await recordOf('It leaves at ten.')).toMatchObject({
    review_status: 'approved',
    revision_number: 2,
  });
});

test('the list shows the filter that was chosen last, whatever is still on its way', async () => {
  const { id, revision_number: revision } = await recordOf(key);
  await changeTrainingRecord(id, { revision, status: 'approved', score: 4 });
  // Held before the first render, so the unfiltered list is still on its way when the filter
  // changes.
  const releaseFirst = holdRequests(RECORDS);
  await show();
  await status().selectOptions('Approved');
  releaseFirst();
  await expect.element(card(key)).toBeVisible();
  // The late unfiltered answer holds this example too and must not replace the filtered list.
  await expect.element(card(train)).not.toBeInTheDocument();

  await status().selectOptions('All');
  await review(train);
  const { id: other } = await recordOf(train);
  // Now the change itself waits while the filter moves on; its answer must not bring the rejected
  // example into the approved list.
  const releaseChange = holdRequests(`${RECORDS}/${other}`);
  await button('Do not use').click();
  await status().selectOptions('Approved');
  await expect.element(card(train)).not.toBeInTheDocument();
  releaseChange();
  await expect.poll(async () => (await recordOf(train)).review_status).toBe('rejected');
  await expect.element(button('Use all approved examples from all chats')).toBeEnabled();
  await expect.element(card(key)).toBeVisible();
  await expect.element(card(train)).not.toBeInTheDocument();
});

test('all approved examples are chosen, or none when there are too many or no end', async () => {
  await show();
  const all = button('Use all approved examples from all chats');
  const selected = (count: number) => page.getByText(`${count} approved examples selected`).first();
  const [template] = (await getTrainingRecords()).records;
  // Copies of one real record, with ids from 0 so that they count as different examples. A
  // `nextCursor` of null marks the last page.
  const pageOf = (count: number, nextCursor: TrainingRecordPage['nextCursor'] = null) => ({
    records: Array.from({ length: count }, (_, id) => ({ ...template, id })),
    nextCursor,
  });
  await expect.element(all).toBeEnabled();
  // 500 is the most that may be chosen, so this passes and the 501 below does not.
  serve(RECORDS, () => pageOf(500));
  await all.click();
  await expect.element(selected(500)).toBeVisible();
  // The second answer points to cursor 7 however often it is asked, so following it would never
  // end.
  for (const [answered, failure] of [
    [pageOf(501), 'Select between 1 and 500 currently approved examples'],
    [pageOf(1, 7), 'INVALID_RECORD_CURSOR'],
  ] as const) {
    serve(RECORDS, () => answered);
    await all.click();
    await expect.element(page.getByText(failure)).toBeVisible();
    // A failed attempt leaves the earlier choice as it was.
    await expect.element(selected(500)).toBeVisible();
  }
  serve(RECORDS);
});

test('nobody else sees the studio, or asks the server for it', async () => {
  useAuthStore.getState().setAuthenticated(toCurrentUser(await registerTestAccount()));
  // The setup has already asked for training data as the owner, so those entries must go. The
  // array is emptied in place because an imported binding can't be assigned anew.
  requestLog.length = 0;
  await show();
  await expect
    .element(page.getByRole('alert'))
    .toHaveTextContent('Training Studio is available to administrators only.');
  expect(requestLog.filter((request) => request.includes('/training'))).toEqual([]);
});
