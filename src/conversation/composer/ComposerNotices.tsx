/*
 * Shows up to four notices above the field: a status line about the suggestion, a failed sending,
 * the thinking of the AI, and the suggested text itself. They are independent of each other and
 * can stand together, in this fixed order. Nothing is kept here: what is shown comes from the
 * sending and ghost objects, and the buttons call back into them.
 */
import type { Sending } from '@/conversation/composer/send/useSending';
import type { GhostText } from '@/conversation/composer/text/useGhostText';
import { translate } from '@/i18n/translate';
import { Button } from '@/ui/controls/Button';
import { IconButton } from '@/ui/controls/IconButton';
import { Spinner } from '@/ui/controls/Spinner';
import { XIcon } from '@/ui/icons';

interface ComposerNoticesProps {
  sending: Sending;
  ghost: GhostText;
}

/**
 * Pressing the mouse on a button would move the focus there and take the caret out of the field.
 * Preventing the default of mousedown stops this, while the click still arrives.
 */
const keepFocus = (event: { preventDefault: () => void }) => event.preventDefault();

/** What the composer has to say about the text below. */
export function ComposerNotices({ sending, ghost }: ComposerNoticesProps) {
  const { failure, dismissFailure, thinking } = sending;
  // A pending suggestion hides an earlier error. With neither, the value is falsy and the line is
  // left out.
  const status = ghost.isPending ? translate('Suggesting text…') : ghost.error;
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
          <IconButton label={translate('Dismiss')} onMouseDown={keepFocus} onClick={dismissFailure}>
            <XIcon />
          </IconButton>
        </div>
      )}
      {thinking && (
        <p role="status" className="composer-panel ghost-card">
          <Spinner aria-hidden="true" />
          {translate('Osmire AI is thinking…')}
        </p>
      )}
      {ghost.text !== null && (
        <div className="composer-panel ghost-card">
          <p dir="auto">…{ghost.text}</p>
          <Button variant="subtle" size="sm" onMouseDown={keepFocus} onClick={ghost.accept}>
            {translate('Insert')}
            <small>· Tab</small>
          </Button>
          <IconButton
            label={translate('Dismiss suggestion')}
            onMouseDown={keepFocus}
            onClick={ghost.dismiss}
          >
            <XIcon />
          </IconButton>
        </div>
      )}
    </>
  );
}
