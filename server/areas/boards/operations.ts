/*
 * Checks the operations sent for a board and carries them out on its content, in place.
 * applyOperation picks a handler by the operation's type; the handler finds its targets by id,
 * reads the sent fields through checking readers, and returns the line that tells of the change.
 * Input that does not fit is refused by throwing. The cards of all lists share one array, and
 * their order in it is also their order within each list.
 */
import { randomUUID } from 'node:crypto';
import {
  type BoardCard,
  type BoardColor,
  type BoardComment,
  type BoardList,
  boardColors,
  type CardChange,
  type ChecklistItem,
  labelColors,
} from '../../../src/contract/boards.ts';
import { isRecord } from '../../../src/lib/isRecord.ts';
import { choiceField, listField, switchField } from '../../fields.ts';
import { Refusal, textField } from '../../http.ts';

/**
 * Comments keep the id of their writer instead of a name, so the name has to be filled in before a
 * board is shown.
 */
type StoredComment = Omit<BoardComment, 'name'> & { userId: number };
type StoredCard = Omit<BoardCard, 'comments'> & { comments: StoredComment[] };

/** What operations change. */
export interface BoardContent {
  title: string;
  description: string;
  color: BoardColor;
  archived: boolean;
  lists: BoardList[];
  cards: StoredCard[];
}

interface Author {
  userId: number;
  now: string;
  /** Everybody who can open the board, and may be assigned. */
  memberIds: readonly number[];
}

type Fields = Record<string, unknown>;

/**
 * Returns never, so it can stand as the other branch of a `??` or a conditional without widening
 * the type of the result.
 */
function refuse(message: string): never {
  throw new Refusal(400, message);
}

/**
 * A text of nothing but spaces is refused, but the trimming is only for this test: the text is
 * returned as textField gave it.
 */
function filledText(fields: Fields, name: string, longest: number): string {
  const text = textField(fields, name, longest);
  return text.trim() === '' ? refuse(`The field ${name} is empty.`) : text;
}

/**
 * Gives the item itself and not a copy, so what a handler sets on it lands in the content. An id
 * that was not sent matches nothing and is refused like an unknown one.
 */
function findById<Item extends { id: string }>(items: Item[], id: unknown): Item {
  return items.find((item) => item.id === id) ?? refuse('This is not on the board.');
}

function moveBefore<Item extends { id: string }>(items: Item[], item: Item, beforeId: unknown) {
  // Without this, the item would be taken out, its own id would not be found any more, and it
  // would land at the end.
  if (item.id === beforeId) return;
  items.splice(items.indexOf(item), 1);
  // The place is looked up after the removal, because that shifts what follows: to move a before c
  // in a, b, c, the rest is b, c, the place is 1, and the result is b, a, c. A beforeId that is
  // missing or unknown means the end.
  const place = items.findIndex(({ id }) => id === beforeId);
  items.splice(place < 0 ? items.length : place, 0, item);
}

function readDate(value: unknown): string | null {
  if (value === null) return null;
  // The pattern demands a full date, because the comparison below would let shorter ones pass:
  // `2028-02` parses as the first of that month, whose ISO text begins with `2028-02`. Parsing and
  // printing both use UTC, so the server's time zone cannot shift the day.
  const isDate = typeof value === 'string' && /^\d{4}-\d\d-\d\d$/.test(value);
  const time = isDate ? Date.parse(value) : Number.NaN;
  // The 31st of a shorter month is a day of the next one, or none.
  const exists = !Number.isNaN(time) && new Date(time).toISOString().startsWith(value as string);
  return exists ? (value as string) : refuse('This date does not exist.');
}

function readChecklist(fields: Fields): ChecklistItem[] {
  const items = listField(fields, 'checklist', 100).map((item) => {
    if (!isRecord(item)) return refuse('The checklist is not valid.');
    return {
      id: filledText(item, 'id', 36),
      title: filledText(item, 'title', 300),
      done: switchField(item, 'done'),
    };
  });
  // The ids come from the sender, so they are checked for repeats: three items with two different
  // ids make a set of two, and the checklist is refused.
  const ids = new Set(items.map((item) => item.id));
  return ids.size === items.length ? items : refuse('The checklist names an item twice.');
}

/** The named ones of `known`, each once. What the card has already may stay, though it be gone from the board. */
function readReferences<Id>(
  fields: Fields,
  name: string,
  known: readonly Id[],
  present: readonly Id[],
): Id[] {
  // Repeats collapse and the order of first mention stays: 7, 7, 3 becomes 7, 3.
  const ids = [...new Set(listField(fields, name, 1000))] as Id[];
  const areKnown = ids.every((id) => known.includes(id) || present.includes(id));
  return areKnown ? ids : refuse(`The field ${name} names what is not on the board.`);
}

/** Only the fields that were sent. */
function readCardChange(
  content: BoardContent,
  fields: Fields,
  author: Author,
  card?: StoredCard,
): CardChange {
  // The card itself is left out, so it cannot depend on itself. For a new card there is no id to
  // leave out, and all cards qualify.
  const otherCards = content.cards.map(({ id }) => id).filter((id) => id !== card?.id);
  // These are functions so that only the readers of sent fields run; reading all at once would
  // refuse a change for fields it never named. The `-?` makes every field of CardChange need a
  // reader, so a new one does not compile until it has its own.
  const readers: { [Name in keyof CardChange]-?: () => CardChange[Name] } = {
    title: () => filledText(fields, 'title', 200),
    description: () => textField(fields, 'description', 12_000),
    labels: () => readReferences(fields, 'labels', labelColors, []),
    assignees: () => readReferences(fields, 'assignees', author.memberIds, card?.assignees ?? []),
    dueDate: () => readDate(fields.dueDate),
    checklist: () => readChecklist(fields),
    dependencies: () =>
      readReferences(fields, 'dependencies', otherCards, card?.dependencies ?? []),
    cover: () => (fields.cover === null ? null : choiceField(fields, 'cover', boardColors)),
    completed: () => switchField(fields, 'completed'),
    archived: () => switchField(fields, 'archived'),
  };
  // Undefined means not sent, while null counts as sent: a null dueDate clears the date, a missing
  // one leaves it alone. Names without a reader are ignored, so a sender cannot set listId or
  // comments this way.
  const sent = Object.entries(readers).filter(([name]) => fields[name] !== undefined);
  return Object.fromEntries(sent.map(([name, read]) => [name, read()]));
}

function addCard(content: BoardContent, fields: Fields, author: Author): string {
  const { id: listId } = findById(content.lists, fields.listId);
  const title = filledText(fields, 'title', 200);
  // Later entries win: the defaults first, then the fields that were sent, then the checked title.
  // All of it is read before the push, so a refused field leaves no half-made card behind.
  content.cards.push({
    id: randomUUID(),
    listId,
    description: '',
    labels: [],
    assignees: [],
    dueDate: null,
    checklist: [],
    dependencies: [],
    cover: null,
    completed: false,
    archived: false,
    comments: [],
    attachments: [],
    ...readCardChange(content, fields, author),
    title,
  });
  return `added “${title}”`;
}

function addAttachment(content: BoardContent, fields: Fields): string {
  const card = findById(content.cards, fields.id);
  const url = textField(fields, 'url', 2000);
  // Only http and https addresses with something after the slashes pass; `javascript:alert(1)`
  // does not.
  if (!/^https?:\/\/\S/i.test(url)) refuse('Only web addresses can be attached.');
  card.attachments.push({ id: randomUUID(), title: filledText(fields, 'title', 200), url });
  return `attached a link to “${card.title}”`;
}

/**
 * The keys are the type names a request may use, so adding a handler here opens it to requests at
 * once.
 */
const operations: Record<
  string,
  (content: BoardContent, fields: Fields, author: Author) => string
> = {
  addList(content, fields) {
    const title = filledText(fields, 'title', 100);
    content.lists.push({ id: randomUUID(), title, archived: false });
    return `added list “${title}”`;
  },
  updateList(content, fields) {
    const list = findById(content.lists, fields.id);
    if (fields.title !== undefined) list.title = filledText(fields, 'title', 100);
    if (fields.archived !== undefined) list.archived = switchField(fields, 'archived');
    return `updated list “${list.title}”`;
  },
  moveList(content, fields) {
    moveBefore(content.lists, findById(content.lists, fields.id), fields.beforeId);
    return 'reordered lists';
  },
  addCard,
  updateCard(content, fields, author) {
    const card = findById(content.cards, fields.id);
    // All sent fields are read before the first is assigned, so one bad field leaves the card as
    // it was. The card is passed along so that assignees and dependencies it already has stay
    // allowed.
    Object.assign(card, readCardChange(content, fields, author, card));
    return `updated “${card.title}”`;
  },
  moveCard(content, fields) {
    const card = findById(content.cards, fields.id);
    // Both the card and the list are found before either is used, so an unknown list does not
    // leave the card half moved.
    const list = findById(content.lists, fields.listId);
    card.listId = list.id;
    moveBefore(content.cards, card, fields.beforeId);
    return `moved “${card.title}” to “${list.title}”`;
  },
  comment(content, fields, { userId, now: createdAt }) {
    const card = findById(content.cards, fields.id);
    const text = filledText(fields, 'text', 3000);
    card.comments.push({ id: randomUUID(), userId, text, createdAt });
    return `commented on “${card.title}”`;
  },
  addAttachment,
  removeAttachment(content, fields) {
    const card = findById(content.cards, fields.id);
    const attachment = findById(card.attachments, fields.attachmentId);
    card.attachments.splice(card.attachments.indexOf(attachment), 1);
    return `removed an attachment from “${card.title}”`;
  },
  // Sets all three fields each time, where updateList and updateCard touch only those that were
  // sent.
  updateBoard(content, fields) {
    content.title = filledText(fields, 'title', 100);
    content.description = textField(fields, 'description', 2000);
    content.color = choiceField(fields, 'color', boardColors);
    return 'updated the board';
  },
  archiveBoard(content, fields) {
    content.archived = switchField(fields, 'archived');
    return 'updated the board';
  },
};

/**
 * A plan may hold these three alone. refuseChange sees only the outer type, applyPlan, so with
 * archiveBoard in this list an editor could archive a board, which is the owner's right. As
 * applyPlan is missing too, plans cannot be nested.
 */
const planned = ['addCard', 'moveCard', 'updateCard'];

/**
 * Changes the content and gives the lines that tell of it. It stops at the first thing that cannot be done: hand in
 * a copy, and keep it only when all went well.
 */
export function applyOperation(
  content: BoardContent,
  operation: unknown,
  author: Author,
): string[] {
  if (!isRecord(operation)) return refuse('This change is not known.');
  if (operation.type === 'applyPlan') {
    // The steps run in order on the same content, so each one sees what those before it did, and
    // each gives one line.
    return listField(operation, 'operations', 200).flatMap((step) => {
      const isPlanned = isRecord(step) && planned.includes(String(step.type));
      return isPlanned
        ? applyOperation(content, step, author)
        : refuse('This is no part of a plan.');
    });
  }
  const type = String(operation.type);
  // hasOwn keeps out names that every object inherits: `constructor` would otherwise find a
  // function and be called as a handler. A missing type becomes the text `undefined`, which is no
  // key and is refused as unknown.
  const apply = Object.hasOwn(operations, type) ? operations[type] : undefined;
  return [apply?.(content, operation, author) ?? refuse('This change is not known.')];
}
