/*
 * Asks in a modal whether AI may read a conversation and writes the answer straight to the AI
 * settings store. Each footer button closes the modal first and then applies its change: dismiss
 * the prompt, allow all conversations, or allow this one. Closing it in another way stores nothing
 * here, so the offer can be made again.
 */
import { translate, useLanguage } from '@/i18n/translate';
import { useAiSettingsStore } from '@/preferences/aiSettingsStore';
import { Button } from '@/ui/controls/Button';
import { Modal } from '@/ui/overlays/Modal';

interface ChatAiAccessQuestionProps {
  open: boolean;
  onClose: () => void;
  dialogId: number;
  /** Whether AI works elsewhere than on this device. */
  online: boolean;
}

/** Says what AI gets of a conversation before it may read there. */
export function ChatAiAccessQuestion({
  open,
  onClose,
  dialogId,
  online,
}: ChatAiAccessQuestionProps) {
  useLanguage();
  // Only actions are taken from the store, so a snapshot is enough and no subscription is needed.
  const { grantE2eeConsent, setAllowAllDialogs, dismissSmartPrompt } =
    useAiSettingsStore.getState();
  // Builds a click handler around a change. The close matters: a change may withdraw the caller's
  // offer, and an open flag left true would bring the dialog back by itself once the offer
  // returns.
  const choose = (change: () => void) => () => {
    onClose();
    change();
  };
  return (
    <Modal
      open={open}
      onClose={onClose}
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
              // Sets the general permission and this conversation's own entry; useAiAccess accepts
              // either of them.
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
  );
}
