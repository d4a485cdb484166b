import { translate } from '@/i18n/translate';
import { Button } from '@/ui/controls/Button';
import { Notice } from '@/ui/controls/Notice';
import { CloudOffIcon, RetryIcon } from '@/ui/icons';

interface NotLoadedProps {
  isLoading: boolean;
  onRetry: () => void;
}

/** Stands where an answer is missing, so that nobody takes that for an empty one. */
export function NotLoaded({ isLoading, onRetry }: NotLoadedProps) {
  return (
    <Notice
      icon={<CloudOffIcon />}
      title={translate('This could not be loaded.')}
      actions={
        <Button variant="secondary" leftIcon={<RetryIcon />} loading={isLoading} onClick={onRetry}>
          {translate('Try again')}
        </Button>
      }
    />
  );
}
