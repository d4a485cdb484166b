/*
 * Counts only cards that are neither archived nor in an archived list. The unfinished ones are
 * sorted into overdue, blocked and unassigned, and one card may be in several of these. Due dates
 * are compared as text, so a card due today is not overdue.
 */
import type { Board, BoardCard } from '@/contract/boards';

interface BoardHealth {
  total: number;
  completed: number;
  overdue: BoardCard[];
  /** They wait for a card that is not done, or is gone. */
  blocked: BoardCard[];
  unassigned: BoardCard[];
}

/** `today` as YYYY-MM-DD. */
export function boardHealth({ lists, cards }: Board, today: string): BoardHealth {
  const shownLists = new Set(lists.filter(({ archived }) => !archived).map(({ id }) => id));
  const active = cards.filter(({ archived, listId }) => !archived && shownLists.has(listId));
  const open = active.filter(({ completed }) => !completed);
  // Looks at all cards, archived ones too, so that a finished dependency does not block others
  // once it is put away.
  const done = new Set(cards.filter(({ completed }) => completed).map(({ id }) => id));
  return {
    total: active.length,
    completed: active.length - open.length,
    overdue: open.filter(({ dueDate }) => dueDate !== null && dueDate < today),
    blocked: open.filter(({ dependencies = [] }) => dependencies.some((id) => !done.has(id))),
    unassigned: open.filter(({ assignees }) => assignees.length === 0),
  };
}

export function localDate(date: Date): string {
  // Months count from 0, hence the 1: month 4 and day 2 become 05 and 02. The padding makes
  // comparison as text follow the calendar.
  const parts = [date.getFullYear(), date.getMonth() + 1, date.getDate()];
  return parts.map((part) => String(part).padStart(2, '0')).join('-');
}
