import { useEffect, useState } from 'react';

/** The time, read anew every minute: what is due becomes overdue while somebody looks at it. */
export function useMinute(): Date {
  const [now, setNow] = useState(() => new Date());
  useEffect(() => {
    const timer = setInterval(() => setNow(new Date()), 60_000);
    return () => clearInterval(timer);
  }, []);
  return now;
}
