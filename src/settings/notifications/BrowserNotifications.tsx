import { useReducer, useSyncExternalStore } from 'react';
import { translate } from '@/i18n/translate';
import {
  areNotificationsOn,
  switchNotifications,
} from '@/messaging/notifications/systemNotifications';
import { SettingsSection } from '@/ui/forms/SettingsSection';
import { Switch } from '@/ui/forms/Switch';

/** People come back from the settings of their browser. */
function onReturn(notify: () => void): () => void {
  window.addEventListener('focus', notify);
  return () => window.removeEventListener('focus', notify);
}

/** Where no shell brings push: the browser tells of news for as long as a page is open. */
export function BrowserNotifications() {
  const permission = useSyncExternalStore(onReturn, () => Notification.permission);
  const [, showAgain] = useReducer((times: number) => times + 1, 0);

  async function change(on: boolean) {
    switchNotifications(on);
    if (on) await Notification.requestPermission();
    showAgain();
  }

  return (
    <SettingsSection title={translate('Notifications')}>
      <Switch
        label={translate('Enable notifications on this device')}
        checked={areNotificationsOn()}
        onChange={change}
      />
      {/* No description: Simple Mode leaves those out, and this one says when nothing comes. */}
      <p className="set-detail">
        {translate(
          'Tells you of messages and calls while you look at something else, as long as Osmire is open.',
        )}
      </p>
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
