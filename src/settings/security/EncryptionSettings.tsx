/*
 * Shows the state of this device's encryption keys and lets the user replace the recovery key,
 * remove other devices or reset the whole identity. Key state comes from the local store, while
 * backup and device list come from server queries that are invalidated after a change. The changes
 * share one usePasswordFirst, so its running id tells which one is in progress and blocks the
 * buttons that look at it. A reset can take two rounds: when the server answers that the keys were
 * rotated recently, a second dialog shows the warning and may repeat the reset with that check
 * overridden.
 */
import { useQuery } from '@tanstack/react-query';
import { useState } from 'react';
import { RecentResetDialog } from '@/account/recovery/RecentResetDialog';
import { describeError, isApiError } from '@/api/errors';
import { queryClient } from '@/api/queryClient';
import { queryKeys } from '@/api/queryKeys';
import { useEasyModeStore } from '@/appearance/easyModeStore';
import type { E2eeDevice, E2eeStatus } from '@/contract/encryption';
import { useE2eeStore } from '@/crypto/identity/e2eeStore';
import { resetIdentity, resolveKeyState } from '@/crypto/identity/keyService';
import { regenerateRecoveryKey } from '@/crypto/identity/recovery';
import { removeE2eeDevice } from '@/crypto/keyServer';
import { e2eeDevicesQuery, e2eeStatusQuery } from '@/crypto/securityQueries';
import { formatDate, formatLastSeen } from '@/i18n/dates';
import { text } from '@/i18n/text';
import { translate, useLanguage } from '@/i18n/translate';
import { currentUserId } from '@/session/authStore';
import { getDeviceId } from '@/session/device';
import { Awaited } from '@/ui/controls/Awaited';
import { Badge } from '@/ui/controls/Badge';
import { Button } from '@/ui/controls/Button';
import { IconButton } from '@/ui/controls/IconButton';
import { SettingsRow } from '@/ui/forms/SettingsRow';
import { SettingsSection } from '@/ui/forms/SettingsSection';
import { RefreshIcon, TrashIcon, VerifiedIcon } from '@/ui/icons';
import { toast } from '@/ui/overlays/toast';
import { ResetKeysDialog } from './ResetKeysDialog';
import { type ProtectedChange, usePasswordFirst } from './usePasswordFirst';

/** From here on a backup is sealed against quantum computers too. */
const QUANTUM_RESISTANT_FORMAT = 4;

/**
 * Marks the queries under the given keys as stale and waits until those on screen have been
 * fetched again, so a toast after it appears beside current data.
 */
const refresh = (...keys: (readonly unknown[])[]) =>
  Promise.all(keys.map((queryKey) => queryClient.invalidateQueries({ queryKey })));

/**
 * Words the backup from its format and date. Format 4 or above reads as quantum-resistant; 3, or a
 * missing version, which counts as 0, reads as legacy. Without a date the wrapping stands alone,
 * and without a backup neither is looked at.
 */
function describeBackup({ hasBackup, backupFormatVersion, backupCreatedAt }: E2eeStatus): string {
  if (!hasBackup) return translate('No backup — only this device can decrypt');
  const wrapping =
    (backupFormatVersion ?? 0) >= QUANTUM_RESISTANT_FORMAT
      ? translate('Quantum-resistant recovery wrapping')
      : translate('Legacy recovery wrapping');
  return backupCreatedAt === null ? wrapping : `${wrapping} · ${formatDate(backupCreatedAt)}`;
}

function KeyState() {
  const { status, error, keyVersion, pqPublicKeyB64 } = useE2eeStore();
  // Undefined until the server has answered, and the backup row is left out for that long rather
  // than claiming that there is no backup.
  const { data: server } = useQuery(e2eeStatusQuery());
  const [isRetrying, setRetrying] = useState(false);
  // Being unlocked is not enough: without a post-quantum public key the badge stays on Locked and
  // the retry button is offered.
  const isReady = status === 'unlocked' && pqPublicKeyB64 !== null;

  // The order matters: ready keys win over an error still in the store, and an error wins over the
  // loading text. What remains asks for the recovery key.
  function describeKeys(): string {
    if (isReady) {
      return translate('ML-KEM-768 + P-256 active · key version {0}', [keyVersion]);
    }
    if (error !== null) return translate(error);
    return status === 'loading'
      ? translate('Loading this device’s encryption keys…')
      : translate('Restore your recovery key on this device.');
  }

  async function retry() {
    // Read at the moment of the press and not during render, so the keys are resolved for whoever
    // is signed in then. With nobody signed in, nothing happens.
    const userId = currentUserId();
    if (userId === null) return;
    setRetrying(true);
    await resolveKeyState(userId);
    setRetrying(false);
  }

  return (
    <SettingsSection title={translate('End-to-end encryption')}>
      <SettingsRow label={translate('Encryption keys')} description={describeKeys()}>
        <Badge tone={isReady ? 'success' : 'warning'}>
          {isReady ? translate('Post-quantum') : translate('Locked')}
        </Badge>
      </SettingsRow>
      {!isReady && (
        <Button
          variant="secondary"
          className="justify-self-start"
          leftIcon={<RefreshIcon />}
          loading={isRetrying}
          onClick={retry}
        >
          {translate('Retry loading encryption keys')}
        </Button>
      )}
      {server && (
        <SettingsRow label={translate('Recovery key backup')} description={describeBackup(server)}>
          <Badge tone={server.hasBackup ? 'success' : 'neutral'}>
            {server.hasBackup ? translate('Protected') : translate('None')}
          </Badge>
        </SettingsRow>
      )}
    </SettingsSection>
  );
}

/**
 * One registered device. The row of the device in use carries a mark in place of a last-seen time
 * and has no remove button, so this list offers no way to remove the device one is sitting at. An
 * empty label falls back to the unknown-device text.
 */
function DeviceRow({ device, onRemove }: { device: E2eeDevice; onRemove: () => void }) {
  const { deviceId, label, lastActiveAt, keyVersion } = device;
  const isSimple = useEasyModeStore(({ enabled }) => enabled);
  const isThis = deviceId === getDeviceId();
  const activity = isThis ? translate('This device') : formatLastSeen(lastActiveAt, false);
  return (
    <SettingsRow
      label={
        <>
          <span className="flex items-center gap-1.5">
            <bdi className="min-w-0 wrap-anywhere">{label || translate('Unknown device')}</bdi>
            {isThis && (
              <VerifiedIcon size={16} className="shrink-0 text-success" aria-hidden="true" />
            )}
          </span>
          {/* Simple Mode has no descriptions, and this tells two devices of one kind apart. */}
          <span className="set-detail font-normal">
            {activity}
            {!isSimple && ` ${translate('· key v{0}', [keyVersion])}`}
          </span>
        </>
      }
    >
      {!isThis && (
        <IconButton label={translate('Remove device')} onClick={onRemove}>
          <TrashIcon />
        </IconButton>
      )}
    </SettingsRow>
  );
}

/** Of an account whose messages are encrypted. */
export function EncryptionSettings() {
  useLanguage();
  const isUnlocked = useE2eeStore(({ status }) => status === 'unlocked');
  const deviceList = useQuery(e2eeDevicesQuery());
  const devices = deviceList.data;
  // One instance serves every change on this page. Its running value is the id of the change under
  // way, or null, and the buttons below compare it with their own id to show a spinner.
  const { ask, run, running, passwordDialog } = usePasswordFirst();
  const [isResetting, setResetting] = useState(false);
  // Holds the warning and also decides whether its dialog is open: null means closed.
  const [recentReset, setRecentReset] = useState<string | null>(null);

  // Shared wording, spread first in each change so that a later field can replace it, as
  // newRecoveryKey does with the description.
  const protect = {
    title: translate('Confirm this security change'),
    description: translate(
      'Enter your password before changing keys, backups, or trusted devices.',
    ),
  };
  // Both recovery buttons come here and do the same work. The id, 'transfer' or 'recovery', only
  // decides which of them shows the spinner.
  const newRecoveryKey = (id: string) =>
    ask({
      ...protect,
      description: translate(
        'This makes a new recovery key. The one that you have written down stops working.',
      ),
      id,
      failure: text('Could not create a new recovery key'),
      work: async () => {
        await regenerateRecoveryKey();
        // Regenerating replaces the backup, so the status is fetched again; otherwise the backup
        // row would keep describing the earlier one.
        await refresh(queryKeys.e2eeStatus);
      },
    });
  // Builds the change without starting it, because it is started in two ways: through ask with
  // false at first, and through run with true once the warning has been accepted.
  const resetKeys = (despiteRecentReset: boolean): ProtectedChange => ({
    ...protect,
    id: 'reset',
    failure: text('Could not regenerate keys'),
    work: async (userId) => {
      try {
        await resetIdentity(userId, despiteRecentReset);
      } catch (error) {
        // Only the refusal for a recent rotation is handled here. Any other error goes on to the
        // caller, which has the failure text for it.
        if (!isApiError(error) || error.serverCode !== 'E2EE_RECENTLY_ROTATED') throw error;
        setRecentReset(describeError(error));
        // Nothing was reset in this case, so it leaves before the refresh and the success toast.
        // The warning dialog takes over from here.
        return;
      }
      await refresh(queryKeys.e2eeStatus, queryKeys.e2eeDevices);
      toast.success('New encryption identity created');
    },
  });
  const removeDevice = (deviceId: string) =>
    ask({
      ...protect,
      id: deviceId,
      failure: text('Could not remove device'),
      work: async () => {
        // The list is fetched again after a failed removal too, since the device may be gone even
        // though the call failed. The failure still passes through finally, so the toast appears
        // only after a success.
        await removeE2eeDevice(deviceId).finally(() => refresh(queryKeys.e2eeDevices));
        toast.success('Device removed');
      },
    });

  // Replacing the recovery key needs unlocked keys, but the reset does not: it stays available to
  // somebody who cannot unlock them, and only another running change disables it.
  return (
    <>
      <KeyState />
      <SettingsSection title={translate('Recovery key')}>
        <SettingsRow
          label={translate('Use Osmire at your other address')}
          description={translate('Makes a new recovery key. Your old one stops working.')}
        >
          <Button
            variant="secondary"
            disabled={!isUnlocked || running !== null}
            loading={running === 'transfer'}
            onClick={() => newRecoveryKey('transfer')}
          >
            {translate('Get transfer key')}
          </Button>
        </SettingsRow>
        <SettingsRow
          label={translate('New recovery key')}
          description={translate('Replaces your old recovery key.')}
        >
          <Button
            variant="secondary"
            disabled={!isUnlocked || running !== null}
            loading={running === 'recovery'}
            onClick={() => newRecoveryKey('recovery')}
          >
            {translate('Show new key')}
          </Button>
        </SettingsRow>
      </SettingsSection>
      <SettingsSection title={translate('Devices')}>
        {/* A list that could not be read must not say that no other device can read along. */}
        {devices === undefined && <Awaited {...deviceList} />}
        {devices?.length === 0 && (
          <p className="text-muted">{translate('Only this device is registered.')}</p>
        )}
        {devices?.map((device) => (
          <DeviceRow
            key={device.deviceId}
            device={device}
            onRemove={() => removeDevice(device.deviceId)}
          />
        ))}
      </SettingsSection>
      <SettingsSection title={translate('Danger zone')}>
        <SettingsRow
          label={translate('Reset encryption identity')}
          description={translate('Existing encrypted messages become unreadable.')}
        >
          <Button
            variant="danger"
            disabled={running !== null}
            loading={running === 'reset'}
            onClick={() => setResetting(true)}
          >
            {translate('Reset')}
          </Button>
        </SettingsRow>
      </SettingsSection>
      <ResetKeysDialog
        open={isResetting}
        busy={running === 'reset'}
        onClose={() => setResetting(false)}
        onReset={() => {
          // Closes the question before the password is asked for, so that the two dialogs do not
          // lie on top of each other.
          setResetting(false);
          ask(resetKeys(false));
        }}
      />
      <RecentResetDialog
        open={recentReset !== null}
        warning={recentReset}
        keepLabel={translate('Keep my present keys')}
        onKeep={() => setRecentReset(null)}
        onReset={() => {
          setRecentReset(null);
          // Uses run and not ask: the first round has already been through ask, and this repeats
          // the same change with the recent-reset check overridden.
          void run(resetKeys(true));
        }}
      />
      {passwordDialog}
    </>
  );
}
