/*
 * Checks the board code from the screen down to the server's answers, then the pure functions on
 * their own. Before each test a new account gets a board with two cards, and `Cards` shows it. The
 * tests share `userId`, `board` and `run`: `board` is the test's own copy of the server's state,
 * and `run` comes out of the rendered component, so that changes can be started without any
 * buttons. `controlServer` makes a request slow or lets it fail.
 */
import { QueryClientProvider, useQuery } from '@tanstack/react-query';
import { MemoryRouter } from 'react-router';
import { beforeEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { ApiError } from '@/api/errors';
import { queryClient } from '@/api/queryClient';
import type { Board, BoardCard, BoardOperation } from '@/contract/boards';
import { loadPersian, setLanguage } from '@/i18n/translate';
import { requestLog } from '@/testing/network';
import { signInNewAccount } from '@/testing/people';
import { controlServer } from '@/testing/world';
import { ToastStack } from '@/ui/overlays/ToastStack';
import { boardQuery } from './boardQueries';
import { filterBoardCards, moveBoardCard } from './boardRecords';
import { boardKeys, boardsApi } from './boardsApi';
import { describeBoardError, localizeActivity } from './boardWording';
import { ChatBoardCard } from './ChatBoardCard';
import { type RunBoardOperation, useBoardOperations } from './useBoardOperations';

let userId = 0;
let board: Board;
/**
 * Set while `Cards` renders, so it can be used only after the first render.
 */
let run: RunBoardOperation;

/**
 * Goes straight to the API, past the query cache, so a mounted screen does not learn of it. The
 * answer replaces `board` because the next change has to send the new version.
 */
const change = async (operation: BoardOperation) => {
  board = (await boardsApi.update(board.id, board.version, operation)).board;
};

function Cards() {
  const { data } = useQuery(boardQuery(userId, board.id));
  const { runBoardOperation, isSaving } = useBoardOperations(userId, data?.board);
  run = runBoardOperation;
  if (data === undefined) return null;
  const titleOf = (listId: string) => data.board.lists.find(({ id }) => id === listId)?.title;
  return (
    <output>
      {data.board.cards.map(({ title, listId }) => `${title}: ${titleOf(listId)}`).join(', ')}
      {isSaving && ' …'}
    </output>
  );
}

beforeEach(async () => {
  userId = (await signInNewAccount()).id;
  // The client is shared by all tests here, so what an earlier one cached has to go before the
  // next render.
  queryClient.clear();
  ({ board } = await boardsApi.create('Hike', 'teal', 'simple'));
  const [toDo] = board.lists;
  // One after the other, not in parallel, as each change sends the version that the one before it
  // returned.
  for (const title of ['Tickets', 'Tea']) {
    await change({ type: 'addCard', listId: toDo?.id ?? '', title });
  }
  await render(
    <QueryClientProvider client={queryClient}>
      <Cards />
      <ToastStack />
    </QueryClientProvider>,
  );
  // Waits for the data, since until then `run` belongs to a render without a board.
  await expect.element(page.getByText('Tickets: To do, Tea: To do')).toBeVisible();
});

/**
 * Without a `beforeId` the card goes to the end: Tickets leaves its place before Tea and stands
 * after it, in the third list, Done.
 */
const moveFirst = (): BoardOperation => {
  const [card] = board.cards;
  return { type: 'moveCard', id: card?.id ?? '', listId: board.lists[2]?.id ?? '' };
};

test('a moved card stands in its new place at once, and a second change meanwhile does nothing', async () => {
  // Half a second of delay leaves time to see the card in its new place while the request is still
  // open.
  await controlServer({
    fault: { path: '/api/boards', method: 'PATCH', kind: 'delay', ms: 500, times: 1 },
  });
  // Not awaited here, so that the next lines run while the move is still being saved.
  const moving = run(moveFirst());
  await expect.element(page.getByText('Tea: To do, Tickets: Done …')).toBeVisible();
  expect(await run({ type: 'addList', title: 'Ideas' })).toBeUndefined();
  // Still three lists, which proves that Ideas was turned away and not merely put off.
  expect((await moving)?.lists).toHaveLength(3);
  await expect.element(page.getByText('Tea: To do, Tickets: Done', { exact: true })).toBeVisible();
  expect((await boardsApi.get(board.id)).board.cards[1]?.title).toBe('Tickets');
});

test('a move that comes too late goes back, and the change of the other person shows', async () => {
  // Plays the other person: the server now has a newer version than the one on the screen, so the
  // move that follows is sent with an outdated one.
  await change({ type: 'updateCard', id: board.cards[1]?.id ?? '', title: 'Green tea' });
  expect(await run(moveFirst())).toBeUndefined();
  await expect.element(page.getByText(/^This board changed\. The latest version/)).toBeVisible();
  await expect.element(page.getByText('Tickets: To do, Green tea: To do')).toBeVisible();
});

test('a move that did not arrive goes back after one look, and the board is not loaded anew', async () => {
  await controlServer({
    fault: { path: '/api/boards', method: 'PATCH', kind: 'refuse', status: 503, times: 1 },
  });
  // Drops the requests of the setup, so that the count below covers only what the failed move
  // causes.
  requestLog.length = 0;
  expect(await run(moveFirst())).toBeUndefined();
  await expect.element(page.getByText(/^Could not save your changes/)).toBeVisible();
  await expect.element(page.getByText('Tickets: To do, Tea: To do')).toBeVisible();
  expect(requestLog.filter((request) => request.startsWith('GET /api/boards'))).toHaveLength(1);
  expect(queryClient.getQueryData(boardKeys.board(userId, board.id))).toBeDefined();
});

test('the board of a message shows an own change at once', async () => {
  await render(
    <QueryClientProvider client={queryClient}>
      <MemoryRouter>
        <ChatBoardCard boardId={board.id} />
      </MemoryRouter>
    </QueryClientProvider>,
  );
  await expect.element(page.getByText('2 tasks · 0 done')).toBeVisible();
  // The card in the message reads the board through a query of its own, so its count moves from 0
  // to 1 only if the change reaches that query too.
  await run({ type: 'updateCard', id: board.cards[0]?.id ?? '', completed: true });
  await expect.element(page.getByText('2 tasks · 1 done')).toBeVisible();
});

/**
 * Fields that a test does not name come from the first card, so here a card without a title of its
 * own is called Tickets.
 */
const card = (fields: Partial<BoardCard>) => ({
  ...(board.cards[0] as BoardCard),
  ...fields,
});

test('cards are found by their words, label and owner, archived ones never', () => {
  const cards = [
    card({ id: 'a', description: 'Ask the northgate', labels: ['red'], assignees: [userId] }),
    card({ id: 'b', title: 'Gate', archived: true, labels: ['red'] }),
    card({ id: 'c', title: 'GATE' }),
  ];
  const find = (filter: Partial<Parameters<typeof filterBoardCards>[1]>) =>
    filterBoardCards({ cards }, { search: '', label: null, ownOnly: false, ...filter }, userId)
      .map(({ id }) => id)
      .join('');
  // The first search finds `a` through “northgate” in its description and `c` through its title in
  // capitals, with the spaces around the word ignored. The archived `b` would fit both the word
  // and the label, yet appears nowhere.
  expect([
    find({ search: ' Gate ' }),
    find({ label: 'red' }),
    find({ ownOnly: true }),
    find({}),
  ]).toEqual(['ac', 'a', 'a', 'ac']);
});

// Taking `a` out leaves `bc`. Before `c` it gives `bac`; with no target, or one that is gone, it
// lands at the end as `bca`. A move before itself, or of an unknown card, changes nothing.
test.for([
  ['a', 'L2', 'c', 'bac'],
  ['a', 'L2', undefined, 'bca'],
  ['a', 'L2', 'gone', 'bca'],
  ['a', 'L2', 'a', 'abc'],
  ['gone', 'L2', 'c', 'abc'],
] as const)('card %s moves to %s before %s: %s', ([id, listId, beforeId, order]) => {
  const before = { ...board, cards: ['a', 'b', 'c'].map((each) => card({ id: each })) };
  const after = moveBoardCard(before, id, listId, beforeId);
  expect(after.cards.map((each) => each.id).join('')).toBe(order);
  // In the cases without a change, the very same object has to come back, not an equal copy.
  expect(after === before).toBe(order === 'abc');
});

test('a failure says what to do about it', () => {
  const of = (status: number, code?: string) => describeBoardError(new ApiError(status, { code }));
  // Both the status and the code would fit here; the status has to win.
  expect(of(403, 'MEMBER_NOT_FOUND')).toMatch(/permission/);
  expect(of(404, 'MEMBER_NOT_FOUND')).toMatch(/username/);
  expect(of(404, 'BOARD_NOT_FOUND')).toMatch(/unavailable/);
  expect(of(400)).toMatch(/limit/);
  expect(describeBoardError(new Error('?'))).toMatch(/connection/);
});

test('what happened on a board is told in Persian, but words of people stay theirs', async () => {
  await loadPersian();
  setLanguage('fa');
  // The first line has “ to ” inside a title, the third a line break. “Cancel” stands for words of
  // a person that happen to look like a text of the app and must not be translated.
  const lines = [
    'moved “A” to “B” to “Done”',
    'added list “A”',
    'added “two\nlines”',
    'reordered lists',
    'Cancel',
  ].map((line) => localizeActivity(line).replace(/[\u2068\u2069]/g, ''));
  // Set back before the check, so that a failing expectation does not leave Persian on for
  // whatever runs next.
  setLanguage('en');
  expect(lines).toEqual([
    '«A” to “B» را به «Done» منتقل کرد',
    'فهرست «A» را اضافه کرد',
    'added “two\nlines”',
    'ترتیب فهرست‌ها را تغییر داد',
    'Cancel',
  ]);
});
