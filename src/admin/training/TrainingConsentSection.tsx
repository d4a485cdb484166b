import './training.css';
import { useState } from 'react';
import { translate, useLanguage } from '@/i18n/translate';
import { ChevronEndIcon } from '@/ui/icons';
import { TrainingConsentForm } from './TrainingConsentForm';

/** Among what a group says about itself. */
export function TrainingConsentSection({ dialogId }: { dialogId: number }) {
  useLanguage();
  const [wasOpened, setOpened] = useState(false);
  return (
    <details className="train-fold" onToggle={() => setOpened(true)}>
      <summary>
        <ChevronEndIcon size={17} />
        {translate('Training dataset consent')}
      </summary>
      {wasOpened && <TrainingConsentForm dialogId={dialogId} onCreated={() => undefined} />}
    </details>
  );
}
