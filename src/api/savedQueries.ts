import { type DehydratedState, dehydrate, type Query } from '@tanstack/react-query';
import { queryClient } from './queryClient';

/** First parts of the keys of what a start without network shows. */
const savedQueries: ReadonlySet<unknown> = new Set([
  'dialogs',
  'dialog',
  'contacts',
  'folders',
  'profile',
  'preferences',
  'account-info',
  'wallpaper',
  'notifications',
]);

export function queriesToSave(): DehydratedState {
  return dehydrate(queryClient, {
    shouldDehydrateQuery: ({ state, queryKey }: Query) =>
      state.status === 'success' && savedQueries.has(queryKey[0]),
  });
}
