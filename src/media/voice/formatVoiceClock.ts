import { formatClock } from '@/media/player/formatClock';

const HOUR = 3600;

/** As on a player, with hours for what lasts so long. */
export function formatVoiceClock(seconds: number | null | undefined): string {
  const whole = Number.isFinite(seconds) ? Math.floor(seconds ?? 0) : 0;
  if (whole < HOUR) return formatClock(whole);
  return `${Math.floor(whole / HOUR)}:${formatClock(whole % HOUR).padStart(5, '0')}`;
}
