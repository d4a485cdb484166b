import { useEffect } from 'react';
import { setBusy } from './busy';

/** Says so for as long as the component is there. */
export function useBusy(reason: string, on: boolean): void {
  useEffect(() => {
    setBusy(reason, on);
    return () => setBusy(reason, false);
  }, [reason, on]);
}
