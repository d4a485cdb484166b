import './composer.css';
import { type KeyboardEvent, useEffect, useRef } from 'react';
import { translate, useLanguage } from '@/i18n/translate';
import { useChatUiStore } from '@/messaging/drafts/chatUiStore';
import type { SendTarget } from '@/messaging/send/sealOutgoing';
import { useComposerSend } from '@/messaging/send/sendText';
import { useChatPrefsStore } from '@/preferences/chatPrefsStore';
import { currentSession } from '@/session/session';
import { IconButton } from '@/ui/controls/IconButton';
import { writingDirection } from '@/ui/forms/writingDirection';
import { hapticLight } from '@/ui/haptics';
import { SendIcon } from '@/ui/icons';
import { ReplyTarget } from './ReplyTarget';

/** Whether files dropped on the conversation reach anybody: nothing shows them before they are sent yet. */
export const takesFiles: boolean = false;

const MAX_LENGTH = 5000;

export type ChatComposerProps = SendTarget;

/** The field for writing. Mount it afresh for each conversation. */
export function ChatComposer(target: ChatComposerProps) {
  const { dialogId } = target;
  useLanguage();
  const text = useChatUiStore(({ drafts }) => drafts[dialogId] ?? '');
  // There is one target for all conversations, which may have been chosen elsewhere.
  const reply = useChatUiStore(({ replyTarget }) =>
    replyTarget?.dialogId === dialogId ? replyTarget : null,
  );
  const enterSends = useChatPrefsStore((state) => state.enterSends);
  const { setDraft, getDraft, setReplyTarget, clearComposerTargets } = useChatUiStore.getState();
  const sendText = useComposerSend(target);
  const field = useRef<HTMLTextAreaElement>(null);

  useEffect(() => {
    if (reply !== null) field.current?.focus({ preventScroll: true });
  }, [reply]);

  async function send() {
    const body = text.trim();
    const session = currentSession();
    if (body === '' || session === null) return;
    setDraft(dialogId, '');
    clearComposerTargets();
    const isOnItsWay = await sendText(body, reply ? { replyToMessageId: reply.id } : {});
    if (isOnItsWay) {
      hapticLight();
      return;
    }
    if (session.ended.aborted) return;
    const newer = getDraft(dialogId);
    setDraft(dialogId, newer === '' ? body : `${body}\n${newer}`);
    const isStillHere = field.current !== null && useChatUiStore.getState().replyTarget === null;
    if (newer === '' && isStillHere) setReplyTarget(reply);
  }

  function onKeyDown(event: KeyboardEvent) {
    const { isComposing, keyCode } = event.nativeEvent;
    // Some browsers report the Enter that ends a word of an input method only by this code.
    if (event.key !== 'Enter' || isComposing || keyCode === 229) return;
    if (enterSends ? event.shiftKey : !(event.ctrlKey || event.metaKey)) return;
    event.preventDefault();
    void send();
  }

  return (
    <div className="composer-line">
      <div className="composer composer-field">
        {reply !== null && <ReplyTarget message={reply} onCancel={clearComposerTargets} />}
        <textarea
          ref={field}
          rows={1}
          dir={writingDirection(text)}
          maxLength={MAX_LENGTH}
          aria-label={translate('Message')}
          placeholder={translate('Message')}
          value={text}
          onChange={(event) => setDraft(dialogId, event.target.value)}
          onKeyDown={onKeyDown}
        />
      </div>
      <IconButton
        variant="accent"
        className="composer-send"
        label={translate('Send')}
        aria-disabled={text.trim() === ''}
        // The field keeps the focus, and the keyboard stays open.
        onMouseDown={(event) => event.preventDefault()}
        onClick={send}
      >
        <SendIcon />
      </IconButton>
    </div>
  );
}
