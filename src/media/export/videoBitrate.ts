export const SOUND_BITRATE = 128_000;

/** Bits per second for the pictures of a video whose shorter side has this many pixels. */
export function videoBitrateForSide(side: number): number {
  if (side <= 360) return 700_000;
  if (side <= 480) return 1_200_000;
  return side <= 720 ? 2_500_000 : 4_500_000;
}
