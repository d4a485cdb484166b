import { type DehydratedState, dehydrate, type Query } from '@tanstack/react-query';
import { queryClient } from './queryClient';

/** First parts of the keys of what a start without network shows. The list of conversations is saved by itself. */
const savedQueries: ReadonlySet<unknown> = new Set([
  'dialog',
  'contacts',
  'folders',
  'profile',
  'preferences',
  'account-info',
  'wallpaper',
  'notifications',
]);

export function isSavedQuery({ state, queryKey }: Pick<Query, 'state' | 'queryKey'>): boolean {
  return state.status === 'success' && savedQueries.has(queryKey[0]);
}

export function queriesToSave(): DehydratedState {
  return dehydrate(queryClient, { shouldDehydrateQuery: isSavedQuery });
}
