/*
 * Maps socket events about conversations to their effects on this page. Most handlers only have
 * cached queries refreshed, so that the server is asked again; a change of protection also carries
 * its new state, which goes straight into the cache. Deletion, group membership and key rotation
 * reach further, into stored messages and encryption state, and do so only while a user is signed
 * in.
 */
import { queryClient } from '@/api/queryClient';
import { queryKeys } from '@/api/queryKeys';
import type { SocketHandlers } from '@/api/socket';
import type { DialogSecurity } from '@/contract/encryption';
import type { DialogReference, KeyRotation, MembershipChange } from '@/contract/events';
import { recordPeerIdentityChange } from '@/crypto/direct/identityChange';
import { handleGroupMembershipEvent } from '@/crypto/group/membershipEvents';
import { invalidateAllPeers } from '@/crypto/protocol/envelopes/pairKeys';
import { translate } from '@/i18n/translate';
import {
  refreshDialog,
  refreshDialogDetails,
  refreshDialogList,
} from '@/messaging/api/dialogChanged';
import { refreshQueries } from '@/messaging/api/refreshQueries';
import { forgetConversation } from '@/messaging/store/forgetMessages';
import { useMessageStore } from '@/messaging/store/messageStore';
import { currentUserId } from '@/session/authStore';
import { toast } from '@/ui/overlays/toast';

function handleDialogDeleted({ dialogId }: DialogReference): void {
  const me = currentUserId();
  if (me !== null) forgetConversation(me, dialogId).catch(() => undefined);
}

/** Whoever was taken out of a group learns from the server what they may still see. */
function handleDialogChange(dialog?: DialogReference): void {
  // With a dialog, only that one is refreshed. Without one it is unknown which changed, so the
  // list and the details of all are.
  if (dialog) {
    refreshDialog(dialog.dialogId);
    return;
  }
  refreshDialogList();
  refreshDialogDetails();
}

/** What is said while somebody is out does not come. A page that has slept hears only of their return. */
function handleOwnMembership(dialog?: DialogReference): void {
  // Marked before the refresh, so that the next opening asks the server again and does not take
  // the messages at hand for complete.
  if (dialog) useMessageStore.getState().markBehind(dialog.dialogId);
  handleDialogChange(dialog);
}

/**
 * Tells at most one thing, and nothing of what the current user did. Without a previous level
 * nothing has changed, so only a request can be told. With one, 'off' is looked at before
 * `weakened`: a move to 'classic' with `weakened` set reads as reduced, but a move to 'off' always
 * as turned off.
 */
function announceSecurityChange(security: DialogSecurity): void {
  const { level, previousLevel, weakened, changedBy, request } = security;
  const me = currentUserId();
  if (!previousLevel) {
    if (request === undefined || request === null || request.by.id === me) return;
    toast.info(
      translate('{0} wants this chat encrypted', [request.by.displayName]),
      'Open the chat to turn encryption on, or leave it as it is.',
    );
    return;
  }
  if (!changedBy || changedBy.id === me) return;
  const name = [changedBy.displayName];
  if (level === 'off') {
    toast.warning(
      'Encryption turned off',
      translate('{0} turned off encryption for your chat.', name),
    );
  } else if (weakened) {
    toast.warning(
      'Protection reduced',
      translate('{0} turned off quantum protection for your chat.', name),
    );
  } else {
    toast.success(
      'Protection increased',
      translate('{0} turned encryption back on for your chat.', name),
    );
  }
}

function handleDialogSecurityChanged(security: DialogSecurity): void {
  queryClient.setQueryData(queryKeys.dialogSecurity(security.dialogId), security);
  refreshDialog(security.dialogId);
  announceSecurityChange(security);
}

function handleGroupMembershipChanged(change: MembershipChange): void {
  const { dialogId, participantCount } = change;
  refreshDialog(dialogId, { participantCount });
  const me = currentUserId();
  if (me !== null) void handleGroupMembershipEvent(me, change);
}

/**
 * The cached keys and queries are dropped for every rotation, the user's own included, since both
 * sides of a pair depend on them. Only the record of a changed identity needs a signed-in user and
 * somebody else's keys, hence the return halfway.
 */
function handlePeerKeyRotated(rotation: KeyRotation): void {
  const { userId, username, keyVersion, newPublicKey, newPqPublicKey, newSigningKey } = rotation;
  invalidateAllPeers();
  refreshDialogDetails();
  refreshQueries(['e2ee']);
  const me = currentUserId();
  if (me === null || userId === me) return;
  const observed = {
    p256PublicKey: newPublicKey,
    signingPublicKey: newSigningKey,
    mlKem768PublicKey: newPqPublicKey,
    identityKeyVersion: keyVersion,
  };
  // Whoever writes to this person next checks their keys again.
  recordPeerIdentityChange(me, userId, observed, username).catch(() => undefined);
}

/**
 * `satisfies` checks the payloads against the socket's events and still keeps the exact keys, so a
 * single handler can be called directly.
 */
export const dialogEvents = {
  new_group: handleDialogChange,
  added_to_group: handleOwnMembership,
  removed_from_group: handleOwnMembership,
  dialog_updated: handleDialogChange,
  dialog_deleted: handleDialogDeleted,
  dialog_theme_updated: handleDialogChange,
  message_pinned: handleDialogChange,
  dialog_security_changed: handleDialogSecurityChanged,
  group_membership_changed: handleGroupMembershipChanged,
  e2ee_peer_key_rotated: handlePeerKeyRotated,
  wallpaper_updated: ({ dialogId }: DialogReference) =>
    refreshQueries(queryKeys.wallpaper(dialogId)),
  dialog_categories_updated: ({ dialogId }: DialogReference) =>
    refreshQueries(['ai-categories', dialogId]),
} satisfies SocketHandlers;
