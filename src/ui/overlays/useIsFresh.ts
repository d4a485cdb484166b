import { useEffect, useState } from 'react';

const ON_ITS_WAY_MS = 700;

/** For what comes up by itself: a press that was on its way by then is for what lies under it. */
export function useIsFresh(): true | undefined {
  const [isFresh, setFresh] = useState<true | undefined>(true);
  useEffect(() => {
    const timer = setTimeout(setFresh, ON_ITS_WAY_MS, undefined);
    return () => clearTimeout(timer);
  }, []);
  return isFresh;
}
