import type { ReminderPriority } from '@/contract/reminders';
import { isPositiveId } from '@/lib/ids';
import { useMessageStore } from '@/messaging/store/messageStore';
import { useAiSettingsStore } from '@/preferences/aiSettingsStore';
import { createReminder } from '@/tools/reminders/reminderService';

/** Where the advisor runs, and what it takes its context from. */
export interface ReminderOrigin {
  savedDialogId: number;
  sourceId: string;
}

function newestMessageOf(dialogId: number): number {
  const items = useMessageStore.getState().byDialog[dialogId]?.items ?? [];
  return Math.max(0, ...items.map(({ id }) => id));
}

/** The newest message of the advisor's own conversation, or else of the one that it reads. */
function placeOf({ savedDialogId, sourceId }: ReminderOrigin) {
  const own = newestMessageOf(savedDialogId);
  const read = Number(sourceId);
  const messageId = own === 0 && isPositiveId(read) ? newestMessageOf(read) : own;
  const dialogId = own === 0 && messageId > 0 ? read : savedDialogId;
  return { dialogId, messageId: messageId > 0 ? messageId : null };
}

interface ProposedReminder {
  title: string;
  dueAt: string;
  priority: ReminderPriority;
  operationId: string;
}

export async function saveProposedReminder(
  origin: ReminderOrigin,
  reminder: ProposedReminder,
): Promise<void> {
  useAiSettingsStore.getState().grantE2eeConsent(origin.savedDialogId);
  await createReminder({ ...reminder, ...placeOf(origin) });
}
