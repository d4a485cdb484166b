import { useEffect, useState } from 'react';
import { endUnsavedText, keepUnsavedText, useUnsavedTexts } from '@/messaging/drafts/unsavedTexts';
import { addEarlierText } from '@/messaging/drafts/unsentText';
import type { SendText } from '@/messaging/send/sendText';

function giveBack(dialogId: number, operationId: string): void {
  const { text } = useUnsavedTexts.getState()[operationId] ?? {};
  if (text === undefined) return;
  endUnsavedText(operationId);
  addEarlierText(dialogId, text);
}

/**
 * The editor of articles forgets its text when the conversation is left. What was not published by then comes back to
 * the message field; what is just being published, only if that fails.
 */
export function useUnsentArticle(dialogId: number, sendText: SendText) {
  const [article] = useState(() => ({
    operationId: crypto.randomUUID(),
    isSending: false,
    isLeft: false,
  }));

  useEffect(() => {
    article.isLeft = false;
    return () => {
      article.isLeft = true;
      if (!article.isSending) giveBack(dialogId, article.operationId);
    };
  }, [dialogId, article]);

  return {
    /** Takes the text as it is being written; an empty one when it is published. */
    keep(markdown: string): void {
      if (markdown.trim() === '') endUnsavedText(article.operationId);
      else keepUnsavedText(article.operationId, dialogId, markdown);
    },
    async publish(markdown: string): Promise<boolean> {
      article.isSending = true;
      const isSent = await sendText(markdown);
      article.isSending = false;
      if (!isSent && article.isLeft) giveBack(dialogId, article.operationId);
      return isSent;
    },
  };
}
