/*
 * Tests boards from the client's side, through its HTTP functions and a test server that starts
 * each test in a fresh world. A change sends the version of the board it is handed and gives back
 * the new board, so a test carries the latest board forward, and hands in an old one to provoke a
 * conflict. Requests run as one current account, which actAs switches, so the order of those calls
 * decides whose rights are being tested.
 */
import { beforeEach, expect, test } from 'vitest';
import { apiDelete, apiGet, apiPatch, apiPost, apiPut } from '@/api/client';
import type { Board, BoardOperation, BoardPlan, BoardSummary } from '@/contract/boards';
import { createTestChannel, createTestGroup } from '@/testing/conversations';
import { registerTestAccount } from '@/testing/people';
import { controlServer, enterFreshWorld } from '@/testing/world';

type Answer = { board: Board };

async function createBoard(template = 'simple', language = 'en'): Promise<Board> {
  const body = { title: 'Summer', color: 'teal', template, language };
  return (await apiPost<Answer>('/api/boards', body)).board;
}

async function change(board: Board, operation: BoardOperation): Promise<Board> {
  const body = { version: board.version, operation };
  return (await apiPatch<Answer>(`/api/boards/${board.id}`, body)).board;
}

const read = async ({ id }: Board) => (await apiGet<Answer>(`/api/boards/${id}`)).board;
const actAs = ({ id }: { id: number }) => controlServer({ actAs: id });
const titles = (items: { title: string }[]) => items.map(({ title }) => title);

/**
 * The cards go in one after another because each change needs the version that the one before it
 * returned; sent side by side, they would all carry the same version.
 */
async function addCards(board: Board, ...names: string[]): Promise<Board> {
  const listId = board.lists[0]?.id ?? '';
  for (const title of names) board = await change(board, { type: 'addCard', listId, title });
  return board;
}

beforeEach(enterFreshWorld);

test('cards and lists stand where they were put', async () => {
  await registerTestAccount({ displayName: 'Ali' });
  let board = await createBoard();
  expect(titles(board.lists)).toEqual(['To do', 'In progress', 'Done']);
  // The titles of the lists follow the language asked for: the Persian weekly board begins with
  // Monday.
  expect(titles((await createBoard('weekly', 'fa')).lists)[0]).toBe('دوشنبه');
  board = await addCards(board, 'Tent', 'Map', 'Soap');
  // The ids are kept because positions shift with each move below.
  const [tent, map, soap] = board.cards.map(({ id }) => id) as [string, string, string];
  const [first, second, third] = board.lists.map(({ id }) => id) as [string, string, string];
  // From Tent, Map, Soap the last card is put before the first, which gives Soap, Tent, Map.
  board = await change(board, { type: 'moveCard', id: soap, listId: first, beforeId: tent });
  expect(titles(board.cards)).toEqual(['Soap', 'Tent', 'Map']);
  // Without a beforeId the card goes to the end of the board's one array of cards, giving Soap,
  // Map, Tent. Its listId is what puts it in the second list.
  board = await change(board, { type: 'moveCard', id: tent, listId: second });
  expect(board.cards.at(-1)).toMatchObject({ title: 'Tent', listId: second });
  // The newest activity stands first.
  expect(board.activity[0]).toMatchObject({ name: 'Ali', text: 'moved “Tent” to “In progress”' });
  board = await change(board, { type: 'moveList', id: third, beforeId: first });
  expect(titles(board.lists)).toEqual(['Done', 'To do', 'In progress']);

  const checklist = [{ id: crypto.randomUUID(), title: 'north', done: false }];
  // 2028 is a leap year, so this 29 February exists and must be accepted.
  const fields = { dueDate: '2028-02-29', dependencies: [soap], checklist, completed: true };
  board = await change(board, { type: 'updateCard', id: map, ...fields });
  // A null clears the due date, while the checklist, dependencies and completed mark, which are
  // not sent this time, must stay.
  board = await change(board, { type: 'updateCard', id: map, title: 'Maps', dueDate: null });
  const expected = { ...fields, title: 'Maps', dueDate: null };
  expect(board.cards.find(({ id }) => id === map)).toMatchObject(expected);
  // Archiving the second list takes Tent out of the summary, so Soap and Map are the two cards
  // counted, and Map is the completed one.
  board = await change(board, { type: 'updateList', id: second, archived: true });
  const { boards } = await apiGet<{ boards: BoardSummary[] }>('/api/boards');
  expect(boards[0]).toMatchObject({ cards: 2, completed: 1, role: 'owner' });
});

test('a change made for an older version, or with anything wrong in it, changes nothing', async () => {
  await registerTestAccount();
  const old = await createBoard();
  const board = await addCards(old, 'Tent');
  // `old` still carries the version from before Tent was added, so the same change that just
  // worked now gets a 409.
  await expect(addCards(old, 'Tent')).rejects.toMatchObject({ status: 409 });
  const { id = '', listId = '' } = board.cards[0] ?? {};
  // Each entry breaks one rule, such as a blank title, a day that does not exist, a card that
  // depends on itself, or a type name that plain objects inherit. The first plan begins with a
  // step that is fine by itself, so it shows that a failing second step takes the first one down
  // with it. The last holds an operation that plans may not contain.
  const wrong: object[] = [
    { type: 'addCard', listId, title: ' ' },
    { type: 'addCard', listId: 'elsewhere', title: 'Map' },
    { type: 'updateCard', id, dueDate: '2027-02-30' },
    { type: 'updateCard', id, assignees: [999] },
    { type: 'updateCard', id, dependencies: [id] },
    { type: 'updateCard', id, description: 'x'.repeat(12_001) },
    { type: 'addAttachment', id, title: 'Map', url: 'javascript:alert(1)' },
    { type: 'constructor' },
    {
      type: 'applyPlan',
      operations: [
        { type: 'addCard', listId, title: 'Map' },
        { type: 'moveCard', id, listId: 'elsewhere' },
      ],
    },
    { type: 'applyPlan', operations: [{ type: 'archiveBoard', archived: true }] },
  ];
  for (const operation of wrong) {
    // The version is the current one, so the refusal comes from the operation itself: 400, not
    // 409.
    const refused = change(board, operation as BoardOperation);
    await expect(refused, JSON.stringify(operation)).rejects.toMatchObject({ status: 400 });
  }
  // Comparing the whole board also shows that no refused change left a new version or a line of
  // activity.
  expect(await read(board)).toEqual(board);
});

test('each role does what it may, and a chat brings access only while one is in it', async () => {
  const [ali, bea, cem] = [
    await registerTestAccount({ username: 'ali' }),
    await registerTestAccount({ username: 'bea' }),
    await registerTestAccount({ username: 'cem' }),
  ];
  // Cem is in the chats but never becomes a member of the board, and Bea is the reverse, so each
  // of them tests one source of access.
  const group = await createTestGroup([ali.id, cem.id]);
  const channel = await createTestChannel([ali.id, cem.id]);
  await actAs(ali);
  const board = await createBoard();
  const members = `/api/boards/${board.id}/members`;
  await apiPost(members, { username: '@bea', role: 'viewer' });
  await expect(apiPost(members, { username: 'nobody', role: 'viewer' })).rejects.toMatchObject({
    serverCode: 'MEMBER_NOT_FOUND',
  });
  const link = `/api/boards/${board.id}/dialogs/${group}`;
  await apiPut(link, { role: 'editor' });
  const toChannel = apiPut(`/api/boards/${board.id}/dialogs/${channel}`, { role: 'viewer' });
  await expect(toChannel).rejects.toMatchObject({ status: 400 });
  // Ali counts twice, as owner and through the group, so his source is `both`.
  expect((await read(board)).members).toMatchObject([
    { username: 'ali', role: 'owner', source: 'both' },
    { username: 'bea', role: 'viewer', source: 'member' },
    { username: 'cem', role: 'editor', source: 'chat' },
  ]);

  await actAs(bea);
  // A viewer may star, because a star belongs to the person and not to the content.
  await apiPut(`/api/boards/${board.id}/star`, { starred: true });
  expect(await read(board)).toMatchObject({ role: 'viewer', starred: true });
  await expect(addCards(board, 'Tent')).rejects.toMatchObject({ status: 403 });

  await actAs(cem);
  expect(await apiGet(`/api/boards/dialog/${group}`)).toEqual({
    boards: [{ id: board.id, title: 'Summer', color: 'teal', role: 'editor' }],
  });
  const changed = await addCards(board, 'Tent');
  // Bea's star must not show for Cem.
  expect(changed.starred).toBe(false);
  // An editor may add cards, but neither archive the board nor unlink the chat.
  const archive = { type: 'archiveBoard', archived: true } as const;
  await expect(change(changed, archive)).rejects.toMatchObject({ status: 403 });
  await expect(apiDelete(link)).rejects.toMatchObject({ status: 403 });

  await actAs(ali);
  const archived = await change(changed, archive);
  // Once archived, the board refuses even its owner's cards.
  await expect(addCards(archived, 'Map')).rejects.toMatchObject({ status: 403 });
  // Unlinking still works on the archived board. Cem had access through the chat alone, so for him
  // the board then seems not to exist: 404, not 403.
  await apiDelete(link);
  await actAs(cem);
  await expect(read(board)).rejects.toMatchObject({ status: 404, serverCode: 'BOARD_NOT_FOUND' });

  // With the owner's account gone, the board lives on: Bea, a viewer until now, becomes its owner,
  // and it stays archived.
  await controlServer({ deleteAccount: ali.id });
  await actAs(bea);
  expect(await read(board)).toMatchObject({ role: 'owner', archived: true });
});

test('a plan proposes what the excerpt asks for, and the board takes it in one change', async () => {
  const ali = await registerTestAccount();
  const dialogId = await createTestGroup([ali.id]);
  await actAs(ali);
  const board = await addCards(await createBoard(), 'Please book the hotel');
  const [{ id = '' } = {}] = board.cards;
  // The due date long past is what the plan should report as a risk.
  const late = await change(board, { type: 'updateCard', id, dueDate: '2020-01-01' });
  const ask = (fields: object) => {
    const body = { version: late.version, consent: true, prompt: 'Tasks?', ...fields };
    return apiPost<BoardPlan>(`/api/boards/${board.id}/intelligence`, body);
  };
  // Both the hotel and the tickets are asked for, but the hotel already has a card, so only the
  // tickets should be proposed.
  const text = 'Lovely weather. Please book the hotel\nCan you buy the tickets tomorrow?';
  const { version, risks, operations } = await ask({ source: { dialogId, text } });
  expect(risks).toMatchObject([{ cardId: id }]);
  expect(operations).toMatchObject([{ title: 'Can you buy the tickets tomorrow?' }]);
  // The plan is applied under the version it came with, so it would be refused if the board had
  // moved on meanwhile.
  const planned = await change({ ...late, version }, { type: 'applyPlan', operations });
  expect(titles(planned.cards)).toContain('Can you buy the tickets tomorrow?');
  // `ask` still sends the version from before the plan was applied, hence the 409. The next
  // request sends the current one and fails only for want of consent.
  await expect(ask({})).rejects.toMatchObject({ status: 409 });
  await expect(ask({ version: planned.version, consent: false })).rejects.toMatchObject({
    status: 403,
  });
});
