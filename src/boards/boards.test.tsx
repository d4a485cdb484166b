/*
 * Runs `BoardsView` in a browser against the test server and checks what a person sees, where the
 * focus is and what was really saved. Every test starts with a fresh account and the board Hike,
 * with the cards Tickets and Tea in its first list. `controlServer` has to set up a fault before
 * the step that should meet it. Calls to `boardsApi` go past the page: they stand for changes made
 * elsewhere, or read the saved state. A plain `expect` reads only once, so it relies on the
 * retried expectations before it to have waited long enough.
 */
import '@/appearance/styles.css';
import { QueryClientProvider } from '@tanstack/react-query';
import { MemoryRouter, Route, Routes } from 'react-router';
import { beforeEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { queryClient } from '@/api/queryClient';
import type { Board, BoardOperation } from '@/contract/boards';
import { findBarriers } from '@/testing/findBarriers';
import { serve } from '@/testing/network';
import { registerTestAccount, signInNewAccount } from '@/testing/people';
import { controlServer } from '@/testing/world';
import { boardKeys, boardsApi } from '@/tools/boards/boardsApi';
import { ToastStack } from '@/ui/overlays/ToastStack';
import { useToastStore } from '@/ui/overlays/toast';
import { BoardsView } from './BoardsView';

/**
 * Both are set anew before each test. `userId` is part of the query keys, and `board` is the
 * answer to the last call of `change`, not what the page has done since.
 */
let userId = 0;
let board: Board;

/**
 * Each update names the version it was made for, so the answer is kept for the next call. After a
 * change saved through the page, this version is behind, and a test has to read the board again
 * first.
 */
const change = async (operation: BoardOperation) => {
  board = (await boardsApi.update(board.id, board.version, operation)).board;
};
const listOf = (place: number) => board.lists[place]?.id ?? '';
/**
 * A string must match the whole name, so 'Milk' does not find 'Add “Milk”' or 'Remove Milk'. With
 * a pattern, `exact` has no effect.
 */
const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true });
const region = (name: string) => page.getByRole('region', { name: `${name} list` });
/**
 * Asks the server, so a card that the page merely shows as waiting is not among these.
 */
const titles = async () => (await boardsApi.get(board.id)).board.cards.map(({ title }) => title);
const refuseOnce = (path: string, method: string, status: number) =>
  controlServer({ fault: { path, method, kind: 'refuse', status, times: 1 } });

beforeEach(async () => {
  userId = (await signInNewAccount()).id;
  // The query cache and the toasts live outside the rendered tree, so they would carry over from
  // the test before.
  queryClient.clear();
  useToastStore.getState().clear();
  ({ board } = await boardsApi.create('Hike', 'teal', 'simple'));
  // One after the other, since the second card needs the version that came back with the first.
  for (const title of ['Tickets', 'Tea']) {
    await change({ type: 'addCard', listId: listOf(0), title });
  }
});

async function open(path = `/chat/boards/${board.id}`) {
  return render(
    <QueryClientProvider client={queryClient}>
      <MemoryRouter initialEntries={[path]}>
        <main className="flex h-dvh flex-col">
          <Routes>
            <Route path="/chat/boards/:boardId?" element={<BoardsView />} />
          </Routes>
        </main>
      </MemoryRouter>
      <ToastStack />
    </QueryClientProvider>,
  );
}

test('a board on which a newer release has been at work can be read', async () => {
  const path = `/api/boards/${board.id}`;
  // The answer is altered on its way to the page: a role and a label that a newer server might
  // send, and members with no role. The label must be shown as it is, the guest must get nothing
  // to change, and the member must appear as a viewer.
  serve<{ board: Board }>(path, (answer) => ({
    board: {
      ...answer.board,
      role: 'guest',
      cards: answer.board.cards.map((card) => ({ ...card, labels: ['pink'] })),
      members: answer.board.members.map((member) => ({ ...member, role: undefined })),
    },
  }));
  await open();
  await expect.element(page.getByText('pink').first()).toBeVisible();
  await expect.element(button('Complete Tea')).not.toBeInTheDocument();
  await button('Manage board members').click();
  await expect.element(page.getByRole('dialog').getByText('viewer', { exact: true })).toBeVisible();
  serve(path);
});

test('words typed while a card is on its way stay in the field', async () => {
  await open();
  await region('Done').getByRole('button', { name: 'Add a card' }).click();
  // Holds back the first save, Milk, for 600 ms, so that Tea bags and Eggs are entered while it is
  // still under way. Bread gets no Enter and must remain in the field.
  await controlServer({
    fault: { path: '/api/boards', method: 'PATCH', kind: 'delay', ms: 600, times: 1 },
  });
  await userEvent.keyboard('Milk{Enter}Tea bags{Enter}Eggs{Enter}Bread');
  // Eggs is the last to be sent, so once its tile is there the saved titles can be read without
  // retrying.
  await expect
    .element(region('Done').getByRole('button', { name: 'Eggs', exact: true }))
    .toBeVisible();
  expect(await titles()).toEqual(['Tickets', 'Tea', 'Milk', 'Tea bags', 'Eggs']);
  await expect.element(page.getByRole('textbox', { name: 'Card title' })).toHaveValue('Bread');
});

test('after a refusal, what follows is made for the newest board', async () => {
  await open();
  await region('Done').getByRole('button', { name: 'Add a card' }).click();
  const { version } = (await boardsApi.get(board.id)).board;
  // The list is added behind the page's back, which leaves the page with an old version. Milk is
  // sent for that version and refused.
  await boardsApi.update(board.id, version, { type: 'addList', title: 'Ideas' });
  // Set after the read above, which would otherwise use up the one delay. It keeps the newest
  // board from the page for 400 ms, while Eggs and Bread are already waiting for it.
  await controlServer({
    fault: { path: '/api/boards', method: 'GET', kind: 'delay', ms: 400, times: 1 },
  });
  await userEvent.keyboard('Milk{Enter}Eggs{Enter}Bread{Enter}');
  await expect.element(page.getByText(/^This board changed/)).toBeVisible();
  await expect.poll(titles).toEqual(['Tickets', 'Tea', 'Eggs', 'Bread']);
  await button('Add “Milk”').click();
  await expect.poll(titles).toEqual(['Tickets', 'Tea', 'Eggs', 'Bread', 'Milk']);
});

test('whoever adds a card that the filter hides is told where it went', async () => {
  await open();
  await button('My cards').click();
  await region('Done').getByRole('button', { name: 'Add a card' }).click();
  await userEvent.keyboard('Milk{Enter}');
  await expect.element(page.getByText(/your filter hides it/)).toBeVisible();
  await expect.element(button('Milk')).not.toBeInTheDocument();
  // The card is missing from the screen because of the filter alone; the server has it.
  expect(await titles()).toContain('Milk');
});

test('of several new cards, one that is refused keeps its words, and waits for a press', async () => {
  const { unmount } = await open();
  // This delay meets the change to Tea, not a new card, so Milk is entered while the board is busy
  // with something else.
  await controlServer({
    fault: { path: '/api/boards', method: 'PATCH', kind: 'delay', ms: 600, times: 1 },
  });
  await button('Complete Tea').click();
  await region('Done').getByRole('button', { name: 'Add a card' }).click();
  await userEvent.keyboard('Milk{Enter}');
  // Both changes must be through before the refusal is set up, or it could hit Milk instead of
  // Eggs.
  await expect.element(button('Mark Tea incomplete')).toBeVisible();
  await expect.element(button('Milk')).toBeVisible();

  await refuseOnce('/api/boards', 'PATCH', 503);
  await userEvent.keyboard('Eggs{Enter}Bread{Enter}Honey{Enter}Ju');
  await expect.element(button('Honey')).toBeVisible();
  // Eggs is refused, yet Bread and Honey behind it are saved. Ju was never sent.
  expect(await titles()).toEqual(['Tickets', 'Tea', 'Milk', 'Bread', 'Honey']);

  // Leaving and coming back must lose neither the refused Eggs nor the unfinished Ju.
  await unmount();
  await open();
  const field = page.getByRole('textbox', { name: 'Card title' });
  await expect.element(field).toHaveValue('Ju');
  await button('Add “Eggs”').click();
  await expect.poll(titles).toEqual(['Tickets', 'Tea', 'Milk', 'Bread', 'Honey', 'Eggs']);

  // Whoever goes on there finds the field as it was, also when it is empty for a moment.
  await field.fill('');
  await userEvent.keyboard('Juice{Enter}Rice');
  await expect.element(button('Juice')).toBeVisible();
  await expect.element(field).toHaveValue('Rice');
});

test('a new card that was saved while its page closed waits no longer; another one of its name does', async () => {
  const { unmount } = await open();
  await region('Done').getByRole('button', { name: 'Add a card' }).click();
  // Three refusals for three cards: Tea, Milk and Milk again all stay behind as waiting rows.
  await controlServer({
    fault: { path: '/api/boards', method: 'PATCH', kind: 'refuse', status: 503, times: 3 },
  });
  await userEvent.keyboard('Tea{Enter}Milk{Enter}Milk{Enter}');
  // The second Milk is the last card sent, so its row shows that all three refusals are used up
  // and the next change will go through.
  await expect.element(button('Remove Milk').nth(1)).toBeVisible();
  await unmount();
  // Stands for a save that got through after the page was closed. The version held here still
  // fits, because the server refused everything the page sent. One saved Milk settles one of the
  // two waiting ones, and the Tea in the first list does not settle the one meant for Done.
  await change({ type: 'addCard', listId: listOf(2), title: 'Milk' });

  await open();
  await expect.element(region('Done').getByRole('article')).toBeVisible();
  const waiting = () => [...document.querySelectorAll('.new-card')].map((row) => row.textContent);
  await expect.poll(waiting).toEqual(['Tea', 'Milk']);
});

test('a card whose answer was lost is not added a second time', async () => {
  await open();
  await region('Done').getByRole('button', { name: 'Add a card' }).click();
  // The server saves the card but its answer does not arrive, so the page has to learn from the
  // board itself that Milk is there.
  await controlServer({
    fault: { path: '/api/boards', method: 'PATCH', kind: 'lose-answer', times: 1 },
  });
  await userEvent.keyboard('Milk{Enter}');
  await expect
    .element(region('Done').getByRole('button', { name: 'Milk', exact: true }))
    .toBeVisible();
  await expect.element(page.getByRole('textbox', { name: 'Card title' })).toHaveValue('');

  // While nothing at all can be heard of it, another try waits for that.
  await controlServer({
    fault: { path: '/api/boards', method: 'PATCH', kind: 'lose-answer', times: 1 },
  });
  // With this read refused too, the page cannot find out whether Eggs was saved. The later press
  // must settle that first, and the titles at the end hold Eggs just once.
  await controlServer({
    fault: { path: '/api/boards', method: 'GET', kind: 'refuse', status: 503, times: 1 },
  });
  await userEvent.keyboard('Eggs{Enter}');
  await expect.element(page.getByText(/^Could not save your changes/)).toBeVisible();
  await button('Add “Eggs”').click();
  await expect.element(button('Add “Eggs”')).not.toBeInTheDocument();
  expect(await titles()).toEqual(['Tickets', 'Tea', 'Milk', 'Eggs']);
});

test('a list that was not saved can be given a longer name', async () => {
  await open();
  await button('Add another list').click();
  await refuseOnce('/api/boards', 'PATCH', 503);
  await userEvent.keyboard('Late{Enter}');
  await expect.element(page.getByText(/^Could not save your changes/)).toBeVisible();
  // Typed without a click: the field must still have the focus and the word Late, so that one more
  // letter makes Later.
  await userEvent.keyboard('r{Enter}');
  await expect.element(region('Later')).toBeVisible();
  // Three lists from the template and one new one; the refused attempt left nothing behind.
  expect((await boardsApi.get(board.id)).board.lists).toHaveLength(4);
});

test('a change disables what changes the board, and gives the focus back', async () => {
  await open();
  await controlServer({
    fault: { path: '/api/boards', method: 'PATCH', kind: 'delay', ms: 400, times: 1 },
  });
  expect(await findBarriers()).toEqual([]);
  const done = button('Complete Tea');
  await done.click();
  // Seen during the 400 ms delay. Other changes are held off, but the tile that opens a card stays
  // usable.
  await expect.element(button('Complete Tickets')).toBeDisabled();
  await expect.element(button('Tickets')).toBeEnabled();
  // A disabled button cannot keep the focus, so it has to be given back when the change is done.
  // The same button has another name by then.
  await expect.element(button('Mark Tea incomplete')).toHaveFocus();
  await expect.element(button('Complete Tickets')).toBeEnabled();
});

test('a card that goes in the middle of its drag ends it, and the next one can be dragged', async () => {
  await open();
  const drag = (title: string) => {
    const grip = button(new RegExp(`^Drag ${title}\\.`)).element() as HTMLElement;
    // No browser captures a pointer that is not there.
    grip.setPointerCapture = () => undefined;
    const at = { bubbles: true, isPrimary: true, pointerId: 7, clientX: 200, clientY: 300 };
    grip.dispatchEvent(new PointerEvent('pointerdown', at));
    // A move of 9 pixels to the side, from 200 to 209, is enough to begin a drag. No pointerup
    // follows, so something else has to end it.
    grip.dispatchEvent(new PointerEvent('pointermove', { ...at, clientX: 209 }));
  };
  const preview = () => document.querySelector('.dragged-card')?.textContent ?? null;
  // `drag` takes the element at once and does not retry, so the tiles must be on the screen before
  // it is called.
  await expect.element(button('Tea')).toBeVisible();
  drag('Tea');
  await expect.poll(preview).toBe('Tea');
  // Tea, the second card, is archived from elsewhere; the refetch then lets the page know while
  // the drag is still on.
  await change({ type: 'updateCard', id: board.cards[1]?.id ?? '', archived: true });
  await queryClient.refetchQueries({ queryKey: boardKeys.board(userId, board.id) });
  await expect.poll(preview).toBe(null);
  drag('Tickets');
  await expect.poll(preview).toBe('Tickets');
  await userEvent.keyboard('{Escape}');
  await expect.poll(preview).toBe(null);
  // Escape leaves the order as it was. Tea is still listed because the board's answer includes
  // archived cards.
  expect(await titles()).toEqual(['Tickets', 'Tea']);
});

test('a failed poll leaves the board on the screen; one that is gone is not shown any more', async () => {
  await open();
  await expect.element(button('Tea')).toBeVisible();
  await refuseOnce(`/api/boards/${board.id}`, 'GET', 503);
  await queryClient.refetchQueries({ queryKey: boardKeys.board(userId, board.id) });
  await expect.element(page.getByText(/^Connection interrupted/)).toBeVisible();
  await expect.element(button('Tea')).toBeVisible();
  await button('Reconnect').click();
  await expect.element(page.getByText('Saved', { exact: true })).toBeVisible();
  // Unlike the 503 before, which kept the last known board on the screen, a 404 says that the
  // board is gone, and its place is taken by a message.
  await refuseOnce(`/api/boards/${board.id}`, 'GET', 404);
  await queryClient.refetchQueries({ queryKey: boardKeys.board(userId, board.id) });
  await expect.element(page.getByText(/^This board does not exist/)).toBeVisible();
});

test('who loses a board while writing in a card keeps the words until they close it', async () => {
  await open();
  await button('Tea').click();
  const description = page.getByRole('textbox', { name: 'Description' });
  await description.fill('Two pots');
  const path = `/api/boards/${board.id}`;
  // Refuses far more reads than the test makes, so the board cannot come back through a later poll
  // while the card is open.
  await controlServer({ fault: { path, method: 'GET', kind: 'refuse', status: 404, times: 99 } });
  await queryClient.refetchQueries({ queryKey: boardKeys.board(userId, board.id) });
  await expect.element(page.getByText(/^This board does not exist/)).toBeInTheDocument();
  await expect.element(description).toHaveValue('Two pots');
  await expect.element(button('Save changes')).not.toBeInTheDocument();
  await userEvent.keyboard('{Escape}');
  await button('Discard changes').click();
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  await expect.element(button('Back to boards')).toBeVisible();
  // Only a few of the 99 refusals have been used; the rest must not stay on the server.
  await controlServer({ clear: true });
});

test('a date that cannot be read takes nothing else off the screen', async () => {
  const path = `/api/boards/${board.id}`;
  serve<{ board: Board }>(path, (answer) => {
    const cards = answer.board.cards.map((card) => ({ ...card, dueDate: 'soon' }));
    return { board: { ...answer.board, cards } };
  });
  await open();
  await expect.element(button('Tea')).toBeVisible();
  serve(path);
});

test('who may only look finds nothing to change, and opens cards', async () => {
  const reader = await registerTestAccount({ username: 'reader' });
  // The owner has to be the one who lets the reader in, so the session changes to the owner for
  // that call and then to the reader before the page is opened.
  await controlServer({ actAs: userId });
  await boardsApi.member(board.id, 'reader', 'viewer');
  await controlServer({ actAs: reader.id });
  await open();
  // Waiting for this first gives the checks below their meaning: on a page that is still loading,
  // no button would be found either.
  await expect.element(page.getByText('View only')).toBeVisible();
  for (const name of [/^Drag /, /^Complete /, / options$/, 'Add a card', 'Add another list']) {
    await expect.element(button(name)).not.toBeInTheDocument();
  }
  await button('Tea').click();
  await expect.element(page.getByRole('dialog', { name: 'Card details' })).toBeVisible();
});

test('lists move by one place, the last but one to the end', async () => {
  await open();
  const order = () =>
    page
      .getByRole('heading', { level: 2 })
      .elements()
      .map(({ textContent }) => textContent);
  await button('In progress options').click();
  await button('Move list right').click();
  await expect.poll(order).toEqual(['To do', 'Done', 'In progress']);
  // The buttons are enabled again once the move is saved, and only then can the next one start.
  await expect.element(button('In progress options')).toBeEnabled();
  await button('Done options').click();
  await userEvent.keyboard('{Escape}');
  await expect.element(button('Move list left')).not.toBeInTheDocument();
  await button('Done options').click();
  await button('Move list left').click();
  await expect.poll(order).toEqual(['Done', 'To do', 'In progress']);
});

test('the boards stay when a poll fails, and are found by tab and title', async () => {
  await boardsApi.create('Family plans', 'rose', 'weekly');
  await boardsApi.star(board.id, true);
  await open('/chat/boards');
  await expect.element(button('Open Family plans')).toBeVisible();
  expect(await findBarriers()).toEqual([]);
  await controlServer({
    fault: { path: '/api/boards', method: 'GET', kind: 'refuse', status: 403, times: 1 },
  });
  // Asks for the list again at once, so the test need not wait for the next poll to meet the
  // refusal.
  await queryClient.refetchQueries({ queryKey: boardKeys.list(userId) });
  await expect.element(page.getByText(/^Connection lost/)).toBeVisible();
  await expect.element(button('Open Family plans')).toBeVisible();

  await page.getByRole('tab', { name: 'Starred' }).click();
  await expect.element(button('Open Family plans')).not.toBeInTheDocument();
  await expect.element(button('Open Hike')).toBeVisible();
  await page.getByRole('searchbox', { name: 'Search boards' }).fill(' hike');
  await expect.element(page.getByText('No boards match your search.')).toBeVisible();
  await page.getByRole('tab', { name: 'Archived' }).click();
  await button('Clear search').click();
  await expect.element(page.getByText('Archived boards will appear here.')).toBeVisible();
});

test('a new board is made once, and opens with the lists of its template', async () => {
  await open('/chat/boards');
  await button(/^Weekly planner/).click();
  await page.getByRole('textbox', { name: 'Board name' }).fill('  Our week ');
  await refuseOnce('/api/boards', 'POST', 503);
  await button('Create board').click();
  await expect.element(page.getByRole('alert')).toHaveTextContent(/^Could not save/);
  // The refused first attempt made no board. This second one is saved but its answer is lost, so
  // the page must find the board that was made and not create another.
  const fault = { path: '/api/boards', method: 'POST', kind: 'lose-answer', times: 1 } as const;
  await controlServer({ fault });
  await button('Create board').click();
  await expect.element(page.getByRole('heading', { name: 'Our week', exact: true })).toBeVisible();
  await expect.element(region('Monday')).toBeVisible();
  // Hike and the new one. A third would mean that the lost answer led to a second save.
  expect((await boardsApi.list()).boards).toHaveLength(2);
  expect(await findBarriers()).toEqual([]);
});

test('the keyboard goes on from where something was closed', async () => {
  await open();
  // Retried, because the focus moves only after the page has been drawn again.
  const focused = () => expect.poll(() => document.activeElement?.textContent);
  await region('To do').getByRole('button', { name: 'Add a card' }).click();
  await userEvent.keyboard('{Escape}');
  await focused().toBe('Add a card');

  await button('Tea').click();
  await button('Move up').click();
  // Tea is now first and cannot go higher. The button says so with `aria-disabled`, which, unlike
  // `disabled`, lets it keep the focus.
  await expect.element(button('Move up')).toHaveAttribute('aria-disabled', 'true');
  expect(
    [...document.querySelectorAll('.card-title')].map(({ textContent }) => textContent),
  ).toEqual(['Tea', 'Tickets']);
  // This takes away the tile in To do that opened the card. After Escape, the focus must land on
  // Tea's new tile in Done.
  await page.getByLabelText('Move card to list').selectOptions('Done');
  await expect
    .element(region('Done').getByRole('button', { name: 'Tea', exact: true }))
    .toBeInTheDocument();
  await userEvent.keyboard('{Escape}');
  await focused().toBe('Tea');

  await userEvent.keyboard('{Enter}');
  // An archived card has no tile left at all, so the focus falls back to the list that the card
  // was last in.
  await button('Archive card').click();
  await expect.poll(() => document.activeElement?.getAttribute('aria-label')).toBe('Done list');
});
