/*
 * Turns a purge entry of the journal into a page event with its post ids, be it one or a list;
 * without string ids nothing is sent.
 */
import { sendPageEvent } from '@/lib/pageEvents';
import { onJournal } from '@/messaging/sync/journalHandlers';

onJournal('explore.purged', (_, { postIds }) => {
  const detail = [postIds].flat().filter((id) => typeof id === 'string');
  if (detail.length > 0) {
    sendPageEvent('osmire:explore-purged', detail);
  }
});
