/*
 * Turns the chosen source into ids that the advisor may read, or throws one of the selection
 * problems. A second function compares two results as sets, so another order or a repeated id
 * makes no difference.
 */
import type { DialogSummary } from '@/contract/dialogs';
import { isPositiveId } from '@/lib/ids';
import { selectionProblems } from './selectionProblems';

/** `saved_only`, `all`, `groups`, or the id of one conversation. */
export type ContextSource = string;

const MOST_CONVERSATIONS = 200;

/** The conversations that the advisor may read, in the order of the list, which changes all the time. */
export function resolveAdvisorScope(
  dialogs: readonly DialogSummary[],
  savedDialogId: number,
  source: ContextSource,
  isPermitted: (dialogId: number) => boolean,
): number[] {
  const listed = new Set([savedDialogId, ...dialogs.map(({ dialogId }) => dialogId)]);
  const chosen = () => {
    if (source === 'saved_only') return [savedDialogId];
    if (source === 'all') return [...listed];
    if (source === 'groups') {
      const groups = dialogs.filter(({ type }) => type === 'group');
      return [...new Set(groups.map(({ dialogId }) => dialogId))];
    }
    return listed.has(Number(source)) ? [Number(source)] : [];
  };
  const ids = chosen().filter(isPositiveId);
  // One id without permission rejects the whole selection. An empty choice passes here, since
  // `every` holds for an empty list, and gets its own error below.
  if (!ids.every(isPermitted)) throw new Error(selectionProblems.closed);
  if (ids.length === 0) throw new Error(selectionProblems.empty);
  // Saved Messages do not count: with them, 200 others pass as 201 ids, while 201 others fail.
  if (ids.filter((id) => id !== savedDialogId).length > MOST_CONVERSATIONS) {
    throw new Error(selectionProblems.tooMany);
  }
  return ids;
}

export function isSameScope(a: readonly number[], b: readonly number[]): boolean {
  const known = new Set(a);
  return known.size === new Set(b).size && b.every((id) => known.has(id));
}
