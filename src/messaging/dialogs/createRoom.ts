import { doOnce } from '@/api/doOnce';
import { queryClient } from '@/api/queryClient';
import type { DialogSummary } from '@/contract/dialogs';
import type { NewChannel, NewGroup } from '@/contract/groups';
import { createChannel, createGroup } from '@/messaging/api/groups';
import { requireSession } from '@/session/session';
import { dialogsQuery } from './dialogsQuery';

async function createOnce(
  userId: number,
  type: DialogSummary['type'],
  room: NewGroup | NewChannel,
  create: () => Promise<{ id: number }>,
): Promise<number> {
  // A screen that waits for a connection is no answer to a press.
  const query = { ...dialogsQuery(), retry: false };
  return doOnce(requireSession(userId).ended, [type, room], {
    before: async () => (await queryClient.ensureQueryData(query)).map(({ dialogId }) => dialogId),
    work: async () => (await create()).id,
    find: async (before) => {
      const dialogs = await queryClient.fetchQuery({ ...query, staleTime: 0 });
      const isWanted = (dialog: DialogSummary) =>
        dialog.type === type && dialog.userRole === 'owner' && dialog.title === room.title;
      return dialogs.find((dialog) => !before.includes(dialog.dialogId) && isWanted(dialog))
        ?.dialogId;
    },
  });
}

/** Both make a conversation, once, however often that has to be tried, and give its id. */
export const createGroupOnce = (userId: number, group: NewGroup) =>
  createOnce(userId, 'group', group, () => createGroup(group));

export const createChannelOnce = (userId: number, channel: NewChannel) =>
  createOnce(userId, 'channel', channel, () => createChannel(channel));
