/*
 * Shows the time since `startedAt`, renewed each second. The tick is local state, so whatever
 * holds the timer need not render again.
 */
import { useEffect, useState } from 'react';
import { formatCallDuration } from '@/calls/formatCallDuration';

export function ElapsedTimer({ startedAt }: { startedAt: number | null }) {
  const [now, setNow] = useState(Date.now);
  useEffect(() => {
    const timer = setInterval(() => setNow(Date.now()), 1000);
    return () => clearInterval(timer);
  }, []);
  return <span className="tabular-nums">{formatCallDuration(startedAt, now)}</span>;
}
