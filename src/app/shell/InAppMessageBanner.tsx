/*
 * Shows the current message of the banner store as a card for a few seconds. The store holds the
 * message and this component decides when it goes: after its time, on a press, when its
 * conversation is in view, or when the banner unmounts. All of these ways end in `dismiss`, which
 * empties the place for the next message.
 */
import { useEffect } from 'react';
import { useMatch, useNavigate } from 'react-router';
import { translate, useLanguage } from '@/i18n/translate';
import {
  type MessageBanner,
  useMessageBannerStore,
} from '@/messaging/notifications/messageBannerStore';
import { uncoverPage, usePageCovered } from '@/page/pageCover';
import { Avatar } from '@/ui/controls/Avatar';
import { isolateNumbers } from '@/ui/isolateNumbers';
import { NewsCard, NewsWords, newsLink } from '@/ui/overlays/NewsCard';

const SHOWN_FOR = 4500;

interface CardProps {
  banner: MessageBanner;
  onOpen: () => void;
  onDismiss: () => void;
}

function Card({ banner: { title, body, avatarUrl }, onOpen, onDismiss }: CardProps) {
  return (
    <NewsCard onDismiss={onDismiss}>
      <button
        type="button"
        aria-label={translate('Open {0}: {1}', [title, body])}
        className={newsLink}
        onClick={onOpen}
      >
        <Avatar src={avatarUrl} name={title} size={38} />
        <NewsWords title={title}>
          <span dir="auto" className="text-muted text-sm">
            {isolateNumbers(body)}
          </span>
        </NewsWords>
      </button>
    </NewsCard>
  );
}

/** Announces a message of a conversation that is not on screen. */
export function InAppMessageBanner() {
  useLanguage();
  const navigate = useNavigate();
  const { current, dismiss } = useMessageBannerStore();

  useEffect(() => {
    if (current === null) return;
    // A new message clears the timer of the one before, so each gets its full 4500 ms.
    const timer = setTimeout(dismiss, SHOWN_FOR);
    return () => clearTimeout(timer);
  }, [current, dismiss]);
  const isCovered = usePageCovered();
  const openId = useMatch('/chat/:dialogId')?.params.dialogId;
  // It would stand over the name of the conversation that shows the message itself.
  useEffect(() => {
    // While something covers the page, the open conversation cannot be seen, so its message is
    // still announced. Once uncovered, this runs again.
    if (isCovered || openId === undefined) return;
    // The route gives text and the store a number: at `/chat/7`, `Number('7')` matches a
    // `dialogId` of 7.
    if (Number(openId) === current?.dialogId) dismiss();
  }, [isCovered, openId, current, dismiss]);
  // What is told to one account must not greet the next.
  useEffect(() => dismiss, [dismiss]);

  function open({ dialogId }: MessageBanner) {
    dismiss();
    // Without this the conversation would open beneath whatever covers the page.
    uncoverPage();
    navigate(`/chat/${dialogId}`);
  }
  // The live region stays in place while empty, because screen readers announce what changes
  // inside a region they already know.
  return (
    <div
      aria-live="polite"
      className="w-full max-w-100"
      data-message-banner={current ? '' : undefined}
    >
      {current && (
        <Card key={current.id} banner={current} onOpen={() => open(current)} onDismiss={dismiss} />
      )}
    </div>
  );
}
