/*
 * Offers bots from the directory below the inbox while somebody searches. useBotDiscovery waits
 * until the typed text rests, asks searchBotDirectory about it and drops the bots that the inbox
 * already has; BotDiscovery draws what is left, or a spinner. The hook stands apart from the
 * drawing so that its caller can use the result too, as InboxRegion does before it says that
 * nothing matches.
 */
import { useQuery } from '@tanstack/react-query';
import { useEffect, useState } from 'react';
import { useNavigate } from 'react-router';
import { BotResultRow } from '@/chat-list/new-conversation/BotResultRow';
import type { BotInboxEntry } from '@/contract/bots';
import { translate } from '@/i18n/translate';
import { botPath } from '@/messaging/bots/botInbox';
import { type BotDirectoryEntry, searchBotDirectory } from '@/messaging/bots/botInboxApi';
import { useAuthStore } from '@/session/authStore';
import { Spinner } from '@/ui/controls/Spinner';

const SETTLE_MS = 250;
const SHORTEST = 2;

/**
 * Each change clears the timer of the one before, so "he", "hel" and "help" typed within 250 ms of
 * each other yield just "help". The first value counts as settled at once.
 */
function useSettled(value: string): string {
  const [settled, setSettled] = useState(value);
  useEffect(() => {
    const timer = setTimeout(setSettled, SETTLE_MS, value);
    return () => clearTimeout(timer);
  }, [value]);
  return settled;
}

/**
 * One shared array, so that an empty result stays the same object from render to render.
 */
const none: readonly BotDirectoryEntry[] = [];

/** Looks for bots that somebody does not talk to yet; without a network it finds none, and says nothing. */
export function useBotDiscovery(
  search: string,
  known: readonly BotInboxEntry[],
  { isOffered, unreadOnly }: { isOffered: boolean; unreadOnly: boolean },
) {
  const userId = useAuthStore(({ user }) => user?.id ?? 0);
  const typed = search.trim();
  const settled = useSettled(typed);
  const isLongEnough = settled.length >= SHORTEST;
  const { data, isFetching } = useQuery({
    queryKey: ['bot-directory', userId, settled],
    queryFn: ({ signal }) => searchBotDirectory(settled, signal),
    enabled: userId > 0 && isOffered && isLongEnough,
    staleTime: 10_000,
    gcTime: 60_000,
    // The directory is an extra: nobody waits for its second try.
    retry: false,
  });
  // Until the pause is over, settled still holds the former text; comparing it with typed hides
  // results that belong to that text.
  const isShown = isOffered && !unreadOnly && settled === typed && isLongEnough;
  const found =
    isShown && data ? data.filter(({ id }) => known.every((bot) => bot.id !== id)) : none;
  return { found, isSearching: isFetching && isLongEnough };
}

export function BotDiscovery({ found, isSearching }: ReturnType<typeof useBotDiscovery>) {
  const navigate = useNavigate();
  return (
    <>
      {isSearching && (
        <div className="grid place-items-center p-4">
          <Spinner label={translate('Searching bots…')} />
        </div>
      )}
      {found.length > 0 && (
        <section>
          <h2 className="section-title px-2.5">{translate('Discover bots')}</h2>
          {found.map((bot) => (
            <BotResultRow
              key={bot.id}
              bot={bot}
              // As large as those in the rows above.
              size={50}
              onSelect={() => navigate(botPath(bot.handle))}
            />
          ))}
        </section>
      )}
    </>
  );
}
