import { useEffect, useState } from 'react';
import type { DialogLastMessage, DialogSummary } from '@/contract/dialogs';
import type { ChatMessage } from '@/contract/messages';
import { MessageStatusTicks } from '@/conversation/row/MessageStatusTicks';
import { useE2eeStore } from '@/crypto/identity/e2eeStore';
import { translate } from '@/i18n/translate';
import { hydrateListedText, peekDecryptedText } from '@/messaging/decrypt/plaintextCache';
import { useDecryptedMessage } from '@/messaging/decrypt/useDecryptedMessage';
import { dialogPreviewText, endsWithRecording } from '@/messaging/dialogs/dialogDisplay';
import { isServedAs } from '@/messaging/dialogs/dialogList';
import {
  fetchLatestMessage,
  hasUnknownUnread,
  hideListedEvent,
} from '@/messaging/dialogs/fetchLatestMessage';
import { useLatestMessages } from '@/messaging/dialogs/latestMessages';
import { previewWords } from '@/messaging/dialogs/previewWords';
import { useMessageStore } from '@/messaging/store/messageStore';
import { useHiddenMessagesStore } from '@/preferences/hiddenMessagesStore';
import { useAuthStore } from '@/session/authStore';
import { isolateNumbers } from '@/ui/isolateNumbers';

/** The last message itself, where this device has it. */
function useWholeMessage({ dialogId, lastMessage }: DialogSummary): ChatMessage | undefined {
  // The server does not say which message it is; what is being sealed has other contents than in the list.
  const isIt = (message: ChatMessage | undefined) =>
    message !== undefined &&
    lastMessage !== null &&
    (message.id === lastMessage._id || isServedAs(lastMessage, message));
  const stored = useMessageStore(({ byDialog }) => {
    const items = byDialog[dialogId]?.items;
    const newest = items?.at(-1);
    return isIt(newest) ? newest : items?.slice(-50).findLast(isIt);
  });
  const latest = useLatestMessages(({ byDialog }) => byDialog[dialogId]);
  return stored ?? (isIt(latest) ? latest : undefined);
}

function Preview({ text }: { text: string }) {
  return <bdi className="row-last">{isolateNumbers(previewWords(text, 200))}</bdi>;
}

function DecryptedText({ message }: { message: ChatMessage }) {
  const me = useAuthStore(({ user }) => user?.id ?? 0);
  const { text, state } = useDecryptedMessage(message);
  const isEvent = state === 'control';
  useEffect(() => {
    // Without a connection, the row says it the next time it comes into view.
    if (isEvent) hideListedEvent(message, me).catch(() => undefined);
  }, [isEvent, message, me]);
  if (state === 'decrypting' || isEvent) return <Preview text="" />;
  return <Preview text={text || translate('Encrypted message')} />;
}

/** Asks the server for the last messages of a row, while this device has none of them. */
function useLatestOf(dialog: DialogSummary, isNeeded: boolean): void {
  // Without its keys, a device could read nothing of it.
  const canRead = useE2eeStore(({ status }) => status === 'unlocked');
  const createdAt = dialog.lastMessage?.createdAt;
  useEffect(() => {
    if (!canRead || !isNeeded || createdAt === undefined) return;
    // Whoever scrolls by reads nothing of it.
    const rest = setTimeout(fetchLatestMessage, 400, dialog, createdAt);
    return () => clearTimeout(rest);
  }, [canRead, isNeeded, dialog, createdAt]);
}

/** The device has neither the message nor its text: only the server can help. */
function UnknownText({ dialog }: { dialog: DialogSummary }) {
  useLatestOf(dialog, true);
  return <Preview text={translate('Encrypted message')} />;
}

interface StoredTextProps {
  dialog: DialogSummary;
  last: DialogLastMessage;
  id: number;
}

/** The stored text of a message of which only the row is left, as after a start. */
function StoredText({ dialog, last, id }: StoredTextProps) {
  const me = useAuthStore(({ user }) => user?.id ?? 0);
  const [looked, setLooked] = useState(0);
  const known = peekDecryptedText(id);
  const isKnown = known !== undefined;
  useEffect(() => {
    if (isKnown || looked === id) return;
    let isGone = false;
    const part = { ...last, id, revision: last._revision };
    const look = hydrateListedText(me, part).catch(() => undefined);
    void look.then(() => !isGone && setLooked(id));
    return () => {
      isGone = true;
    };
  }, [isKnown, looked, last, id, me]);
  if (known === undefined && looked !== id) return <Preview text="" />;
  // A page that closed early had noted the message, and not yet read it.
  if (known === undefined) return <UnknownText dialog={dialog} />;
  return <Preview text={known || translate('Encrypted message')} />;
}

/** Somebody has deleted it for themselves, here or on another device: what was said before it takes its place. */
function HiddenMessage({ last, id }: Pick<StoredTextProps, 'last' | 'id'>) {
  const me = useAuthStore(({ user }) => user?.id ?? 0);
  useEffect(() => {
    // Whoever has deleted it has read it. Without a connection, the row asks the next time it comes into view.
    hideListedEvent({ ...last, id, isRead: true }, me).catch(() => undefined);
  }, [last, id, me]);
  return <Preview text="" />;
}

/** What was said last in a conversation, as far as this device can read it. */
export function LastMessage({ dialog }: { dialog: DialogSummary }) {
  const me = useAuthStore(({ user }) => user?.id);
  const { lastMessage: last } = dialog;
  const message = useWholeMessage(dialog);
  const isSecret = last?.type === 'text' && last.e2eeEncrypted;
  const id = message?.id ?? last?._id ?? 0;
  const isOwn = last?.senderId === me;
  const hidden = useHiddenMessagesStore((state) => state.hidden);
  // The list does not say who has seen a message, nor which one it is: it may be deleted for oneself.
  const isNeeded = isOwn || hidden.size > 0;
  useLatestOf(dialog, hasUnknownUnread(dialog) || (isNeeded && !message && id <= 0));
  if (last && hidden.has(id)) return <HiddenMessage last={last} id={id} />;
  return (
    <>
      {isOwn && last && !endsWithRecording(dialog) && (
        <span className="row-tick">
          <MessageStatusTicks
            message={
              message ?? { seenAt: last._seenAt ?? null, deliveredAt: last._deliveredAt ?? null }
            }
          />
        </span>
      )}
      {!isSecret && <Preview text={dialogPreviewText(dialog)} />}
      {isSecret && message && <DecryptedText message={message} />}
      {isSecret && !message && id > 0 && <StoredText dialog={dialog} last={last} id={id} />}
      {isSecret && !message && id <= 0 && <UnknownText dialog={dialog} />}
    </>
  );
}
