/*
 * Reads the conversations with bots and the bot directory, and changes how a conversation is kept.
 * The reads hand out one field of the answer, the change whatever the server answers.
 */
import { answerField } from '@/api/answerField';
import { apiGet, apiPatch } from '@/api/client';
import type { BotInboxEntry, BotSummary } from '@/contract/bots';

/** A published bot that everybody may talk to. */
export type BotDirectoryEntry = BotSummary;

export function getBotConversations(signal?: AbortSignal): Promise<BotInboxEntry[]> {
  return answerField(apiGet('/api/bots/conversations', { signal }), 'conversations');
}

export function searchBotDirectory(
  query: string,
  signal?: AbortSignal,
): Promise<BotDirectoryEntry[]> {
  // An & in the query stays part of it: a&b is sent as a%26b.
  const path = `/api/bots/directory?q=${encodeURIComponent(query)}`;
  return answerField(apiGet(path, { signal }), 'bots');
}

export function changeBotPreferences(
  handle: string,
  change: { pinned?: boolean; archived?: boolean },
): Promise<unknown> {
  return apiPatch(`/api/bots/talk/${encodeURIComponent(handle)}/preferences`, change);
}
