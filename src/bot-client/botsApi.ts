import { apiGet, apiPatch } from '@/api/client';
import type { BotInboxEntry, BotSummary } from '@/contract/bots';

const talkPath = (handle: string) => `/api/bots/talk/${encodeURIComponent(handle)}`;

/** The one way to the bots of the server. */
export const botsApi = {
  directory: (query: string, signal?: AbortSignal): Promise<{ bots: BotSummary[] }> =>
    apiGet(`/api/bots/directory?q=${encodeURIComponent(query)}`, { signal }),

  /** The bot conversations of the account. */
  inbox: (signal?: AbortSignal): Promise<{ conversations: BotInboxEntry[] }> =>
    apiGet('/api/bots/conversations', { signal }),

  preferences: (
    handle: string,
    changes: { pinned?: boolean; archived?: boolean },
  ): Promise<unknown> => apiPatch(`${talkPath(handle)}/preferences`, changes),
};

/** Where a bot is talked to in the app. */
export const botTalkRoute = (handle: string) => `/chat/bots/talk/${encodeURIComponent(handle)}`;
