import type { InlineCompletion } from '@/ai/writing-aids/useInlineCompletion';
import { translate } from '@/i18n/translate';
import type { SendFailure } from '@/messaging/send/sendText';
import { Button } from '@/ui/controls/Button';
import { IconButton } from '@/ui/controls/IconButton';
import { Spinner } from '@/ui/controls/Spinner';
import { XIcon } from '@/ui/icons';

interface ComposerNoticesProps {
  failure: SendFailure | null;
  onDismissFailure: () => void;
  isThinking: boolean;
  completion: InlineCompletion;
  onAccept: () => void;
}

const keepFocus = (event: { preventDefault: () => void }) => event.preventDefault();

/** What the composer has to say about the text below. */
export function ComposerNotices(props: ComposerNoticesProps) {
  const { failure, onDismissFailure, isThinking, completion, onAccept } = props;
  const { ghost, pending, error, dismiss } = completion;
  const status = pending ? translate('Suggesting text…') : error;
  return (
    <>
      {status && (
        <p role="status" className="composer-note">
          {status}
        </p>
      )}
      {failure && (
        <div role="alert" className="composer-panel send-failure">
          <div>
            <b>{failure.title}</b>
            <p dir="auto">{failure.detail}</p>
            <code>{failure.code}</code>
          </div>
          <IconButton
            label={translate('Dismiss')}
            onMouseDown={keepFocus}
            onClick={onDismissFailure}
          >
            <XIcon />
          </IconButton>
        </div>
      )}
      {isThinking && (
        <p role="status" className="composer-panel ghost-card">
          <Spinner aria-hidden="true" />
          {translate('Osmire AI is thinking…')}
        </p>
      )}
      {ghost !== null && (
        <div className="composer-panel ghost-card">
          <p dir="auto">…{ghost}</p>
          <Button variant="subtle" size="sm" onMouseDown={keepFocus} onClick={onAccept}>
            {translate('Insert')}
            <small>· Tab</small>
          </Button>
          <IconButton
            label={translate('Dismiss suggestion')}
            onMouseDown={keepFocus}
            onClick={dismiss}
          >
            <XIcon />
          </IconButton>
        </div>
      )}
    </>
  );
}
