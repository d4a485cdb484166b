import { queryClient } from '@/api/queryClient';
import { botKeys } from '@/bots/botsApi';
import { refreshBotLists } from '@/bots/refreshBotLists';
import type { BotDetail } from '@/contract/bots';
import { isSignedIn } from '@/session/session';

/** Tells the rest of the app what has become of a bot. */
export function refreshBotCaches(userId: number, bot: BotDetail): void {
  if (!isSignedIn(userId)) return;
  queryClient.setQueryData<BotDetail>(botKeys.detail(userId, bot.id), (known) =>
    known && known.draftVersion > bot.draftVersion ? known : bot,
  );
  refreshBotLists(userId);
}
