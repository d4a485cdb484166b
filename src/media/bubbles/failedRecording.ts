import type { ChatMessage } from '@/contract/messages';
import { translate } from '@/i18n/translate';
import { retryFailedUpload } from '@/messaging/uploads/retryFailedUpload';
import { cancelUpload, isUploadLost } from '@/messaging/uploads/uploadRegistry';
import { type IconComponent, RetryIcon, XIcon } from '@/ui/icons';

interface FailedRecording {
  /** Nothing is left to be played. */
  isLost: boolean;
  Icon: IconComponent;
  label: string;
  onPress: () => void;
}

/** What can be done about a recording that was not sent: one that is gone with its page can only be taken away. */
export function failedRecording(message: ChatMessage): FailedRecording | null {
  const { dialogId, _status, _tempId } = message;
  if (_status !== 'failed' || !_tempId) return null;
  if (isUploadLost(message)) {
    return {
      isLost: true,
      Icon: XIcon,
      label: translate('Not sent, and the recording is gone · tap to remove'),
      onPress: () => cancelUpload(dialogId, _tempId),
    };
  }
  return {
    isLost: false,
    Icon: RetryIcon,
    label: translate('Upload failed · tap to retry'),
    onPress: () => void retryFailedUpload(dialogId, _tempId),
  };
}
