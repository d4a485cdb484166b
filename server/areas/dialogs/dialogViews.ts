/*
 * Builds what clients see of a conversation, always from the viewpoint of one member. The list
 * uses summaries, which read the messages for a preview and an unread count; the detail view
 * leaves messages out and adds keys, permissions and settings instead. Both share the lookup of
 * the other person in a direct conversation. Nothing is written here, so the results are as fresh
 * as the rows at the time of the call.
 */
import type {
  DialogDetail,
  DialogLastMessage,
  DialogSummary,
} from '../../../src/contract/dialogs.ts';
import { type AccountKeys, hasFullIdentity, isReady, keysOf } from '../../rows/accountKeys.ts';
import { contactAlias } from '../../rows/contacts.ts';
import {
  canViewMembers,
  type DialogRow,
  findDialog,
  type MemberRow,
  type Membership,
  membershipsOf,
  membersOf,
  peerIdOf,
  permissionsOf,
} from '../../rows/conversations.ts';
import {
  encryptionFieldsOf,
  type MessageRow,
  messagesOf,
  placeAfter,
} from '../../rows/messages.ts';
import { avatarOf, displayNameOf, personOf } from '../../rows/people.ts';
import { presenceFor } from '../../rows/privacy.ts';
import { findUser } from '../../rows/users.ts';
import type { World } from '../../world.ts';

/** The other person, or oneself in Saved Messages. */
function participantOf(world: World, dialog: DialogRow, viewerId: number) {
  // Groups and channels have no single counterpart, and callers pass this null on as the
  // participant.
  if (dialog.type !== 'direct') return null;
  const id = peerIdOf(world, dialog.id, viewerId) ?? viewerId;
  const { username, platformRole } = personOf(world, id);
  const keys = keysOf(world, id);
  const shown = {
    id,
    username,
    displayName: displayNameOf(world, id),
    avatarUrl: avatarOf(world, id, viewerId),
    publicKey: keys.publicKey,
    pqPublicKey: keys.pqPublicKey,
    platformRole,
  };
  // The keys stay apart from the shown fields because the summary derives just a readiness flag
  // from them, while the detail also exposes the signing key and key version.
  return { shown, keys };
}

function unreadCountOf(messages: readonly MessageRow[], member: MemberRow): number {
  // Reading and clearing each leave a mark, and the later one counts: with readUpTo 7 and
  // clearedUpTo 9, counting starts after message 9. This relies on messages being in ascending
  // order of id.
  const start = placeAfter(messages, Math.max(member.readUpTo, member.clearedUpTo));
  let count = 0;
  for (let place = start; place < messages.length; place += 1) {
    const message = messages[place] as MessageRow;
    // One's own messages and deleted ones never count as unread.
    if (message.senderId !== member.userId && message.deletedAt === null) count += 1;
  }
  return count;
}

function lastMessageOf(
  world: World,
  messages: readonly MessageRow[],
  member: MemberRow,
): DialogLastMessage | null {
  // The newest message that is not deleted decides alone. With messages 4, 8 and 11, where 11 is
  // deleted and clearedUpTo is 8, the search finds 8 and the result is null; older ones would lie
  // before the mark too.
  const message = messages.findLast(({ deletedAt }) => deletedAt === null);
  if (message === undefined || message.id <= member.clearedUpTo) return null;
  return {
    ...encryptionFieldsOf(message),
    content: message.content,
    type: message.type,
    createdAt: message.createdAt,
    senderId: message.senderId,
    senderUsername: personOf(world, message.senderId).username,
    dialogId: message.dialogId,
  };
}

function dialogSummary(world: World, { dialog, member }: Membership): DialogSummary {
  // Fetched once and shared by the preview and the unread count, so the two agree with each other.
  const messages = messagesOf(world, dialog.id);
  const participant = participantOf(world, dialog, member.userId);
  const contactName = participant && contactAlias(world, member.userId, participant.shown.id);
  // A contactName appears just when the viewer has given this person an alias. Without a pending
  // encryption request, encryptionRequestBy is null and both request flags are false.
  return {
    dialogId: dialog.id,
    type: dialog.type,
    savedMessages: dialog.savedMessages,
    title: dialog.title,
    avatarUrl: dialog.avatarUrl,
    participant: participant && {
      ...participant.shown,
      ...(contactName && { contactName }),
      encryptionReady: isReady(participant.keys),
    },
    lastMessage: lastMessageOf(world, messages, member),
    pinnedAt: member.pinnedAt,
    unreadCount: unreadCountOf(messages, member),
    createdAt: dialog.createdAt,
    clearedAt: member.clearedAt,
    securityLevel: dialog.securityLevel,
    encryptionRequestPending: dialog.encryptionRequestBy !== null,
    encryptionRequestFromMe: dialog.encryptionRequestBy === member.userId,
    participantCount: membersOf(world, dialog.id).length,
    userRole: member.role,
  };
}

export function dialogSummaries(world: World, userId: number): DialogSummary[] {
  // A membership whose conversation cannot be found is dropped instead of failing the whole list.
  // The order is that of the memberships; no sorting happens here.
  return membershipsOf(world, userId).flatMap((member) => {
    const dialog = findDialog(world, member.dialogId);
    return dialog === undefined ? [] : [dialogSummary(world, { dialog, member })];
  });
}

/**
 * Picks three fields by name, so that whatever else the key row holds does not end up in the
 * participants list.
 */
const publicKeysOf = ({ userId, publicKey, pqPublicKey }: AccountKeys) => ({
  userId,
  publicKey,
  pqPublicKey,
});

/**
 * The time passes through presenceFor, which takes the viewer into account, so a null can also
 * come from there and not just from a missing user.
 */
function lastSeenOf(world: World, userId: number, viewerId: number): string | null {
  const user = findUser(world, userId);
  return user === undefined ? null : presenceFor(world, user, viewerId).lastSeenAt;
}

export function dialogDetail(world: World, membership: Membership): DialogDetail {
  const { dialog, member } = membership;
  const members = membersOf(world, dialog.id);
  const participant = participantOf(world, dialog, member.userId);
  // In groups and direct conversations participants includes the viewer's own keys. A channel with
  // 40 members still reports a participantCount of 40, though its participants list is empty.
  return {
    dialogId: dialog.id,
    type: dialog.type,
    savedMessages: dialog.savedMessages,
    title: dialog.title,
    avatarUrl: dialog.avatarUrl,
    participantCount: members.length,
    userRole: member.role,
    description: dialog.description,
    publicUsername: dialog.publicUsername,
    isPublic: dialog.isPublic,
    participant: participant && {
      ...participant.shown,
      signingKey: participant.keys.signingKey,
      keyVersion: participant.keys.keyVersion,
      identityReady: hasFullIdentity(participant.keys),
      lastSeenAt: lastSeenOf(world, participant.shown.id, member.userId),
    },
    // Nothing in a channel is encrypted for its many readers.
    participants:
      dialog.type === 'channel'
        ? []
        : members.map(({ userId }) => publicKeysOf(keysOf(world, userId))),
    myPermissions: permissionsOf(membership),
    canViewMembers: canViewMembers(membership),
    pinnedMessageId: dialog.pinnedMessageId,
    themeAccent: dialog.themeAccent,
  };
}
