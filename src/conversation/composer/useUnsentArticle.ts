import { useEffect, useState } from 'react';
import { endUnsavedText, keepUnsavedText, useUnsavedTexts } from '@/messaging/drafts/unsavedTexts';
import { addEarlierText } from '@/messaging/drafts/unsentText';

/**
 * The editor of articles forgets its text when the conversation is left. What was not published by then comes back to
 * the message field. Takes the text as it is being written; an empty one when it is published.
 */
export function useUnsentArticle(dialogId: number): (markdown: string) => void {
  const [operationId] = useState(() => crypto.randomUUID());
  useEffect(
    () => () => {
      const { text } = useUnsavedTexts.getState()[operationId] ?? {};
      if (text === undefined) return;
      endUnsavedText(operationId);
      addEarlierText(dialogId, text);
    },
    [dialogId, operationId],
  );
  return (markdown) => {
    if (markdown.trim() === '') endUnsavedText(operationId);
    else keepUnsavedText(operationId, dialogId, markdown);
  };
}
