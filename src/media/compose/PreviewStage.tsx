/*
 * Renders one composer item as a picture, a video player or a name with a size. The prepared copy
 * takes over as soon as there is one, so the stage follows the item through choosing and
 * preparing. Only the video part keeps state: it carries the playback position between the small
 * player and the viewer that covers the window.
 */
import { useState } from 'react';
import { translate, useLanguage } from '@/i18n/translate';
import type { PlaybackSnapshot } from '@/media/player/playbackSnapshot';
import { VideoPlayer } from '@/media/player/VideoPlayer';
import { MediaViewer } from '@/media/viewer/MediaViewer';
import { nameForPeople } from '@/messaging/uploads/nameForPeople';
import { formatBytes } from '@/ui/format';
import { FileTextIcon } from '@/ui/icons';
import { type ComposerItem, previewKind, shownName } from './composition';

/** The selected file, as it will be sent as soon as it is prepared. */
export function PreviewStage({ item }: { item: ComposerItem | undefined }) {
  useLanguage();
  if (!item) return <p className="send-stage send-empty">{translate('Add a file to continue')}</p>;
  const { file, prepared, preparedUrl, isSpoiler } = item;
  const kind = previewKind(item);
  // Composition.choose() sets preparedUrl to null, which brings the picked file back here until it
  // has been prepared again.
  const url = preparedUrl ?? item.url;
  const { name, size } = prepared ?? file;
  const shown = shownName(name, item.kind);
  return (
    <div className="send-stage" data-spoiler={isSpoiler || undefined}>
      {kind === 'image' && url && <img src={url} alt={shown} />}
      {kind === 'video' && <PreviewVideo key={url} url={url} name={name} />}
      {kind === 'file' && (
        <div className="send-empty">
          <FileTextIcon size={40} />
          <b dir="auto">{shown}</b>
          <bdi>{formatBytes(size)}</bdi>
        </div>
      )}
    </div>
  );
}

/** The video goes on where it was when it gets the whole window, and when it comes back. */
function PreviewVideo({ url, name }: { url: string; name: string }) {
  const [playback, setPlayback] = useState<PlaybackSnapshot>();
  // Kept apart from playback, so that the viewer's reports do not change the initialPlayback of
  // both players while it is open.
  const [latest, setLatest] = useState<PlaybackSnapshot>();
  const [isLarge, setLarge] = useState(false);
  return (
    <>
      <VideoPlayer
        url={url}
        initialPlayback={playback}
        onExpand={(now) => {
          // React applies both updates in one render, so the viewer opens with this snapshot
          // already in place.
          setPlayback(now);
          setLarge(true);
        }}
      />
      <MediaViewer
        open={isLarge}
        url={url}
        kind="video"
        fileName={nameForPeople(name)}
        initialPlayback={playback}
        onPlaybackChange={setLatest}
        onClose={() => {
          setPlayback(latest ?? playback);
          setLarge(false);
        }}
      />
    </>
  );
}
