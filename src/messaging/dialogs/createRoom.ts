/*
 * Creates groups and channels so that a lost answer does not leave two of them. The ids known
 * beforehand are compared with a fresh list to recognise a room that was made although its answer
 * never came.
 */
import { doOnce } from '@/api/doOnce';
import type { DialogSummary } from '@/contract/dialogs';
import type { NewChannel, NewGroup } from '@/contract/groups';
import { createChannel, createGroup } from '@/messaging/api/groups';
import { requireSession } from '@/session/session';
import { knownDialogs, readDialogsNow } from './dialogsQuery';

function createOnce(
  userId: number,
  type: DialogSummary['type'],
  room: NewGroup | NewChannel,
  create: () => Promise<{ id: number }>,
): Promise<number> {
  // The type is part of the key, so a group and a channel with equal fields remain separate tasks.
  return doOnce(requireSession(userId).ended, [type, room], {
    before: async () => (await knownDialogs()).map(({ dialogId }) => dialogId),
    work: async () => (await create()).id,
    find: async (before) => {
      const isWanted = (dialog: DialogSummary) =>
        dialog.type === type && dialog.userRole === 'owner' && dialog.title === room.title;
      // With 4 and 7 known before and 4, 7 and 9 listed now, only 9 can be the new room; without a
      // match the result is undefined.
      const added = (await readDialogsNow()).find(
        (dialog) => !before.includes(dialog.dialogId) && isWanted(dialog),
      );
      return added?.dialogId;
    },
  });
}

/** Both make a conversation, once, however often that has to be tried, and give its id. */
export const createGroupOnce = (userId: number, group: NewGroup) =>
  createOnce(userId, 'group', group, () => createGroup(group));

export const createChannelOnce = (userId: number, channel: NewChannel) =>
  createOnce(userId, 'channel', channel, () => createChannel(channel));
