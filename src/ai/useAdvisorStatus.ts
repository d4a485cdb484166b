import { queryOptions, useQuery } from '@tanstack/react-query';
import { apiGet } from '@/api/client';
import { isApiError } from '@/api/errors';
import { queryClient } from '@/api/queryClient';
import { queryKeys } from '@/api/queryKeys';
import type { AdvisorStatus } from '@/contract/ai';

const advisorStatusQuery = () =>
  queryOptions({
    queryKey: queryKeys.advisorStatus,
    queryFn: ({ signal }) => apiGet<AdvisorStatus>('/api/advisor/status', { signal }),
    staleTime: 30_000,
    retry: false,
  });

/** What the service says that answers questions. */
export const useAdvisorStatus = (isWanted = true) =>
  useQuery({ ...advisorStatusQuery(), enabled: isWanted });

/** The same, asked anew; null when the server has no answer. Fails without a connection. */
export const fetchAdvisorStatus = (): Promise<AdvisorStatus | null> =>
  queryClient.fetchQuery({ ...advisorStatusQuery(), staleTime: 0 }).catch((error: unknown) => {
    if (isApiError(error) && error.code === 'OFFLINE') throw error;
    return null;
  });

/** Whether the service may read conversations. */
export function hasConversationAccess(status: AdvisorStatus): boolean {
  const { conversationAccessEnabled, e2eeExportEnabled, legacyRemoteGranted } = status;
  return conversationAccessEnabled ?? (e2eeExportEnabled && legacyRemoteGranted);
}
