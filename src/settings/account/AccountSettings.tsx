/*
 * Draws the account page: username, joining date, activity counts, data export and the ways into
 * changing the password or deleting the account. One query feeds both the date and the counts,
 * while the username comes from the auth store. A single state says which dialog is open, and both
 * dialogs report back through the same close function. The export keeps its own busy state and
 * does not depend on the query.
 */
import { useQuery } from '@tanstack/react-query';
import { useState } from 'react';
import { exportAccountData, getAccountInfo } from '@/account/profileApi';
import { queryKeys } from '@/api/queryKeys';
import { useEasyModeStore } from '@/appearance/easyModeStore';
import { text } from '@/i18n/text';
import { formatNumber, getLocale, translate, useLanguage } from '@/i18n/translate';
import { saveFile } from '@/lib/saveFile';
import { useAuthStore } from '@/session/authStore';
import { Awaited } from '@/ui/controls/Awaited';
import { Button } from '@/ui/controls/Button';
import { SettingsRow } from '@/ui/forms/SettingsRow';
import { SettingsSection } from '@/ui/forms/SettingsSection';
import { ChatIcon, ContactIcon, SendIcon } from '@/ui/icons';
import { attempt } from '@/ui/overlays/attempt';
import { toast } from '@/ui/overlays/toast';
import { ChangePasswordModal } from './ChangePasswordModal';
import { DeleteAccountModal } from './DeleteAccountModal';
import { RecoveryEmailSettings } from './RecoveryEmailSettings';
import { StatTile } from './StatTile';

/** "4 Sep 2026". Browsers put the parts in another order, in Persian a wrong one. */
function formatBeginning(time: string): string {
  // Each part gets a formatter of its own, because a single one with all three options would
  // choose the order by locale. The order of this list is the order on screen.
  const parts: Intl.DateTimeFormatOptions[] = [
    { day: 'numeric' },
    { month: 'short' },
    { year: 'numeric' },
  ];
  const date = new Date(time);
  // No time zone is given, so the device's own counts: 23:30 UTC on 3 September reads as the 4th
  // at UTC+1. A time that cannot be parsed makes format throw a RangeError.
  return parts.map((part) => new Intl.DateTimeFormat(getLocale(), part).format(date)).join(' ');
}

function DataExport() {
  const isSimple = useEasyModeStore(({ enabled }) => enabled);
  const [isBusy, setBusy] = useState(false);

  async function download() {
    setBusy(true);
    // The request and the saving both run inside attempt, and its result decides whether the
    // success toast appears.
    const isDone = await attempt(text('Export failed'), async () => {
      const data = await exportAccountData();
      // Read from the store after the wait, not from the render that started it. If nobody is
      // signed in by then, the file is called osmire-export-data.json.
      const name = useAuthStore.getState().user?.username ?? 'data';
      const json = JSON.stringify(data, null, 2);
      saveFile(`osmire-export-${name}.json`, json, 'application/json');
    });
    if (isDone) toast.success('Export downloaded');
    setBusy(false);
  }

  return (
    <SettingsSection title={translate('Data & privacy')}>
      <SettingsRow
        label={translate('Export your data')}
        description={
          isSimple
            ? translate('Download a copy of your account information.')
            : translate('Download a JSON copy of your profile, contacts, and folders.')
        }
      >
        <Button variant="secondary" loading={isBusy} onClick={download}>
          {translate('Export')}
        </Button>
      </SettingsRow>
    </SettingsSection>
  );
}

export function AccountSettings() {
  useLanguage();
  // Selects just the name, so that other changes in the store do not redraw the page. Without a
  // user the row shows a bare @.
  const username = useAuthStore(({ user }) => user?.username ?? '');
  // One value for both dialogs, so they cannot be open together. Both stay mounted while closed,
  // which is why each has to empty its own fields on closing.
  const [dialog, setDialog] = useState<'password' | 'delete' | null>(null);
  // While this loads, the "Member since" row stands there without a value; on an error it goes
  // away, and the activity section hands the state of the read to Awaited. If a later refetch
  // fails, the query keeps its earlier data, so the tiles remain although the row is gone.
  const infoRead = useQuery({ queryKey: queryKeys.accountInfo, queryFn: getAccountInfo });
  const info = infoRead.data;
  const close = () => setDialog(null);

  return (
    <>
      <SettingsSection title={translate('Account')}>
        <SettingsRow label={translate('Username')}>
          <bdi dir="ltr" className="text-muted wrap-anywhere">
            @{username}
          </bdi>
        </SettingsRow>
        {!infoRead.isError && (
          <SettingsRow label={translate('Member since')}>
            <span className="text-muted">{info && formatBeginning(info.createdAt)}</span>
          </SettingsRow>
        )}
        <SettingsRow
          label={translate('Password')}
          description={translate('Changing it signs out every browser and phone immediately.')}
        >
          <Button variant="secondary" onClick={() => setDialog('password')}>
            {translate('Change')}
          </Button>
        </SettingsRow>
      </SettingsSection>
      <RecoveryEmailSettings />
      <SettingsSection title={translate('Your activity')}>
        {info ? (
          <dl className="flex flex-wrap gap-2">
            <StatTile
              icon={<ChatIcon size={18} />}
              label={translate('Conversations')}
              value={formatNumber(info.stats.conversations)}
            />
            <StatTile
              icon={<SendIcon size={18} />}
              label={translate('Messages')}
              value={formatNumber(info.stats.messages)}
            />
            <StatTile
              icon={<ContactIcon size={18} />}
              label={translate('Contacts')}
              value={formatNumber(info.stats.contacts)}
            />
          </dl>
        ) : (
          // As tall as the tiles, or all below would jump when they come.
          <div className="grid min-h-[6.3125rem] content-center">
            <Awaited {...infoRead} />
          </div>
        )}
      </SettingsSection>
      <DataExport />
      <SettingsSection title={translate('Danger zone')}>
        <SettingsRow
          label={translate('Delete account')}
          description={translate(
            'Permanently remove your account, messages, and keys. This cannot be undone.',
          )}
        >
          <Button variant="danger" onClick={() => setDialog('delete')}>
            {translate('Delete')}
          </Button>
        </SettingsRow>
      </SettingsSection>
      <ChangePasswordModal open={dialog === 'password'} onClose={close} />
      <DeleteAccountModal open={dialog === 'delete'} onClose={close} />
    </>
  );
}
