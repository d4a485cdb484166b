import { QueryClient } from '@tanstack/react-query';
import { isApiError } from './errors';

export const queryClient = new QueryClient({
  defaultOptions: {
    queries: {
      staleTime: 120_000,
      gcTime: 604_800_000,
      networkMode: 'offlineFirst',
      refetchOnWindowFocus: false,
      retry: (failures, error) => failures < 2 && (!isApiError(error) || error.isRetryable),
      retryDelay: (failures) => Math.min(1000 * 2 ** failures, 8000),
    },
    mutations: { retry: false },
  },
});
