import { useQuery } from '@tanstack/react-query';
import { useAuthStore } from '@/session/authStore';
import { type BotDirectoryEntry, searchBotDirectory } from './botsApi';

const SHORTEST_SEARCH = 2;
const noBots: readonly BotDirectoryEntry[] = [];

/** The public bots for a text that somebody has stopped typing; `isOn` false asks nothing. */
export function useBotDirectory(search: string, isOn = true) {
  const userId = useAuthStore(({ user }) => user?.id ?? 0);
  const { data, isFetching } = useQuery({
    queryKey: ['bot-directory', userId, search],
    queryFn: ({ signal }) => searchBotDirectory(search, signal),
    enabled: isOn && userId > 0 && search.length >= SHORTEST_SEARCH,
    staleTime: 10_000,
    // A directory that is away would otherwise be "searched" for seconds.
    retry: false,
  });
  return { bots: data ?? noBots, isSearching: isFetching };
}
