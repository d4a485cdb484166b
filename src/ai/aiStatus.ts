import { apiGet } from '@/api/client';
import { queryKeys } from '@/api/queryKeys';
import type { AiStatus } from '@/contract/ai';

/** Whoever changes the own access to AI invalidates it. */
export const aiStatusQueryKey = queryKeys.aiStatus;

export function getAiStatus(signal?: AbortSignal): Promise<AiStatus> {
  return apiGet('/api/ai/status', { signal });
}
