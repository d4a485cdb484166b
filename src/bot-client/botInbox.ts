import { type UseQueryResult, useQuery } from '@tanstack/react-query';
import type { BotInboxEntry } from '@/contract/bots';
import type { DialogSummary } from '@/contract/dialogs';
import { timeOf } from '@/lib/timeOf';
import { useAuthStore } from '@/session/authStore';
import { botsApi } from './botsApi';

/** Whoever changes a conversation with a bot invalidates it. */
export const botInboxQueryKey = (userId: number) => ['bot-inbox', userId];

export function useBotInbox(): UseQueryResult<{ conversations: BotInboxEntry[] }> {
  const userId = useAuthStore(({ user }) => user?.id ?? 0);
  return useQuery({
    queryKey: botInboxQueryKey(userId),
    queryFn: ({ signal }) => botsApi.inbox(signal),
    enabled: userId > 0,
    staleTime: 5000,
    refetchInterval: 10_000,
  });
}

export type InboxEntry =
  { kind: 'person'; dialog: DialogSummary } | { kind: 'bot'; bot: BotInboxEntry };

interface Place {
  entry: InboxEntry;
  isSaved: boolean;
  pinned: number;
  active: number;
  key: string;
}

function placeOf(entry: InboxEntry): Place {
  if (entry.kind === 'bot') {
    const { id, pinnedAt, activityAt } = entry.bot;
    const times = { pinned: timeOf(pinnedAt), active: timeOf(activityAt) };
    return { entry, isSaved: false, key: `b:${id}`, ...times };
  }
  const { dialogId, savedMessages, pinnedAt, lastMessage, createdAt } = entry.dialog;
  return {
    entry,
    isSaved: savedMessages,
    pinned: timeOf(pinnedAt),
    active: timeOf(lastMessage?.createdAt ?? createdAt),
    key: `d:${dialogId}`,
  };
}

// Made once: `localeCompare` looks its rules up anew for each pair.
const byText = new Intl.Collator();

/** People and bots in one order: Saved Messages, then what is pinned, then the latest. */
export function mergeInboxEntries(
  dialogs: readonly DialogSummary[],
  bots: readonly BotInboxEntry[],
): InboxEntry[] {
  const places = [
    ...dialogs.map((dialog) => placeOf({ kind: 'person', dialog })),
    ...bots.map((bot) => placeOf({ kind: 'bot', bot })),
  ];
  places.sort(
    (a, b) =>
      Number(b.isSaved) - Number(a.isSaved) ||
      b.pinned - a.pinned ||
      b.active - a.active ||
      byText.compare(a.key, b.key),
  );
  return places.map(({ entry }) => entry);
}

/** Names and handles as they are compared when people search: however they were typed. */
export function normalizeSearchText(text: string): string {
  return text
    .normalize('NFKC')
    .replace(/[\u064a\u0649]/g, '\u06cc')
    .replace(/\u0643/g, '\u06a9')
    .replace(/\u200c/g, '')
    .trim()
    .replace(/^@/, '')
    .toLocaleLowerCase();
}
