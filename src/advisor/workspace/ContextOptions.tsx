/*
 * Shows the panel under the head in which the context is chosen, boards are included or left out,
 * and the current chat is cleared. The busy state and the line about the last context come from
 * the shared ask state; the rest is passed in. Only the question before clearing is kept locally.
 */
import { useState } from 'react';
import { useAskState } from '@/advisor/asking/askState';
import { translate, useLanguage } from '@/i18n/translate';
import { Button } from '@/ui/controls/Button';
import { Checkbox } from '@/ui/forms/Checkbox';

interface ContextOptionsProps {
  includeBoards: boolean;
  onIncludeBoards: (include: boolean) => void;
  onChooseSource: () => void;
  /** Missing while the chat is empty. */
  onClear: (() => void) | undefined;
}

/** What the advisor may read, at a glance. */
export function ContextOptions(props: ContextOptionsProps) {
  const { includeBoards, onIncludeBoards, onChooseSource, onClear } = props;
  useLanguage();
  // Locks the boards and the clearing while the advisor is busy; the way to the choice of source
  // stays open.
  const isBusy = useAskState((state) => state.isBusy);
  // An empty line hides the status. AdvisorWorkspace empties it after preferences are saved.
  const contextLine = useAskState((state) => state.contextLine);
  // Clearing takes two presses. "No" receives the focus, so pressing Enter straight away deletes
  // nothing.
  const [isAsking, setAsking] = useState(false);
  return (
    <section className="advisor-options" aria-label={translate('AI context')}>
      <Button variant="subtle" size="sm" onClick={onChooseSource}>
        {translate('Choose conversation context')}
      </Button>
      <Checkbox disabled={isBusy} checked={includeBoards} onChange={onIncludeBoards}>
        {translate('Include my boards')}
      </Checkbox>
      {contextLine && (
        <p role="status" dir="ltr">
          {contextLine}
        </p>
      )}
      {onClear && !isAsking && (
        <Button variant="ghost" size="sm" disabled={isBusy} onClick={() => setAsking(true)}>
          {translate('Clear current chat')}
        </Button>
      )}
      {onClear && isAsking && (
        <p className="advisor-asks">
          <span>{translate('Clear messages in this conversation?')}</span>
          <Button
            variant="danger"
            size="sm"
            disabled={isBusy}
            onClick={() => {
              onClear();
              // Needed although the question disappears with the emptied chat: this component
              // stays mounted, and the question would be back as soon as onClear is passed again.
              setAsking(false);
            }}
          >
            {translate('Yes')}
          </Button>
          <Button variant="secondary" size="sm" autoFocus onClick={() => setAsking(false)}>
            {translate('No')}
          </Button>
        </p>
      )}
    </section>
  );
}
