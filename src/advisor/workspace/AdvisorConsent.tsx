/*
 * Renders the panel that takes the advisor's place while AI is not active for its conversation: a
 * heading, two notices on privacy and one or two buttons. The buttons write to the AI settings
 * store and keep nothing here. AdvisorWorkspace watches that same store, so it swaps this panel
 * for the advisor as soon as the settings allow the conversation.
 */
import { useEasyModeStore } from '@/appearance/easyModeStore';
import { translate, useLanguage } from '@/i18n/translate';
import { needsAccountConsent, useAiSettingsStore } from '@/preferences/aiSettingsStore';
import { Button } from '@/ui/controls/Button';
import { Notice } from '@/ui/controls/Notice';
import { AiIcon, EncryptedIcon, SecurityIcon } from '@/ui/icons';

interface AdvisorConsentProps {
  /**
   * The one conversation that "Enable for this chat only" opens. The button for all chats does not
   * use it.
   */
  savedDialogId: number;
  /** Answers come from a service on the server's own machine. */
  isLocal: boolean;
}

/** Stands in the place of the advisor as long as it may not read anything. */
export function AdvisorConsent({ savedDialogId, isLocal }: AdvisorConsentProps) {
  useLanguage();
  // While the account still has to consent, the button for this chat alone is left out and the
  // remaining one only turns the switch on.
  const asksForAll = useAiSettingsStore(needsAccountConsent);
  const isSimple = useEasyModeStore(({ enabled }) => enabled);
  // Actions are taken from the store without subscribing, since only the two values above decide
  // what is drawn.
  const { setEnabled, grantAllE2eeConsent, enableForDialog } = useAiSettingsStore.getState();
  return (
    <div className="advisor-consent">
      <span className="empty-state-icon" aria-hidden="true">
        <AiIcon size={28} />
      </span>
      <h2 className="screen-title">
        {translate(isSimple ? 'Osmire AI' : 'Meet your thinking partner.')}
      </h2>
      {!isSimple && (
        <p className="text-muted">
          {translate(
            'Find the right words, make a plan, and turn your conversations into clear next steps with Osmire AI.',
          )}
        </p>
      )}
      <Notice icon={<SecurityIcon />} title={translate('Double-Blind Client Privacy')}>
        {translate(
          'Names and private identifiers are tokenized client-side before leaving your device.',
        )}
      </Notice>
      <Notice
        icon={<EncryptedIcon />}
        title={translate(isLocal ? 'On-Premise Private Inference' : 'Only what a question needs')}
      >
        {translate(
          'Chosen excerpts go to the AI service. Memory and preferences stay encrypted on this device.',
        )}
      </Notice>
      <Button
        fullWidth
        onClick={() => {
          // Runs in both cases. With the account's consent already given, the grant below follows
          // in the same click and opens all conversations.
          setEnabled(true);
          // Else the account is asked first, and its answer opens them.
          if (!asksForAll) grantAllE2eeConsent();
        }}
      >
        {translate(asksForAll ? 'Enable in all chats' : 'Enable for All Conversations')}
      </Button>
      {!asksForAll && (
        <Button fullWidth variant="secondary" onClick={() => enableForDialog(savedDialogId)}>
          {translate('Enable for this chat only')}
        </Button>
      )}
    </div>
  );
}
