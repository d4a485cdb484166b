import { onServerEvents } from '@/api/serverEvents';
import { dialogEvents } from './sync/dialogEvents';
import { onJournal } from './sync/journalHandlers';
import { messageEvents } from './sync/messageEvents';
import { presenceEvents } from './sync/presenceEvents';
import { purgeMember } from './sync/purgeMember';

onServerEvents(messageEvents);
onServerEvents(dialogEvents);
onServerEvents(presenceEvents);
onJournal('member.purged', purgeMember);
