/*
 * Runs the card dialog in a real browser against a test server, with Ada at the screen and Bea
 * changing the same board from elsewhere. Before each test a fresh board with two cards is made;
 * open then draws the dialog, beaChanges brings in the other person's work, and savedCard tells
 * what the server holds in the end. Server faults, a delayed or a lost answer, open the gaps in
 * time that some tests need. The variables below are shared and set anew each time, so the tests
 * must not run side by side.
 */
import '@/appearance/styles.css';
import { QueryClientProvider, useQuery } from '@tanstack/react-query';
import { useState } from 'react';
import { beforeEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { queryClient } from '@/api/queryClient';
import type { Board, BoardCard, BoardOperation } from '@/contract/boards';
import { isBusy } from '@/page/busy';
import { findBarriers } from '@/testing/findBarriers';
import { findCutOff } from '@/testing/findCutOff';
import { registerTestAccount, signInNewAccount } from '@/testing/people';
import { controlServer } from '@/testing/world';
import { boardQuery } from '@/tools/boards/boardQueries';
import { canEdit } from '@/tools/boards/boardRecords';
import { boardKeys, boardsApi } from '@/tools/boards/boardsApi';
import { useBoardOperations } from '@/tools/boards/useBoardOperations';
import { ToastStack } from '@/ui/overlays/ToastStack';
import { CardDetailsDialog } from './CardDetailsDialog';

let adaId = 0;
let bea = { id: 0, username: '' };
let board: Board;
let cardId = '';
let otherCardId = '';

/**
 * Asked for again on each call, as every change moves the board on and the next one has to name
 * the version it starts from.
 */
const current = async () => (await boardsApi.get(board.id)).board;
const savedCard = async () =>
  (await current()).cards.find((card) => card.id === cardId) as BoardCard;
const change = async (operation: BoardOperation) => {
  await boardsApi.update(board.id, (await current()).version, operation);
};

/** Bea changes the board, and Ada's next poll brings it. */
async function beaChanges(operation: BoardOperation): Promise<void> {
  // Requests count as Bea's from here until the switch back. That has to come before the refetch,
  // which reads the board as Ada and fills her entry in the query cache.
  await controlServer({ actAs: bea.id });
  await change(operation);
  await controlServer({ actAs: adaId });
  await queryClient.refetchQueries({ queryKey: boardKeys.board(adaId, board.id) });
}

/**
 * Takes the place of the board page: the card comes from the query, so a refetch hands the open
 * dialog new props, just as a poll would.
 */
function OpenCard() {
  const { data } = useQuery(boardQuery(adaId, board.id));
  const { runBoardOperation, isSaving } = useBoardOperations(adaId, data?.board);
  const [isOpen, setOpen] = useState(true);
  const card = data?.board.cards.find((each) => each.id === cardId);
  // The heading is what tests wait for to see that the dialog has closed. It also stands here
  // until the board is loaded, so open waits for the dialog itself.
  if (!isOpen || data === undefined || card === undefined) return <h1>Closed</h1>;
  return (
    <CardDetailsDialog
      card={card}
      board={data.board}
      editable={canEdit(data.board)}
      busy={isSaving}
      run={runBoardOperation}
      onClose={() => setOpen(false)}
    />
  );
}

/**
 * Exact, or a short name such as "Add" would also match longer ones that contain it.
 */
const field = (name: string) => page.getByRole('textbox', { name, exact: true });
const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true });
const closed = page.getByRole('heading', { name: 'Closed' });
const notice = page.getByText('This board has changed since you opened the card.');
/**
 * Holds back the next change of a board by 600 ms, once. That leaves time to type while a save or
 * a post is on its way.
 */
const delayChange = () =>
  controlServer({
    fault: { path: '/api/boards', method: 'PATCH', kind: 'delay', ms: 600, times: 1 },
  });

async function open(): Promise<void> {
  // Drops what an earlier test left in the cache, so the dialog starts from the board as the setup
  // or the test has just changed it.
  queryClient.clear();
  board = await current();
  await render(
    <QueryClientProvider client={queryClient}>
      <OpenCard />
      <ToastStack />
    </QueryClientProvider>,
  );
  const dialog = page.getByRole('dialog', { name: 'Card details' });
  await expect.element(dialog).toBeVisible();
  // It takes the focus with its first frame: a test could be typing by then.
  await expect.element(dialog).toHaveFocus();
}

beforeEach(async () => {
  bea = await registerTestAccount();
  adaId = (await signInNewAccount()).id;
  // The parentheses are needed: a statement that starts with a brace would be read as a block, not
  // as an assignment to the shared variable.
  ({ board } = await boardsApi.create('Hike', 'teal', 'simple'));
  const listId = board.lists[0]?.id ?? '';
  await change({ type: 'addCard', listId, title: 'Tickets', description: 'Two' });
  await change({ type: 'addCard', listId, title: 'Tea' });
  // Relies on the cards coming back in the order they were added: Tickets is the card under test,
  // Tea the other one.
  [cardId, otherCardId] = (await current()).cards.map(({ id }) => id) as [string, string];
  // As an editor Bea may change the card; the viewer test lowers her role.
  await boardsApi.member(board.id, bea.username, 'editor');
});

test('two people work on one card, and only what both have changed waits for a decision', async () => {
  await open();
  await field('Description').fill('Two, by the window');
  // Bea touches the title and the labels, Ada the description. Nothing overlaps, so Bea's title
  // shows at once and no notice appears.
  await beaChanges({ type: 'updateCard', id: cardId, title: 'Train tickets', labels: ['red'] });
  await expect.element(field('Card title')).toHaveValue('Train tickets');
  await expect.element(field('Description')).toHaveValue('Two, by the window');
  await expect.element(notice).not.toBeInTheDocument();

  // Now both change the title from "Train tickets", which the dialog cannot settle by itself:
  // Ada's text stays in the field and saving is blocked.
  await field('Card title').fill('Tickets for Friday');
  await beaChanges({ type: 'updateCard', id: cardId, title: 'Tickets for four' });
  await expect.element(notice).toBeVisible();
  await expect.element(field('Card title')).toHaveValue('Tickets for Friday');
  await expect.element(button('Save changes')).toBeDisabled();
  // Gives up Ada's title for Bea's. Her description was not in dispute and is saved with it, as
  // the last check shows.
  await button('Load latest card').click();
  await expect.element(field('Card title')).toHaveValue('Tickets for four');

  await button('Save changes').click();
  await expect.element(closed).toBeVisible();
  expect(await savedCard()).toMatchObject({
    title: 'Tickets for four',
    description: 'Two, by the window',
    labels: ['red'],
  });
});

test('two people pack by one checklist, and whoever loads the latest keeps their own ticks', async () => {
  // The title doubles as the id, so the lists below can be compared by eye.
  const item = (title: string, done = false) => ({ id: title, title, done });
  const [tent, rope, soap] = [item('Tent'), item('Rope'), item('Soap')];
  await change({ type: 'updateCard', id: cardId, checklist: [tent, rope, soap] });
  await open();
  await page.getByRole('checkbox', { name: 'Tent' }).click();
  await button('Remove Soap').click();
  await button('Urgent').click();
  // Built from the saved list, not from Ada's draft: Tent is still unticked and Soap still there,
  // while Rope is ticked and Water is new.
  const byBea = [tent, { ...rope, done: true }, soap, item('Water')];
  await beaChanges({ type: 'updateCard', id: cardId, checklist: byBea, labels: ['green'] });
  await expect.element(notice).toBeVisible();
  await expect.element(button('Save changes')).toBeDisabled();
  await button('Load latest card').click();
  // Ada's tick on Tent and Bea's on Rope make two; Soap stays removed and Water comes in, which
  // makes three items. The labels of both are kept in the same way.
  await expect.element(page.getByText('2/3')).toBeVisible();
  await button('Save changes').click();
  await expect.element(closed).toBeVisible();
  expect(await savedCard()).toMatchObject({
    checklist: [item('Tent', true), item('Rope', true), item('Water')],
    labels: ['green', 'red'],
  });
});

test.each([
  'Train tickets',
  // As it was before.
  'Tickets',
])('what is typed while the card saves is kept, and can be saved next: %s', async (title) => {
  await open();
  await field('Card title').fill('Train');
  await delayChange();
  await button('Save changes').click();
  // Typed during the delay, while "Train" is on its way. The second case goes back to the title
  // from before the save, which must still count as a change, because the card then says "Train".
  await field('Card title').fill(title);
  await expect.poll(async () => (await savedCard()).title).toBe('Train');
  // The dialog is still open although the save went through: finish does not close it while the
  // edits hold more than was sent.
  await expect.element(button('Save changes')).toBeEnabled();
  await expect.element(notice).not.toBeInTheDocument();
  await button('Save changes').click();
  await expect.element(closed).toBeVisible();
  expect(await savedCard()).toMatchObject({ title });
});

test('a comment gives up only the words that were posted', async () => {
  await open();
  await field('Card title').fill('Train tickets');
  await field('Write a comment').fill('I can go');
  await delayChange();
  await button('Post update').click();
  // Begins with the posted text, so that part is taken off when the answer comes and ", on Friday"
  // is left.
  await field('Write a comment').fill('I can go, on Friday');
  await expect.element(field('Write a comment')).toHaveValue(', on Friday');
  // A post is apart from the card's fields: the unsaved title is neither sent nor lost.
  await expect.element(field('Card title')).toHaveValue('Train tickets');
  expect((await savedCard()).comments.map(({ text }) => text)).toEqual(['I can go']);
});

test('a comment that was never posted keeps the dialog open', async () => {
  await open();
  await field('Write a comment').fill('Who pays?');
  // Words in the comment box are enough to mark the page as busy, without a change to the card's
  // fields.
  expect(isBusy()).toBe(true);
  // No field has changed, yet saving is allowed; it ends in finish, which finds the comment and
  // focuses it instead of closing.
  await button('Save changes').click();
  await expect.element(field('Write a comment')).toHaveFocus();
  // Possible because a comment does not make the card's fields dirty. Archiving ends in finish
  // too, and the dialog stays open again.
  await button('Archive card').click();
  await expect.poll(async () => (await savedCard()).archived).toBe(true);
  // Closing by hand raises the question about unsaved changes, and keeping on must not cost the
  // words.
  await userEvent.keyboard('{Escape}');
  await button('Keep editing').click();
  await expect.element(field('Write a comment')).toHaveValue('Who pays?');
  await button('Post update').click();
  await expect.element(page.getByRole('listitem').getByText('Who pays?')).toBeVisible();
  // With the comment posted nothing is unsent, so the same key now closes without a question.
  await userEvent.keyboard('{Escape}');
  await expect.element(closed).toBeVisible();
  expect(isBusy()).toBe(false);
});

test('a link whose answer was lost is not attached twice', async () => {
  await open();
  await page.getByText('Add a link attachment').click();
  await field('Attachment name').fill('Map');
  // Has a name and an address, but not one that starts with http or https.
  await field('Attachment URL').fill('ftp://maps.example');
  await expect.element(button('Attach link')).toBeDisabled();
  await field('Attachment URL').fill('HTTPS://www.maps.example/a');
  // The change is made but its answer never arrives, so the dialog cannot tell at first that the
  // link is there.
  await controlServer({
    fault: { path: '/api/boards', method: 'PATCH', kind: 'lose-answer', times: 1 },
  });
  await button('Attach link').click();
  await expect.element(page.getByRole('link', { name: 'Map maps.example' })).toBeVisible();
  // Emptied, so the attempt counted as a success in the end; the single attachment on the server
  // shows that it was not added again.
  await expect.element(field('Attachment name')).toHaveValue('');
  expect((await savedCard()).attachments).toHaveLength(1);
});

test('a change taken back leaves nothing to save, so the card can move', async () => {
  await change({ type: 'updateCard', id: cardId, dependencies: [otherCardId] });
  await open();
  await expect.element(page.getByText('1 blocker')).toBeVisible();
  const move = page.getByRole('combobox', { name: 'Move card to list' });
  // Makes the draft differ from the card, which locks moving and archiving until it is saved or
  // taken back.
  await button('Mark complete').click();
  await expect.element(move).toBeDisabled();
  await expect.element(button('Archive card')).toBeDisabled();
  // Back at the saved value the draft is no longer dirty, and the move goes out without a save.
  await button('Mark incomplete').click();
  await move.selectOptions('Done');
  await expect.poll(async () => (await savedCard()).listId).not.toBe(board.lists[0]?.id);
});

test('a checklist ends at 100 items, by button and by key', async () => {
  // One short of the limit, with the first 49 done: the item added next makes it 49/100.
  const checklist = Array.from({ length: 99 }, (_, index) => ({
    id: crypto.randomUUID(),
    title: `Step ${index + 1}`,
    done: index < 49,
  }));
  await change({ type: 'updateCard', id: cardId, checklist });
  await open();
  await field('Checklist item').fill(' Last ');
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByText('49/100')).toBeVisible();
  await field('Checklist item').fill('One more');
  // At 100 items the key is refused like the button, and the typed text stays in the input.
  await userEvent.keyboard('{Enter}');
  await expect.element(button('Add')).toBeDisabled();
  await expect.element(field('Checklist item')).toHaveValue('One more');
  await expect.element(page.getByText('49/100')).toBeVisible();
  await button('Remove Last').click();
  // The removed row was the last, so the focus goes to the button of the row before it.
  await expect.element(button('Remove Step 99')).toHaveFocus();
});

test('a viewer reads everything and changes nothing', async () => {
  const url = 'https://maps.example/';
  await change({ type: 'addAttachment', id: cardId, title: 'Map', url });
  await boardsApi.member(board.id, bea.username, 'viewer');
  // Switched before the dialog is drawn, so the board is loaded with Bea's rights and canEdit
  // decides by them.
  await controlServer({ actAs: bea.id });
  await open();
  const controls = page.getByRole('dialog').element().querySelectorAll('input, textarea, select');
  // Covers the form fields alone. Buttons are left out, since a viewer still needs some of them,
  // such as Preview and Close below.
  expect([...controls].filter((control) => control.matches(':enabled'))).toEqual([]);
  await expect.element(button('Save changes')).not.toBeInTheDocument();
  await button('Preview').click();
  await expect.element(page.getByRole('paragraph').getByText('Two')).toBeVisible();
  await expect.element(page.getByRole('link', { name: 'Open Map' })).toHaveAttribute('href', url);
  await button('Close').click();
  await expect.element(closed).toBeVisible();
});

test.each([
  [390, 844],
  [1280, 800],
])('everyone can use a card at %i × %i', { timeout: 60_000 }, async (width, height) => {
  // Once as narrow as a phone and once as wide as a desktop, since the layout may cut things off
  // at one size and not at the other.
  await page.viewport(width, height);
  // The setup fills the checklist, dependencies, cover, comments and links, so that the checks at
  // the end see these parts with content.
  const checklist = [{ id: 'a', title: 'Ask the hut about water on the way', done: true }];
  await change({
    type: 'updateCard',
    id: cardId,
    checklist,
    dependencies: [otherCardId],
    cover: 'rose',
  });
  await change({ type: 'comment', id: cardId, text: 'The spring runs all winter.' });
  await change({
    type: 'addAttachment',
    id: cardId,
    title: 'Map',
    url: 'https://a.example',
  });
  await open();
  await page.getByText('Manage dependencies').click();
  await field('Card title').fill('Mine');
  // Clashes with the title just typed, so the notice is on the page too when it is checked.
  await beaChanges({ type: 'updateCard', id: cardId, title: 'Yours' });
  await expect.element(notice).toBeVisible();
  expect(findCutOff()).toEqual([]);
  expect(await findBarriers()).toEqual([]);
});
