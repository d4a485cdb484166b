import { useEffect, useState } from 'react';
import { isApiError } from '@/api/errors';
import { isZubiKnown } from '@/pet/care/petStorage';
import { syncZubi } from '@/pet/care/syncZubi';
import { useWhenConnected } from '@/ui/useWhenConnected';

/** Whether the pet of the account has reached this device. `late`: it could not be asked for. */
type Arrival = 'here' | 'coming' | 'late';

/** A new device knows nothing of the pet: a new egg in its place would seem to have taken it away. */
export function usePetArrival(userId: number | undefined) {
  const [arrival, setArrival] = useState<Arrival>(() =>
    userId === undefined || isZubiKnown(userId) ? 'here' : 'coming',
  );

  useEffect(() => {
    if (userId === undefined || arrival !== 'coming') return;
    let isGone = false;
    const settle = (next: Arrival) => {
      if (!isGone) setArrival(next);
    };
    syncZubi(userId).then(
      () => settle('here'),
      // A device that can store nothing has no other pet than this one.
      (error: unknown) => settle(isApiError(error) ? 'late' : 'here'),
    );
    return () => {
      isGone = true;
    };
  }, [userId, arrival]);

  const askAgain = () => setArrival('coming');
  useWhenConnected(arrival === 'late', askAgain);
  return { arrival, askAgain };
}
