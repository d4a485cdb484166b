/*
 * Puts together the notification settings that fit the device: switches of the browser, or cards
 * for push, and below them the alerts inside the app and a note on what a notification reveals.
 * The server is asked first whether push is configured, and nothing but a spinner shows until it
 * has answered or failed. After a failure there is no data, so push counts as not configured and
 * the rest still appears.
 */
import { useQuery } from '@tanstack/react-query';
import { queryKeys } from '@/api/queryKeys';
import { useEasyModeStore } from '@/appearance/easyModeStore';
import { translate, useLanguage } from '@/i18n/translate';
import { nativePushAvailable } from '@/page/android/nativePush';
import { isIOSDevice, isStandalone } from '@/page/viewport';
import { Notice } from '@/ui/controls/Notice';
import { Spinner } from '@/ui/controls/Spinner';
import { SettingsSection } from '@/ui/forms/SettingsSection';
import { BellIcon } from '@/ui/icons';
import { BrowserNotifications } from './BrowserNotifications';
import { InAppAlertSettings } from './InAppAlertSettings';
import { getNotificationStatus } from './notificationsApi';
import { AndroidSettingsCard, PushCard } from './PushSettings';

/**
 * The sentence is translated in pieces around the bold words, so the pieces have to keep their
 * order and punctuation.
 */
function InstallHint() {
  return (
    <SettingsSection
      title={translate('Install on iPhone')}
      description={translate('Osmire installs from Safari’s Share menu on iOS.')}
    >
      <p>
        {translate('Open this page in Safari, tap')} <b>{translate('Share')}</b>
        {translate(', then choose')} <b>{translate('Add to Home Screen')}</b>
        {translate('. Launch the new Osmire icon before enabling push notifications.')}
      </p>
    </SettingsSection>
  );
}

/** A server that sends push cannot read private messages; a page that is open can. */
function textsNote(isPush: boolean, isSimple: boolean): string {
  if (!isPush) {
    return translate(
      'Notifications on this device show the text of direct messages and channels, and “New message” for groups. “Show message previews” turns the text off.',
    );
  }
  return isSimple
    ? translate('Private message previews are hidden for your safety.')
    : translate(
        'Direct-chat push previews are intentionally generic because only your clients can decrypt them. Group and channel previews follow your server-side preview preference.',
      );
}

export function NotificationSettings() {
  useLanguage();
  const isSimple = useEasyModeStore(({ enabled }) => enabled);
  const status = useQuery({
    queryKey: queryKeys.notifications,
    // With the signal, the request can be cancelled when its answer is no longer wanted.
    queryFn: ({ signal }) => getNotificationStatus(signal),
    // Offline, another try would wait for the network, and with it everything below.
    retry: false,
  });
  // Native push goes before the browser, even where the window has `Notification`. An iPhone page
  // with neither gets no cards, just the hint to install if it is not yet on the home screen, and
  // the alerts inside the app.
  const hasNotifications = 'Notification' in window && !nativePushAvailable();
  if (status.isPending) return <Spinner className="mx-auto my-12" />;
  return (
    <>
      {isIOSDevice() && !isStandalone() && <InstallHint />}
      {hasNotifications && <BrowserNotifications />}
      {!hasNotifications && (nativePushAvailable() || !isIOSDevice()) && (
        <>
          <PushCard isConfigured={status.data?.fcmConfigured === true} />
          <AndroidSettingsCard />
        </>
      )}
      <InAppAlertSettings />
      <Notice icon={<BellIcon />}>{textsNote(!hasNotifications, isSimple)}</Notice>
    </>
  );
}
