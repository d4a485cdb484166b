/*
 * Puts boards into the draft: the board itself, then its cards with their lists, people, labels,
 * files, steps and comments, then the dependencies between cards, and last the activity. Whatever
 * is added is tied to a quote, made by a function that fills in the board's own fields.
 * Dependencies wait until the cards of a board are in, because a card may depend on one that comes
 * later. The generator pauses after each card and each entry of the activity.
 */
import type { BoardSnapshot, CardSnapshot } from '@/advisor/memory/sources/boardSnapshot';
import { text as marked } from '@/i18n/text';
import type { GraphDraft } from './graphDraft';
import type { MemoryEvidence } from './memoryGraph';

/**
 * The cut falls at the end of the joined text, so a long description or checklist pushes out the
 * last steps first.
 */
const CARD_TEXT = 2200;

interface CardContext {
  listTitle: string;
  assignees: string[];
}

/**
 * Empty parts turn into false, null or '' and are filtered out, so a card without labels has no
 * "Labels:" line.
 */
function cardText(card: CardSnapshot, { listTitle, assignees }: CardContext): string {
  const { title, description, completed, labels, dueDate, checklist } = card;
  return [
    title,
    description,
    `Status: ${completed ? 'Completed' : 'Open'}`,
    `List: ${listTitle}`,
    labels.length > 0 && `Labels: ${labels.join(', ')}`,
    dueDate && `Due: ${dueDate}`,
    assignees.length > 0 && `Assigned to: ${assignees.join(', ')}`,
    ...checklist.map((item) => `${item.done ? 'Done' : 'To do'}: ${item.title}`),
  ]
    .filter(Boolean)
    .join('\n')
    .slice(0, CARD_TEXT);
}

/** Quotes something of the board; it counts as written when the board was last changed, unless it says when. */
type Quote = (
  item: Pick<
    MemoryEvidence,
    'id' | 'sender' | 'text' | 'origin' | 'cardId' | 'dueAt' | 'isDone'
  > & {
    createdAt?: string;
  },
) => string;

/**
 * Gives the id of the task, or '' for a blank title. The draft drops edges with an empty end, so
 * the edges below need no check of their own.
 */
function addCard(
  draft: GraphDraft,
  boardId: string,
  card: CardSnapshot,
  context: CardContext,
  quote: Quote,
): string {
  const { id, title, description, dueDate, completed } = card;
  const { labels, attachments, checklist, comments } = card;
  // A due date that can't be parsed still shows in the quoted text, but gives neither `dueAt` nor
  // a date node.
  const isDated = dueDate !== null && !Number.isNaN(Date.parse(dueDate));
  const board = `board:${boardId}`;
  const cardId = `${boardId}:${id}`;
  // Only the day of the due date is kept: "2030-05-03T18:00:00Z" becomes
  // "2030-05-03T12:00:00.000Z".
  const evidenceId = quote({
    id: `board-card:${cardId}`,
    sender: marked('Board card'),
    text: cardText(card, context),
    origin: 'board_card',
    cardId: id,
    isDone: completed,
    ...(isDated && { dueAt: `${dueDate.slice(0, 10)}T12:00:00.000Z` }),
  });
  const source = { evidenceId };
  // The explicit id keeps two cards of the same title apart. Lists, labels, people and steps have
  // none, so equal names share a node, even across boards.
  const task = draft.node('task', title, source, `task:board-card:${cardId}`);
  draft.edge(board, task, 'has task');
  const list = draft.node('topic', context.listTitle, source);
  draft.edge(board, list, 'has list');
  draft.edge(list, task, 'contains');
  if (isDated) {
    draft.edge(task, draft.node('date', dueDate.slice(0, 10), source), 'due');
  }
  for (const name of context.assignees) {
    draft.edge(draft.node('person', name, source), task, 'assigned');
  }
  for (const label of labels) draft.edge(task, draft.node('topic', label, source), 'labeled');
  for (const name of attachments) draft.edge(task, draft.node('file', name, source), 'contains');
  for (const item of checklist) {
    // Steps that are done stay in the quoted text only.
    if (!item.done) draft.edge(task, draft.node('task', item.title, source), 'has step');
  }
  draft.linkMentionedEntities(`${title} ${description}`, task, source);

  for (const [place, { name, text, createdAt }] of comments.entries()) {
    const comment = {
      evidenceId: quote({
        id: `board-comment:${cardId}:${place}`,
        sender: name,
        text,
        createdAt,
        origin: 'board_comment',
        cardId: id,
      }),
    };
    // Makes no second task: under the known id, the call adds the comment to the task's evidence
    // and raises its weight.
    if (task !== '') draft.node('task', title, comment, task);
    draft.edge(draft.node('person', name, comment), task, 'commented');
    draft.linkMentionedEntities(text, task, comment);
  }
  return task;
}

export function* addBoards(
  draft: GraphDraft,
  boards: readonly BoardSnapshot[],
): Generator<void, void> {
  for (const snapshot of boards) {
    const { id: boardId, title, description, updatedAt, lists, members, cards } = snapshot;
    // `createdAt` must come after the spread. A comment without a time passes it as undefined,
    // which would otherwise overwrite the fallback to `updatedAt`.
    const quote: Quote = (item) =>
      draft.quote({
        dialogId: null,
        dialog: title,
        messageId: null,
        boardId,
        ...item,
        createdAt: item.createdAt ?? updatedAt,
      });
    // Serves as the id of both the node and its evidence; the draft keeps those in separate maps.
    const board = `board:${boardId}`;
    const evidenceId = quote({
      id: board,
      sender: marked('Board'),
      text: [title, description].filter(Boolean).join(' — '),
      origin: 'board',
    });
    draft.node('board', title, { evidenceId }, board);
    draft.linkMentionedEntities(description, board, { evidenceId });

    const listTitles = new Map(lists.map((list) => [list.id, list.title]));
    const names = new Map(members.map((member) => [member.id, member.name]));
    const tasks = new Map<string, string>();
    for (const card of cards) {
      // A list that is unknown or has no title is called "Board"; assignees who are not among the
      // members, or have no name, are left out.
      const context = {
        listTitle: listTitles.get(card.listId) || 'Board',
        assignees: card.assignees.flatMap((id) => names.get(id) || []),
      };
      tasks.set(card.id, addCard(draft, boardId, card, context, quote));
      yield;
    }
    // The edge runs from the waiting card to the one it needs. A dependency that is not among
    // these cards becomes '' and is dropped by `edge`.
    for (const { id, dependencies } of cards) {
      for (const dependency of dependencies) {
        draft.edge(tasks.get(id) ?? '', tasks.get(dependency) ?? '', 'depends on');
      }
    }
    for (const [place, { name, text, createdAt }] of snapshot.activity.entries()) {
      const source = {
        evidenceId: quote({
          id: `board-activity:${boardId}:${place}`,
          sender: name,
          text,
          createdAt,
          origin: 'board_activity',
        }),
      };
      // Adds the entry to the board's evidence, as the node exists already.
      draft.node('board', title, source, board);
      draft.edge(draft.node('person', name, source), board, 'updated');
      draft.linkMentionedEntities(text, board, source);
      yield;
    }
  }
}
