/*
 * Shows the progress of an upload as a ring, alone or laid over a picture with a percentage.
 * Neither component keeps state: both read `_uploadProgress` from the message, as a share from 0
 * to 1, so they move when the message is replaced by a newer one.
 */
import type { ChatMessage } from '@/contract/messages';
import { localDigits, translate } from '@/i18n/translate';
import { cancelUpload } from '@/messaging/uploads/uploadRegistry';
import { ProgressRing } from '@/ui/controls/ProgressRing';
import { XIcon } from '@/ui/icons';

interface UploadProgressProps {
  message: ChatMessage;
  label: string;
  size: number;
}

/** How far a file is on its way, with a way back until it has left. */
export function UploadProgress({ message, label, size }: UploadProgressProps) {
  const { dialogId, _tempId = '', _uploadProgress: progress } = message;
  // The button to cancel exists only while a progress below 1 is known; otherwise a full ring
  // stands there without it.
  if (progress === undefined || progress >= 1) {
    return <ProgressRing value={1} size={size} aria-label={translate('Sending…')} />;
  }
  return (
    <button
      type="button"
      className="upload-cancel"
      title={label}
      aria-label={label}
      onClick={() => cancelUpload(dialogId, _tempId)}
    >
      <ProgressRing value={progress} size={size} aria-label={translate('Sending…')} />
      <XIcon size={20} />
    </button>
  );
}

/** Lies over a picture while it is being sent. */
export function UploadOverlay({ message }: { message: ChatMessage }) {
  // The share is rounded to whole percents: 0.426 is shown as 43%, in the digits of the language.
  return (
    <div className="upload-overlay">
      <UploadProgress message={message} label={translate('Cancel upload')} size={54} />
      <span className="on-media">
        {localDigits(`${Math.round((message._uploadProgress ?? 0) * 100)}%`)}
      </span>
    </div>
  );
}
