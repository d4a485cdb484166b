/*
 * Turns the start of a call into a running clock: the hook renews the time once a second, and a
 * pure function formats it.
 */
import { useEffect, useState } from 'react';
import { formatNumber } from '@/i18n/translate';

/** 0:05, 12:48 or 1:02:05, in the digits of the language; empty before a call has begun. */
export function describeDuration(startedAt: number | null, now: number): string {
  if (startedAt === null) return '';
  // A start that lies ahead of this clock counts as 0 seconds.
  const seconds = Math.max(0, Math.floor((now - startedAt) / 1000));
  const hours = Math.floor(seconds / 3600);
  const minutes = Math.floor(seconds / 60) % 60;
  const two = { minimumIntegerDigits: 2 };
  const parts = [
    ...(hours > 0 ? [formatNumber(hours), formatNumber(minutes, two)] : [formatNumber(minutes)]),
    formatNumber(seconds % 60, two),
  ];
  return parts.join(':');
}

export function useCallDuration(startedAt: number | null): string {
  const [now, setNow] = useState(Date.now);
  useEffect(() => {
    if (startedAt === null) return;
    // The state may date from long before the call began, so it is renewed without waiting for the
    // first tick.
    setNow(Date.now());
    const timer = setInterval(() => setNow(Date.now()), 1000);
    return () => clearInterval(timer);
  }, [startedAt]);
  return describeDuration(startedAt, now);
}
