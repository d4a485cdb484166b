import type { QueryKey } from '@tanstack/react-query';
import { queryClient } from '@/api/queryClient';
import { queryKeys } from '@/api/queryKeys';
import type { DialogDetail } from '@/contract/dialogs';
import { refreshNow, refreshQueries } from './refreshQueries';

const list: QueryKey = queryKeys.dialogs;
/** What the app keeps of all conversations, apart from their list. */
const details: QueryKey = ['dialog'];

/** All that the app keeps of one conversation, apart from its row in the list. */
const entriesOf = (dialogId: number): QueryKey[] => [
  // With what is kept under longer keys, such as the count of its media.
  queryKeys.dialog(dialogId),
  queryKeys.groupMembers(dialogId),
  queryKeys.joinRequests(dialogId),
];

/** What is known of a change before anything is read again. */
type KnownChange = Partial<
  Pick<DialogDetail, 'participantCount' | 'pinnedMessageId' | 'themeAccent'>
>;

function show(dialogId: number, change: KnownChange): void {
  queryClient.setQueryData(
    queryKeys.dialog(dialogId),
    (detail) => detail && { ...detail, ...change },
  );
  const { participantCount } = change;
  if (participantCount === undefined) return;
  queryClient.setQueryData(queryKeys.dialogs, (dialogs) =>
    dialogs?.map((dialog) =>
      dialog.dialogId === dialogId ? { ...dialog, participantCount } : dialog,
    ),
  );
}

/**
 * After each change that somebody makes to a conversation here, also when they have just made or joined it: whatever the
 * app keeps of it is as the server has it now. Settles when what the screen shows of it has been read again; the list
 * of conversations, which may take long, follows.
 */
export function dialogChanged(dialogId: number, change: KnownChange = {}): Promise<void> {
  show(dialogId, change);
  void refreshNow(list);
  return refreshNow(...entriesOf(dialogId));
}

/** The same for news of the server, which may come in crowds. */
export function refreshDialog(dialogId: number, change: KnownChange = {}): void {
  show(dialogId, change);
  refreshQueries(list, ...entriesOf(dialogId));
}

/** For news that name no conversation. */
export const refreshDialogDetails = (): void => refreshQueries(details);

/** Conversations and groups show the peer's keys as the server gives them now. */
export function refreshPeerKeys(): Promise<unknown> {
  return Promise.all([
    queryClient.invalidateQueries({ queryKey: ['e2ee'] }),
    queryClient.invalidateQueries({ queryKey: details }),
  ]);
}

/** The conversation is gone, or no longer for this account. Where it is on the screen, the server says so. */
export function dialogGone(dialogId: number): void {
  const ofItsScreen = [queryKeys.wallpaper(dialogId), queryKeys.dialogSecurity(dialogId)];
  for (const queryKey of [...entriesOf(dialogId), ...ofItsScreen]) {
    queryClient.removeQueries({ queryKey, type: 'inactive' });
  }
  refreshDialog(dialogId);
}

/** Only the list: which conversations there are, and their last messages. */
export const dialogListChanged = (): Promise<void> => refreshNow(list);

export const refreshDialogList = (): void => refreshQueries(list);

/** So long has nothing to happen before the whole list is read again: it weighs up to 16 MB. */
const QUIET_MS = 30_000;
let quietTimer: ReturnType<typeof setTimeout> | undefined;

/**
 * For changes that the list of conversations has taken over already. What it could not know, such as messages that
 * were read on another device, it learns after a quiet while.
 */
export function refreshDialogListWhenQuiet(): void {
  clearTimeout(quietTimer);
  quietTimer = setTimeout(refreshDialogList, QUIET_MS);
}
