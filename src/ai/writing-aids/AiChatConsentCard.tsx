/*
 * Draws a notice that asks whether AI may use one conversation, with one button to agree and one
 * to put it off. It holds no state and records nothing itself: both answers go to the caller
 * through callbacks, and the consent is stored or the question closed there.
 */
import { translate } from '@/i18n/translate';
import { Button } from '@/ui/controls/Button';
import { Notice } from '@/ui/controls/Notice';
import { hapticLight } from '@/ui/haptics';
import { AiIcon } from '@/ui/icons';

interface AiChatConsentCardProps {
  /**
   * Selects the explanation in the body; the buttons do the same either way.
   */
  encrypted: boolean;
  onAllow: () => void;
  onDecline: () => void;
}

export function AiChatConsentCard({ encrypted, onAllow, onDecline }: AiChatConsentCardProps) {
  return (
    <Notice
      icon={<AiIcon />}
      tone="accent"
      title={translate('Allow AI for this chat?')}
      actions={
        <>
          <Button
            onClick={() => {
              // Only agreeing gives a haptic tick; declining goes straight to the callback.
              hapticLight();
              onAllow();
            }}
          >
            {translate('Allow for this chat')}
          </Button>
          <Button variant="ghost" onClick={onDecline}>
            {translate('Not now')}
          </Button>
        </>
      }
    >
      <p>
        {encrypted
          ? translate(
              'To suggest messages, Osmire AI Pro needs access to recent readable messages in this encrypted chat. This shares that text with the AI service.',
            )
          : translate(
              'Osmire AI Pro uses recent messages in this chat to suggest what you could write next.',
            )}
      </p>
      <p className="mt-2">
        {translate(
          'Suggestions stay as drafts. You choose what to use and send. You can revoke access in AI settings.',
        )}
      </p>
    </Notice>
  );
}
