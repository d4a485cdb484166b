/*
 * Draws a button that only opens a question; the messages are cleared when that question is
 * confirmed. Whether it is open is local state, so unmounting the component drops the question.
 */
import { type ReactNode, useState } from 'react';
import { useDirectConnectStore } from '@/calls/direct/directConnectStore';
import { translate } from '@/i18n/translate';
import { Button } from '@/ui/controls/Button';
import { DangerQuestion } from '@/ui/overlays/DangerQuestion';

interface ClearHistoryProps {
  icon?: ReactNode;
  className: string;
}

/** Asks first: no other place has these messages, and the finger may have meant the button beside it. */
export function ClearHistory({ icon, className }: ClearHistoryProps) {
  const [isAsking, setAsking] = useState(false);
  // Taken without subscribing: only the action is needed, so new messages don't redraw the button.
  const { clearHistory } = useDirectConnectStore.getState();
  return (
    <>
      <Button variant="ghost" className={className} leftIcon={icon} onClick={() => setAsking(true)}>
        {translate('Clear history')}
      </Button>
      <DangerQuestion
        open={isAsking}
        title={translate('Clear history?')}
        description={translate('This can’t be undone.')}
        confirmLabel={translate('Clear history')}
        onKeep={() => setAsking(false)}
        onConfirm={() => {
          // Comes first, so the question closes whatever clearHistory does.
          setAsking(false);
          clearHistory();
        }}
      />
    </>
  );
}
