/*
 * Shows the story feed to the signed-in account, and nothing while there is none. A visit is made
 * once per account and passed down through a provider, so that the screen and what lies below it
 * share its stores. Mounting also reports the activity and starts a sync of the reference sites,
 * which is aborted on leaving.
 */
import { useEffect, useState } from 'react';
import { sendPageEvent } from '@/lib/pageEvents';
import { useAuthStore } from '@/session/authStore';
import { loadMarkdownReader } from '@/tools/markdown/LazyMarkdownReader';
import { ExploreFeedScreen } from './feed/ExploreFeedScreen';
import { useFeedChoices } from './feed/feedChoices';
import { syncReferenceSites } from './sites/siteSaves';
import { createVisit, ExploreVisitProvider } from './visit';

// Otherwise the first stories would change their height when it arrives.
void loadMarkdownReader().catch(() => undefined);

function Visit({ userId }: { userId: number }) {
  const choices = useFeedChoices(userId);
  // The visit of the first render is kept, so a later change of `choices.order` makes no new one.
  const [visit] = useState(() => createVisit(userId, choices.order));

  useEffect(() => {
    sendPageEvent('osmire:zubi-activity', { type: 'explore' });
    const leave = new AbortController();
    syncReferenceSites(userId, leave.signal).catch(() => undefined);
    return () => leave.abort();
  }, [userId]);

  return (
    <ExploreVisitProvider value={visit}>
      <ExploreFeedScreen choices={choices} />
    </ExploreVisitProvider>
  );
}

/** Stories about what somebody cares for. */
export function ExploreFeedView() {
  const userId = useAuthStore(({ user }) => user?.id);
  // The key mounts everything anew when the account changes, so no visit passes from one account
  // to another.
  return userId === undefined ? null : <Visit key={userId} userId={userId} />;
}
