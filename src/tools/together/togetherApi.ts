import { infiniteQueryOptions, queryOptions } from '@tanstack/react-query';
import { repeatIfLost } from '@/api/askAgain';
import { apiDelete, apiGet, apiPost, apiPut, type RequestOptions } from '@/api/client';
import { isApiError } from '@/api/errors';
import type {
  AgreementAnswer,
  CreateTogetherRequest,
  MemoryResponse,
  ReportedPosition,
  TogetherContext,
  TogetherItem,
  TogetherPage,
} from '@/contract/together';
import { currentUserId } from '@/session/authStore';

const ITEM_REFRESH = 10_000;
const LIST_REFRESH = 15_000;

/** The cookie may belong to another account by now, for which none of this was meant: the server refuses it then. */
function inOwnName(signal?: AbortSignal): RequestOptions {
  const headers = { 'x-osmire-expected-user': String(currentUserId() ?? 0) };
  return signal ? { headers, signal } : { headers };
}

const pathOf = (itemId: string) => `/api/together/${encodeURIComponent(itemId)}`;

export const togetherApi = {
  /** Items of every kind, the newest first. */
  list: (dialogId: number, signal?: AbortSignal, cursor?: string) => {
    const before = cursor ? `?before=${encodeURIComponent(cursor)}` : '';
    return apiGet<TogetherPage>(`/api/together/dialog/${dialogId}${before}`, inOwnName(signal));
  },

  context: (dialogId: number, signal?: AbortSignal) =>
    apiGet<TogetherContext>(`/api/together/dialog/${dialogId}/context`, inOwnName(signal)),

  create: (request: CreateTogetherRequest) =>
    repeatIfLost(() => apiPost<TogetherItem>('/api/together', request, inOwnName())),

  get: (itemId: string, signal?: AbortSignal) =>
    apiGet<TogetherItem>(pathOf(itemId), inOwnName(signal)),

  respond: (itemId: string, response: MemoryResponse | AgreementAnswer) =>
    repeatIfLost(() => apiPut<unknown>(`${pathOf(itemId)}/response`, response, inOwnName())),

  /** Deletes the private answer of this account. */
  withdraw: (itemId: string) =>
    repeatIfLost(() => apiDelete(`${pathOf(itemId)}/response`, undefined, inOwnName())),

  cancel: (itemId: string) =>
    repeatIfLost(() => apiPut(`${pathOf(itemId)}/cancel`, {}, inOwnName())),

  /** Hands the key of a message over that waits for nothing but this. */
  release: (itemId: string) =>
    repeatIfLost(() => apiPut<unknown>(`${pathOf(itemId)}/release`, {}, inOwnName())),

  location: (itemId: string, position: ReportedPosition) =>
    repeatIfLost(() =>
      apiPost<Pick<TogetherItem, 'status'>>(`${pathOf(itemId)}/location`, position, inOwnName()),
    ),
};

/** Each begins with its account: nobody sees what was loaded for another one. */
export const togetherListKey = (userId: number, dialogId: number) => ['together', userId, dialogId];
export const togetherItemsKey = (userId: number) => ['together-item', userId];
export const togetherOpenKey = (userId: number, itemId: string) => [
  'together-open',
  userId,
  itemId,
];

export const togetherListQuery = (userId: number, dialogId: number) =>
  infiniteQueryOptions({
    queryKey: togetherListKey(userId, dialogId),
    queryFn: ({ signal, pageParam }) => togetherApi.list(dialogId, signal, pageParam),
    initialPageParam: '',
    getNextPageParam: ({ nextBefore }) => nextBefore || undefined,
    refetchInterval: LIST_REFRESH,
    staleTime: 0,
  });

export const togetherItemQuery = (userId: number, itemId: string) =>
  queryOptions({
    queryKey: [...togetherItemsKey(userId), itemId],
    queryFn: ({ signal }) => togetherApi.get(itemId, signal),
    refetchInterval: ITEM_REFRESH,
    // Rows of a conversation come and go as it scrolls.
    staleTime: ITEM_REFRESH,
    retry: false,
  });

export const togetherRosterQuery = (userId: number, dialogId: number) =>
  queryOptions({
    queryKey: ['together-roster', userId, dialogId],
    queryFn: ({ signal }) => togetherApi.context(dialogId, signal),
    // Somebody may have joined, or asked a poll, a moment ago.
    staleTime: 0,
  });

/** Whether an item is gone. A broken connection says nothing about it. */
export const isUnavailable = (error: unknown): boolean => isApiError(error) && !error.isRetryable;

const closed: ReadonlySet<TogetherItem['status']> = new Set(['cancelled', 'rejected', 'deleted']);
/** Lists leave such items out, and their content is never opened. */
export const isClosed = ({ status }: TogetherItem): boolean => closed.has(status);
