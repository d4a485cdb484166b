/*
 * Checks `isOnBoard` with a table of changes. A row names an operation, the fields in which the
 * later board differs from `before`, and whether the operation should be found there. An empty
 * object of fields means that the board has stayed as it was.
 */
import { expect, test } from 'vitest';
import type { Board, BoardCard, BoardOperation } from '@/contract/boards';
import { isOnBoard } from './isOnBoard';

const me = 7;

/**
 * The title equals the id unless `fields` says otherwise, so the card 'tea' is already called
 * 'tea' before a second one of that name is added.
 */
const card = (id: string, listId: string, fields: Partial<BoardCard> = {}): BoardCard => ({
  id,
  listId,
  title: id,
  description: '',
  labels: [],
  assignees: [],
  dueDate: null,
  checklist: [],
  cover: null,
  completed: false,
  archived: false,
  comments: [],
  attachments: [],
  ...fields,
});
const board = (fields: Partial<Board>): Board => ({
  id: 'board',
  title: 'Trip',
  description: '',
  color: 'teal',
  version: 1,
  role: 'owner',
  archived: false,
  starred: false,
  updatedAt: '',
  members: [{ id: me, name: 'Ada', username: 'ada', role: 'owner', source: 'member' }],
  lists: ['todo', 'doing', 'done'].map((id) => ({ id, title: id, archived: false })),
  cards: [card('tea', 'todo'), card('milk', 'todo'), card('bread', 'done')],
  activity: [],
  ...fields,
});
const before = board({});
const [tea, milk, bread] = before.cards as [BoardCard, BoardCard, BoardCard];
/**
 * Ada is the name of user 7 on this board, so a comment under 'Bea' must not count as theirs.
 */
const said = (name: string) => ({ id: 'new', name, text: 'Yes', createdAt: '' });
const comment: BoardOperation = { type: 'comment', id: 'tea', text: 'Yes' };
const link = { id: 'new', title: 'Map', url: 'https://maps.example' };

test.each<[string, BoardOperation, Partial<Board>, boolean]>([
  ['a card', { type: 'addCard', listId: 'todo', title: 'tea' }, {}, false],
  [
    'a second card of that name',
    { type: 'addCard', listId: 'todo', title: 'tea' },
    { cards: [...before.cards, card('new', 'todo', { title: 'tea' })] },
    true,
  ],
  [
    'a list',
    { type: 'addList', title: 'Later' },
    { lists: [...before.lists, { id: 'new', title: 'Later', archived: false }] },
    true,
  ],
  ['an own comment', comment, { cards: [{ ...tea, comments: [said('Ada')] }, milk, bread] }, true],
  [
    'the same words of somebody else',
    comment,
    { cards: [{ ...tea, comments: [said('Bea')] }, milk, bread] },
    false,
  ],
  [
    'a link',
    { type: 'addAttachment', id: 'tea', title: link.title, url: link.url },
    { cards: [{ ...tea, attachments: [link] }, milk, bread] },
    true,
  ],
  [
    'half of an edit',
    { type: 'updateCard', id: 'tea', title: 'Tea', labels: ['red'] },
    { cards: [{ ...tea, title: 'Tea' }, milk, bread] },
    false,
  ],
  ['a move', { type: 'moveCard', id: 'tea', listId: 'todo' }, { cards: [milk, tea, bread] }, true],
  ['no move', { type: 'moveCard', id: 'tea', listId: 'todo' }, {}, false],
  ['a list at the end', { type: 'moveList', id: 'done' }, {}, true],
  ['a list in front', { type: 'moveList', id: 'done', beforeId: 'todo' }, {}, false],
  ['an archived board', { type: 'archiveBoard', archived: true }, { archived: true }, true],
])('a change is looked for by what it leaves: %s', (_, operation, now, isThere) => {
  expect(isOnBoard(operation, before, board(now), me)).toBe(isThere);
});
