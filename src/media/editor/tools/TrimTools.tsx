/*
 * Chooses which part of a video is kept and whether its sound stays. Each boundary limits the
 * other's slider, and moving one both stores it through `change` and sends the preview there
 * through `seek`.
 */
import { formatNumber, translate, useLanguage } from '@/i18n/translate';
import {
  type MediaEdits,
  type MediaInfo,
  trimmedDuration,
  trimmedEnd,
} from '@/media/editor/mediaEdits';
import type { ChangeEdits } from '@/media/editor/useEditHistory';
import { formatClock } from '@/media/player/formatClock';
import { Button } from '@/ui/controls/Button';
import { RangeSlider } from '@/ui/forms/RangeSlider';
import { SpeakerIcon, SpeakerOffIcon } from '@/ui/icons';

/**
 * The least that stays between the two boundaries. With an end at 6 the start goes up to 5.8; with
 * a start at 4 the end goes down to 4.2. In a video shorter than this, the limits stop at 0 and at
 * the duration.
 */
const SHORTEST = 0.2;
const STEP = 0.1;

interface TrimToolsProps {
  edits: MediaEdits;
  info: MediaInfo;
  change: ChangeEdits;
  seek: (to: number) => void;
}

export function TrimTools({ edits, info, change, seek }: TrimToolsProps) {
  useLanguage();
  const { trimStart, muted } = edits;
  const { duration } = info;
  // Always a number for the slider, whereas `edits.trimEnd` may be null.
  const end = trimmedEnd(info, edits);
  const seconds = formatNumber(trimmedDuration(info, edits), {
    minimumFractionDigits: 1,
    maximumFractionDigits: 1,
  });
  return (
    <>
      <RangeSlider
        label={translate('Trim start')}
        value={trimStart}
        shown={formatClock(trimStart)}
        min={0}
        max={Math.max(0, end - SHORTEST)}
        step={STEP}
        onChange={(start) => {
          change((now) => ({ ...now, trimStart: start }));
          seek(start);
        }}
      />
      <RangeSlider
        label={translate('Trim end')}
        value={end}
        shown={formatClock(end)}
        min={Math.min(duration, trimStart + SHORTEST)}
        max={duration}
        step={STEP}
        onChange={(value) => {
          // The steps may end just before the last picture.
          const trimEnd = value > duration - STEP ? null : value;
          // Null means up to the end. For a duration of 10.05, a value of 10 lies above 9.95 and
          // becomes null, while 9.9 is stored.
          change((now) => ({ ...now, trimEnd }));
          // Uses the slider's value, because `trimEnd` may be null here.
          seek(value);
        }}
      />
      <div className="tool-row">
        <Button
          variant="secondary"
          aria-pressed={muted}
          leftIcon={muted ? <SpeakerOffIcon /> : <SpeakerIcon />}
          onClick={() => change((now) => ({ ...now, muted: !now.muted }))}
        >
          {muted ? translate('Sound removed') : translate('Keep sound')}
        </Button>
        <p className="tool-hint">{translate('{0} seconds selected', [seconds])}</p>
      </div>
    </>
  );
}
