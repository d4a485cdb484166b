/*
 * Draws the button that starts the loading of a file on a tap. Both shapes share the same
 * invitation and call the same `load`; they differ in the room they take.
 */
import { translate } from '@/i18n/translate';
import { frameRatio } from '@/media/payload/mediaPayload';
import { formatBytes } from '@/ui/format';
import { DownloadIcon } from '@/ui/icons';
import { FileRow } from './FileRow';
import type { MediaBubble } from './useMediaBubble';

/** Stands for a file that waits for a tap. */
export function AttachmentTile({ media }: { media: MediaBubble }) {
  const { message, descriptor, load } = media;
  const { fileName, fileSize, payload } = descriptor;
  // A size that is missing or zero leaves out the dot as well as the number.
  const invitation = (
    <span>
      {translate('Tap to load')}
      {fileSize ? (
        <>
          {' · '}
          <bdi>{formatBytes(fileSize)}</bdi>
        </>
      ) : null}
    </span>
  );
  // A picture or video gets a frame in its own proportions, or 4:3 where the payload gives none;
  // other files get a row with their name.
  if (message.type === 'image' || message.type === 'video') {
    return (
      <button
        type="button"
        className="media-frame media-tile"
        style={{ aspectRatio: frameRatio(payload, 4 / 3) }}
        onClick={load}
      >
        <DownloadIcon />
        {invitation}
      </button>
    );
  }
  return (
    <button type="button" className="file-button" onClick={load}>
      <FileRow
        icon={DownloadIcon}
        title={fileName ?? translate('Attachment')}
        subtitle={invitation}
      />
    </button>
  );
}
