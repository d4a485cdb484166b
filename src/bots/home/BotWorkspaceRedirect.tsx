/*
 * Asks the server for the Saved Messages dialog and then moves on to its bots tab, with the bot or
 * handle of the short address in the query. A spinner shows meanwhile, and a failure offers
 * another try.
 */
import { useEffect, useEffectEvent, useState } from 'react';
import { useNavigate, useParams } from 'react-router';
import { translate, useLanguage } from '@/i18n/translate';
import { createSavedMessages } from '@/messaging/api/dialogs';
import { Button } from '@/ui/controls/Button';
import { EmptyState } from '@/ui/controls/EmptyState';
import { Spinner } from '@/ui/controls/Spinner';
import { BotIcon } from '@/ui/icons';

/** Bots live in Saved Messages; their short addresses lead there. */
export function BotWorkspaceRedirect() {
  useLanguage();
  const { botId, botHandle } = useParams();
  const navigate = useNavigate();
  const [attempt, setAttempt] = useState(0);
  const [failed, setFailed] = useState(false);

  // An effect event sees the newest parameters and `navigate` without being a reason for the
  // effect to run again.
  const go = useEffectEvent((dialogId: number) => {
    const query = new URLSearchParams({ tab: 'bots' });
    if (botId) query.set('bot', botId);
    if (botHandle) query.set('talk', botHandle);
    // Replaces the short address, as Back would otherwise return to it and be sent forward again.
    navigate(`/chat/${dialogId}?${query}`, { replace: true });
  });

  // biome-ignore lint/correctness/useExhaustiveDependencies: each attempt asks anew
  useEffect(() => {
    // Belongs to one run of the effect, so an answer that comes after leaving neither navigates
    // nor reports a failure.
    let isLeft = false;
    createSavedMessages().then(
      ({ dialogId }) => !isLeft && go(dialogId),
      () => !isLeft && setFailed(true),
    );
    return () => {
      isLeft = true;
    };
  }, [attempt]);

  if (failed) {
    return (
      <EmptyState
        role="alert"
        className="flex-1"
        icon={<BotIcon />}
        title={translate('Could not open Osmire Assistant.')}
        action={
          <Button
            variant="secondary"
            onClick={() => {
              // Clearing the failure brings the spinner back; the new number makes the effect run
              // again.
              setFailed(false);
              setAttempt(attempt + 1);
            }}
          >
            {translate('Retry')}
          </Button>
        }
      />
    );
  }
  return (
    <div role="status" className="flex flex-1 items-center justify-center gap-2.5 text-muted">
      <Spinner aria-hidden="true" />
      {translate('Opening Osmire Assistant…')}
    </div>
  );
}
