/** Where a video stands, to go on with it in another player. */
export interface PlaybackSnapshot {
  /** Seconds. */
  position: number;
  muted: boolean;
  /** From 0 to 1. */
  volume: number;
  rate: number;
}

const rates = [0.5, 1, 1.5, 2];

export function nextRate(rate: number): number {
  return rates[(rates.indexOf(rate) + 1) % rates.length] ?? 1;
}
