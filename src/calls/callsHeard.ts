import { create } from 'zustand';
import { settledWithin } from '@/lib/settledWithin';

/** Whether what the server says of calls is heard. That begins a moment after the first screen, or once it is wanted. */
export const useCallsHeard = create(() => ({ isWanted: false, isHeard: false }));

const HEARD_WITHIN = 3000;

export function whenCallsAreHeard(): Promise<void> {
  useCallsHeard.setState({ isWanted: true });
  const heard = new Promise<void>((resolve) => {
    const check = ({ isHeard }: { isHeard: boolean }) => {
      if (!isHeard) return;
      stop();
      resolve();
    };
    const stop = useCallsHeard.subscribe(check);
    check(useCallsHeard.getState());
  });
  return settledWithin(HEARD_WITHIN, heard);
}
