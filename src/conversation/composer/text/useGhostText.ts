/*
 * Connects two AI helpers to the message field: a continuation shown as ghost text, and automatic
 * answers that become a draft or are sent. A continuation starts with ask, which remembers the
 * text it was asked for; accept then writes the joined text into the field. Either kind of text is
 * cut to the composer's limit before it is written.
 */
import { useState } from 'react';
import { useAiAutoAnswer } from '@/ai/direct-provider/useAiAutoAnswer';
import { useAiAccess } from '@/ai/writing-aids/useAiAccess';
import { useInlineCompletion } from '@/ai/writing-aids/useInlineCompletion';
import type { ChatComposerProps } from '@/conversation/composer/composerProps';
import type { Sending } from '@/conversation/composer/send/useSending';
import { useBackHandler } from '@/page/useBackHandler';
import { useAiSettingsStore } from '@/preferences/aiSettingsStore';
import { toast } from '@/ui/overlays/toast';
import { composerMaxLength, type MessageField, useFieldState } from './useMessageField';

const BACK_PRIORITY = 80;

export type GhostText = ReturnType<typeof useGhostText>;

/** What AI adds to the field by itself: a continuation that somebody asked for, or an answer. */
export function useGhostText(
  { dialogId, savedMessages = false, allowAiAutoAnswer = false }: ChatComposerProps,
  field: MessageField,
  { thinking, hasJustSent, isSending, sendText }: Sending,
) {
  const { edited } = field;
  const access = useAiAccess(dialogId);
  // No continuation in Saved Messages, during an edit or while the provider is thinking.
  const isPossible = !savedMessages && edited === null && !thinking;
  const [asked, setAsked] = useState<string | null>(null);
  // The continuation belongs to exactly the text it was asked for. After asking at "Hello", typing
  // "Hello w" makes this null.
  const value = useFieldState(field, ({ text }) => (text === asked ? text : null));
  const completion = useInlineCompletion({
    dialogId,
    value,
    enabled: isPossible && !hasJustSent,
    access,
  });
  // While a ghost text is shown, going back dismisses it first.
  useBackHandler(completion.ghost !== null, completion.dismiss, BACK_PRIORITY);
  // Pauses while a message of one's own is still on its way to the outbox.
  useAiAutoAnswer(dialogId, {
    enabled: allowAiAutoAnswer && !savedMessages && !isSending,
    // A draft never replaces words: it is dropped during an edit or when the field holds more than
    // blanks.
    onDraft: (answer) =>
      edited === null &&
      field.ref.current?.value.trim() === '' &&
      field.write(answer.slice(0, composerMaxLength)),
    // Goes straight to sendText, so the answer is not examined for a question to an assistant, and
    // the field keeps its text.
    onSend: (answer) => sendText(answer),
  });

  function accept() {
    const joined = completion.accept();
    // Null means that there was nothing to accept, and the field stays as it is.
    if (joined !== null) field.write(joined.slice(0, composerMaxLength));
  }

  function ask() {
    if (!isPossible) return;
    const { accountPolicyLoaded, accountConsentVersion } = useAiSettingsStore.getState();
    // The checks run from the broadest obstacle to the narrowest, so that one press names one
    // thing to put right.
    if (!access.online) toast.error('AI writing is unavailable');
    else if (!access.enabled) toast.info('Turn on Osmire AI in Settings first.');
    else if (access.allowed) {
      const { text } = field.now();
      // Has to be the same text as in the request, or value would be null and the continuation
      // would have nothing to belong to.
      setAsked(text);
      completion.requestNow(text);
    } else if (accountPolicyLoaded && accountConsentVersion === null) {
      // Asks for consent only once the account's policy has loaded; before that, a null version
      // may just mean that it is not known yet.
      useAiSettingsStore.setState({ accountConsentRequested: true });
    } else toast.info('Turn on conversation context in AI settings.');
  }

  const { ghost, pending, error, dismiss } = completion;
  return {
    /** How the text in the field could go on. */
    text: ghost,
    isPending: pending,
    error,
    ask,
    accept,
    dismiss,
  };
}
