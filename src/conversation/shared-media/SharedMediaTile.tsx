/*
 * Draws one attachment of a conversation's shared media as a button: a picture or video thumbnail
 * when its file can be shown, otherwise an icon for its type, with the name below. The list item
 * is first turned into a message, because the loading hook works on messages. Whether that hook
 * may use the network depends on the viewport, the autoload setting and a click. The click flag
 * also opens the viewer or the file preview as soon as there is a URL, and closing either one
 * resets it.
 */
import { useEffect, useMemo, useRef, useState } from 'react';
import { usePerfStore } from '@/appearance/perfStore';
import type { DialogMediaItem, MessageType } from '@/contract/messages';
import { observeNearViewport } from '@/conversation/list/nearViewport';
import { translate } from '@/i18n/translate';
import { VideoThumbnail } from '@/media/bubbles/VideoThumbnail';
import { useMessageMedia } from '@/media/load/useMessageMedia';
import { isAudioMessageType } from '@/media/payload/mediaPayload';
import { currentUserId } from '@/session/authStore';
import { Spinner } from '@/ui/controls/Spinner';
import { mediaTypeLabel } from '@/ui/format';
import {
  EncryptedIcon,
  FileIcon,
  type IconComponent,
  ImageIcon,
  MusicIcon,
  VideoIcon,
} from '@/ui/icons';
import { lazyPart } from '@/ui/overlays/lazyPart';
import { mediaItemToMessage } from './mediaItems';

/**
 * The import runs inside the function, so the viewer's code is not among the tile's static
 * imports; the file preview below is handled alike.
 */
const MediaViewer = lazyPart(async () => ({
  default: (await import('@/media/viewer/MediaViewer')).MediaViewer,
}));
const FilePreviewModal = lazyPart(async () => ({
  default: (await import('@/media/preview/FilePreviewModal')).FilePreviewModal,
}));

const isVideo = (type: MessageType) => type === 'video' || type === 'video_message';

function mediaTypeIcon(type: MessageType): IconComponent {
  if (isVideo(type)) return VideoIcon;
  if (isAudioMessageType(type)) return MusicIcon;
  return type === 'image' ? ImageIcon : FileIcon;
}

/** What has not come into view yet is not loaded: the list may hold gigabytes. */
function useWasInView() {
  const element = useRef<HTMLButtonElement>(null);
  const [wasInView, setInView] = useState(false);
  useEffect(() => {
    // The flag goes up once and never down. When it changes, React calls the cleanup that
    // observeNearViewport gave, and this return keeps a new observation from starting.
    if (element.current === null || wasInView) return;
    return observeNearViewport(element.current, ({ isIntersecting }) => {
      if (isIntersecting) setInView(true);
    });
  }, [wasInView]);
  return { element, wasInView };
}

interface SharedMediaTileProps {
  item: DialogMediaItem;
  isDirect: boolean;
  onJump: (messageId: number) => void;
}

/** One attachment: as a picture where it is one, else by its sign and name. */
export function SharedMediaTile({ item, isDirect, onJump }: SharedMediaTileProps) {
  const { id, type } = item;
  const message = useMemo(() => mediaItemToMessage(item), [item]);
  const { element, wasInView } = useWasInView();
  const loadsByItself = usePerfStore(({ mediaAutoload }) => mediaAutoload);
  const [isWanted, setWanted] = useState(false);
  const isPicture = type === 'image' || isVideo(type);
  // An image near the viewport loads without a click when autoload is on. For a plain file
  // isPicture is false, so nothing but a click opens the network.
  const allowNetwork = isWanted || (isPicture && loadsByItself && wasInView);
  const media = useMessageMedia(message, allowNetwork);
  const { url, state, textState, descriptor, onElementError } = media;
  const { fileName, fileSize, payload } = descriptor;

  const name = fileName || translate(mediaTypeLabel(type)) || translate('Attachment');
  const isOut = state === 'locked' || state === 'error';
  const canUnlock = isDirect && textState !== 'unavailable' && textState !== 'stale-epoch';
  // A click while the file is still coming sets isWanted, which allows the network and lets the
  // viewer open once the URL arrives. With no URL and a state such as 'locked' or 'error' there is
  // nothing to wait for, so the click jumps to the message instead.
  const isComing = state === 'deferred' || state === 'loading';
  const isShown = isPicture && url !== null && state !== 'refused';
  const isVeiled = payload?.spoiler === true && item.senderId !== currentUserId();
  const Icon = isOut ? EncryptedIcon : mediaTypeIcon(type);

  function picture() {
    if (isShown && isVideo(type))
      return <VideoThumbnail compact url={url} onError={onElementError} />;
    if (isShown) {
      // The button says its name.
      return <img src={url} alt="" loading="lazy" onError={onElementError} />;
    }
    // A tile that may not use the network keeps its icon, even if the state says 'loading'.
    if (state === 'loading' && allowNetwork) return <Spinner size={22} />;
    return (
      <span className="media-sign">
        <Icon size={26} />
        {isOut && (canUnlock ? translate('Unlock in chat') : translate('Unavailable'))}
      </span>
    );
  }

  return (
    <>
      <button
        ref={element}
        type="button"
        className="shared-tile"
        title={name}
        aria-label={name}
        data-veiled={isVeiled || undefined}
        onClick={() => (url === null && !isComing ? onJump(id) : setWanted(true))}
      >
        {picture()}
        <span className="shared-caption">
          <bdi>{name}</bdi>
        </span>
      </button>
      {isWanted &&
        url !== null &&
        (isShown ? (
          <MediaViewer
            open
            url={url}
            kind={isVideo(type) ? 'video' : 'image'}
            fileName={fileName}
            onClose={() => setWanted(false)}
          />
        ) : (
          <FilePreviewModal
            open
            url={url}
            fileName={fileName}
            fileSize={fileSize}
            mediaType={type}
            onClose={() => setWanted(false)}
          />
        ))}
    </>
  );
}
