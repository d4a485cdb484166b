/*
 * Shows how a conversation is protected and, where that is allowed, lets the user turn encryption
 * on. The outer component owns the encryption actions and the dialog frame, and the inner one
 * reads the security state and picks the text. Both use the same busy flag: it locks the frame
 * against dismissal and puts the button into its loading state. There is no path here that turns
 * encryption off.
 */
import type { ReactNode } from 'react';
import { translate, useLanguage } from '@/i18n/translate';
import { Button } from '@/ui/controls/Button';
import { Notice } from '@/ui/controls/Notice';
import { Spinner } from '@/ui/controls/Spinner';
import { AlertIcon, EncryptedIcon, ShieldIcon, ShieldOffIcon } from '@/ui/icons';
import { Modal } from '@/ui/overlays/Modal';
import { notThePlainScreens } from '@/ui/simpleMode';
import { useDialogSecurity } from './useDialogSecurity';
import { type EncryptionActions, useEncryptionActions } from './useEncryptionActions';

interface ChatPrivacyModalProps {
  open: boolean;
  onClose: () => void;
  dialogId: number;
  peerName: string;
}

export function ChatPrivacyModal(props: ChatPrivacyModalProps) {
  useLanguage();
  const { open, onClose, dialogId, peerName } = props;
  // Called here and not in ChatPrivacy because the frame needs the busy flag too: the dialog must
  // not be dismissed while a change is under way.
  const actions = useEncryptionActions(dialogId);
  return (
    <Modal
      open={open}
      onClose={onClose}
      dismissable={!actions.busy}
      title={translate('Chat privacy')}
      description={translate(
        'Choose how new messages with {0} are protected. This affects only this conversation.',
        [peerName],
      )}
    >
      <ChatPrivacy {...props} actions={actions} />
    </Modal>
  );
}

function ChatPrivacy({
  open,
  onClose,
  dialogId,
  peerName,
  actions,
}: ChatPrivacyModalProps & { actions: EncryptionActions }): ReactNode {
  // The open flag goes where the banners pass their enabled flag, so the query follows the
  // dialog's visibility.
  const { data: security, isLoading, isFetching, refetch } = useDialogSecurity(dialogId, open);
  if (isLoading) {
    return (
      <div className="flex justify-center py-12">
        <Spinner size={28} />
      </div>
    );
  }
  // The test is on the data and not on an error, so an answer that is still held goes on being
  // shown after a failed refetch. The retry button shows isFetching, since isLoading has already
  // been dealt with above.
  if (!security) {
    return (
      <Notice
        tone="warning"
        icon={<AlertIcon />}
        actions={
          <Button size="sm" variant="secondary" loading={isFetching} onClick={() => refetch()}>
            {translate('Try again')}
          </Button>
        }
      >
        {translate('Chat privacy could not be loaded. Nothing was changed.')}
      </Notice>
    );
  }
  // Two values choose the text. With level 'off' and canChange true, the warning is followed by
  // two explanations and the button. With another level and canChange true, a line says that
  // encryption stays on. With canChange false, the line about automatic management takes the place
  // of both, whatever the level.
  const isOff = security.level === 'off';
  return (
    <div className="space-y-3">
      {isOff ? (
        <Notice tone="warning" icon={<ShieldOffIcon />} title={translate('Simple mode')}>
          {translate(
            'This chat used legacy Simple mode. Turn on encryption before sending new private messages.',
          )}{' '}
          {translate(notThePlainScreens)}
        </Notice>
      ) : (
        <Notice tone="success" icon={<EncryptedIcon />} title={translate('End-to-end encrypted')}>
          {translate(
            'Only the participants can read message content. Direct messages use OMR1 and private groups use OGS1; Osmire does not hold the content keys.',
          )}
        </Notice>
      )}
      {!security.canChange && (
        <p className="text-muted text-sm">
          {translate(
            'This conversation’s privacy mode is managed automatically and cannot be changed here.',
          )}
        </p>
      )}
      {security.canChange && !isOff && (
        <p className="text-muted text-sm">
          {translate('Encryption is required for private messages. It cannot be turned off.')}
        </p>
      )}
      {security.canChange && isOff && (
        <>
          <Notice icon={<ShieldIcon />} title={translate('Encryption setup is required')}>
            {translate(
              'Historical messages keep their original protection. New messages require post-quantum end-to-end encryption.',
            )}
          </Notice>
          <Notice icon={<EncryptedIcon />} title={translate('Advanced encryption')}>
            {translate(
              'Upgrade this chat back to end-to-end protection with post-quantum security. Only you and {0} will be able to read new messages.',
              [peerName],
            )}
          </Notice>
          <Button
            fullWidth
            loading={actions.busy}
            onClick={async () => {
              // The dialog closes on a truthy result alone; otherwise it stays open, so the user
              // can press the button again.
              if (await actions.enable()) onClose();
            }}
          >
            {translate('Turn on end-to-end encryption')}
          </Button>
        </>
      )}
    </div>
  );
}
