import type { BoardCard } from '@/contract/boards';
import { text } from '@/i18n/text';

/** What is saved together. Comments, links and the list change one at a time. */
type CardFields = Required<
  Omit<BoardCard, 'id' | 'listId' | 'comments' | 'attachments' | 'archived'>
>;

export const cardFields = (card: BoardCard): CardFields => ({
  title: card.title,
  description: card.description,
  labels: card.labels,
  assignees: card.assignees,
  dueDate: card.dueDate,
  checklist: card.checklist,
  dependencies: card.dependencies ?? [],
  cover: card.cover,
  completed: card.completed,
});

/** As the dialog calls them. */
export const fieldNames: Readonly<Record<keyof CardFields, string>> = {
  title: text('Card title'),
  description: text('Description'),
  labels: text('Labels'),
  assignees: text('Members'),
  dueDate: text('Due date'),
  checklist: text('Checklist'),
  dependencies: text('Depends on'),
  cover: text('Cover'),
  completed: text('Complete'),
};

/** Typed, but not added to the card yet. */
interface UnsentWords {
  item: string;
  linkName: string;
  address: string;
  comment: string;
}

export const noWords: UnsentWords = { item: '', linkName: '', address: '', comment: '' };

/** What every part of the dialog works with. */
export interface CardPartProps {
  fields: CardFields;
  change: (change: Partial<CardFields>) => void;
  editable: boolean;
}

export interface WordsProps {
  words: UnsentWords;
  changeWords: (change: (words: UnsentWords) => Partial<UnsentWords>) => void;
}

/** A row that goes would take the focus with it. */
export function focusNextRow(button: HTMLElement): void {
  const row = button.closest('li');
  const next = row?.nextElementSibling ?? row?.previousElementSibling;
  next?.querySelector<HTMLElement>('button:last-child')?.focus({ preventScroll: true });
}
