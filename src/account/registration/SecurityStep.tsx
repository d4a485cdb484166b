/*
 * Presents advanced encryption as a card and stores the choice in the draft as encryptionMode
 * 'secure'. Submitting moves straight to the password step through goTo, with no check or request
 * in between.
 */
import { translate, useLanguage } from '@/i18n/translate';
import { Button } from '@/ui/controls/Button';
import { EncryptedIcon } from '@/ui/icons';
import { SecurityModeOption } from './SecurityModeOption';
import { StepForm } from './StepForm';
import type { Registration } from './useRegistration';

export function SecurityStep({ registration }: { registration: Registration }) {
  useLanguage();
  // The card reads its selected look from draft.encryptionMode, so it shows as chosen on arrival
  // if the draft already holds 'secure'. Continue takes the focus when the step appears, so Enter
  // moves on without a click.
  const { draft, change, message, goTo } = registration;
  return (
    <StepForm
      title={translate('Protect your private chats')}
      lead={translate(
        'Advanced mode keeps message content between devices. Save your recovery key to restore your encryption identity.',
      )}
      message={message}
      onSubmit={() => goTo('password')}
      actions={
        <Button type="submit" size="lg" fullWidth autoFocus>
          {translate('Continue')}
        </Button>
      }
    >
      <SecurityModeOption
        Icon={EncryptedIcon}
        title={translate('Advanced encryption')}
        points={[
          translate(
            'Only you and the person you are talking to can read your messages — not even we can.',
          ),
          translate(
            'Protected against future quantum computers, so messages saved today stay unreadable.',
          ),
          translate(
            'You get a recovery key. Keep it safe: it brings your messages to a new device.',
          ),
        ]}
        isRecommended
        isSelected={draft.encryptionMode === 'secure'}
        onSelect={() => change({ encryptionMode: 'secure' })}
      />
    </StepForm>
  );
}
