import { onJournal } from '@/messaging/sync/journalHandlers';
import { refreshQueries } from '@/messaging/sync/refreshQueries';

onJournal('poll.updated', (_, { pollId }, { entityId }) =>
  refreshQueries(['chat-poll', pollId ?? entityId]),
);
