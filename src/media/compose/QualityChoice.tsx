/*
 * Offers the qualities in which a photo or video can be sent, as a row of toggle buttons. The
 * pressed button is read from the item, and a click only reports the new setting through onChoose,
 * so nothing is stored here and the row changes once the owner has updated the item. Photos get
 * plain labels, while videos also get a size under each button, worked out again on every render.
 */
import { text } from '@/i18n/text';
import { translate, useLanguage } from '@/i18n/translate';
import { type VideoQuality, videoQualityOptions } from '@/media/editor/mediaEdits';
import { formatBytes } from '@/ui/format';
import '@/ui/controls/tabBar.css';
import type { ComposerItem } from './composition';
import { estimateVideoSize } from './estimateVideoSize';
import type { ComposerFileState } from './prepareFile';

interface QualityChoiceProps {
  item: ComposerItem;
  isDisabled: boolean;
  /**
   * Gets one key per click, quality for videos or imageQuality for photos, so the owner has to
   * merge it into the item and not replace what is there.
   */
  onChoose: (choice: Partial<Pick<ComposerFileState, 'quality' | 'imageQuality'>>) => void;
}

const photoQualities = [
  ['hd', text('HD')],
  ['sd', text('Compressed')],
] as const;

/** How much of a photo or video is kept, against what it costs to send. */
export function QualityChoice({ item, isDisabled, onChoose }: QualityChoiceProps) {
  useLanguage();
  const { file, info, edits } = item;
  // Photos end here. Every other kind falls through to the video buttons, plain files included.
  if (item.kind === 'image') {
    return (
      <div className="send-quality">
        {translate('Image quality')}
        {/* biome-ignore lint/a11y/useSemanticElements: a fieldset cannot stand beside its name */}
        <div className="tab-bar" role="group" aria-label={translate('Image quality')}>
          {photoQualities.map(([imageQuality, label]) => (
            <button
              key={imageQuality}
              type="button"
              className="tab"
              aria-pressed={item.imageQuality === imageQuality}
              disabled={isDisabled}
              onClick={() => onChoose({ imageQuality })}
            >
              {translate(label)}
            </button>
          ))}
        </div>
      </div>
    );
  }
  // Without info there is nothing to estimate from: the original shows the exact size of the file
  // and the other qualities a dash. With info every button shows an estimate marked with ≈, the
  // original too.
  const sizeOf = (quality: VideoQuality) => {
    if (info) return `≈ ${formatBytes(estimateVideoSize(file, info, edits, quality))}`;
    return quality === 'original' ? formatBytes(file.size) : '—';
  };
  return (
    <div className="send-video-quality">
      {translate('Video quality')}
      {/* biome-ignore lint/a11y/useSemanticElements: it looks like the other groups of buttons */}
      <div className="tab-bar" role="group" aria-label={translate('Video quality')}>
        {videoQualityOptions.map((quality) => (
          <button
            key={quality}
            type="button"
            className="tab"
            aria-pressed={item.quality === quality}
            disabled={isDisabled}
            onClick={() => onChoose({ quality })}
          >
            {quality === 'original' ? translate('Original') : <bdi>{quality}p</bdi>}
            <small>
              <bdi>{sizeOf(quality)}</bdi>
            </small>
          </button>
        ))}
      </div>
      <small>
        {translate(
          'Estimated sizes. Review the actual size after preparing. Lower resolutions save data.',
        )}
      </small>
    </div>
  );
}
