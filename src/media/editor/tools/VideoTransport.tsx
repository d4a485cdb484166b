/*
 * Shows a play button and a position slider for the preview, without any state of its own. `video`
 * supplies the state and both actions, while `edits` and `info` set the range in which the slider
 * moves.
 */
import { translate, useLanguage } from '@/i18n/translate';
import { type MediaEdits, type MediaInfo, trimmedEnd } from '@/media/editor/mediaEdits';
import type { usePreviewVideo } from '@/media/editor/usePreviewVideo';
import { formatClock } from '@/media/player/formatClock';
import { IconButton } from '@/ui/controls/IconButton';
import { RangeSlider } from '@/ui/forms/RangeSlider';
import { PauseIcon, PlayIcon } from '@/ui/icons';

interface VideoTransportProps {
  /**
   * Only what the controls need, so this component cannot touch the element or its handlers.
   */
  video: Pick<ReturnType<typeof usePreviewVideo>, 'isPlaying' | 'position' | 'toggle' | 'seek'>;
  info: MediaInfo;
  edits: MediaEdits;
}

/** Plays the kept part of the video in the preview. */
export function VideoTransport({ video, info, edits }: VideoTransportProps) {
  useLanguage();
  // Counted from the start of the whole video: when 20 to 30 is kept of 60 seconds, the slider
  // begins at 20.
  const { isPlaying, position, toggle, seek } = video;
  return (
    <div className="editor-transport">
      <IconButton
        label={isPlaying ? translate('Pause preview') : translate('Play preview')}
        variant="surface"
        onClick={toggle}
      >
        {isPlaying ? <PauseIcon /> : <PlayIcon />}
      </IconButton>
      <RangeSlider
        label={translate('Preview position')}
        value={position}
        shown={`${formatClock(position)} / ${formatClock(info.duration)}`}
        min={edits.trimStart}
        max={trimmedEnd(info, edits)}
        step={0.1}
        onChange={seek}
      />
    </div>
  );
}
