/*
 * Tells the person what stands between them and asking: an access check still running, an AI
 * provider that is not enabled or could not be reached, or consent not yet given for the chat. The
 * first two exclude each other, while the consent notice depends on isAllowed alone and can stand
 * beside either. Retrying refetches the status, and allowing writes to the settings store.
 */
import type { useAdvisorStatus } from '@/ai/useAdvisorStatus';
import { translate } from '@/i18n/translate';
import { needsAccountConsent, useAiSettingsStore } from '@/preferences/aiSettingsStore';
import { Button } from '@/ui/controls/Button';
import { Notice } from '@/ui/controls/Notice';
import { Spinner } from '@/ui/controls/Spinner';
import { AiIcon, AlertIcon } from '@/ui/icons';

interface AskingHindrancesProps {
  dialogId: number;
  /**
   * The whole query result is handed in, so the notice and its retry act on the same query that
   * the caller uses to decide whether asking is possible.
   */
  status: ReturnType<typeof useAdvisorStatus>;
  isAllowed: boolean;
}

/** What has to happen before anything can be asked; nothing when it can. */
export function AskingHindrances({ dialogId, status, isAllowed }: AskingHindrancesProps) {
  // Only the button's label depends on this; the click passes this dialog's id in both cases.
  const asksForAll = useAiSettingsStore(needsAccountConsent);
  return (
    <>
      {status.isLoading && (
        <p role="status" className="ask-wait">
          <Spinner aria-hidden="true" />
          {translate('Checking AI access…')}
        </p>
      )}
      {!status.isLoading && status.data?.enabled !== true && (
        <Notice
          icon={<AlertIcon />}
          tone="warning"
          actions={
            <Button size="sm" variant="secondary" onClick={() => status.refetch()}>
              {translate('Try again')}
            </Button>
          }
        >
          {status.isError
            ? translate('Could not check AI availability.')
            : translate('The configured Osmire AI provider is unavailable right now.')}
        </Notice>
      )}
      {!isAllowed && (
        <Notice
          icon={<AiIcon />}
          tone="accent"
          actions={
            <Button onClick={() => useAiSettingsStore.getState().enableForDialog(dialogId)}>
              {translate(asksForAll ? 'Enable in all chats' : 'Allow AI for this chat')}
            </Button>
          }
        >
          {translate('Allow AI to use excerpts from this chat when you ask.')}
        </Notice>
      )}
    </>
  );
}
