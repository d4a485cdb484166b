import { queryClient } from '@/api/queryClient';
import { queryKeys } from '@/api/queryKeys';
import { botKeys } from './botsApi';

/** Wherever bots are listed, one has come, gone or changed. */
export function refreshBotLists(userId: number): void {
  const lists = [
    botKeys.list(userId),
    botKeys.profile(userId),
    botKeys.directory(userId),
    queryKeys.botInbox(userId),
  ];
  for (const queryKey of lists) void queryClient.invalidateQueries({ queryKey });
}
