/*
 * Chooses what stands in a bubble for a media message. Unless the message is being sent, a file
 * that waits for a tap comes first, then whatever obstacle `findObstacle` reports, and after these
 * the view for its type. `isObstructed` answers the same question for callers without drawing
 * anything, so its conditions have to stay in step with those of `MediaMessage`.
 */
import type { ReactNode } from 'react';
import { text } from '@/i18n/text';
import { translate, useLanguage } from '@/i18n/translate';
import { closedFileWords } from '@/messaging/decrypt/stateWords';
import { retryFailedUpload } from '@/messaging/uploads/retryFailedUpload';
import { isUploadLost } from '@/messaging/uploads/uploadRegistry';
import { mediaTypeLabel } from '@/ui/format';
import { EncryptedIcon, RetryIcon } from '@/ui/icons';
import { AttachmentTile } from './AttachmentTile';
import { AudioMessage } from './AudioMessage';
import { FileMessage } from './FileMessage';
import { FileRow } from './FileRow';
import './media.css';
import { PictureMessage } from './PictureMessage';
import type { MediaBubble } from './useMediaBubble';

interface Obstacle {
  icon: typeof RetryIcon;
  title: string;
  subtitle: string;
  /** Absent where trying again cannot help. */
  onTap?: () => void;
}

/** What keeps a file from being shown. */
function findObstacle({
  message,
  state,
  textState,
  descriptor,
  retry,
}: MediaBubble): Obstacle | null {
  const { dialogId, type, _status, _tempId } = message;
  const { fileName, payload } = descriptor;
  // This comes before the failures: a locked file gets no `onTap`, so its row is not a button.
  if (state === 'locked') {
    return {
      icon: EncryptedIcon,
      title: fileName ?? translate('Media'),
      subtitle: closedFileWords(textState, text('Encrypted · unlock to view')),
    };
  }
  // `||` rather than `??` follows the label, so that an empty one also gives way to the general
  // word.
  const title =
    payload?.exp?.n ?? fileName ?? (translate(mediaTypeLabel(type)) || translate('Attachment'));
  const again = { icon: RetryIcon, title };
  // A failed upload is retried by its `_tempId`. A failed message without one falls through to the
  // last case, where a tap calls the bubble's `retry` instead.
  if (_status === 'failed' && _tempId) {
    const subtitle = isUploadLost(message)
      ? translate('Choose the attachment again to resend it.')
      : translate('Upload failed · tap to retry');
    return { ...again, subtitle, onTap: () => void retryFailedUpload(dialogId, _tempId) };
  }
  if (state !== 'error' && _status !== 'failed') return null;
  return { ...again, subtitle: translate('Couldn’t load · tap to retry'), onTap: retry };
}

/** Whether there is something else to be shown than the file itself. */
export function isObstructed(media: MediaBubble): boolean {
  // While a message is being sent its file counts as shown, whatever the state says, just as
  // `MediaMessage` skips both checks then.
  return !media.isSending && (media.state === 'deferred' || findObstacle(media) !== null);
}

interface MediaMessageProps {
  media: MediaBubble;
  isOwn: boolean;
  /** Drawn in the frame in the place of a picture. */
  art?: ReactNode;
}

/** A photo, video, sound or file inside its bubble. */
export function MediaMessage({ media, isOwn, art }: MediaMessageProps) {
  useLanguage();
  const { message, isSending, state } = media;
  if (!isSending) {
    if (state === 'deferred') return <AttachmentTile media={media} />;
    const obstacle = findObstacle(media);
    if (obstacle !== null) {
      const { onTap, ...row } = obstacle;
      return onTap ? (
        <button type="button" className="file-button" onClick={onTap}>
          <FileRow {...row} />
        </button>
      ) : (
        <FileRow {...row} />
      );
    }
  }
  // A refused file, and an idle one that is not being sent, is drawn as a plain file row even if
  // it is a picture or a sound.
  const isShown = state !== 'refused' && (state !== 'idle' || isSending);
  if (isShown && (message.type === 'image' || message.type === 'video')) {
    return <PictureMessage media={media} isOwn={isOwn} art={art} />;
  }
  return isShown && message.type === 'audio' ? (
    <AudioMessage media={media} />
  ) : (
    <FileMessage media={media} />
  );
}
