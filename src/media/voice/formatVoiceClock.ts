import { localDigits } from '@/i18n/translate';
import { formatClock } from '@/media/player/formatClock';

const HOUR = 3600;

/** As on a player, with hours for what lasts so long. */
export function formatVoiceClock(seconds: number | null | undefined): string {
  const whole = Number.isFinite(seconds) ? Math.floor(seconds ?? 0) : 0;
  if (whole < HOUR) return formatClock(whole);
  const rest = formatClock(whole % HOUR).padStart(5, localDigits('0'));
  return `${localDigits(String(Math.floor(whole / HOUR)))}:${rest}`;
}
