import { useState } from 'react';
import { translate, useLanguage } from '@/i18n/translate';
import { useAiSettingsStore } from '@/preferences/aiSettingsStore';
import { Button } from '@/ui/controls/Button';
import { AiIcon } from '@/ui/icons';
import { Modal } from '@/ui/overlays/Modal';
import { useAiAccess } from './useAiAccess';

/** Offers AI in a conversation that it may not read, until somebody says no. */
export function ChatAiAccessPrompt({ dialogId }: { dialogId: number }) {
  useLanguage();
  const { enabled, allowed, online } = useAiAccess(dialogId);
  const isDismissed = useAiSettingsStore((state) => state.dismissedPrompt[dialogId] === true);
  const [isOpen, setOpen] = useState(false);
  const { grantE2eeConsent, setAllowAllDialogs, dismissSmartPrompt } =
    useAiSettingsStore.getState();
  const isOffered = enabled && !allowed && !isDismissed;

  const choose = (change: () => void) => () => {
    setOpen(false);
    change();
  };

  return (
    <>
      {isOffered && (
        <Button
          variant="subtle"
          size="sm"
          leftIcon={<AiIcon />}
          className="mx-auto flex w-fit"
          onClick={() => setOpen(true)}
        >
          {translate('Allow AI in this chat')}
        </Button>
      )}
      <Modal
        open={isOpen && isOffered}
        onClose={() => setOpen(false)}
        title={translate('Allow AI access to this chat?')}
        initialFocus="panel"
        footer={
          <>
            <Button variant="ghost" onClick={choose(() => dismissSmartPrompt(dialogId))}>
              {translate('Not now')}
            </Button>
            <Button
              variant="secondary"
              onClick={choose(() => {
                setAllowAllDialogs(true);
                grantE2eeConsent(dialogId);
              })}
            >
              {translate('Turn on for all conversations')}
            </Button>
            <Button onClick={choose(() => grantE2eeConsent(dialogId))}>
              {translate('Turn on for this chat')}
            </Button>
          </>
        }
      >
        <div className="grid gap-2.5 text-muted">
          <p>{translate('You choose whether AI can process messages from this chat.')}</p>
          <p>
            {online
              ? translate(
                  'Sanitized excerpts from this chat will be sent to the configured AI provider for suggestions, actions, summaries and categories.',
                )
              : translate(
                  'AI will process sanitized excerpts from this chat on this device for suggestions, actions, summaries and categories.',
                )}
          </p>
          <p>
            {translate(
              'You can grant access to this chat or allow all conversations. You can revoke permissions in Settings at any time.',
            )}
          </p>
        </div>
      </Modal>
    </>
  );
}
