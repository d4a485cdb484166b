/*
 * Draws the field and button with which a question is typed, sent and stopped. It keeps no state:
 * typing goes up through onType, and the caller decides through canAsk whether Enter and the
 * button may send.
 */
import type { KeyboardEvent, RefObject } from 'react';
import type { ConversationQuestionMode } from '@/contract/ai';
import { translate } from '@/i18n/translate';
import { Button } from '@/ui/controls/Button';
import { TextArea } from '@/ui/forms/TextArea';
import { writingDirection } from '@/ui/forms/writingDirection';
import { LONGEST_QUESTION } from './assistantRequest';
import { needsQuestion } from './questionModes';

interface QuestionFormProps {
  id: string;
  /**
   * Owned by the caller, which moves the focus here after a run or a chosen example.
   */
  field: RefObject<HTMLTextAreaElement | null>;
  mode: ConversationQuestionMode;
  question: string;
  onType: (question: string) => void;
  /**
   * Disables the field and puts Stop in place of the asking button. Their different keys make them
   * separate elements, so the focus on one does not pass to the other.
   */
  isBusy: boolean;
  canAsk: boolean;
  onAsk: () => void;
  onStop: () => void;
}

export function QuestionForm(props: QuestionFormProps) {
  const { id, field, mode, question, onType, isBusy, canAsk, onAsk, onStop } = props;
  // Affects the wording only; whether an empty field may be sent is part of canAsk.
  const isQuestion = needsQuestion(mode);

  function onKeyDown(event: KeyboardEvent) {
    if (event.key !== 'Enter' || event.shiftKey) return;
    // Comes before the check, so Enter adds no line break even when nothing can be asked.
    event.preventDefault();
    if (canAsk) onAsk();
  }

  return (
    <div className="ask-write">
      <label className="sr-only" htmlFor={id}>
        {mode === 'find'
          ? translate('What information are you looking for?')
          : translate('Ask about this conversation')}
      </label>
      <TextArea
        ref={field}
        id={id}
        dir={writingDirection(question)}
        rows={2}
        maxLength={LONGEST_QUESTION}
        disabled={isBusy}
        placeholder={
          isQuestion ? translate('Ask about this chat…') : translate('Add a focus (optional)…')
        }
        value={question}
        onChange={({ target }) => onType(target.value)}
        onKeyDown={onKeyDown}
      />
      <div>
        <small>{translate('Enter to send · Shift+Enter for a new line')}</small>
        {isBusy ? (
          <Button key="stop" variant="secondary" onClick={onStop}>
            {translate('Stop')}
          </Button>
        ) : (
          <Button key="ask" disabled={!canAsk} onClick={onAsk}>
            {isQuestion ? translate('Ask Osmire') : translate('Generate')}
          </Button>
        )}
      </div>
    </div>
  );
}
