import { text } from '@/i18n/text';
import { isSignedIn } from '@/session/session';
import { loadAgain } from '@/ui/controls/loadPatiently';
import { useE2eeStore } from './e2eeStore';

/** Brings the keys into use. The sign-in screen shows before the code for that has been fetched. */
export async function prepareKeys(userId: number): Promise<void> {
  try {
    const { resolveKeyState } = await loadAgain(() => import('./keyService'));
    await resolveKeyState(userId);
  } catch (error) {
    const problem = text('Encryption could not be loaded. Check your connection and try again.');
    if (isSignedIn(userId)) useE2eeStore.getState().setError(problem);
    throw error;
  }
}
