import { onJournal } from '@/messaging/sync/journalHandlers';
import { refreshQueries } from '@/messaging/sync/refreshQueries';

onJournal('poll.updated', (_, { pollId }, { entityId }) =>
  refreshQueries(['chat-poll', pollId ?? entityId]),
);
// Messages are filed all day: without this, each time would read the whole list of conversations again.
onJournal('dialog_categories_updated', (_, { dialogId }) =>
  refreshQueries(['ai-categories', dialogId]),
);
