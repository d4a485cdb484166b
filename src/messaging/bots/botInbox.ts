import { queryOptions, useQuery } from '@tanstack/react-query';
import { queryKeys } from '@/api/queryKeys';
import type { BotInboxEntry } from '@/contract/bots';
import type { DialogSummary } from '@/contract/dialogs';
import { timeOf } from '@/lib/timeOf';
import { timesOf } from '@/messaging/store/sortDialogs';
import { useAuthStore } from '@/session/authStore';
import { getBotConversations } from './botInboxApi';

/** A row of the conversation list. */
export type InboxEntry =
  { kind: 'person'; dialog: DialogSummary } | { kind: 'bot'; bot: BotInboxEntry };

const botInboxQuery = (userId: number) =>
  queryOptions({
    queryKey: queryKeys.botInbox(userId),
    queryFn: ({ signal }) => getBotConversations(signal),
    staleTime: 5000,
    refetchInterval: 10_000,
  });

/** The own conversations with bots. The server tells of no changes, so they are read again and again. */
export function useBotInbox() {
  const userId = useAuthStore(({ user }) => user?.id ?? 0);
  return useQuery({ ...botInboxQuery(userId), enabled: userId > 0 });
}

export const botPath = (handle: string) => `/chat/bots/talk/${encodeURIComponent(handle)}`;

// Comparing by locale builds a collator with every call.
const collator = new Intl.Collator();

function sortableBot(bot: BotInboxEntry) {
  const { id, pinnedAt, activityAt } = bot;
  return {
    entry: { kind: 'bot', bot } as InboxEntry,
    isSaved: false,
    pinned: timeOf(pinnedAt),
    active: timeOf(activityAt),
    name: `b:${id}`,
  };
}

function sortablePerson(dialog: DialogSummary): ReturnType<typeof sortableBot> {
  const { dialogId, savedMessages } = dialog;
  const entry = { kind: 'person', dialog } as const;
  return { entry, isSaved: savedMessages, ...timesOf(dialog), name: `d:${dialogId}` };
}

// Of 1,000 conversations a new message changes one.
const sortables = new WeakMap<DialogSummary, ReturnType<typeof sortableBot>>();

function knownSortable(dialog: DialogSummary): ReturnType<typeof sortableBot> {
  const known = sortables.get(dialog) ?? sortablePerson(dialog);
  sortables.set(dialog, known);
  return known;
}

/** Conversations with people and with bots in one order: pinned ones first, then the latest. */
export function mergeInboxEntries(
  dialogs: readonly DialogSummary[],
  bots: readonly BotInboxEntry[],
): InboxEntry[] {
  return [...dialogs.map(knownSortable), ...bots.map(sortableBot)]
    .sort(
      (a, b) =>
        Number(b.isSaved) - Number(a.isSaved) ||
        b.pinned - a.pinned ||
        b.active - a.active ||
        collator.compare(a.name, b.name),
    )
    .map(({ entry }) => entry);
}
