/*
 * Shows a file as a row with its name and size, and offers a preview and a download once it can be
 * used. The bubble's state decides what the tile shows: progress while sending, a pulsing icon
 * while decrypting, a file icon otherwise. The preview is loaded separately and is governed by
 * local state alone.
 */
import { useState } from 'react';
import { translate } from '@/i18n/translate';
import { blobForObjectUrl } from '@/media/load/blobUrls';
import { savedName } from '@/media/load/savedName';
import { ownEvents } from '@/media/viewer/ownEvents';
import { formatBytes } from '@/ui/format';
import { DownloadIcon, EncryptedIcon, FileIcon } from '@/ui/icons';
import { lazyPart } from '@/ui/overlays/lazyPart';
import { FileName } from './FileName';
import { UploadProgress } from './UploadOverlay';
import type { MediaBubble } from './useMediaBubble';

/**
 * The module exports the component by name, so it is handed on as `default` here.
 */
const FilePreviewModal = lazyPart(async () => ({
  default: (await import('@/media/preview/FilePreviewModal')).FilePreviewModal,
}));

/** Any file by its name. It opens in a preview and can be saved. */
export function FileMessage({ media }: { media: MediaBubble }) {
  const { message, descriptor, url, state, isSending, isAwaited } = media;
  const { fileName, fileSize } = descriptor;
  const [isOpen, setOpen] = useState(false);
  // A url may exist while the file is still being sent, so both conditions are needed before
  // opening and saving are offered.
  const isThere = url !== null && !isSending;
  const name = <FileName name={fileName ?? translate('File')} />;
  const size = <small>{fileSize ? <bdi>{formatBytes(fileSize)}</bdi> : null}</small>;
  // The download takes its name from the file name together with the type of the blob behind the
  // url. `isOpen` alone keeps the preview mounted, so a url that becomes null again does not close
  // it.
  return (
    <>
      <div className="file-row" data-voice-active={isAwaited || undefined}>
        <span className="file-tile">
          {isSending ? (
            <UploadProgress message={message} label={translate('Cancel')} size={40} />
          ) : state === 'loading' ? (
            <EncryptedIcon size={22} className="pulsing" />
          ) : (
            <FileIcon size={22} />
          )}
        </span>
        {isThere ? (
          <>
            <span className="file-text">
              {name}
              {size}
              <button
                type="button"
                className="media-open"
                aria-label={translate('Open {0} preview', [fileName ?? translate('file')])}
                data-holdable=""
                onClick={() => setOpen(true)}
              />
            </span>
            <a
              className="icon-button icon-button-ghost icon-button-md"
              href={url}
              download={savedName(fileName, blobForObjectUrl(url)?.type)}
              aria-label={translate('Download')}
              title={translate('Download')}
            >
              <DownloadIcon />
            </a>
          </>
        ) : (
          <span className="file-text">
            {name}
            {state === 'loading' ? <small>{translate('Decrypting...')}</small> : size}
          </span>
        )}
      </div>
      {isOpen && (
        <span className="contents" {...ownEvents}>
          <FilePreviewModal
            open
            url={url ?? ''}
            fileName={fileName}
            fileSize={fileSize}
            mediaType={message.type}
            onClose={() => setOpen(false)}
          />
        </span>
      )}
    </>
  );
}
