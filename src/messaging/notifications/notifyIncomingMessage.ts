/*
 * Decides how far this page makes itself heard about one incoming message: not at all, by a tone,
 * or also by a banner or system notification. Preferences are asked first, then a hidden tab
 * settles with the other tabs which one speaks, then the tone sounds. The preview text comes last
 * because it is awaited, so what may have changed meanwhile is asked again before `announce` shows
 * anything.
 */
import { playReceiveTone } from '@/appearance/sounds';
import type { ChatMessage } from '@/contract/messages';
import { translate } from '@/i18n/translate';
import { openedDialogId } from '@/lib/openedDialogId';
import { nameOfPerson } from '@/messaging/dialogs/nameOfPerson';
import { withProvenSender } from '@/messaging/guards/provenSender';
import { isPageCovered } from '@/page/pageCover';
import { canNotify, useChatPrefsStore } from '@/preferences/chatPrefsStore';
import { currentSession } from '@/session/session';
import { useMessageBannerStore } from './messageBannerStore';
import { messagePreviewText } from './messagePreview';
import { showSystemNotification, watchReading } from './systemNotifications';
import { isFirstToTell, isSeenElsewhere } from './visiblePages';

const isOpen = (dialogId: number) => openedDialogId() === dialogId && !isPageCovered();
const isOnScreen = (dialogId: number) => document.visibilityState === 'visible' && isOpen(dialogId);

function announce(message: ChatMessage, body: string): void {
  const { dialogId, senderId, sender } = withProvenSender(message);
  const username = sender.username || translate('New message');
  const title = nameOfPerson(senderId, { ...sender, username });
  // With the conversation open in a hidden tab, only the system notification comes; with another
  // one open there, both do.
  if (!isOpen(dialogId)) {
    const { avatarUrl } = sender;
    useMessageBannerStore.getState().push({ dialogId, title, body, avatarUrl });
  }
  if (document.visibilityState !== 'visible') showSystemNotification(title, body, dialogId);
}

/** Tells people of a message from somebody else, as far as they want to know. */
export async function notifyIncomingMessage(message: ChatMessage): Promise<void> {
  const { dialogId } = message;
  if (!canNotify(dialogId)) return;
  const session = currentSession();
  // Taken before the first await, so that a reading during the lock queries counts as well as one
  // during decryption.
  const isRead = watchReading(dialogId);
  if (document.visibilityState !== 'visible') {
    // A hidden tab that yields to a visible one stops before it claims the message id.
    if ((await isSeenElsewhere()) || !(await isFirstToTell(message.id))) return;
  }
  playReceiveTone();
  if (isOnScreen(dialogId)) return;
  const showsPreviews = () => useChatPrefsStore.getState().notifPreviews;
  const preview = showsPreviews() ? await messagePreviewText(message) : '';
  // Decrypting takes a moment, in which people go elsewhere, read it on another device or want to be left alone.
  const isUnwanted = session === null || session.ended.aborted || isOnScreen(dialogId) || isRead();
  if (preview === null || isUnwanted || !canNotify(dialogId)) return;
  // Previews that were switched off during the wait still hide the text.
  announce(message, showsPreviews() ? preview : translate('New message'));
}
