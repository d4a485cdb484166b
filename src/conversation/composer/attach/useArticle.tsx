import { useEffect, useState } from 'react';
import { useSheet } from '@/conversation/composer/useSheet';
import { endUnsavedText, keepUnsavedText } from '@/messaging/drafts/unsavedTexts';
import { giveBack } from '@/messaging/drafts/unsentText';
import type { SendText } from '@/messaging/send/sendText';
import { isAway } from '@/messaging/store/connectionStatusStore';
import { lazyPart } from '@/ui/overlays/lazyPart';

const ArticleComposerModal = lazyPart(async () => ({
  default: (await import('@/tools/articles/ArticleComposerModal')).ArticleComposerModal,
}));

/**
 * The editor of articles forgets its text when the conversation is left. What was not published by then comes back to
 * the message field; what is just being published, only if that fails.
 */
export function useArticle(dialogId: number, sendText: SendText) {
  const editor = useSheet();
  const [article] = useState(() => ({
    operationId: crypto.randomUUID(),
    isSending: false,
    isLeft: false,
  }));

  useEffect(() => {
    article.isLeft = false;
    return () => {
      article.isLeft = true;
      if (!article.isSending) giveBack(article.operationId);
    };
  }, [article]);

  /** Takes the text as it is being written; an empty one when it is published. */
  function keep(markdown: string): void {
    if (markdown.trim() === '') endUnsavedText(article.operationId);
    else keepUnsavedText(article.operationId, dialogId, markdown);
  }

  async function sendWithConnection(markdown: string): Promise<void> {
    const operationId = crypto.randomUUID();
    keepUnsavedText(operationId, dialogId, markdown);
    if (await sendText(markdown, { operationId, waitsForConnection: true })) {
      endUnsavedText(operationId);
    } else giveBack(operationId);
  }

  async function publish(markdown: string): Promise<boolean | 'waits'> {
    if (isAway()) {
      void sendWithConnection(markdown);
      return 'waits';
    }
    article.isSending = true;
    const isSent = await sendText(markdown);
    article.isSending = false;
    if (!isSent && article.isLeft) giveBack(article.operationId);
    return isSent;
  }

  return {
    open: editor.open,
    editor: editor.wasOpened && (
      <ArticleComposerModal
        open={editor.isOpen}
        onClose={editor.close}
        onSendArticle={publish}
        onUnsent={keep}
      />
    ),
  };
}
