/*
 * Serves the routes that list, create, read, change, star and share boards. A change of content
 * takes one path: the role and archive check, the version check, an operation on a copy of the
 * content, then changeBoard. Sharing is the owner's alone and replaces members or links through
 * saveBoard, while a star is written straight to the table. Boards in answers are built for the
 * one who asks by boardFor.
 */
import { randomUUID } from 'node:crypto';
import {
  type Board,
  type BoardSummary,
  boardColors,
  boardTemplates,
  type ChangeBoardRequest,
  type ChatBoardLink,
  type CreateBoardRequest,
  type ShareBoardRequest,
} from '../../../src/contract/boards.ts';
import { choiceField, filledField, switchField } from '../../fields.ts';
import {
  type Api,
  answer,
  idParam,
  Refusal,
  readBody,
  requireUserId,
  textField,
} from '../../http.ts';
import { requireMayWrite, requireMembership } from '../../rows/conversations.ts';
import { findUserByName } from '../../rows/users.ts';
import type { World } from '../../world.ts';
import { requireDialogCall } from '../dialogs/dialogCalls.ts';
import { applyOperation } from './operations.ts';
import { addBoardPlanRoute } from './planning.ts';
import {
  type BoardAccess,
  boardFor,
  boardsTable,
  changeBoard,
  createBoard,
  peopleOn,
  requireBoardCall,
  requireOwner,
  requireVersion,
  roleOn,
  saveBoard,
} from './store.ts';
import { templateLists } from './templates.ts';

/**
 * Counts only what is in view: neither the card nor its list may be archived. Three cards with one
 * of them in an archived list count as two, and a completed card that is hidden does not count as
 * completed either.
 */
function toSummary({ board, role }: BoardAccess, viewerId: number): BoardSummary {
  const { title, color, archived, lists, cards } = board.content;
  const shownLists = new Set(lists.filter((list) => !list.archived).map(({ id }) => id));
  const shownCards = cards.filter((card) => !card.archived && shownLists.has(card.listId));
  return {
    id: board.id,
    title,
    color,
    cards: shownCards.length,
    completed: shownCards.filter((card) => card.completed).length,
    starred: board.starredBy.includes(viewerId),
    archived,
    role,
    updatedAt: board.updatedAt,
  };
}

/**
 * Goes through the whole table, because a role may come from membership or from a linked chat, and
 * roleOn settles that for each board.
 */
function boardsOf(world: World, userId: number): BoardAccess[] {
  return world
    .table(boardsTable)
    .all()
    .flatMap((board) => {
      const role = roleOn(world, board, userId);
      return role === undefined ? [] : [{ board, role }];
    });
}

/**
 * Sees the operation as it was sent, before anything has checked its shape, so it must bear null
 * and a missing type. A viewer may change nothing, an editor all but archiving, the owner
 * everything. An archived board takes only archiveBoard, which is also how it is brought back.
 */
function refuseChange({ board, role }: BoardAccess, operation: unknown): void {
  const type = (operation as { type?: unknown } | null)?.type;
  const isArchiving = type === 'archiveBoard';
  if (role === 'viewer' || (isArchiving && role !== 'owner')) {
    throw new Refusal(403, 'You cannot change this board.');
  }
  if (board.content.archived && !isArchiving) throw new Refusal(403, 'This board is archived.');
}

function addSharingRoutes(api: Api): void {
  api.post('/api/boards/:id/members', async (call) => {
    const body = await readBody<ShareBoardRequest>(call);
    const world = call.get('world');
    // The board is fetched after the body has been awaited, and nothing is awaited from here to
    // saveBoard. So no other request can change the board in between and have its change
    // overwritten.
    const board = requireOwner(world, call.req.param('id'), requireUserId(call));
    const role = choiceField(body, 'role', ['editor', 'viewer', 'remove']);
    const user = findUserByName(world, textField(body, 'username', 100).trim());
    if (user === undefined) {
      throw new Refusal(404, 'This person was not found.', 'MEMBER_NOT_FOUND');
    }
    const known = board.members.find(({ userId }) => userId === user.id);
    // The owner can be neither demoted nor removed here, so a board cannot lose its owner through
    // sharing.
    if (known?.role === 'owner') throw new Refusal(400, 'The owner stays the owner.');
    // Taking the person out first lets one path serve all three cases: a viewer named as editor
    // ends with a single entry, a new person is added, and removing somebody who is not a member
    // leaves the list as it was.
    const others = board.members.filter((member) => member !== known);
    const members = role === 'remove' ? others : [...others, { userId: user.id, role }];
    saveBoard(world, { ...board, members });
    return answer(call, {});
  });

  // The role given here is the one the link brings to the chat, which may differ from what the
  // caller has on the board, as an owner does.
  api.get('/api/boards/dialog/:id', (call) => {
    const { world, dialog } = requireDialogCall(call);
    const boards = world
      .table(boardsTable)
      .all()
      .flatMap(({ id, content: { title, color }, links }) =>
        links
          .filter(({ dialogId }) => dialogId === dialog.id)
          .map(({ role }) => ({ id, title, color, role })),
      );
    return answer<{ boards: ChatBoardLink[] }>(call, { boards });
  });

  api.put('/api/boards/:id/dialogs/:dialogId', async (call) => {
    const body = await readBody<Pick<ChatBoardLink, 'role'>>(call);
    const world = call.get('world');
    const userId = requireUserId(call);
    const board = requireOwner(world, call.req.param('id'), userId);
    // Owning the board is not enough: the owner must also belong to the chat it is linked to.
    const membership = requireMembership(world, idParam(call, 'dialogId'), userId);
    const { dialog } = membership;
    // The members of a board see each other; the readers of a channel do not.
    if (dialog.type === 'channel') throw new Refusal(400, 'Boards cannot be linked to a channel.');
    // Its title stands before everybody there.
    requireMayWrite(world, membership);
    const role = choiceField(body, 'role', ['editor', 'viewer']);
    // Linking the same chat again replaces its role instead of adding a second link.
    const others = board.links.filter(({ dialogId }) => dialogId !== dialog.id);
    saveBoard(world, { ...board, links: [...others, { dialogId: dialog.id, role }] });
    return answer(call, {});
  });

  api.delete('/api/boards/:id/dialogs/:dialogId', (call) => {
    const world = call.get('world');
    const board = requireOwner(world, call.req.param('id'), requireUserId(call));
    // Membership of the chat is not asked for, so an owner who has left it can still unlink it. A
    // link that is not there is no error; the answer is 204 too.
    const links = board.links.filter(({ dialogId }) => dialogId !== idParam(call, 'dialogId'));
    saveBoard(world, { ...board, links });
    return call.body(null, 204);
  });
}

export function addBoardsArea(api: Api): void {
  api.get('/api/boards', (call) => {
    const userId = requireUserId(call);
    const boards = boardsOf(call.get('world'), userId);
    return answer<{ boards: BoardSummary[] }>(call, {
      boards: boards.map((access) => toSummary(access, userId)),
    });
  });

  api.post('/api/boards', async (call) => {
    const body = await readBody<CreateBoardRequest>(call);
    const userId = requireUserId(call);
    const world = call.get('world');
    const template = choiceField(body, 'template', boardTemplates);
    // Both keys pass choiceField before they index the templates, so an unknown template or
    // language is refused instead of giving no lists.
    const lists = templateLists[template][choiceField(body, 'language', ['en', 'fa'])];
    const board = createBoard(world, userId, {
      title: filledField(body, 'title', 100),
      description: '',
      color: choiceField(body, 'color', boardColors),
      archived: false,
      lists: lists.map((title) => ({ id: randomUUID(), title, archived: false })),
      cards: [],
    });
    return answer<{ board: Board }>(call, {
      board: boardFor(world, { board, role: 'owner' }, userId),
    });
  });

  addSharingRoutes(api);
  addBoardPlanRoute(api);

  api.get('/api/boards/:id', (call) => {
    const { world, userId, ...access } = requireBoardCall(call);
    return answer<{ board: Board }>(call, { board: boardFor(world, access, userId) });
  });

  api.patch('/api/boards/:id', async (call) => {
    const { version, operation } = await readBody<ChangeBoardRequest>(call);
    const { world, userId, board, role } = requireBoardCall(call);
    // Rights come before the version: a viewer with an outdated board gets a 403, not a 409 that
    // invites another try.
    refuseChange({ board, role }, operation);
    requireVersion(board, version);
    // applyOperation edits what it is handed and may throw halfway. On a copy that does no harm:
    // when the second step of a plan fails, the first is dropped with the copy and the stored
    // board stays as it was.
    const content = structuredClone(board.content);
    // memberIds limits whom the operation may assign to those peopleOn finds for the board.
    const author = { userId, now: world.isoNow(), memberIds: peopleOn(world, board) };
    const lines = applyOperation(content, operation, author);
    // The role found before the change still holds for the answer, since operations touch the
    // content and never the members or links.
    const changed = changeBoard(world, board, content, userId, lines);
    return answer<{ board: Board }>(call, {
      board: boardFor(world, { board: changed, role }, userId),
    });
  });

  // Open to every role and on archived boards too, since refuseChange is not asked. No version is
  // needed either, because the content stays untouched.
  api.put('/api/boards/:id/star', async (call) => {
    const starred = switchField(await readBody<Pick<Board, 'starred'>>(call), 'starred');
    const { world, userId, board } = requireBoardCall(call);
    const others = board.starredBy.filter((id) => id !== userId);
    // The person's id was taken out first, so starring twice leaves one entry.
    const starredBy = starred ? [...others, userId] : others;
    world.table(boardsTable).set(board.id, { ...board, starredBy });
    return answer(call, {});
  });
}
