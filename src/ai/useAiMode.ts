import { keepPreviousData, useQuery } from '@tanstack/react-query';
import { aiBuildFlags } from '@/lib/buildSettings';
import { aiStatusQueryKey, getAiStatus } from './aiStatus';

const FRESH_FOR = 30_000;

export interface AiMode {
  /** The account may use AI at all. */
  proGranted: boolean;
  selected: 'online';
  effective: 'online';
  /** The server's AI may be used now. */
  online: boolean;
  onlineGranted: boolean;
  /** Not known yet: wait, and show nothing. */
  checkingGrant: boolean;
  /** Why nobody knows what the account may use; null as soon as the server has said it. */
  failure: Error | null;
}

export function useAiMode(): AiMode {
  const { data, error, isLoading } = useQuery({
    queryKey: aiStatusQueryKey,
    queryFn: ({ signal }) => getAiStatus(signal),
    staleTime: FRESH_FOR,
    refetchInterval: FRESH_FOR,
    refetchOnWindowFocus: true,
    retry: false,
    // Taking back consent drops the answer. Until the next one comes, what was open stays open.
    placeholderData: keepPreviousData,
  });
  const online = aiBuildFlags.legacyRemoteAi && data?.legacyRemoteGranted === true;
  return {
    proGranted: data?.proGranted === true,
    selected: 'online',
    effective: 'online',
    online,
    onlineGranted: online,
    checkingGrant: aiBuildFlags.legacyRemoteAi && isLoading,
    failure: data === undefined ? error : null,
  };
}
