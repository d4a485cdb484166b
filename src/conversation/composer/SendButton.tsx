/*
 * Switches one place beside the field between a microphone and a button for sending, and holds the
 * state of the recorder that the microphone opens. The recorder is rendered apart from both
 * buttons, so that a change of button does not unmount it.
 */
import { Suspense, useState } from 'react';
import { translate } from '@/i18n/translate';
import type { SendTarget } from '@/messaging/send/sealOutgoing';
import { IconButton } from '@/ui/controls/IconButton';
import { MicIcon } from '@/ui/icons';
import { lazyPart } from '@/ui/overlays/lazyPart';
import { SendTextButton } from './SendTextButton';

/**
 * The recorder is imported separately from this module. Lazy loading expects a default export, so
 * the named one is wrapped as such.
 */
const RecorderSheet = lazyPart(() =>
  import('@/media/record/RecorderSheet').then((module) => ({ default: module.RecorderSheet })),
);

interface SendButtonProps {
  target: SendTarget;
  isEmpty: boolean;
  isEditing: boolean;
  isSending: boolean;
  onSend: () => void;
}

/** Sends what is written. While there is nothing, a message can be spoken instead. */
export function SendButton({ target, isEmpty, isEditing, isSending, onSend }: SendButtonProps) {
  const { dialogId, dialogType, peerPublicKey, peerPqPublicKey, peerUserId } = target;
  // Goes from 'none' to 'open', then between 'open' and 'closed', and never back to 'none'. The
  // sheet is therefore first rendered when it is needed, and after closing it stays mounted with
  // open set to false.
  const [recorder, setRecorder] = useState<'none' | 'open' | 'closed'>('none');
  // An empty field alone does not bring the microphone: while isSending is set, the other button
  // stays to show its spinner and refuses further presses.
  return (
    <>
      {isEmpty && !isSending ? (
        <IconButton
          variant="accent"
          className="composer-send"
          label={translate('Record voice or video message')}
          onClick={({ detail }) => {
            // The second press on "Send", whose place it takes, records nothing.
            if (detail < 2) setRecorder('open');
          }}
        >
          <MicIcon />
        </IconButton>
      ) : (
        <SendTextButton
          label={isEditing ? translate('Save edit') : translate('Send message')}
          cannotSend={isSending}
          isSending={isSending}
          onSend={onSend}
        />
      )}
      {/* Stays when a draft arrives from another device: it may be recording. */}
      {recorder !== 'none' && (
        <Suspense>
          <RecorderSheet
            dialogId={dialogId}
            dialogType={dialogType}
            peerPublicKey={peerPublicKey}
            peerPqPublicKey={peerPqPublicKey}
            peerUserId={peerUserId}
            open={recorder === 'open'}
            onClose={() => setRecorder('closed')}
          />
        </Suspense>
      )}
    </>
  );
}
