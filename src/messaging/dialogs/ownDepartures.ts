import { dialogListChanged } from '@/messaging/api/dialogChanged';
import { removeGroupMember } from '@/messaging/api/groups';

/** The news of it may come behind the answer. */
const NEWS_MS = 5000;

const left = new Set<number>();

/** Whether somebody is taking this conversation away from themselves: that it is gone is no news to them. */
export const isLeftHere = (dialogId: number) => left.has(dialogId);

/** Leaves or deletes a conversation. Its screen may hear that it is gone before an answer comes, or instead of one. */
export async function leaveConversation<Answer>(
  dialogId: number,
  work: () => Promise<Answer>,
): Promise<Answer> {
  left.add(dialogId);
  try {
    return await work();
  } finally {
    setTimeout(() => left.delete(dialogId), NEWS_MS);
  }
}

/** An admin's device signs it later. What is on screen of the group can no longer be read. */
export async function leaveGroup(userId: number, dialogId: number): Promise<void> {
  await leaveConversation(dialogId, () => removeGroupMember(dialogId, userId));
  void dialogListChanged();
}
