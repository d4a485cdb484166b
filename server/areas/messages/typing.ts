/*
 * Passes typing signals on to the other members of a conversation and stores nothing.
 */
import { findDialog, findMember, mayWrite, memberIdsOf } from '../../rows/conversations.ts';
import { personOf } from '../../rows/people.ts';
import { hasSwitchedOn } from '../../rows/privacy.ts';
import type { SocketArea } from '../../sockets.ts';

export const typingSockets: SocketArea = {
  events: {
    typing: ({ world, userId }, { dialogId, isTyping }) => {
      const dialog = findDialog(world, dialogId);
      const member = findMember(world, dialogId, userId);
      // Whoever may not write here does not appear as typing either. All these cases end silently,
      // without an answer to the client.
      if (!dialog || !member || !mayWrite(world, { dialog, member })) return;
      if (!hasSwitchedOn(world, userId, 'typingIndicators')) return;
      const others = memberIdsOf(world, dialogId).filter((id) => id !== userId);
      const { username } = personOf(world, userId);
      // Anything but a real true counts as having stopped, so the others always get a boolean.
      const change = { dialogId, userId, username, isTyping: isTyping === true };
      world.hub.toUsers(others, 'user_typing', change);
    },
  },
};
