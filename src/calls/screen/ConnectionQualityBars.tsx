/*
 * Draws three bars styled through `data-quality`, and names them as a single image, because the
 * bars hold no text that a screen reader could read.
 */
import type { CallState } from '@/calls/callStore';
import { text } from '@/i18n/text';
import { translate } from '@/i18n/translate';

const labels = {
  good: text('Connection: good'),
  fair: text('Connection: fair'),
  poor: text('Connection: poor'),
};

export function ConnectionQualityBars({ quality }: { quality: CallState['netQuality'] }) {
  return (
    <span
      className="net-bars"
      data-quality={quality}
      role="img"
      aria-label={translate(labels[quality])}
    >
      <i />
      <i />
      <i />
    </span>
  );
}
