/*
 * Stores boards as whole rows and works out who may open, own and change them. A role comes from
 * the board's own members or from linked conversations, and the strongest one counts. A request
 * gets its board through requireBoardCall, compares versions with requireVersion and hands new
 * content to changeBoard, which raises the version, logs the activity and then runs the registered
 * watches. boardFor turns a row into what one viewer gets. When an account is deleted, its boards
 * are passed on or removed.
 */
import { randomUUID } from 'node:crypto';
import type { Board, BoardActivity, BoardMember, BoardRole } from '../../../src/contract/boards.ts';
import { type Call, Refusal, requireUserId } from '../../http.ts';
import { findMember, memberIdsOf } from '../../rows/conversations.ts';
import { displayNameOf, personOf } from '../../rows/people.ts';
import { whenAccountDeleted } from '../../rows/users.ts';
import { defineTable } from '../../tables.ts';
import type { World } from '../../world.ts';
import type { BoardContent } from './operations.ts';

const LONGEST_ACTIVITY = 200;
const DAY = 24 * 3_600_000;

interface BoardRow {
  id: string;
  content: BoardContent;
  /**
   * Rises by one in changeBoard; saveBoard by itself leaves it alone, so a save beside the content
   * does not make open edits stale.
   */
  version: number;
  updatedAt: string;
  members: { userId: number; role: BoardRole }[];
  /** Conversations whose members have access. */
  links: { dialogId: number; role: 'editor' | 'viewer' }[];
  /**
   * Ids of users; boardFor tells a viewer only whether their own is among them.
   */
  starredBy: number[];
  /** Newest first. */
  activity: (Omit<BoardActivity, 'name'> & { userId: number })[];
}

export const boardsTable = defineTable<BoardRow>('boards');

export function createBoard(world: World, ownerId: number, content: BoardContent): BoardRow {
  const id = randomUUID();
  return world.table(boardsTable).set(id, {
    id,
    content,
    version: 1,
    updatedAt: world.isoNow(),
    members: [{ userId: ownerId, role: 'owner' }],
    links: [],
    starredBy: [],
    activity: [],
  });
}

/** Also for changes beside the content: the advisor reads a board again when its time moves. */
export function saveBoard(world: World, board: BoardRow): BoardRow {
  // Writes a copy with a new time, so the row passed in keeps its old updatedAt; go on with the
  // returned one.
  return world.table(boardsTable).set(board.id, { ...board, updatedAt: world.isoNow() });
}

/** Of all cards, by whole days. */
export function moveDueDates(world: World, days: number): void {
  const table = world.table(boardsTable);
  for (const board of table.all()) {
    const cards = board.content.cards.map((card) => {
      if (card.dueDate === null) return card;
      // A date without a time is read as midnight UTC and toISOString writes UTC too, so the
      // server's time zone cannot shift the day: January 30 moved by 3 days becomes February 2.
      const due = new Date(Date.parse(card.dueDate) + days * DAY);
      return { ...card, dueDate: due.toISOString().slice(0, 10) };
    });
    // Goes past saveBoard and changeBoard: version and updatedAt stay, and no watch runs.
    table.set(board.id, { ...board, content: { ...board.content, cards } });
  }
}

/** Cards of an archived list are nowhere to be seen. */
export const hasOpenList = ({ content }: BoardRow, listId: unknown) =>
  content.lists.some(({ id, archived }) => id === listId && !archived);

/**
 * More rights, higher number; highest depends on this order.
 */
const ranks: Record<BoardRole, number> = { viewer: 1, editor: 2, owner: 3 };

/**
 * Sorts a copy from strong to weak and takes the first, so viewer and editor give editor. An empty
 * list gives undefined, which roleOn passes on as no access.
 */
function highest(roles: readonly BoardRole[]): BoardRole | undefined {
  return roles.toSorted((a, b) => ranks[b] - ranks[a])[0];
}

/** Undefined: no access. */
export function roleOn(world: World, board: BoardRow, userId: number): BoardRole | undefined {
  // Somebody who is a viewer by membership but sits in a conversation linked as editor gets
  // editor.
  return highest([
    ...board.members.filter((member) => member.userId === userId).map(({ role }) => role),
    ...board.links
      .filter(({ dialogId }) => findMember(world, dialogId, userId) !== undefined)
      .map(({ role }) => role),
  ]);
}

export interface BoardAccess {
  board: BoardRow;
  role: BoardRole;
}

/** Outsiders learn nothing, not even that the board exists. */
export function requireBoard(world: World, boardId: string, userId: number): BoardAccess {
  const board = world.table(boardsTable).get(boardId);
  // An unknown board leaves the role undefined as well, so both cases reach the same refusal.
  const role = board && roleOn(world, board, userId);
  if (board !== undefined && role !== undefined) return { board, role };
  throw new Refusal(404, 'This board was not found.', 'BOARD_NOT_FOUND');
}

/** The board that the path names and the caller can open. */
export function requireBoardCall(call: Call): BoardAccess & { world: World; userId: number } {
  const world = call.get('world');
  const userId = requireUserId(call);
  return { world, userId, ...requireBoard(world, call.req.param('id') ?? '', userId) };
}

/** Nobody changes a board that they have not seen. */
export function requireVersion(board: BoardRow, version: unknown): void {
  // Compared strictly: a missing version or the text "2" for version 2 is refused too.
  if (version === board.version) return;
  throw new Refusal(409, 'This board was changed in the meantime.', 'BOARD_CHANGED');
}

/**
 * Outsiders get the 404 of requireBoard, people with a lesser role the 403. Links carry only
 * editor or viewer, so an owner is always a direct member.
 */
export function requireOwner(world: World, boardId: string, userId: number): BoardRow {
  const { board, role } = requireBoard(world, boardId, userId);
  if (role === 'owner') return board;
  throw new Refusal(403, 'Only the owner of the board can do this.');
}

/** Everybody who can open the board; those whom only a conversation brings come last. */
export function peopleOn(world: World, board: BoardRow): number[] {
  const fromChats = board.links.flatMap(({ dialogId }) => memberIdsOf(world, dialogId));
  // A Set keeps the first place of a repeated id: members 1 and 2 with a chat of 2 and 3 give 1,
  // 2, 3.
  return [...new Set([...board.members.map(({ userId }) => userId), ...fromChats])];
}

function memberFor(world: World, board: BoardRow, userId: number): BoardMember {
  const { displayName, username } = personOf(world, userId);
  const isDirect = board.members.some((member) => member.userId === userId);
  const isInChat = board.links.some(({ dialogId }) => findMember(world, dialogId, userId));
  return {
    id: userId,
    name: displayName ?? '',
    username,
    role: roleOn(world, board, userId) ?? 'viewer',
    source: isDirect ? (isInChat ? 'both' : 'member') : 'chat',
  };
}

export function boardFor(world: World, { board, role }: BoardAccess, viewerId: number): Board {
  // Swaps the user id of a comment or an activity entry for the name of that person, looked up at
  // the time of the call.
  const withName = <Entry extends { userId: number }>({ userId, ...entry }: Entry) => ({
    ...entry,
    name: displayNameOf(world, userId),
  });
  // The order matters: cards comes after the spread content and replaces its cards with those
  // whose comments carry names.
  return {
    id: board.id,
    version: board.version,
    updatedAt: board.updatedAt,
    ...board.content,
    role,
    starred: board.starredBy.includes(viewerId),
    members: peopleOn(world, board).map((userId) => memberFor(world, board, userId)),
    cards: board.content.cards.map((card) => ({ ...card, comments: card.comments.map(withName) })),
    activity: board.activity.map(withName),
  };
}

type BoardWatch = (world: World) => void;
/**
 * Shared by all worlds of the process; a function added twice still runs once per change.
 */
const watches = new Set<BoardWatch>();

/** An area in which something waits for a card says here what happens when a board changes. */
export function whenBoardChanges(watch: BoardWatch): void {
  watches.add(watch);
}

/** Keeps a changed content as the next version. */
export function changeBoard(
  world: World,
  board: BoardRow,
  content: BoardContent,
  userId: number,
  lines: readonly string[],
): BoardRow {
  // Checks neither role nor version, so callers must have done both. All lines of one change share
  // this time.
  const createdAt = world.isoNow();
  // Reversed because activity runs from new to old: lines A, B are stored as B, A, ahead of the
  // older entries.
  const news = lines.map((text) => ({ id: randomUUID(), userId, text, createdAt })).reverse();
  const changed = saveBoard(world, {
    ...board,
    content,
    version: board.version + 1,
    activity: [...news, ...board.activity].slice(0, LONGEST_ACTIVITY),
  });
  // Runs after the save, since a watch gets only the world and must find the new content in the
  // table.
  for (const watch of watches) watch(world);
  return changed;
}

/** The board of a deleted owner goes to whoever may do most on it. */
function handOver(world: World, board: BoardRow, ownerId: number): void {
  // The owner is already gone from the members here but may still come in through a linked
  // conversation.
  const people = peopleOn(world, board).filter((userId) => userId !== ownerId);
  // peopleOn lists direct members first, so a direct editor goes before one from a chat; without
  // an editor the first person inherits, even a viewer.
  const heir = people.find((id) => roleOn(world, board, id) === 'editor') ?? people[0];
  if (heir === undefined) {
    world.table(boardsTable).delete(board.id);
    return;
  }
  // The heir's old entry goes before the new one is put in front, which keeps one entry per
  // person. An heir from a chat becomes a direct member.
  const members = board.members.filter(({ userId }) => userId !== heir);
  saveBoard(world, { ...board, members: [{ userId: heir, role: 'owner' }, ...members] });
}

whenAccountDeleted((world, userId) => {
  for (const board of world.table(boardsTable).all()) {
    const role = board.members.find((member) => member.userId === userId)?.role;
    // Boards that the person reached only through a conversation hold nothing of theirs in these
    // two lists and are not saved.
    if (role === undefined && !board.starredBy.includes(userId)) continue;
    const rest = {
      ...board,
      members: board.members.filter((member) => member.userId !== userId),
      starredBy: board.starredBy.filter((id) => id !== userId),
    };
    if (role === 'owner') handOver(world, rest, userId);
    else saveBoard(world, rest);
  }
});
