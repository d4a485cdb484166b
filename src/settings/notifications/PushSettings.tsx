/*
 * Two cards for native push on Android: one turns push on or off for this device and offers a
 * test, the other opens the settings of Android and tells why the push state could not be read.
 * Both draw on one cached query that asks the native shell. A press does not move the switch by
 * itself: switchPush asks the shell, has the query read again, and the fresh answer sets the
 * position.
 */
import { useQuery } from '@tanstack/react-query';
import { useEffect, useState } from 'react';
import { queryClient } from '@/api/queryClient';
import { text } from '@/i18n/text';
import { translate } from '@/i18n/translate';
import { onPageEvent } from '@/lib/pageEvents';
import {
  disableNativePush,
  type NativePushState,
  nativePushAvailable,
  nativePushRequest,
  syncNativePush,
} from '@/page/android/nativePush';
import { Button } from '@/ui/controls/Button';
import { Spinner } from '@/ui/controls/Spinner';
import { SettingsRow } from '@/ui/forms/SettingsRow';
import { SettingsSection } from '@/ui/forms/SettingsSection';
import { Switch } from '@/ui/forms/Switch';
import { attempt } from '@/ui/overlays/attempt';
import { toast } from '@/ui/overlays/toast';
import { sendTestNotification } from './notificationsApi';

/**
 * Shared by the query and its invalidation. If the two keys differed, a change would leave the
 * switch at its old position.
 */
const queryKey = ['native-push'];
/**
 * Hands back the promise, so that a caller can wait until the queries in use have been read again.
 */
const readAgain = () => queryClient.invalidateQueries({ queryKey });

function useNativePush() {
  // What onPageEvent returns serves as the cleanup of the effect. readAgain is a constant of the
  // module, so the empty dependency list cannot keep a stale function.
  useEffect(() => onPageEvent('osmire:native-push-state', readAgain), []);
  return useQuery({
    queryKey,
    queryFn: () => nativePushRequest<NativePushState>('state'),
    enabled: nativePushAvailable(),
    retry: false,
    // People come back from the settings of Android.
    refetchOnWindowFocus: 'always',
  });
}

/**
 * Names the button of AndroidSettingsCard, so a new label there has to be carried over here.
 */
const refusal = text(
  'Android does not let Osmire notify you. Open “Android notification settings” below, allow it, and try again.',
);

async function switchPush(on: boolean): Promise<void> {
  const failure = on
    ? text('Could not enable notifications')
    : text('Could not disable notifications');
  const isDone = await attempt(failure, async () => {
    try {
      // Enabling can end without an error and still leave push off, so the returned state decides.
      // An answer with enabled false and permission false throws the refusal, and no success is
      // told.
      if (!on) await disableNativePush();
      else if (!(await syncNativePush(true)).enabled) throw new Error(refusal);
    } finally {
      // Runs after a failure too, since the shell may have changed its state by then. Waiting for
      // it keeps the spinner up until the fresh state is there; otherwise the switch would come
      // back in its old position for a moment.
      await readAgain();
    }
  });
  if (isDone) toast.success(on ? 'Notifications enabled' : 'Notifications disabled');
}

async function sendTest(): Promise<void> {
  if (await attempt(text('Test failed'), () => sendTestNotification('mobile'))) {
    toast.success('Test sent');
  }
}

function DeviceSwitch() {
  const { data: state } = useNativePush();
  const [isBusy, setIsBusy] = useState(false);
  // A state that is not read yet is undefined and counts as off, which also hides the test row.
  const isEnabled = state?.enabled === true;
  const label = translate('Enable on this device');
  const description = isEnabled
    ? translate('This device will receive push notifications.')
    : translate('Turn on to receive notifications here.');

  async function change(on: boolean) {
    // The spinner takes the place of the switch, so no second press can start the opposite change
    // meanwhile.
    setIsBusy(true);
    await switchPush(on);
    setIsBusy(false);
  }

  return (
    <>
      {isBusy ? (
        <SettingsRow label={label} description={description}>
          <Spinner />
        </SettingsRow>
      ) : (
        <Switch
          label={label}
          ariaLabel={translate('Enable notifications on this device')}
          description={description}
          checked={isEnabled}
          onChange={change}
        />
      )}
      {isEnabled && (
        <SettingsRow
          label={translate('Send a test')}
          description={translate('Verify notifications are working.')}
        >
          <Button variant="secondary" onClick={sendTest}>
            {translate('Test')}
          </Button>
        </SettingsRow>
      )}
    </>
  );
}

export function PushCard({ isConfigured }: { isConfigured: boolean }) {
  // A missing shell goes first: its hint appears whether or not the server is configured.
  // DeviceSwitch is mounted only when both conditions hold.
  const hasShell = nativePushAvailable();
  return (
    <SettingsSection
      title={translate('Push notifications')}
      description={translate('Get notified about new messages, even when Osmire is closed.')}
    >
      {hasShell && isConfigured && <DeviceSwitch />}
      {hasShell && !isConfigured && (
        <p className="set-detail">
          {translate('Push notifications are not configured on this server.')}
        </p>
      )}
      {!hasShell && (
        <p className="set-detail">
          {translate('Update Android System WebView to enable native notifications.')}
        </p>
      )}
    </SettingsSection>
  );
}

async function openAndroidSettings(): Promise<void> {
  try {
    await nativePushRequest('settings');
  } catch (error) {
    const { name, message } = error as Error;
    toast.error('Notification settings', `${name}: ${translate(message)}`);
  }
}

export function AndroidSettingsCard() {
  // Takes only the error. DeviceSwitch passes over a failed read, and this card is where it is
  // told.
  const { error } = useNativePush();
  return (
    <SettingsSection>
      <p className="set-detail">
        {translate(
          'Native Android alerts work when the app is in the background. Android force-stop and disabled notifications prevent delivery.',
        )}
      </p>
      {error && (
        <p role="alert" className="text-danger text-sm">
          {translate(error.message)}
        </p>
      )}
      <Button variant="secondary" className="justify-self-start" onClick={openAndroidSettings}>
        {translate('Android notification settings')}
      </Button>
    </SettingsSection>
  );
}
