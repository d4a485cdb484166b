/*
 * Lets somebody pick one filter and set brightness, contrast and saturation for a photo or video.
 * Nothing is stored here: what is shown comes from `edits`, and each press or move passes `change`
 * a function that copies the latest edits with one field replaced. Filter and sliders are separate
 * fields, so choosing a filter leaves the sliders where they are.
 */
import { text } from '@/i18n/text';
import { formatNumber, translate, useLanguage } from '@/i18n/translate';
import { defaultMediaEdits, type EditFilter, type MediaEdits } from '@/media/editor/mediaEdits';
import { mediaFilterCss } from '@/media/editor/renderEditedFrame';
import type { ChangeEdits } from '@/media/editor/useEditHistory';
import { RangeSlider } from '@/ui/forms/RangeSlider';

/**
 * Built once when the module loads, so the labels are translated later, during rendering.
 */
const editFilterPresets: readonly { id: EditFilter; label: string }[] = [
  { id: 'none', label: text('Original') },
  { id: 'mono', label: text('Black & white') },
  { id: 'warm', label: text('Warm') },
  { id: 'cool', label: text('Cool') },
  { id: 'vivid', label: text('Vivid') },
  { id: 'vintage', label: text('Vintage') },
];

/**
 * Each key names a numeric field of the edits, and `as const` keeps it literal so that
 * `edits[key]` has a type. The values are factors: 0.5 is shown as 50%, 1 as 100%.
 */
const sliders = [
  { key: 'brightness', label: text('Brightness'), min: 0.5, max: 1.5 },
  { key: 'contrast', label: text('Contrast'), min: 0.5, max: 1.5 },
  { key: 'saturation', label: text('Saturation'), min: 0, max: 2 },
] as const;

/**
 * The base of the small previews, so each shows its filter alone, without the current slider
 * values.
 */
const neutral = defaultMediaEdits();

interface LightToolsProps {
  edits: MediaEdits;
  /** The address of a small copy of the photo. */
  sample: string | undefined;
  change: ChangeEdits;
}

export function LightTools({ edits, sample, change }: LightToolsProps) {
  useLanguage();
  return (
    <>
      {/* biome-ignore lint/a11y/useSemanticElements: it looks like the other groups of buttons */}
      <div className="tool-filters" role="group" aria-label={translate('Filter')}>
        {editFilterPresets.map(({ id: filter, label }) => (
          <button
            key={filter}
            type="button"
            aria-pressed={edits.filter === filter}
            onClick={() => change((now) => ({ ...now, filter }))}
          >
            <span style={{ filter: mediaFilterCss({ ...neutral, filter }) }}>
              {sample && <img src={sample} alt="" />}
            </span>
            {translate(label)}
          </button>
        ))}
      </div>
      {sliders.map(({ key, label, min, max }) => (
        <RangeSlider
          key={key}
          label={translate(label)}
          value={edits[key]}
          shown={formatNumber(edits[key], { style: 'percent' })}
          min={min}
          max={max}
          step={0.01}
          onChange={(value) => change((now) => ({ ...now, [key]: value }))}
        />
      ))}
    </>
  );
}
