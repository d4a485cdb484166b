import { refreshQueries } from '@/messaging/api/refreshQueries';
import { onJournal } from '@/messaging/sync/journalHandlers';

onJournal('poll.updated', (_, { pollId }, { entityId }) =>
  refreshQueries(['chat-poll', pollId ?? entityId]),
);
// Messages are filed all day: without this, each time would read the whole list of conversations again.
onJournal('dialog_categories_updated', (_, { dialogId }) =>
  refreshQueries(['ai-categories', dialogId]),
);
