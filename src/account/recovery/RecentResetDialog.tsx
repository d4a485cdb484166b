import { translate } from '@/i18n/translate';
import { Button } from '@/ui/controls/Button';
import { Notice } from '@/ui/controls/Notice';
import { AlertIcon } from '@/ui/icons';
import { Modal } from '@/ui/overlays/Modal';

interface RecentResetDialogProps {
  open: boolean;
  /** What the server said when it refused, in the person's language. */
  warning: string | null;
  /** How it goes on without new keys. */
  keepLabel: string;
  /** There is nothing to go back to: one of the two has to be chosen. */
  isUnavoidable?: boolean;
  onKeep: () => void;
  onReset: () => void;
}

/** Two resets in a row are mostly one person with two devices, each of which undoes the other's keys. */
export function RecentResetDialog(props: RecentResetDialogProps) {
  const { open, warning, keepLabel, isUnavoidable = false, onKeep, onReset } = props;
  return (
    <Modal
      open={open}
      onClose={isUnavoidable ? () => undefined : onKeep}
      dismissable={!isUnavoidable}
      size={isUnavoidable ? 'md' : 'sm'}
      initialFocus="panel"
      title={translate('You just set up keys somewhere else')}
      description={translate('Doing it again here would undo that.')}
    >
      <div className="space-y-3">
        <Notice tone="warning" icon={<AlertIcon />}>
          {warning}
        </Notice>
        <Button fullWidth onClick={onKeep}>
          {keepLabel}
        </Button>
        <Button variant="ghost" fullWidth className="text-danger" onClick={onReset}>
          {translate('Create new keys anyway — I understand this breaks my other device')}
        </Button>
      </div>
    </Modal>
  );
}
