import { localDigits } from '@/i18n/translate';

/** Minutes and seconds; 0:00 for what is not known. */
export function formatClock(seconds: number | null | undefined): string {
  const whole = Number.isFinite(seconds) ? Math.max(0, Math.floor(seconds ?? 0)) : 0;
  return localDigits(`${Math.floor(whole / 60)}:${String(whole % 60).padStart(2, '0')}`);
}
