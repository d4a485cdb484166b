import { answerField } from '@/api/answerField';
import { repeatIfLost } from '@/api/askAgain';
import { apiGet, apiPatch } from '@/api/client';
import { ApiError } from '@/api/errors';
import { isPathId } from '@/api/isPathId';
import type { BotInboxEntry, BotSummary } from '@/contract/bots';

/** A published bot that everybody may talk to. */
export type BotDirectoryEntry = BotSummary;

const missingBot = () =>
  new ApiError(404, { code: 'BOT_NOT_FOUND', error: 'This bot is unavailable.' });

/** An id as part of a path. One that would lead the request elsewhere belongs to no bot. */
export function botPathPart(id: string): string {
  if (!isPathId(id)) throw missingBot();
  return id;
}

/** Where the conversation with a bot is asked for. */
export function talkPath(handle: string): string {
  // Encoded or not, these are steps up in a path.
  if (['', '.', '..'].includes(handle)) throw missingBot();
  return `/api/bots/talk/${encodeURIComponent(handle)}`;
}

export function getBotConversations(signal?: AbortSignal): Promise<BotInboxEntry[]> {
  return answerField(apiGet('/api/bots/conversations', { signal }), 'conversations');
}

export function searchBotDirectory(
  query: string,
  signal?: AbortSignal,
): Promise<BotDirectoryEntry[]> {
  const path = `/api/bots/directory?q=${encodeURIComponent(query)}`;
  return answerField(apiGet(path, { signal }), 'bots');
}

export async function changeBotPreferences(
  handle: string,
  change: { pinned?: boolean; archived?: boolean },
): Promise<void> {
  await repeatIfLost(() => apiPatch(`${talkPath(handle)}/preferences`, change));
}
