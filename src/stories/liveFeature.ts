/*
 * Refreshes the story queries whenever the journal brings a story or story view.
 */
import { refreshQueries } from '@/messaging/api/refreshQueries';
import { onJournal } from '@/messaging/sync/journalHandlers';

for (const kind of ['story', 'story_view'] as const) {
  onJournal(kind, () => refreshQueries(['stories']));
}
