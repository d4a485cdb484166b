export const BAR_COUNT = 48;
const LOWEST = 10;
/** Where the sender noted no loudness, an even line says that this can be played. */
const UNKNOWN = 26;

/** The heights of the bars in percent, spread over the whole width whatever number the recorder noted. */
export function waveformBars(loudness: readonly number[] = []): number[] {
  return Array.from({ length: BAR_COUNT }, (_, bar) => {
    const at = (bar * (loudness.length - 1)) / (BAR_COUNT - 1);
    const before = loudness[Math.floor(at)];
    const after = loudness[Math.ceil(at)];
    if (before === undefined || after === undefined) return UNKNOWN;
    return Math.max(LOWEST, before + (after - before) * (at % 1));
  });
}
