/*
 * Turns the conversations with people and with bots into the lists that the pane shows, and counts
 * the unread. `inboxOf` filters each kind by its own rules, merges them, and splits the result
 * into main and archived, so an entry is in exactly one of the two and the merged order is kept.
 * Nothing is stored here, and the input is not changed.
 */
import { filterDialogsByFolder } from '@/chat-list/folders/folders';
import type { BotInboxEntry } from '@/contract/bots';
import type { ChatFolder, DialogSummary } from '@/contract/dialogs';
import type { IdMap } from '@/lib/idMap';
import { searchForName, typedUsername } from '@/lib/searchText';
import { type InboxEntry, mergeInboxEntries } from '@/messaging/bots/botInbox';
import { getDialogDisplayInfo, savedMessagesSearchText } from '@/messaging/dialogs/dialogDisplay';

interface InboxFilter {
  folder: ChatFolder | undefined;
  /** As typed. */
  search: string;
  unreadOnly: boolean;
}

export const isAllFolder = (folder: ChatFolder | undefined) =>
  folder === undefined || folder.type === 'all';

/**
 * The prefix keeps a bot and a dialog with the same number apart: bot 7 is "bot:7", dialog 7 is
 * "7". `InboxRows` uses these as React keys and to find rows in the DOM.
 */
export function keyOfEntry(entry: InboxEntry): string {
  return entry.kind === 'bot' ? `bot:${entry.bot.id}` : String(entry.dialog.dialogId);
}

function filterDialogs(
  dialogs: readonly DialogSummary[],
  { folder, search, unreadOnly }: InboxFilter,
): readonly DialogSummary[] {
  const inFolder = filterDialogsByFolder(dialogs, folder);
  // Thousands of them, of which each new message makes a new list.
  if (search.trim() === '' && !unreadOnly) return inFolder;
  // Prepared once for the whole list, not once per dialog.
  const isWanted = searchForName(search);
  return inFolder.filter(
    (dialog) =>
      (!unreadOnly || dialog.unreadCount > 0) &&
      isWanted(
        dialog.savedMessages ? savedMessagesSearchText() : getDialogDisplayInfo(dialog).name,
      ),
  );
}

function filterBots(
  bots: readonly BotInboxEntry[],
  { folder, search, unreadOnly }: InboxFilter,
): readonly BotInboxEntry[] {
  // Bots belong to no folder, so they appear only under all chats, which includes having no folder
  // chosen.
  if (!isAllFolder(folder)) return [];
  const isWanted = searchForName(typedUsername(search));
  return bots.filter(
    ({ unreadCount, name, handle }) =>
      (!unreadOnly || unreadCount > 0) && isWanted(`${name} ${handle}`),
  );
}

export interface Inbox {
  main: InboxEntry[];
  archived: InboxEntry[];
}

/** What the list shows. People's conversations are archived on the device, those with bots on the server. */
export function inboxOf(
  dialogs: readonly DialogSummary[],
  bots: readonly BotInboxEntry[],
  archivedIds: IdMap,
  filter: InboxFilter,
): Inbox {
  // An id that is missing from `archivedIds` means not archived.
  const isArchived = (entry: InboxEntry) =>
    entry.kind === 'bot' ? entry.bot.archived : archivedIds[entry.dialog.dialogId] === true;
  const entries = mergeInboxEntries(filterDialogs(dialogs, filter), filterBots(bots, filter));
  return {
    main: entries.filter((entry) => !isArchived(entry)),
    archived: entries.filter(isArchived),
  };
}

/** What the title of the window tells: everything unread that is neither muted nor archived. */
export function unreadTotalOf(
  dialogs: readonly DialogSummary[],
  bots: readonly BotInboxEntry[],
  quiet: readonly IdMap[],
): number {
  let total = 0;
  for (const { dialogId, unreadCount } of dialogs) {
    // One map in `quiet` that holds the id is enough to leave the dialog out. Dialogs with 3 and 2
    // unread, the second one quiet, and a bot with 4 that is not archived make 7.
    if (unreadCount > 0 && !quiet.some((ids) => ids[dialogId])) total += unreadCount;
  }
  for (const { archived, unreadCount } of bots) if (!archived) total += unreadCount;
  return total;
}
