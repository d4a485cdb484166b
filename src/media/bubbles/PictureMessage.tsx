/*
 * Puts a photo, a video thumbnail or the given `art` into a frame and opens the viewer from there.
 * `MediaFrame` handles the waiting text, the spoiler veil and the upload overlay, and calls
 * `onOpen` when a tap is meant to open the picture. The viewer's code is loaded separately from
 * the bubble's.
 */
import { type ReactNode, useState } from 'react';
import { translate } from '@/i18n/translate';
import { lazyPart } from '@/ui/overlays/lazyPart';
import { MediaFrame } from './MediaFrame';
import type { MediaBubble } from './useMediaBubble';
import { VideoThumbnail } from './VideoThumbnail';

const MediaViewer = lazyPart(async () => ({
  default: (await import('@/media/viewer/MediaViewer')).MediaViewer,
}));

interface PictureMessageProps {
  media: MediaBubble;
  isOwn: boolean;
  /** Drawn in the place of the picture. */
  art?: ReactNode;
}

function Photo({ media }: { media: MediaBubble }) {
  const { url, descriptor, onElementError } = media;
  // A picture that was there from the start need not come slowly.
  const [isNew] = useState(url === null);
  const [isLoaded, setLoaded] = useState(!isNew);
  return (
    <img
      src={url ?? undefined}
      alt={descriptor.fileName ?? translate('Image')}
      loading="lazy"
      decoding="async"
      draggable={false}
      data-loaded={isLoaded || undefined}
      onLoad={() => setLoaded(true)}
      onError={onElementError}
    />
  );
}

/** A photo or a video, which opens on the whole window. */
export function PictureMessage({ media, isOwn, art }: PictureMessageProps) {
  const { message, url, descriptor, onElementError } = media;
  const { fileName, fileSize, payload } = descriptor;
  // The first tap on a veiled picture only reveals it within the frame, so this becomes true with
  // the next one.
  const [isOpen, setOpen] = useState(false);
  const isVideo = message.type === 'video';
  // The ratio counts only where the sender gave no size. `art` replaces the photo or thumbnail but
  // not the frame, so veil and overlay work the same with it. The viewer needs a url as well as
  // `isOpen`: should the url go, the viewer goes too, and it returns with a new url because
  // `isOpen` is still set.
  return (
    <>
      <MediaFrame
        media={media}
        isOwn={isOwn}
        ratio={isVideo ? 16 / 9 : 4 / 3}
        waiting={isVideo ? translate('Decrypting video...') : translate('Decrypting image...')}
        revealLabel={
          isVideo ? translate('Reveal spoiler video') : translate('Reveal spoiler image')
        }
        openLabel={
          isVideo
            ? translate('Play {0}', [fileName ?? translate('video')])
            : translate('Open {0}', [fileName ?? translate('image')])
        }
        onOpen={() => setOpen(true)}
      >
        {art ??
          (isVideo ? (
            <VideoThumbnail
              url={url ?? ''}
              duration={payload?.dur}
              fileSize={fileSize}
              onError={onElementError}
            />
          ) : (
            <Photo media={media} />
          ))}
      </MediaFrame>
      {isOpen && url !== null && (
        <MediaViewer
          open
          url={url}
          kind={isVideo ? 'video' : 'image'}
          fileName={fileName}
          onClose={() => setOpen(false)}
        />
      )}
    </>
  );
}
