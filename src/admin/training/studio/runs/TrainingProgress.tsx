/*
 * Shows how a training is going from its list of metrics. The chart gets the losses of the whole
 * list, while the step, the remaining time and the folded measurements come from the newest metric
 * alone. Before the first metric it renders nothing.
 */
import { formatNumber, translate } from '@/i18n/translate';
import { Fold } from '@/ui/controls/Fold';
import { LossChart } from './LossChart';
import type { TrainingMetric } from './useLocalTraining';

/**
 * Equal minimum and maximum digits keep trailing zeros, so a loss of 0.5 with 4 digits reads
 * 0.5000 in English.
 */
const rounded = (value: number, digits: number) =>
  formatNumber(value, { minimumFractionDigits: digits, maximumFractionDigits: digits });

/** How well the examples are learned by now. */
export function TrainingProgress({ metrics }: { metrics: readonly TrainingMetric[] }) {
  const latest = metrics.at(-1);
  if (latest === undefined) return null;
  // A missing `eta` counts as 0 seconds below, and 1.2 is rounded up to 2.
  const { step, eta, loss, epoch, tokensPerSecond, learningRate } = latest;
  return (
    <section className="train-form" aria-label={translate('Learning progress')}>
      <h4>
        {translate('Learning progress')}
        <small>
          {translate('Step {0} · About {1} seconds remaining', [step, Math.ceil(eta || 0)])}
        </small>
      </h4>
      <LossChart losses={metrics.map((metric) => metric.loss)} />
      <p className="set-detail">
        {translate(
          'The line shows training error. Lower values mean a closer fit to your examples, but you still need to check the answers below.',
        )}
      </p>
      <Fold title={translate('Technical measurements')}>
        <p className="text-sm tabular-nums">
          {translate('Loss {0} · Epoch {1} · {2} tokens/s · Learning rate {3}', [
            rounded(loss, 4),
            rounded(epoch, 2),
            rounded(tokensPerSecond, 1),
            learningRate,
          ])}
        </p>
      </Fold>
    </section>
  );
}
