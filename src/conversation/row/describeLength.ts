/*
 * Turns a number of seconds into a short translated text that drops the seconds from one hour on:
 * 3725 gives 1h 2m.
 */
import { translate } from '@/i18n/translate';

/** 45s, 2m 5s or 1h 2m. */
export function describeLength(duration: unknown): string {
  // Missing or unreadable values become 0, negative ones too, and fractions are cut: 125.9 counts
  // as 125.
  const seconds = Math.max(0, Math.floor(Number(duration) || 0));
  const minutes = Math.floor(seconds / 60);
  if (minutes >= 60) return translate('{0}h {1}m', [Math.floor(minutes / 60), minutes % 60]);
  return minutes > 0
    ? translate('{0}m {1}s', [minutes, seconds % 60])
    : translate('{0}s', [seconds]);
}
