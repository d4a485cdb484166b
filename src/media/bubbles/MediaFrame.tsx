import { type ReactNode, useState } from 'react';
import { translate } from '@/i18n/translate';
import { frameRatio } from '@/media/payload/mediaPayload';
import { EncryptedIcon, EyeIcon } from '@/ui/icons';
import { UploadOverlay } from './UploadOverlay';
import type { MediaBubble } from './useMediaBubble';

interface MediaFrameProps {
  media: MediaBubble;
  isOwn: boolean;
  /** Width by height where the sender gave no size. */
  ratio: number;
  /** What is said while there is nothing to see. */
  waiting: string;
  revealLabel: string;
  openLabel: string;
  onOpen: () => void;
  children: ReactNode;
}

/** The place of a picture, which has its size from the start, so that nothing moves when the picture comes. */
export function MediaFrame(props: MediaFrameProps) {
  const { media, isOwn, ratio, waiting, revealLabel, openLabel, onOpen, children } = props;
  const { message, url, isSending, isAwaited, descriptor } = media;
  const [isRevealed, setRevealed] = useState(isOwn);
  const isVeiled = descriptor.payload?.spoiler === true && !isSending && !isRevealed;
  const label = isVeiled ? revealLabel : openLabel;
  return (
    <div
      className="media-frame"
      style={{ aspectRatio: frameRatio(descriptor.payload, ratio) }}
      data-veiled={isVeiled || undefined}
      data-voice-active={isAwaited || undefined}
    >
      {url !== null && children}
      {url === null && !isSending && (
        <span className="media-waiting">
          <EncryptedIcon />
          {waiting}
        </span>
      )}
      {isVeiled && url !== null && (
        <span className="on-media media-veil">
          <EyeIcon size={16} />
          {translate('Tap to view')}
        </span>
      )}
      {!isSending && url !== null && (
        <button
          type="button"
          className="media-open"
          aria-label={label}
          data-holdable=""
          onClick={() => (isVeiled ? setRevealed(true) : onOpen())}
        />
      )}
      {isSending && <UploadOverlay message={message} />}
    </div>
  );
}
