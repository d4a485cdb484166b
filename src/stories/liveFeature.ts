import { onJournal } from '@/messaging/sync/journalHandlers';
import { refreshQueries } from '@/messaging/sync/refreshQueries';

for (const kind of ['story', 'story_view'] as const) {
  onJournal(kind, () => refreshQueries(['stories']));
}
