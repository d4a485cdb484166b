/*
 * Shows the signed-in account its pet, or a waiting screen until the pet has reached this device.
 */
import { useAuthStore } from '@/session/authStore';
import { PetAwaited } from './PetAwaited';
import { PetHome } from './PetHome';
import { usePetArrival } from './usePetArrival';

function Pet({ userId }: { userId: number | undefined }) {
  const { arrival, askAgain } = usePetArrival(userId);
  if (arrival === 'here') return <PetHome userId={userId} />;
  return <PetAwaited isLate={arrival === 'late'} onRetry={askAgain} />;
}

/** The pet of whoever is signed in. */
export function ZubiPetView() {
  const userId = useAuthStore(({ user }) => user?.id);
  // A new key remounts everything below, so no state passes from one account to the next.
  return <Pet key={userId} userId={userId} />;
}
