/*
 * Shows a still picture of a video by loading the video itself, muted and out of reach of the
 * keyboard, and moving it a little way in. An icon covers it until the first data or a finished
 * seek reports a picture. Unless compact, a line with length and size and a play mark lie on top.
 */
import { type SyntheticEvent, useState } from 'react';
import { translate, useLanguage } from '@/i18n/translate';
import { formatClock } from '@/media/player/formatClock';
import { formatBytes } from '@/ui/format';
import { PlayIcon, VideoIcon } from '@/ui/icons';
import './media.css';

interface VideoThumbnailProps {
  url: string;
  /** Seconds, as far as the sender has told. */
  duration?: number | undefined;
  fileSize?: number | null;
  /** Nothing but the picture. */
  compact?: boolean;
  onError?: () => void;
}

/** One early frame of a video. */
export function VideoThumbnail(props: VideoThumbnailProps) {
  const { url, duration = 0 } = props;
  // A new url or duration makes a new key and so a fresh Frame: the blank icon returns and length
  // starts from the given value.
  return <Frame key={`${url} ${duration}`} {...props} duration={duration} />;
}

function Frame({ url, duration, fileSize, compact = false, onError }: VideoThumbnailProps) {
  useLanguage();
  const [length, setLength] = useState(duration ?? 0);
  const [isShown, setShown] = useState(false);

  // A 10 s video moves to 0.15 s, one of 0.2 s to 0.1 s.
  function onMetadata({ currentTarget: video }: SyntheticEvent<HTMLVideoElement>) {
    // Infinity or NaN would spoil the label, so the sender's figure stays then.
    if (Number.isFinite(video.duration)) setLength(video.duration);
    // The very first frame is often black.
    if (video.duration > 0.1) video.currentTime = Math.min(0.15, video.duration / 2);
  }

  const facts = [length > 0 ? formatClock(length) : translate('Video')];
  // An unknown size and a size of 0 are both left out.
  if (fileSize) facts.push(formatBytes(fileSize));
  return (
    <span className="video-thumbnail">
      <video
        src={url}
        muted
        playsInline
        disablePictureInPicture
        preload="metadata"
        tabIndex={-1}
        aria-hidden="true"
        onLoadedMetadata={onMetadata}
        onLoadedData={() => setShown(true)}
        onSeeked={() => setShown(true)}
        onError={onError}
      />
      {!isShown && (
        <span className="video-blank">
          <VideoIcon size={compact ? 18 : 32} />
        </span>
      )}
      {!compact && (
        <>
          <span className="on-media video-facts">
            <VideoIcon size={14} />
            <bdi>{facts.join(' · ')}</bdi>
          </span>
          <span className="play-mark">
            <PlayIcon />
          </span>
        </>
      )}
    </span>
  );
}
