/*
 * Scales a list of losses into an SVG line with a filled area beneath it.
 */
import { translate } from '@/i18n/translate';

const HEIGHT = 150;

/** The error after each step. */
export function LossChart({ losses }: { losses: readonly number[] }) {
  // Starting at 1 prevents a division by zero and keeps small losses low: a 0.5 alone lands at y =
  // 150 - 70 = 80.
  const most = losses.reduce((before, loss) => Math.max(before, loss), 1);
  const line = losses
    .map((loss, place) => {
      const x = 10 + (place / Math.max(1, losses.length - 1)) * 580;
      return `${x.toFixed(1)} ${(HEIGHT - (loss / most) * 140).toFixed(1)}`;
    })
    .join('L');
  const end = losses.length > 1 ? 590 : 10;
  return (
    <svg
      viewBox="0 0 600 160"
      className="train-loss"
      role="img"
      aria-label={translate(
        'Training error over time; lower values mean a closer fit to the examples',
      )}
    >
      <path className="train-loss-fill" d={`M10 ${HEIGHT}L${line}L${end} ${HEIGHT}Z`} />
      <path className="train-loss-line" d={`M${line}`} />
    </svg>
  );
}
