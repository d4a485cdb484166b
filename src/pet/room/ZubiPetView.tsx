import { useAuthStore } from '@/session/authStore';
import { PetHome } from './PetHome';

/** The pet of whoever is signed in. */
export function ZubiPetView() {
  const userId = useAuthStore(({ user }) => user?.id);
  return <PetHome key={userId} userId={userId} />;
}
