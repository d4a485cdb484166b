/*
 * Creates the query cache that the app shares, with its defaults for age and retries. The narrowed
 * `invalidateQueries` makes the compiler reject keys that belong to a joint refresh function.
 */
import {
  type InvalidateOptions,
  type InvalidateQueryFilters,
  QueryClient,
} from '@tanstack/react-query';
import { isApiError } from './errors';
import type { Single, SingleKey } from './queryKeys';

interface SharedQueryClient extends QueryClient {
  invalidateQueries<const Filters extends InvalidateQueryFilters & { queryKey?: SingleKey }>(
    filters?: Filters & { queryKey?: Single<Filters['queryKey']> },
    options?: InvalidateOptions,
  ): Promise<void>;
}

export const queryClient: SharedQueryClient = new QueryClient({
  defaultOptions: {
    queries: {
      staleTime: 120_000,
      gcTime: 604_800_000,
      networkMode: 'offlineFirst',
      refetchOnWindowFocus: false,
      // `failures` is 0 at the first failure, so a query is tried three times at most, with pauses
      // of 1000 and 2000 ms.
      retry: (failures, error) => failures < 2 && (!isApiError(error) || error.isRetryable),
      retryDelay: (failures) => Math.min(1000 * 2 ** failures, 8000),
    },
    mutations: { retry: false },
  },
});
