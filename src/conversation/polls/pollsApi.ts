import { queryOptions } from '@tanstack/react-query';
import { repeatIfLost } from '@/api/askAgain';
import { apiDelete, apiGet, apiPost, apiPut } from '@/api/client';
import type { CreatePollRequest, PollRecord } from '@/contract/polls';

const pathOf = (pollId: string) => `/api/polls/${encodeURIComponent(pollId)}`;

/** Votes and their number. Question and choices are in the encrypted message and nowhere else. */
export const pollsApi = {
  /** The message that is sent with the same operation id becomes the poll's. */
  create: (dialogId: number, operationId: string, optionCount: number) => {
    const request: CreatePollRequest = { dialogId, operationId, optionCount };
    return repeatIfLost(() => apiPost<PollRecord>('/api/polls', request));
  },

  /** Only as long as no message carries the poll. */
  discard: (pollId: string) => apiDelete<unknown>(`${pathOf(pollId)}/draft`),

  get: (pollId: string, signal?: AbortSignal) => apiGet<PollRecord>(pathOf(pollId), { signal }),

  vote: (pollId: string, optionIndex: number) =>
    repeatIfLost(() => apiPut<PollRecord>(`${pathOf(pollId)}/vote`, { optionIndex })),

  removeVote: (pollId: string) =>
    repeatIfLost(() => apiDelete<PollRecord>(`${pathOf(pollId)}/vote`)),

  close: (pollId: string) => repeatIfLost(() => apiPut<PollRecord>(`${pathOf(pollId)}/close`, {})),
};

export const pollQuery = (pollId: string) =>
  queryOptions({
    queryKey: ['chat-poll', pollId],
    queryFn: ({ signal }) => pollsApi.get(pollId, signal),
    staleTime: 2000,
    refetchInterval: 5000,
    retry: false,
  });
