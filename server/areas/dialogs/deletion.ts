/*
 * Deletes conversations, either on request or because a member's account is gone. Two hooks are
 * registered when the module loads: one clears out the messages of a deleted conversation, the
 * other walks through the memberships of a deleted account. Both ways of deleting rely on the
 * first hook for the messages, so neither removes them itself.
 */
import { addToJournal } from '../../journal.ts';
import {
  findDialog,
  isManager,
  memberIdsOf,
  membershipsOf,
  membersOf,
  removeDialog,
  removeMember,
  saveDialog,
  saveMember,
  whenDialogDeleted,
} from '../../rows/conversations.ts';
import { removeMessages } from '../../rows/messages.ts';
import { whenAccountDeleted } from '../../rows/users.ts';
import type { World } from '../../world.ts';
import { tellOfDialog } from './dialogNews.ts';

whenDialogDeleted((world, dialogId) => {
  removeMessages(world, (message) => message.dialogId === dialogId);
});

export function deleteDialog(world: World, dialogId: number): void {
  // The ids are read before the removal and handed to both notices, because the default recipients
  // of tellOfDialog would be looked up when the conversation is already gone.
  const userIds = memberIdsOf(world, dialogId);
  removeDialog(world, dialogId);
  world.hub.toUsers(userIds, 'dialog_deleted', { dialogId });
  tellOfDialog(world, dialogId, 'dialog.deleted', userIds);
}

function handOverGroup(world: World, dialogId: number): void {
  const members = membersOf(world, dialogId);
  // The leaver must already be removed, or the search could pick the old owner again. The first
  // manager wins, otherwise the first remaining member; an empty group gets no heir.
  const heir = members.find(isManager) ?? members[0];
  if (heir !== undefined) saveMember(world, { ...heir, role: 'owner' });
}

/** A deleted account takes its direct conversations and everything that it wrote elsewhere with it. */
whenAccountDeleted((world, userId) => {
  for (const { dialogId, role } of membershipsOf(world, userId)) {
    const dialog = findDialog(world, dialogId);
    removeMember(world, dialogId, userId);
    const others = memberIdsOf(world, dialogId);
    // A group of three that loses one member lives on with two; a direct conversation ends even
    // though the other person remains.
    const isOver = dialog === undefined || dialog.type === 'direct' || others.length === 0;
    if (isOver) removeDialog(world, dialogId);
    else {
      removeMessages(
        world,
        (message) => message.dialogId === dialogId && message.senderId === userId,
      );
      if (role === 'owner') handOverGroup(world, dialogId);
      saveDialog(world, { ...dialog, membershipChangedAt: world.isoNow() });
    }
    // Those who remain hear of it in both cases, and removeDialog in the payload tells them which
    // one it was.
    addToJournal(world, others, {
      eventType: 'member.purged',
      entityType: 'dialog',
      entityId: dialogId,
      payload: { dialogId, purgedUserId: userId, removeDialog: isOver },
    });
  }
});
