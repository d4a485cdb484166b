import { memo, useMemo } from 'react';
import { BAR_COUNT, waveformBars } from './waveformBars';

interface WaveformProps {
  /** From 0 to 100 each, as the recorder noted them. */
  loudness: readonly number[] | undefined;
  /** The bar that is being heard. */
  at: number;
}

const draw = (height: number, bar: number) => `M${bar + 0.5} ${50 - height / 2}V${50 + height / 2}`;

/** Three paths rather than an element for each bar: a list may show dozens of these. */
export const Waveform = memo(function Waveform({ loudness, at }: WaveformProps) {
  const bars = useMemo(() => waveformBars(loudness).map(draw), [loudness]);
  return (
    <svg
      aria-hidden="true"
      className="waveform"
      viewBox={`0 0 ${BAR_COUNT} 100`}
      preserveAspectRatio="none"
    >
      <path d={bars.slice(at + 1).join('')} />
      <path className="waveform-played" d={bars.slice(0, at).join('')} />
      <path className="waveform-now" d={bars[at]} />
    </svg>
  );
});
