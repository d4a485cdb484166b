/*
 * Drives the modal in a browser against a test server, and checks the server's board as well as
 * the screen. The setup creates two people, a dialog allowed to use AI and an empty board, then
 * renders the modal and chooses that board, so each test starts with consent unticked. Faults are
 * set up just before the step they should hit. The last test calls boardHealth directly and takes
 * only its lists from the setup.
 */
import '@/appearance/styles.css';
import { onlineManager, QueryClientProvider } from '@tanstack/react-query';
import { MemoryRouter } from 'react-router';
import { beforeEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { queryClient } from '@/api/queryClient';
import type { Board, BoardCard, BoardOperation } from '@/contract/boards';
import { useAiSettingsStore } from '@/preferences/aiSettingsStore';
import { createTestDialog } from '@/testing/conversations';
import { findBarriers } from '@/testing/findBarriers';
import { findCutOff } from '@/testing/findCutOff';
import { requestLog, watchBodies } from '@/testing/network';
import { actAs, registerPerson } from '@/testing/people';
import { controlServer } from '@/testing/world';
import { boardsApi } from '@/tools/boards/boardsApi';
import { boardHealth } from './boardHealth';
import { TurnIntoPlanModal } from './TurnIntoPlanModal';

/**
 * Two of the three paragraphs become proposed cards; the weather gives none. The name and the
 * phone number are there to check what is left out of the request.
 */
const talk = [
  'Can you buy Tom the tickets tomorrow?',
  'Lovely weather.',
  'Please call 0912 345 6789 about the hotel',
].join('\n\n');

let board: Board;
let dialogId = 0;

const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true });
const consent = () => page.getByRole('checkbox', { name: /configured AI provider/ });
/**
 * Asks the server instead of reading the screen, and sorts so that the order of cards does not
 * matter.
 */
const titles = async () =>
  (await boardsApi.get(board.id)).board.cards.map(({ title }) => title).sort();
const plans = () => requestLog.filter((request) => request.endsWith('/intelligence')).length;

beforeEach(async () => {
  const tom = await registerPerson({ displayName: 'Tom Berg' });
  const ada = await registerPerson();
  await actAs(ada);
  dialogId = await createTestDialog(ada.userId, tom.userId);
  // The query client is shared by the tests, so boards cached for an earlier account have to go.
  queryClient.clear();
  // Revoking comes first, so that the dialog of this test is the only one with consent.
  useAiSettingsStore.getState().revokeAllE2eeConsent();
  useAiSettingsStore.getState().enableForDialog(dialogId);
  ({ board } = await boardsApi.create('Weekend hike', 'teal', 'simple'));
  // Emptied after the setup, so that only requests made by the page are counted.
  requestLog.length = 0;
  await render(
    <QueryClientProvider client={queryClient}>
      <MemoryRouter>
        <main>
          <h1>Osmire</h1>
        </main>
        <TurnIntoPlanModal source={{ dialogId, text: talk }} onClose={() => undefined} />
      </MemoryRouter>
    </QueryClientProvider>,
  );
  await page.getByRole('combobox', { name: 'Destination board' }).selectOptions('Weekend hike');
  // Waits until the panel is there. The prompt is already filled in, so it is the missing consent
  // that disables the button.
  await expect.element(button('Prepare plan')).toBeDisabled();
});

test('what was chosen of a plan, and nothing else, reaches the board', async () => {
  // Watching starts before the first press, so the first body belongs to the first plan and the
  // second to the later one.
  const sent = watchBodies('/intelligence');
  await consent().click();
  await button('Prepare plan').click();
  await expect.element(page.getByText('Proposed board changes (2)')).toBeVisible();
  await expect.element(page.getByRole('region', { name: 'Plan overview' })).toHaveFocus();
  expect(sent[0]).toContain('the tickets');
  expect(sent[0]).not.toMatch(/0912 345|Tom/);
  // Preparing a plan alone must not write anything.
  expect(await titles()).toEqual([]);

  // All proposals start ticked, so this press removes the hotel card and leaves one of two.
  await page.getByRole('checkbox', { name: /hotel/ }).click();
  // Whoever reads that it failed would add it again.
  const path = `/api/boards/${board.id}`;
  // The answer to the write is lost once. The page must still arrive at the saved message, with
  // the card on the board once and not twice.
  await controlServer({ fault: { path, kind: 'lose-answer', times: 1 } });
  await button('Apply selected changes (1)').click();
  await expect.element(page.getByText('Selected tasks saved to the board.')).toBeVisible();
  expect(await titles()).toEqual(['Can you buy Tom the tickets tomorrow?']);
  await expect.element(page.getByText('Plan overview')).not.toBeInTheDocument();

  // AI sees whose tickets there is a card for.
  await page
    .getByRole('textbox', { name: 'Ask about this board' })
    .fill('What else is for Tom or Berg?');
  await button('Prepare plan').click();
  await expect.element(page.getByText('Proposed board changes (1)')).toBeVisible();
  // Tom is now part of a card title on the board and stays readable, while Berg is on no card and
  // is replaced by a placeholder.
  expect(JSON.parse(sent[1] ?? '').prompt).toMatch(/^What else is for Tom or \[ENTITY_\w+\]\?$/);
});

test('a plan for a board that has changed since is not applied', async () => {
  await consent().click();
  await button('Prepare plan').click();
  const apply = button('Apply selected changes (2)');
  await expect.element(apply).toBeEnabled();
  // This goes straight to the API, past the page. The page still holds the old version, so the
  // button remains enabled and the refusal has to come from the server.
  await boardsApi.update(board.id, board.version, { type: 'addList', title: 'Ideas' });
  await apply.click();
  await expect.element(page.getByText(/^Could not apply changes/)).toBeVisible();
  // The refetch after the refusal brings the new version, which adds this notice and locks the
  // button.
  await expect.element(page.getByText(/^The board changed\./)).toBeVisible();
  await expect.element(apply).toBeDisabled();
  expect(await titles()).toEqual([]);
});

test('without a network it says that boards are missing, and shows them with the next one', async () => {
  await controlServer({ fault: { path: '/api/boards', kind: 'refuse', status: 503, times: 1 } });
  // Resetting the queries while offline leaves them without data and with their requests on hold,
  // which has to show as a failure and not as endless loading.
  onlineManager.setOnline(false);
  void queryClient.resetQueries();
  await expect.element(button('Could not load boards. Retry')).toBeVisible();
  // Nobody presses Retry here: the list has to come back by itself, even though one request is
  // refused.
  onlineManager.setOnline(true);
  await expect.element(button('Could not load boards. Retry')).not.toBeInTheDocument();
  await expect.element(page.getByRole('option', { name: 'Weekend hike' })).toBeInTheDocument();
});

test('a plan ends with the consent that it was made under', async () => {
  await consent().click();
  await button('Prepare plan').click();
  await expect.element(page.getByText('Plan overview')).toBeVisible();
  // Unticking ends the plan, and ticking again must not bring it back.
  await consent().click();
  await consent().click();
  await expect.element(page.getByText('Plan overview')).not.toBeInTheDocument();

  // The delay holds the second request open, so that consent can be revoked while it is under way.
  await controlServer({
    fault: { path: `/api/boards/${board.id}/int`, kind: 'delay', ms: 400, times: 1 },
  });
  await button('Prepare plan').click();
  // The second request must have left before consent is revoked, or the test would only show that
  // a disabled button does nothing.
  await expect.poll(plans).toBe(2);
  useAiSettingsStore.getState().revokeE2eeConsent(dialogId);
  await expect.element(page.getByText(/^Allow AI for this conversation/)).toBeVisible();
  // Longer than the delay of 400 ms, so a late answer would have arrived by now. The two checks
  // that follow look once and do not wait, and would prove nothing without this pause.
  await new Promise((resolve) => setTimeout(resolve, 600));
  expect(page.getByRole('alert').elements()).toEqual([]);
  expect(page.getByText('Plan overview').elements()).toEqual([]);
  await expect.element(button('Prepare plan')).toBeDisabled();
});

test('people of all kinds can review a plan, on a phone too', async () => {
  await page.viewport(390, 844);
  const [list] = board.lists;
  const card: BoardOperation = {
    type: 'addCard',
    listId: list?.id ?? '',
    title: 'Map',
    dueDate: '2020-01-01',
  };
  await boardsApi.update(board.id, board.version, card);
  // The card was added through the API, so the page has to be told to fetch the board again.
  await queryClient.invalidateQueries();
  await expect.element(button('1 overdue')).toBeVisible();
  await consent().click();
  await button('Prepare plan').click();
  // With the overdue card on the board, the plan includes a risk, so the checks for cut-off text
  // and barriers cover that part of the review too.
  await expect.element(page.getByText('Delivery risk', { exact: true })).toBeVisible();
  expect(findCutOff()).toEqual([]);
  expect(await findBarriers()).toEqual([]);
});

test('the health of a board counts what is on show, and waits for cards that are gone', () => {
  const [open, closed] = board.lists;
  // Without further fields a card is unfinished, not archived, in the open list, without a due
  // date and without an assignee.
  const card = (id: string, fields: Partial<BoardCard> = {}) =>
    ({ id, listId: open?.id, dueDate: null, assignees: [], ...fields }) as BoardCard;
  const lists = board.lists.map((list) => ({ ...list, archived: list === closed }));
  const cards = [
    card('today', { dueDate: '2026-05-02', dependencies: ['done'], assignees: [1] }),
    card('late', { dueDate: '2026-05-01', dependencies: ['gone'] }),
    card('done', { completed: true, dueDate: '2026-05-01' }),
    card('hidden', { listId: closed?.id ?? '', dueDate: '2026-05-01' }),
    card('archived', { archived: true, dueDate: '2026-05-01' }),
  ];
  const ids = (found: BoardCard[]) => found.map(({ id }) => id);
  const health = boardHealth({ ...board, lists, cards }, '2026-05-02');
  // The cards today, late and done count, which makes 3 with 1 completed. The other two drop out,
  // one through its archived list and one because it is archived itself.
  expect(health).toMatchObject({ total: 3, completed: 1 });
  // The late card is in all three lists: it was due a day earlier, depends on an id that no card
  // has, and has no assignee. The today card is in none, as its dependency is done and it has an
  // assignee.
  expect([health.overdue, health.blocked, health.unassigned].map(ids)).toEqual([
    ['late'],
    ['late'],
    ['late'],
  ]);
});
