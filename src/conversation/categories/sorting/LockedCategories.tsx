import { useState } from 'react';
import { translate } from '@/i18n/translate';
import { Button } from '@/ui/controls/Button';
import { EmptyState } from '@/ui/controls/EmptyState';
import { Notice } from '@/ui/controls/Notice';
import { EncryptedIcon, TrashIcon } from '@/ui/icons';

interface LockedCategoriesProps {
  /** Sealed for keys that are gone, they would stand in the way for ever. */
  canClear: boolean;
  isBusy: boolean;
  onClear: () => Promise<unknown>;
}

/** Categories that this device cannot open. The other person may still read them, so clearing asks first. */
export function LockedCategories({ canClear, isBusy, onClear }: LockedCategoriesProps) {
  // Null before the first question.
  const [isAsking, setAsking] = useState<boolean | null>(null);
  return (
    <>
      <EmptyState
        icon={<EncryptedIcon />}
        title={translate('These categories are encrypted')}
        description={translate('Unlock your encryption keys to read them.')}
        action={
          canClear &&
          !isAsking && (
            <Button
              variant="secondary"
              // Back from the question, whose buttons are gone.
              autoFocus={isAsking === false}
              onClick={() => setAsking(true)}
            >
              {translate('Clear categories')}
            </Button>
          )
        }
      />
      {isAsking && (
        <div role="alert">
          <Notice
            tone="danger"
            icon={<TrashIcon />}
            title={translate('Clear them for both of you?')}
            actions={
              <>
                <Button
                  variant="secondary"
                  autoFocus
                  disabled={isBusy}
                  onClick={() => setAsking(false)}
                >
                  {translate('Keep categories')}
                </Button>
                <Button variant="danger" loading={isBusy} onClick={onClear}>
                  {translate('Clear categories')}
                </Button>
              </>
            }
          >
            {translate('The other person may still be able to read them. This cannot be undone.')}
          </Notice>
        </div>
      )}
    </>
  );
}
