/*
 * Importing this module subscribes messaging to the server's live events and to the journal. It
 * exports nothing, so it takes effect only through being imported.
 */
import { onServerEvents } from '@/api/serverEvents';
import { isPositiveId } from '@/lib/ids';
import { reportReadMeanwhile } from './dialogs/reportRead';
import { learnOwnMessages } from './send/overtakenKeys';
import { forgetConversation } from './store/forgetMessages';
import { whenCaughtUp } from './sync/catchUpSync';
import { dialogEvents } from './sync/dialogEvents';
import { onJournal } from './sync/journalHandlers';
import { messageEvents } from './sync/messageEvents';
import { presenceEvents } from './sync/presenceEvents';
import { purgeMember } from './sync/purgeMember';

learnOwnMessages(whenCaughtUp);
onServerEvents(messageEvents);
onServerEvents(dialogEvents);
onServerEvents(presenceEvents);
onServerEvents({ connect: () => void reportReadMeanwhile() });
onJournal('member.purged', purgeMember);
onJournal('dialog.deleted', async (userId, { dialogId }) => {
  // An id that is not positive is passed over without an error; for others the handler settles
  // only once forgetting has finished.
  if (isPositiveId(dialogId)) await forgetConversation(userId, dialogId);
});
