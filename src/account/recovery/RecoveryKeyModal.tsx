/*
 * Shows the pending recovery key from the encryption store as a QR code and as text, with copying
 * and download, and holds the user there until a checkbox is ticked. The store value drives it: a
 * key opens the dialog and null closes it. Ticking the box enables Done, which calls
 * confirmPendingRecovery. The component clears nothing itself, so the dialog stays up until the
 * store changes.
 */
import { useState } from 'react';
import { useE2eeStore } from '@/crypto/identity/e2eeStore';
import { confirmPendingRecovery } from '@/crypto/identity/recovery';
import { text } from '@/i18n/text';
import { translate, useLanguage } from '@/i18n/translate';
import { saveFile } from '@/lib/saveFile';
import { useAuthStore } from '@/session/authStore';
import { Button } from '@/ui/controls/Button';
import { QrCode } from '@/ui/controls/QrCode';
import { Checkbox } from '@/ui/forms/Checkbox';
import { AlertIcon, CopyIcon, DownloadIcon } from '@/ui/icons';
import { copyText } from '@/ui/overlays/copyText';
import { Modal } from '@/ui/overlays/Modal';

/**
 * Builds the text at the moment of the click, so the translations are looked up then. The warning
 * is one sentence split over two separately translated lines, so a translation of either has to
 * fit the other. The empty last entry makes join end the file with a line break.
 */
function recoveryKeyFile(recoveryKey: string, username: string): string {
  return [
    translate('Osmire recovery key for @{0}', [username]),
    '',
    recoveryKey,
    '',
    translate('Keep this somewhere safe and private. It is the ONLY way to restore your'),
    translate('encryption identity on a new device, and with it your messages.'),
    translate('Osmire cannot recover it for you.'),
    '',
  ].join('\n');
}

const copyKey = (recoveryKey: string) =>
  copyText(recoveryKey, text('Recovery key copied'), text('Copy failed'));

function RecoveryKey({ recoveryKey }: { recoveryKey: string }) {
  useLanguage();
  // Without a user this is an empty string, and the download is named
  // osmire-recovery-key-account.txt; for sara it is osmire-recovery-key-sara.txt.
  const username = useAuthStore(({ user }) => user?.username ?? '');
  return (
    <div className="grid grid-cols-1 gap-3">
      <div className="grid justify-items-center gap-3 rounded-lg bg-surface-inset p-3">
        <QrCode value={recoveryKey} size={148} level="M" className="rounded-sm" />
        <code
          dir="ltr"
          className="wrap-anywhere select-text text-center font-mono font-semibold text-sm leading-relaxed"
        >
          {recoveryKey}
        </code>
      </div>
      <div className="grid grid-cols-[repeat(auto-fit,minmax(min(100%,7.5rem),1fr))] gap-2.5">
        <Button
          variant="secondary"
          size="lg"
          leftIcon={<CopyIcon />}
          onClick={() => copyKey(recoveryKey)}
        >
          {translate('Copy')}
        </Button>
        <Button
          variant="secondary"
          size="lg"
          leftIcon={<DownloadIcon />}
          onClick={() =>
            saveFile(
              `osmire-recovery-key-${username || 'account'}.txt`,
              recoveryKeyFile(recoveryKey, username),
            )
          }
        >
          {translate('Download')}
        </Button>
      </div>
      <p className="flex gap-2.5 text-sm text-warning">
        <AlertIcon size={18} className="mt-px shrink-0" />
        {translate(
          'Protected with HKDF-SHA-512 and AES-256-GCM. Anyone with this key can restore and impersonate your encryption identity. Never share it.',
        )}
      </p>
    </div>
  );
}

/** Shows a newly made recovery key until its owner says that it is kept. */
export function RecoveryKeyModal() {
  useLanguage();
  const recoveryKey = useE2eeStore((state) => state.pendingRecovery);
  // Holds the key that was ticked and not a plain yes or no. If key A is ticked and the store then
  // offers key B, the two differ and the box is empty again with no reset needed.
  const [savedKey, setSavedKey] = useState<string | null>(null);
  // With no key pending both values can be null and would match, so the null test keeps that from
  // counting as saved.
  const isSaved = recoveryKey !== null && savedKey === recoveryKey;
  return (
    <Modal
      open={recoveryKey !== null}
      onClose={() => undefined}
      dismissable={false}
      initialFocus="panel"
      title={translate('Save your recovery key')}
      description={translate(
        'This key brings your messages to a new device. If you lose it and this device, they are gone: your password and email cannot bring them back. Store it safely — it is shown only once.',
      )}
      footer={
        <>
          <Checkbox
            className="w-full font-medium"
            checked={isSaved}
            onChange={(isKept) => setSavedKey(isKept ? recoveryKey : null)}
          >
            {translate('I’ve saved my recovery key somewhere safe.')}
          </Checkbox>
          <Button size="lg" fullWidth disabled={!isSaved} onClick={confirmPendingRecovery}>
            {translate('Done')}
          </Button>
        </>
      }
    >
      {recoveryKey !== null && <RecoveryKey recoveryKey={recoveryKey} />}
    </Modal>
  );
}
