/*
 * Describes the cached request for a conversation's shared media, which asks for 60 items, and
 * turns a listed item into the message shape that the media code reads.
 */
import { queryOptions } from '@tanstack/react-query';
import { queryKeys } from '@/api/queryKeys';
import type { ChatMessage, DialogMediaItem } from '@/contract/messages';
import { getDialogMedia } from '@/messaging/api/dialogs';
import { receivedMessage } from '@/messaging/guards/localFields';

const LISTED_ITEMS = 60;

export const sharedMediaQuery = (dialogId: number) =>
  queryOptions({
    queryKey: queryKeys.dialogMedia(dialogId),
    // The answer counts as fresh for five minutes (300,000 ms), and an unused one stays cached for
    // a day (86,400,000 ms).
    queryFn: () => getDialogMedia(dialogId, LISTED_ITEMS),
    staleTime: 300_000,
    gcTime: 86_400_000,
  });

/** The message that the item was made of, with everything that its file is opened with. */
export function mediaItemToMessage(item: DialogMediaItem): ChatMessage {
  // An item without a sender object gets one that holds just the username.
  const { url, filename, size, sender, senderUsername } = item;
  return receivedMessage({
    ...item,
    fileUrl: url,
    fileName: filename,
    fileSize: size,
    sender: sender ?? { username: senderUsername },
  });
}
