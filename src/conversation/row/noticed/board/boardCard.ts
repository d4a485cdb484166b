/*
 * Makes a board card from a chat message and remembers on the device where it went. The
 * description ends in a source line, by which boardHasSourceCard knows the card again.
 * addMessageCard builds the operation and addOnce checks it against the board as it is now; only
 * after that succeeds are the destination and the sent mark stored, for the next review and for
 * the chip.
 */
import { isApiError } from '@/api/errors';
import type { BoardCard, BoardLabel, BoardOperation } from '@/contract/boards';
import { formatDateTime } from '@/i18n/dates';
import { primaryHost } from '@/lib/buildSettings';
import { isRecord } from '@/lib/isRecord';
import { safeStorage } from '@/lib/storage';
import { cutText } from '@/lib/texts';
import { boardChanged } from '@/tools/boards/boardChanged';
import { canEdit } from '@/tools/boards/boardRecords';
import { boardsApi } from '@/tools/boards/boardsApi';
import type { BoardAction } from './boardAction';

/** The card that a message becomes, and how a board knows it again. */

const LONGEST_QUOTE = 4000;

export interface SourceMessage {
  dialogId: number;
  messageId: number;
  text: string;
  sender: string;
  createdAt: string;
}

/**
 * The link is also the card's identity. Cards already on a board are no longer recognised if its
 * form or host changes.
 */
const messageSourceLink = (dialogId: number, messageId: number) =>
  `https://${primaryHost || location.host}/chat/${dialogId}?message=${messageId}`;

/**
 * Only the quote is cut, so a long message cannot push out the source line.
 */
function boardCardDescription(message: SourceMessage, kind: BoardAction['kind']): string {
  const { dialogId, messageId, text, sender, createdAt } = message;
  return [
    `From Osmire chat · ${kind}`,
    `${sender} · ${createdAt}`,
    '',
    cutText(text.trim(), LONGEST_QUOTE),
    '',
    `Source: ${messageSourceLink(dialogId, messageId)}`,
  ].join('\n');
}

/**
 * Whole lines are compared, so message 12 is not found in the link of message 123. Archived cards
 * do not count, which lets the message be added again.
 */
export function boardHasSourceCard(
  cards: readonly Pick<BoardCard, 'archived' | 'description'>[],
  dialogId: number,
  messageId: number,
): boolean {
  const source = `Source: ${messageSourceLink(dialogId, messageId)}`;
  return cards.some(
    ({ archived, description }) =>
      !archived && description.split('\n').some((line) => line.trim() === source),
  );
}

/** The text itself when it is no time. */
export const formatSourceTime = (iso: string) =>
  Number.isNaN(Date.parse(iso)) ? iso : formatDateTime(iso);

interface WorkspaceDestination {
  boardId: string;
  listId: string;
}

const destinationKey = (userId: number) => `osmire.workspace.destination.${userId}`;

/** The list that got the last card. */
export function readWorkspaceDestination(userId: number): WorkspaceDestination | null {
  try {
    // A missing entry is read as JSON null and broken JSON ends in the catch, so both mean that
    // there is no destination.
    const stored: unknown = JSON.parse(safeStorage.get(destinationKey(userId)) ?? 'null');
    if (!isRecord(stored)) return null;
    const { boardId, listId } = stored;
    return typeof boardId === 'string' && typeof listId === 'string' ? { boardId, listId } : null;
  } catch {
    return null;
  }
}

export const chipKey = (
  state: 'sent' | 'dismissed',
  userId: number,
  { dialogId, messageId }: Pick<SourceMessage, 'dialogId' | 'messageId'>,
) => `osmire.workspace.${state}.${userId}.${dialogId}.${messageId}`;

/** The board or its list can no longer take a card. */
export class UnusableDestinationError extends Error {
  override readonly name = 'UnusableDestinationError';
}

const labels: Readonly<Record<BoardAction['kind'], BoardLabel[]>> = {
  deadline: ['orange'],
  task: ['green'],
  decision: [],
};

interface CardDetails {
  kind: BoardAction['kind'];
  title: string;
  /** YYYY-MM-DD, or empty. */
  dueDate: string;
}

async function addOnce(
  { boardId, listId }: WorkspaceDestination,
  operation: BoardOperation,
  source: SourceMessage,
): Promise<void> {
  // The board is read on every attempt, because both the check for the card and the version sent
  // with the update must be current.
  const { board } = await boardsApi.get(boardId);
  const list = board.lists.find(({ id }) => id === listId);
  if (!canEdit(board) || list === undefined || list.archived) throw new UnusableDestinationError();
  // Another device, or somebody else, may have added it meanwhile.
  if (boardHasSourceCard(board.cards, source.dialogId, source.messageId)) return;
  await boardsApi.update(boardId, board.version, operation);
}

/** Puts a message on a board, once, whoever else is changing that board. */
export async function addMessageCard(
  userId: number,
  destination: WorkspaceDestination,
  { kind, title, dueDate }: CardDetails,
  source: SourceMessage,
): Promise<void> {
  const { boardId, listId } = destination;
  // An empty dueDate leaves the field out, as spreading false adds nothing.
  const operation: BoardOperation = {
    type: 'addCard',
    listId,
    title: title.trim(),
    description: boardCardDescription(source, kind),
    ...(dueDate !== '' && { dueDate }),
    labels: labels[kind],
  };
  // After a 409 the second attempt reads the board again and either finds the card that somebody
  // else added or adds it to the newer version. A second 409 goes to the caller.
  try {
    await addOnce(destination, operation, source);
  } catch (error) {
    if (!isApiError(error) || error.status !== 409) throw error;
    await addOnce(destination, operation, source);
  }
  // This is reached too when the card was there already, so the chip then shows it as saved.
  safeStorage.set(destinationKey(userId), JSON.stringify({ boardId, listId }));
  safeStorage.set(chipKey('sent', userId, source), boardId);
  void boardChanged(userId, boardId);
}
