/*
 * Tells how much room stored model files take in the browser and offers to delete them. The row is
 * drawn only while a version is installed, and its button runs freeStorage, which reports the
 * outcome in a toast.
 */
import { localAiClient } from '@/ai/local-model/localAiClient';
import { useLocalAiState } from '@/ai/local-model/useLocalAiState';
import { text } from '@/i18n/text';
import { localDigits, translate } from '@/i18n/translate';
import { Button } from '@/ui/controls/Button';
import { SettingsRow } from '@/ui/forms/SettingsRow';
import { attempt } from '@/ui/overlays/attempt';
import { toast } from '@/ui/overlays/toast';

const MB = 1024 ** 2;
const GB = 1024 ** 3;

function modelSize(bytes: number): string {
  // Put as a negation so that NaN ends here too; a test for bytes <= 0 would let it pass.
  if (!(bytes > 0)) return translate('0 MB');
  if (bytes >= GB) return translate('{0} GB', [localDigits((bytes / GB).toFixed(2))]);
  // One decimal below 100 MB, none from there on: 52,428,800 bytes give 50.0 MB, and 157,286,400
  // give 150 MB.
  return translate('{0} MB', [localDigits((bytes / MB).toFixed(bytes >= 100 * MB ? 0 : 1))]);
}

async function freeStorage(): Promise<void> {
  const isFree = await attempt(text('Failed to clear storage'), () => localAiClient.delete());
  // Without this the toast below would announce freed storage even after a failed deletion.
  if (!isFree) return;
  toast.success(
    text('Local storage freed'),
    text('Legacy model files have been removed from your browser.'),
  );
}

/** What a model takes up on this device, where there is one. */
export function StoredModel() {
  const { installedVersion, totalBytes } = useLocalAiState();
  if (installedVersion === null) return null;
  return (
    <SettingsRow label={translate('Legacy cached model files ({0})', [modelSize(totalBytes)])}>
      <Button variant="secondary" onClick={freeStorage}>
        {translate('Free storage')}
      </Button>
    </SettingsRow>
  );
}
