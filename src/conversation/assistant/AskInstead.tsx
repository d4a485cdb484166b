/*
 * Looks at the newest message of a dialog and, when it reads like a question or a greeting, says
 * that it was only saved and offers to pass its text on. It follows the message store, so the next
 * message can make it vanish again.
 */
import { emptyMessage } from '@/conversation/row/emptyMessage';
import { translate } from '@/i18n/translate';
import { useDecryptedMessage } from '@/messaging/decrypt/useDecryptedMessage';
import { useMessageStore } from '@/messaging/store/messageStore';
import { useAiSettingsStore } from '@/preferences/aiSettingsStore';
import { Button } from '@/ui/controls/Button';
import { AiIcon } from '@/ui/icons';

/**
 * Persian words end with a check for a following letter, since \b knows only Latin word
 * characters. So چه matches as a word of its own but not as the start of چهار. The u flag is
 * needed for \p{L}.
 */
const awaitsAnswer = new RegExp(
  [
    String.raw`[?؟]\s*$`,
    String.raw`^\s*(?:hi|hello|hey|سلام)(?: osmire)?[\s.!]*$`,
    String.raw`^\s*(?:what|when|where|who|why|how|which|can you|could you|tell me|explain|summari[sz]e)\b`,
    String.raw`^\s*(?:آیا|چی|چه|چرا|کجا|چطور|چگونه|کدام|کدوم|خلاصه)(?!\p{L})`,
  ].join('|'),
  'iu',
);

interface AskInsteadProps {
  dialogId: number;
  onAsk: (question: string) => void;
}

/** The conversation bears the assistant's name and keeps notes: whoever asks there would wait for an answer. */
export function AskInstead({ dialogId, onAsk }: AskInsteadProps) {
  const isAiOn = useAiSettingsStore(({ enabled }) => enabled);
  // Undefined while the dialog has no messages in the store. The hook below must run on every
  // render, so it then gets the empty message instead.
  const newest = useMessageStore(({ byDialog }) => byDialog[dialogId]?.items.at(-1));
  const { text } = useDecryptedMessage(newest ?? emptyMessage);
  const isAsked = newest?.type === 'text' && !newest.isDeleted && awaitsAnswer.test(text);
  if (!isAsked) return null;
  return (
    <div className="ask-instead mx-auto flex w-fit flex-wrap items-center justify-center gap-x-2 px-3">
      <p role="status" className="text-muted text-sm">
        {translate('Saved as a note.')}
      </p>
      {isAiOn && (
        <Button variant="subtle" size="sm" leftIcon={<AiIcon />} onClick={() => onAsk(text)}>
          {translate('Ask Osmire AI')}
        </Button>
      )}
    </div>
  );
}
