import { localDigits } from '@/i18n/translate';

const twoDigits = (value: number) => String(value).padStart(2, '0');

/** How long a call has lasted, both times in epoch milliseconds: 07:05, or 1:02:03 from one hour on. */
export function formatCallDuration(startedAt: number | null, now: number): string {
  const seconds = startedAt ? Math.max(0, Math.floor((now - startedAt) / 1000)) : 0;
  const hours = Math.floor(seconds / 3600);
  const rest = [Math.floor(seconds / 60) % 60, seconds % 60].map(twoDigits).join(':');
  return localDigits(hours > 0 ? `${hours}:${rest}` : rest);
}
