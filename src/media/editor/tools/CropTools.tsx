/*
 * Shows the controls for the shape of a photo or video: the ratio of the crop, turning, flipping
 * and, for photos, the size in pixels. Nothing of the edits is stored here; handlers pass `change`
 * a function that derives the next edits from the present ones, and new props bring the result
 * back. Changes of the frame go through reframe, so that drawings and texts follow the picture,
 * while sizes go through resizeTo.
 */
import { useState } from 'react';
import { text } from '@/i18n/text';
import { localDigits, translate, useLanguage } from '@/i18n/translate';
import { Button } from '@/ui/controls/Button';
import '@/ui/controls/chip.css';
import { centeredCropForAspect, cropFromDisplay } from '@/media/editor/cropGeometry';
import {
  croppedSize,
  fullFrame,
  type MediaEdits,
  type MediaInfo,
  mediaOutputSize,
  type Rotation,
} from '@/media/editor/mediaEdits';
import { largestPhoto, reframe, resizeTo, smallestPhoto } from '@/media/editor/reframe';
import type { ChangeEdits } from '@/media/editor/useEditHistory';
import { FormField } from '@/ui/forms/FormField';
import { TextInput } from '@/ui/forms/TextInput';
import { LinkIcon, RotateIcon } from '@/ui/icons';

/** Width to height of the frame as it is shown. */
const aspects: readonly (readonly [string, number | null])[] = [
  [text('Free'), null],
  ['1:1', 1],
  ['4:3', 4 / 3],
  ['16:9', 16 / 9],
  ['9:16', 9 / 16],
];

/**
 * A ratio of null means a free crop. The ratio is held by the parent and is not part of the edits.
 */
interface CropToolsProps {
  edits: MediaEdits;
  info: MediaInfo;
  isVideo: boolean;
  ratio: number | null;
  onRatio: (ratio: number | null) => void;
  change: ChangeEdits;
}

export function CropTools({ edits, info, isVideo, ratio, onRatio, change }: CropToolsProps) {
  useLanguage();
  const [isResizing, setResizing] = useState(false);
  const { rotation, flipX, flipY } = edits;
  // The chosen size or, without one, that of the turned crop: a photo of 4000 by 3000 after a
  // quarter turn reads 3000 × 4000.
  const size = mediaOutputSize(info, edits);

  // Choosing the free ratio lifts the constraint and leaves the present crop as it is.
  function chooseAspect(next: number | null) {
    onRatio(next);
    if (next === null) return;
    // Measures the whole source, turned but uncropped. Starting from the present crop would make
    // the selection smaller with every choice of a ratio.
    const frame = croppedSize(info, { ...edits, crop: fullFrame });
    const rect = centeredCropForAspect(frame, next);
    // The rectangle was centred in the frame as shown, but crops are stored for the source before
    // its turn. For 4000 by 3000 on its side, a square is the full width and 0.75 of the height as
    // shown; converted back, it is 0.75 of the width and the full height.
    change((now) => reframe(now, { crop: cropFromDisplay(rect, rotation, flipX, flipY) }, info));
  }

  // Turns add 90 and wrap at 360, so 270 leads back to 0. Turns and flips read `now` and not the
  // props, so that two quick clicks build on each other. The size button is left out for videos,
  // and as nothing else opens the size fields, they stay hidden there as well.
  return (
    <>
      {/* biome-ignore lint/a11y/useSemanticElements: it looks like the other groups of buttons */}
      <div className="tool-row" role="group" aria-label={translate('Crop aspect ratio')}>
        {aspects.map(([label, value]) => (
          <button
            key={label}
            type="button"
            className="chip"
            aria-pressed={ratio === value}
            onClick={() => chooseAspect(value)}
          >
            <bdi>{value === null ? translate(label) : label}</bdi>
          </button>
        ))}
      </div>
      <div className="tool-row">
        <Button
          variant="secondary"
          leftIcon={<RotateIcon />}
          onClick={() =>
            change((now) =>
              reframe(now, { rotation: ((now.rotation + 90) % 360) as Rotation }, info),
            )
          }
        >
          {translate('Rotate')}
        </Button>
        <Button
          variant="secondary"
          aria-pressed={flipX}
          onClick={() => change((now) => reframe(now, { flipX: !now.flipX }, info))}
        >
          {translate('Flip horizontally')}
        </Button>
        <Button
          variant="secondary"
          aria-pressed={flipY}
          onClick={() => change((now) => reframe(now, { flipY: !now.flipY }, info))}
        >
          {translate('Flip vertically')}
        </Button>
        {!isVideo && (
          <Button
            variant="secondary"
            aria-expanded={isResizing}
            onClick={() => setResizing((isOpen) => !isOpen)}
          >
            {translate('Resize image')}
            <bdi dir="ltr">{localDigits(`${size.width} × ${size.height}`)}</bdi>
          </Button>
        )}
      </div>
      {isResizing && <SizeFields edits={edits} info={info} change={change} />}
    </>
  );
}

/**
 * Two linked number fields: setting one side recalculates the other from the shape of the crop.
 * For 4000 by 3000, a height of 1500 brings a width of 2000.
 */
function SizeFields({ edits, info, change }: Pick<CropToolsProps, 'edits' | 'info' | 'change'>) {
  useLanguage();
  const size = mediaOutputSize(info, edits);
  // The inputs keep their own text while someone types, and the edits hear of it on blur or Enter.
  // The size serves as the key, so a new size replaces the input with one that shows the new
  // number, such as 4096 after 9999 was typed for the longer side.
  const field = (side: 'width' | 'height', label: string, name: string) => {
    const apply = (value: number) => {
      // An emptied field yields NaN and is ignored. An unchanged number is ignored too; otherwise
      // merely leaving a field would fix a size that nobody chose.
      if (!Number.isNaN(value) && value !== size[side]) {
        change((now) => resizeTo(info, now, side, value));
      }
    };
    return (
      <FormField label={label} className="tool-size">
        <TextInput
          // What was typed gives way to what came of it.
          key={size[side]}
          type="number"
          inputMode="numeric"
          aria-label={name}
          min={smallestPhoto}
          max={largestPhoto}
          defaultValue={size[side]}
          onBlur={({ target }) => apply(target.valueAsNumber)}
          onKeyDown={({ key, currentTarget }) => {
            // Applies the number while the field still has the focus.
            if (key === 'Enter') apply(currentTarget.valueAsNumber);
          }}
        />
      </FormField>
    );
  };
  // The last button removes the `resize` key altogether, which makes mediaOutputSize fall back to
  // the size of the crop. It is disabled as long as no size is chosen.
  return (
    <div className="tool-row">
      {field('width', translate('Width'), translate('Image width'))}
      <LinkIcon size={17} role="img" aria-label={translate('Keep aspect ratio')} />
      {field('height', translate('Height'), translate('Image height'))}
      <Button
        variant="ghost"
        disabled={!edits.resize}
        onClick={() => change(({ resize: _resize, ...others }) => others)}
      >
        {translate('Original size')}
      </Button>
    </div>
  );
}
