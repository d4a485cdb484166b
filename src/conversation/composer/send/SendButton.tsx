/*
 * Shows one of two buttons beside the field, a microphone or a send button, depending on the text,
 * on whether an edit is open and on whether work is pending. Pressing send calls
 * sendComposerMessage, which reads the field itself, so no text is passed along. The microphone
 * opens a recorder sheet that gets the ids and keys of the send target.
 */
import { SendTextButton } from '@/conversation/composer/SendTextButton';
import { type MessageField, useFieldState } from '@/conversation/composer/text/useMessageField';
import { useSheet } from '@/conversation/composer/useSheet';
import { translate } from '@/i18n/translate';
import type { SendTarget } from '@/messaging/send/sealOutgoing';
import { IconButton } from '@/ui/controls/IconButton';
import { MicIcon } from '@/ui/icons';
import { lazyPart } from '@/ui/overlays/lazyPart';
import type { Sending } from './useSending';

/**
 * The import waits until the sheet is first drawn. The named export is handed over as default, the
 * shape that a lazily loaded component takes.
 */
const RecorderSheet = lazyPart(async () => ({
  default: (await import('@/media/record/RecorderSheet')).RecorderSheet,
}));

interface SendButtonProps {
  target: SendTarget;
  field: MessageField;
  sending: Sending;
}

/** Sends what is written. While there is nothing, a message can be spoken instead. */
export function SendButton({ target, field, sending }: SendButtonProps) {
  const { dialogId, dialogType, peerPublicKey, peerPqPublicKey, peerUserId } = target;
  // Blanks and line breaks alone count as nothing written.
  const isBlank = useFieldState(field, ({ text }) => text.trim() === '');
  // An edit whose words were all deleted keeps the send button; pressing it then does nothing, as
  // sendComposerMessage returns on empty text.
  const isEditing = field.edited !== null;
  const isBusy = sending.thinking || sending.isSaving;
  const recorder = useSheet();
  return (
    <>
      {isBlank && !isEditing && !isBusy ? (
        <IconButton
          variant="accent"
          className="composer-send"
          label={translate('Record voice or video message')}
          onClick={recorder.open}
        >
          <MicIcon />
        </IconButton>
      ) : (
        <SendTextButton
          label={isEditing ? translate('Save edit') : translate('Send message')}
          cannotSend={isBusy}
          isSending={isBusy}
          onSend={sending.sendComposerMessage}
        />
      )}
      {/* Stays when a draft arrives from another device: it may be recording. */}
      {recorder.wasOpened && (
        <RecorderSheet
          dialogId={dialogId}
          dialogType={dialogType}
          peerPublicKey={peerPublicKey}
          peerPqPublicKey={peerPqPublicKey}
          peerUserId={peerUserId}
          open={recorder.isOpen}
          onClose={recorder.close}
        />
      )}
    </>
  );
}
