import { readReferenceSites, saveReferenceSites } from '@/explore/feed/exploreApi';
import { validReferenceSites } from '@/explore/interests/exploreConsent';
import { useExploreConsent } from '@/explore/interests/exploreConsentStore';
import { safeStorage } from '@/lib/storage';
import { TaskChains } from '@/lib/taskChains';
import { isSignedIn } from '@/session/session';

/** There while the server does not have the list of this device yet. */
const unsentKey = (userId: number) => `osmire.explore.sites.unsent.${userId}`;

/** One after the other: an older list that arrives last would bring back what was removed. */
const saves = new TaskChains<number>();

function sendSites(userId: number): Promise<void> {
  const mark = crypto.randomUUID();
  safeStorage.set(unsentKey(userId), mark);
  return saves.run(userId, async () => {
    // A newer list waits behind this one, or somebody else has signed in.
    if (safeStorage.get(unsentKey(userId)) !== mark || !isSignedIn(userId)) return;
    await saveReferenceSites(useExploreConsent.getState().value.referenceSites);
    if (safeStorage.get(unsentKey(userId)) === mark) safeStorage.remove(unsentKey(userId));
  });
}

/** The device goes by the new list at once. The server gets it now, or with the next visit. */
export function changeReferenceSites(userId: number, sites: readonly string[]): void {
  const { value, set } = useExploreConsent.getState();
  set({ ...value, referenceSites: validReferenceSites([...sites]) });
  sendSites(userId).catch(() => undefined);
}

/** At the start of a visit: brings the server up to date, or takes its list where this device has none. */
export async function syncReferenceSites(userId: number, signal: AbortSignal): Promise<void> {
  const hasUnsent = () => safeStorage.get(unsentKey(userId)) !== null;
  if (hasUnsent()) return sendSites(userId);
  // In line with the saves: an answer from before one of them would bring back the older list.
  await saves.run(userId, async () => {
    const stored = validReferenceSites(await readReferenceSites(signal));
    const { value, set } = useExploreConsent.getState();
    if (signal.aborted || !isSignedIn(userId) || hasUnsent()) return;
    if (stored.length > 0 && value.referenceSites.length === 0) {
      set({ ...value, referenceSites: stored });
    }
  });
}
