/*
 * Drives the board panels in a real browser against the test server, as their owner, as a viewer
 * and at the width of a phone. Before each test a new account signs in and creates a board; `open`
 * then renders one panel over it. `change` alters the board past the panel, as another person
 * would, `refresh` makes the panel's query read it again, and `current` asks the API what was
 * really stored.
 */
import '@/appearance/styles.css';
import { QueryClientProvider, useQuery } from '@tanstack/react-query';
import { useState } from 'react';
import { beforeEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { queryClient } from '@/api/queryClient';
import type { Board, BoardOperation } from '@/contract/boards';
import { useAuthStore } from '@/session/authStore';
import { findBarriers } from '@/testing/findBarriers';
import { findCutOff } from '@/testing/findCutOff';
import { registerTestAccount, signInNewAccount } from '@/testing/people';
import { controlServer } from '@/testing/world';
import { boardQuery } from '@/tools/boards/boardQueries';
import { boardsApi } from '@/tools/boards/boardsApi';
import { useBoardOperations } from '@/tools/boards/useBoardOperations';
import { ToastStack } from '@/ui/overlays/ToastStack';
import { type BoardPanel, BoardPanelDialog } from './BoardPanelDialog';

let adaId = 0;
let bea = { id: 0, username: '' };
let board: Board;
/**
 * Set by `OpenPanel` whenever it renders, so it can be called only after `open`.
 */
let refresh: () => Promise<unknown>;

const current = async () => (await boardsApi.get(board.id)).board;
/**
 * Reads the version right before the update, so several changes can follow one another. It also
 * replaces `board`, from which the tests take the ids of new lists and cards.
 */
const change = async (operation: BoardOperation) => {
  ({ board } = await boardsApi.update(board.id, (await current()).version, operation));
};

/**
 * Stands in for the page that owns the panel. The heading "Closed" also shows while the board is
 * loading, not just after closing.
 */
function OpenPanel({ panel }: { panel: BoardPanel }) {
  const { data, refetch } = useQuery(boardQuery(adaId, board.id));
  const { runBoardOperation, isSaving } = useBoardOperations(adaId, data?.board);
  const [isOpen, setOpen] = useState(true);
  refresh = refetch;
  if (!isOpen || data === undefined) return <h1>Closed</h1>;
  return (
    <BoardPanelDialog
      panel={panel}
      board={data.board}
      busy={isSaving}
      run={runBoardOperation}
      onClose={() => setOpen(false)}
    />
  );
}

const field = (name: string) => page.getByRole('textbox', { name, exact: true });
const button = (name: string) => page.getByRole('button', { name, exact: true });
const closed = page.getByRole('heading', { name: 'Closed' });

/**
 * The cache is emptied so that a second `open` in the same test loads the board anew. Waiting for
 * the dialog keeps a test from taking the heading of the loading state for a closed panel.
 */
async function open(panel: BoardPanel): Promise<void> {
  queryClient.clear();
  await render(
    <QueryClientProvider client={queryClient}>
      <OpenPanel panel={panel} />
      <ToastStack />
    </QueryClientProvider>,
  );
  await expect.element(page.getByRole('dialog')).toBeVisible();
}

beforeEach(async () => {
  bea = await registerTestAccount();
  adaId = (await signInNewAccount()).id;
  // Created after the sign-in, which makes the new account its owner.
  ({ board } = await boardsApi.create('Hike', 'teal', 'simple'));
});

test('settings keep what is typed, whatever else happens on the board', async () => {
  await open('settings');
  await field('Description').fill('Two days');
  await change({ type: 'addList', title: 'Ideas' });
  // Title and colour were not touched in the panel, so they follow the record, while the typed
  // description stays.
  await change({ type: 'updateBoard', title: 'Long hike', description: '', color: 'rose' });
  await refresh();
  await expect.element(field('Board name')).toHaveValue('Long hike');
  await expect.element(button('Rose')).toHaveAttribute('aria-pressed', 'true');

  // Now the record's description is neither what is typed nor what it was when typing began: that
  // is a conflict, and it blocks saving.
  await change({ type: 'updateBoard', title: 'Long hike', description: 'Three', color: 'rose' });
  await refresh();
  await expect.element(page.getByText('This board was updated.')).toBeVisible();
  await expect.element(field('Description')).toHaveValue('Two days');
  await expect.element(button('Save board')).toBeDisabled();
  // Only lists are merged when the latest is taken over. For a text the typed words are dropped,
  // so "Two days" gives way to "Three".
  await button('Load latest settings').click();
  await expect.element(field('Description')).toHaveValue('Three');

  await field('Description').fill('Three days');
  // Escape with unsaved changes brings up a question first; keeping on must leave the typed words
  // as they were, which the save then proves.
  await userEvent.keyboard('{Escape}');
  await button('Keep editing').click();
  await button('Save board').click();
  await expect.element(closed).toBeVisible();
  expect(await current()).toMatchObject({ title: 'Long hike', description: 'Three days' });
});

test('a board is archived at the second press and reopened at the first', async () => {
  await open('settings');
  // Both clicks of a double click have to count as one press: the question is up, yet the board is
  // not archived.
  await button('Archive board').dblClick();
  await expect.element(page.getByText('Archive “Hike” for all members?')).toBeVisible();
  expect((await current()).archived).toBe(false);
  await button('Confirm archive').click();
  await expect.element(closed).toBeVisible();
  await open('settings');
  // An archived board cannot be edited even by its owner, who can still reopen it.
  await expect.element(field('Board name')).toBeDisabled();
  await expect.element(button('Save board')).not.toBeInTheDocument();
  await button('Reopen board').click();
  await expect.poll(async () => (await current()).archived).toBe(false);
});

test('the owner adds somebody, changes what they may do and takes it away', async () => {
  await open('members');
  await field('Osmire username').fill('nobody_here');
  await button('Add member').click();
  await expect
    .element(page.getByRole('alert'))
    .toHaveTextContent('No Osmire account has that username.');
  // A refused name stays in the field, to be corrected.
  await expect.element(field('Osmire username')).toHaveValue('nobody_here');
  // The name is given with a leading @, and is still recognised as one's own.
  await field('Osmire username').fill(`@${useAuthStore.getState().user?.username}`);
  await button('Add member').click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('That is your own username.');

  await field('Osmire username').fill(bea.username);
  await userEvent.keyboard('{Enter}');
  const access = page.getByRole('combobox', { name: `Access for ${bea.username}` });
  await expect.element(access).toHaveValue('editor');
  await expect.element(field('Osmire username')).toHaveValue('');

  // A name half typed must outlast a change to somebody else's access.
  await field('Osmire username').fill('next_one');
  await access.selectOptions('Viewer');
  await expect.element(access).toBeEnabled();
  await expect.element(access).toHaveValue('viewer');
  await expect.element(field('Osmire username')).toHaveValue('next_one');
  await access.selectOptions('Remove access');
  await expect.element(access).not.toBeInTheDocument();
});

test('a card comes back once its list is back', async () => {
  const [list] = board.lists;
  await change({ type: 'addCard', listId: list?.id ?? '', title: 'Tickets' });
  // The card's id comes from the `board` that the change before has just replaced.
  await change({ type: 'updateCard', id: board.cards[0]?.id ?? '', archived: true });
  await change({ type: 'updateList', id: list?.id ?? '', archived: true });
  await open('archive');
  // A card cannot return to a list that is itself archived, so the list has to be restored first.
  await expect.element(button('Restore card')).toBeDisabled();
  await button('Restore list').click();
  await button('Restore card').click();
  await expect.element(page.getByText('No archived items yet.')).toBeVisible();
  expect((await current()).cards[0]?.archived).toBe(false);
});

test('a viewer sees the settings and the archive, and changes neither', async () => {
  await change({ type: 'updateList', id: board.lists[0]?.id ?? '', archived: true });
  await boardsApi.member(board.id, bea.username, 'viewer');
  // Comes after the owner's two changes, because from here on the server answers as if Bea were
  // asking.
  await controlServer({ actAs: bea.id });
  await open('settings');
  await expect.element(field('Board name')).toBeDisabled();
  for (const name of ['Save board', 'Archive board']) {
    await expect.element(button(name)).not.toBeInTheDocument();
  }
  await button('Close').click();
  await expect.element(closed).toBeVisible();
  await open('archive');
  await expect.element(button('Restore list')).toBeDisabled();
});

test.each<BoardPanel>(['settings', 'members', 'activity', 'archive'])(
  'everyone can use the panel of %s',
  { timeout: 60_000 },
  async (panel) => {
    // Set before the panel opens, so that it is laid out for the narrow screen from the start. The
    // added member and the archived list give the panels something to show.
    await page.viewport(360, 740);
    await boardsApi.member(board.id, bea.username, 'viewer');
    await change({ type: 'updateList', id: board.lists[0]?.id ?? '', archived: true });
    await open(panel);
    expect(findCutOff()).toEqual([]);
    expect(await findBarriers()).toEqual([]);
  },
);
