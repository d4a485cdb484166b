/*
 * Puts the security page together: passkeys, Google sign-in, the message privacy mode and, for an
 * encrypted account, the encryption settings. The mode is read from the signed-in user in the
 * session store and passed down. Turning encryption on is the one change made here itself, and it
 * goes through the password prompt first.
 */
import { queryClient } from '@/api/queryClient';
import { queryKeys } from '@/api/queryKeys';
import { useE2eeStore } from '@/crypto/identity/e2eeStore';
import { enableAccountEncryption } from '@/crypto/identity/keyService';
import { text } from '@/i18n/text';
import { translate, useLanguage } from '@/i18n/translate';
import { dialogListChanged } from '@/messaging/api/dialogChanged';
import { useAuthStore } from '@/session/authStore';
import { Button } from '@/ui/controls/Button';
import { SettingsRow } from '@/ui/forms/SettingsRow';
import { SettingsSection } from '@/ui/forms/SettingsSection';
import { toast } from '@/ui/overlays/toast';
import { notThePlainScreens } from '@/ui/simpleMode';
import { EncryptionSettings } from './EncryptionSettings';
import { GoogleLinkSettings } from './GoogleLinkSettings';
import { PasskeySettings } from './PasskeySettings';
import { usePasswordFirst } from './usePasswordFirst';

/**
 * The cached answers that are out of date once encryption has been turned on.
 */
const changedByEncryption = [
  queryKeys.accountEncryptionMode,
  queryKeys.e2eeStatus,
  queryKeys.e2eeDevices,
];

/**
 * Shows the current mode and offers only the way towards encryption: once it is on, the button and
 * the hint below it are gone.
 */
function PrivacyMode({ isEncrypted }: { isEncrypted: boolean }) {
  const { ask, running, passwordDialog } = usePasswordFirst();
  const turnOn = () =>
    ask({
      id: 'setup',
      title: translate('Confirm this security change'),
      description: translate(
        'Enter your password before changing keys, backups, or trusted devices.',
      ),
      failure: text('Could not turn on encryption'),
      work: async (userId) => {
        // Has to finish before anything is invalidated, or the queries could fetch the old mode
        // again and keep it. The refreshes after it do not depend on each other and run together.
        await enableAccountEncryption(userId);
        await Promise.all([
          ...changedByEncryption.map((queryKey) => queryClient.invalidateQueries({ queryKey })),
          dialogListChanged(),
        ]);
        // Otherwise the keys are missing yet, and whatever asks for them says so.
        if (useE2eeStore.getState().status === 'unlocked') {
          toast.success(
            'Advanced mode enabled',
            'Save your recovery key. Eligible private chats now use end-to-end encryption.',
          );
        }
      },
    });
  return (
    <SettingsSection title={translate('Message privacy mode')}>
      <SettingsRow
        label={isEncrypted ? translate('Advanced encryption') : translate('Simple mode')}
      >
        {!isEncrypted && (
          <Button loading={running !== null} onClick={turnOn}>
            {translate('Turn on Advanced encryption')}
          </Button>
        )}
      </SettingsRow>
      {/* No description: the Simple Mode that it tells apart leaves those out. */}
      {!isEncrypted && <p className="set-detail">{translate(notThePlainScreens)}</p>}
      {passwordDialog}
    </SettingsSection>
  );
}

export function SecuritySettings() {
  useLanguage();
  // A missing user or a missing mode counts as 'secure', so the encryption settings are shown
  // then. Only a mode that is present and different, which makes this false, hides them.
  const isEncrypted = useAuthStore(({ user }) => (user?.encryptionMode ?? 'secure') === 'secure');
  return (
    <>
      <PasskeySettings />
      <GoogleLinkSettings />
      <PrivacyMode isEncrypted={isEncrypted} />
      {isEncrypted && <EncryptionSettings />}
    </>
  );
}
