/*
 * Puts the consent form into a fold and mounts it at the first toggle, so nothing is asked of the
 * server before.
 */
import { useState } from 'react';
import { translate, useLanguage } from '@/i18n/translate';
import { Fold } from '@/ui/controls/Fold';
import { TrainingConsentForm } from './TrainingConsentForm';

/** Among what a group says about itself. */
export function TrainingConsentSection({ dialogId }: { dialogId: number }) {
  useLanguage();
  // Never reset, so folding keeps the form's state.
  const [wasOpened, setOpened] = useState(false);
  return (
    <Fold title={translate('Training dataset consent')} onToggle={() => setOpened(true)}>
      {wasOpened && <TrainingConsentForm dialogId={dialogId} onCreated={() => undefined} />}
    </Fold>
  );
}
