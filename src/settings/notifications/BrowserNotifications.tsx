import { useState, useSyncExternalStore } from 'react';
import { translate } from '@/i18n/translate';
import {
  areNotificationsOn,
  switchNotifications,
} from '@/messaging/notifications/systemNotifications';
import { SettingsSection } from '@/ui/forms/SettingsSection';
import { Switch } from '@/ui/forms/Switch';

/** It is also switched in other tabs, and in the settings of the browser. */
function onChange(notify: () => void): () => void {
  const listening = new AbortController();
  const { signal } = listening;
  window.addEventListener('storage', notify, { signal });
  // Not every browser tells of its settings, but people come back from them.
  window.addEventListener('focus', notify, { signal });
  navigator.permissions?.query({ name: 'notifications' }).then(
    (permission) => permission.addEventListener('change', notify, { signal }),
    () => undefined,
  );
  return () => listening.abort();
}

/** Where no shell brings push: the browser tells of news for as long as a page is open. */
export function BrowserNotifications() {
  const permission = useSyncExternalStore(onChange, () => Notification.permission);
  const isOn = useSyncExternalStore(onChange, areNotificationsOn);
  const [wish, setWish] = useState({ isOn: false });

  async function change(on: boolean) {
    switchNotifications(on);
    setWish({ isOn: on });
    if (!on) return;
    await Notification.requestPermission();
    // Not every browser tells of its answer by itself: another object draws the switch anew.
    setWish({ isOn: on });
  }

  return (
    <SettingsSection title={translate('Notifications')}>
      <Switch
        label={translate('Enable notifications on this device')}
        checked={isOn}
        onChange={change}
      />
      {/* No description: Simple Mode leaves those out, and this one says when nothing comes. */}
      <p className="set-detail">
        {translate(
          'Tells you of messages and calls while you look at something else, as long as Osmire is open.',
        )}
      </p>
      {/* The question may be closed without an answer, or be no more than a small sign. */}
      {permission === 'default' && wish.isOn && (
        <p role="status" className="set-detail">
          {translate(
            'Choose “Allow” when your browser asks; if it does not ask, turn this on again.',
          )}
        </p>
      )}
      {permission === 'denied' && (
        <p role="status" className="set-detail">
          {translate(
            'This browser does not let Osmire notify you. Open the settings of this page beside its address, or those of the app, allow notifications, and turn this on.',
          )}
        </p>
      )}
    </SettingsSection>
  );
}
