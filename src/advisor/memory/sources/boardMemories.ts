/*
 * Loads the boards of the signed-in person and reduces each to a trimmed, size-limited snapshot.
 * The list request tells which boards exist; a board is fetched in full when its time or role
 * differs from the known snapshot, and otherwise the known object is handed on. Fetches run in a
 * small pool, and cancellation is checked before each one and again at the end.
 */
import { askAgain } from '@/api/askAgain';
import { isApiError } from '@/api/errors';
import type { Board } from '@/contract/boards';
import { isPositiveId } from '@/lib/ids';
import { boardsApi } from '@/tools/boards/boardsApi';
import type { BoardSnapshot, SnapshotNote } from './boardSnapshot';
import { cancelled } from './conversationHistory';
import { inPool } from './inPool';

/**
 * Trims before it cuts, so spaces at the start do not use up the length; null and undefined become
 * an empty string.
 */
const cut = (value: string | null | undefined, length: number) =>
  (value ?? '').trim().slice(0, length);

const noteOf = ({ name, text, createdAt }: SnapshotNote): SnapshotNote => ({
  name: cut(name, 100),
  text: cut(text, 800),
  createdAt: cut(createdAt, 64),
});

function snapshotBoard(board: Board): BoardSnapshot {
  const lists = board.lists
    .filter(({ archived }) => !archived)
    .map(({ id, title }) => ({ id: cut(id, 80), title: cut(title, 120) }));
  // Cards in archived lists are dropped with their lists. List ids are cut to 80 on both sides of
  // this comparison; with different lengths, a long id would lose its cards.
  const listIds = new Set(lists.map(({ id }) => id));
  const cards = board.cards.filter(
    ({ archived, listId }) => !archived && listIds.has(cut(listId, 80)),
  );
  return {
    id: cut(board.id, 80),
    title: cut(board.title, 200),
    description: cut(board.description, 1200),
    updatedAt: cut(board.updatedAt, 64),
    role: board.role,
    lists,
    members: board.members.map(({ id, name, username }) => ({
      id,
      name: cut(name || username, 100),
    })),
    activity: board.activity.map(noteOf),
    cards: cards.map((card) => ({
      id: cut(card.id, 80),
      listId: cut(card.listId, 80),
      title: cut(card.title, 200),
      description: cut(card.description, 1200),
      labels: card.labels.map((label) => cut(label, 60)),
      completed: card.completed,
      dueDate: card.dueDate,
      assignees: card.assignees.filter(isPositiveId),
      checklist: card.checklist.map(({ title, done }) => ({ title: cut(title, 200), done })),
      dependencies: (card.dependencies ?? []).map((id) => cut(id, 80)),
      attachments: card.attachments.map(({ title }) => cut(title, 200)),
      comments: card.comments.map(noteOf),
    })),
  };
}

const BOARDS_AT_ONCE = 4;

async function loadBoard(boardId: string, signal: AbortSignal): Promise<BoardSnapshot | null> {
  try {
    const { board } = await askAgain(() => boardsApi.get(boardId, signal));
    return board.archived || board.id !== boardId ? null : snapshotBoard(board);
  } catch (error) {
    // Gone, or no longer shared: it is no longer remembered either.
    if (isApiError(error) && (error.status === 403 || error.status === 404)) return null;
    throw error;
  }
}

/** The boards of this person as they are now. Those that have not changed stay the same objects. */
export async function loadBoardSnapshots(
  known: readonly BoardSnapshot[],
  signal: AbortSignal,
): Promise<BoardSnapshot[]> {
  const throwIfCancelled = () => {
    if (signal.aborted) throw cancelled();
  };
  try {
    const { boards } = await askAgain(() => boardsApi.list(signal));
    const listed = boards.filter(({ archived }) => !archived);
    throwIfCancelled();
    const before = new Map(known.map((board) => [board.id, board]));
    const loaded: (BoardSnapshot | null)[] = [];
    // Results are stored by place, since loads may finish in another order than the list has.
    await inPool(BOARDS_AT_ONCE, listed, async ({ id, updatedAt, role }, place) => {
      throwIfCancelled();
      const kept = before.get(id);
      // A changed role also counts, because the snapshot stores it.
      const isUnchanged = kept?.updatedAt === updatedAt && kept.role === role;
      loaded[place] = isUnchanged ? kept : await loadBoard(id, signal);
    });
    return loaded.filter((board) => board !== null);
  } finally {
    // Runs after a failure too: once the signal is aborted, the caller gets the cancellation
    // instead of whatever error the request ended with.
    throwIfCancelled();
  }
}
