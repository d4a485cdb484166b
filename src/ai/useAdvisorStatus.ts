import { useQuery } from '@tanstack/react-query';
import { apiGet } from '@/api/client';
import { queryKeys } from '@/api/queryKeys';
import type { AdvisorStatus } from '@/contract/ai';

/** What the service says that answers questions. */
export function useAdvisorStatus(isWanted = true) {
  return useQuery({
    queryKey: queryKeys.advisorStatus,
    queryFn: ({ signal }) => apiGet<AdvisorStatus>('/api/advisor/status', { signal }),
    enabled: isWanted,
    staleTime: 30_000,
    retry: false,
  });
}
