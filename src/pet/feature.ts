import { onPageEvent } from '@/lib/pageEvents';
import { currentSession } from '@/session/session';

// Listens from the start: the first conversation may be open before anything else of the pet is there.
onPageEvent('osmire:zubi-activity', async (activity) => {
  const session = currentSession();
  if (session === null) return;
  const time = Date.now();
  try {
    const { recordZubiActivity } = await import('./recordActivity');
    if (!session.ended.aborted) recordZubiActivity(activity, time);
  } catch {
    // Without network, a page that has never been stored goes on without its pet.
  }
});
