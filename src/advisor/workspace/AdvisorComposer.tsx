/*
 * The line at the bottom of the advisor page: the button for ideas, the question field, and a
 * button that sends or, during an answer, stops. The draft comes from useTypedQuestion and not
 * from local state, and asking hands it on untrimmed without clearing it here. The parent owns the
 * field's ref and whether the tray is open.
 */
import type { KeyboardEvent, RefObject } from 'react';
import { stopAsk } from '@/advisor/asking/askAdvisor';
import { useAskState } from '@/advisor/asking/askState';
import { useTypedQuestion } from '@/advisor/asking/typedQuestion';
import { useAdvisorStatus } from '@/ai/useAdvisorStatus';
import { FieldMirror } from '@/conversation/composer/FieldMirror';
import { SendTextButton } from '@/conversation/composer/SendTextButton';
import { translate, useLanguage } from '@/i18n/translate';
import { IconButton } from '@/ui/controls/IconButton';
import { writingDirection } from '@/ui/forms/writingDirection';
import { IdeaIcon, StopIcon } from '@/ui/icons';

/**
 * The browser holds typing and pasting to this length, counted in UTF-16 units; a value set by
 * code is not cut by it.
 */
const MAX_LENGTH = 12_000;
interface AdvisorComposerProps {
  field: RefObject<HTMLTextAreaElement | null>;
  trayId: string;
  isTrayOpen: boolean;
  onToggleTray: () => void;
  onAsk: (question: string) => void;
}

export function AdvisorComposer(props: AdvisorComposerProps) {
  const { field, trayId, isTrayOpen, onToggleTray, onAsk } = props;
  useLanguage();
  const [draft, type] = useTypedQuestion();
  const isBusy = useAskState((state) => state.isBusy);
  // While the status is still loading or has failed there is no data, which counts as not
  // connected and keeps the send button off.
  const isConnected = useAdvisorStatus().data?.enabled === true;
  // Spaces and line breaks alone are no question.
  const isBlank = draft.trim() === '';

  function onKeyDown(event: KeyboardEvent) {
    // Shift and Enter keep their usual effect, a new line.
    if (event.key !== 'Enter' || event.shiftKey) return;
    // On a phone it is the only way to a new line.
    if (!matchMedia('(pointer: fine)').matches) return;
    // Comes before the check below, so that Enter adds no line break in a blank field or during an
    // answer, when nothing is sent.
    event.preventDefault();
    if (!isBlank && !isBusy) onAsk(draft);
  }

  return (
    <div className="writing-line">
      <button
        type="button"
        className="advisor-ideas"
        aria-expanded={isTrayOpen}
        aria-controls={trayId}
        onClick={onToggleTray}
      >
        <IdeaIcon size={20} />
        <span>{translate('Ideas to try')}</span>
      </button>
      <div className="composer">
        <div className="composer-field advisor-field">
          <textarea
            ref={field}
            rows={1}
            dir={writingDirection(draft)}
            maxLength={MAX_LENGTH}
            aria-label={translate('Ask Osmire AI')}
            placeholder={translate('What’s on your mind?')}
            // Disabled, it would lose the focus, and phones would close their keyboard after every question.
            readOnly={isBusy}
            aria-disabled={isBusy}
            value={draft}
            onChange={({ target }) => type(target.value)}
            onKeyDown={onKeyDown}
          />
          <FieldMirror text={draft} />
        </div>
      </div>
      {isBusy ? (
        <IconButton
          variant="accent"
          className="composer-send"
          label={translate('Stop generating')}
          onClick={stopAsk}
        >
          <StopIcon />
        </IconButton>
      ) : (
        <SendTextButton
          label={translate('Send to Osmire AI')}
          cannotSend={isBlank || !isConnected}
          onSend={() => onAsk(draft)}
        />
      )}
    </div>
  );
}
