/*
 * Turns a plan's operations and field values into text for the review. Ids are looked up on the
 * board and replaced by titles or names, so the wording depends on the board as it is now.
 */
import type { Board, BoardOperation, ChecklistItem } from '@/contract/boards';
import { getLanguage, translate } from '@/i18n/translate';

/**
 * These characters isolate a title's direction, so that it cannot reorder the arrow or the words
 * around it. A card or list that is not found gives an empty title.
 */
const isolated = (title = '') => `\u2068${title}\u2069`;

/** No browser mirrors an arrow in a text. */
export const arrowOnwards = () => (getLanguage() === 'fa' ? '←' : '→');

/** What a proposed change does, in one line. */
export function describeOperation({ cards, lists }: Board, operation: BoardOperation): string {
  const listTitle = (listId: string) => isolated(lists.find(({ id }) => id === listId)?.title);
  const cardTitle = (cardId: string) => isolated(cards.find(({ id }) => id === cardId)?.title);
  if (operation.type === 'addCard') {
    const { title, listId } = operation;
    return `${translate('Add card')}: ${isolated(title)} ${arrowOnwards()} ${listTitle(listId)}`;
  }
  if (operation.type === 'moveCard') {
    return `${cardTitle(operation.id)} ${arrowOnwards()} ${listTitle(operation.listId)}`;
  }
  return `${translate('Update')}: ${cardTitle('id' in operation ? operation.id : '')}`;
}

function formatItem({ cards, members }: Board, field: string, item: unknown): string {
  if (field === 'assignees') {
    const member = members.find(({ id }) => id === item);
    // An empty name falls through to the username as well, and a member who is not found is shown
    // by id.
    return member?.name || member?.username || String(item);
  }
  if (field === 'dependencies') return cards.find(({ id }) => id === item)?.title ?? String(item);
  if (field === 'checklist') {
    const { done, title } = item as ChecklistItem;
    return `${done ? '✓' : '○'} ${title}`;
  }
  return String(item);
}

/** The value of a card's field, as people read it. */
export function formatPlanValue(board: Board, field: string, value: unknown): string {
  if (Array.isArray(value)) {
    const items = value.map((item) => formatItem(board, field, item));
    // An empty list joins to an empty string and so becomes the dash. Checklist items get a line
    // each.
    return items.join(field === 'checklist' ? '\n' : ', ') || '—';
  }
  if (typeof value === 'boolean') return translate(value ? 'Yes' : 'No');
  // Only absent or empty values become a dash; a 0 is still shown as 0.
  return value === undefined || value === null || value === '' ? '—' : String(value);
}
