/*
 * Plays the members of an encrypted group from a single page. Each exported function first
 * switches the page to the person it acts for and leaves it there, so calls must not overlap.
 * Texts travel as the wire string that `write` gives and `read` opens. An admin's change of
 * members takes two steps, a request to the server and a published group state, whose order
 * differs between adding and removing.
 */
import { apiDelete, apiPost } from '@/api/client';
import { decryptGroupMessage, type GroupMessagePlace } from '@/crypto/group/groupDecryption';
import { encryptGroupMessage } from '@/crypto/group/groupMessages';
import {
  publishGroupStateAfterChange,
  type RosterEntry,
} from '@/crypto/group/membershipPublishing';
import { clearSenderKeyFetchCooldowns } from '@/crypto/group/senderKeyReceipt';
import { actAs, type EncryptedAccount, type Person } from './people';

export async function write(by: EncryptedAccount, dialogId: number, text: string): Promise<string> {
  await actAs(by);
  return (await encryptGroupMessage(by.identity, by.userId, dialogId, text)).wire;
}

export async function read(
  by: EncryptedAccount,
  dialogId: number,
  from: EncryptedAccount,
  wire: string,
  place?: GroupMessagePlace,
): Promise<string> {
  await actAs(by);
  // A cooldown left by an earlier read could otherwise keep this one from fetching the sender key.
  clearSenderKeyFetchCooldowns(by.userId, dialogId);
  const { identity, userId } = by;
  const opened = await decryptGroupMessage(identity, userId, dialogId, from.userId, wire, place);
  return opened.plaintext;
}

const membersPath = (dialogId: number) => `/api/chat/groups/${dialogId}/members`;

/** As the member list does it: the change is signed before the server adds. */
export async function addMember(
  admin: EncryptedAccount,
  dialogId: number,
  roster: RosterEntry[],
  member: Person,
) {
  await actAs(admin);
  const change = { kind: 'add', memberId: member.userId } as const;
  // If this rejects, the request below is not sent and the server's member list stays as it was.
  const result = await publishGroupStateAfterChange(admin.userId, dialogId, roster, change);
  await apiPost(membersPath(dialogId), { username: member.username });
  return result;
}

/** As the member list does it: the change is signed after the server has removed. */
export async function removeMember(
  admin: EncryptedAccount,
  dialogId: number,
  roster: RosterEntry[],
  member: Person,
) {
  await actAs(admin);
  // Awaited first, so that a failed removal publishes no state without the member.
  await apiDelete(`${membersPath(dialogId)}/${member.userId}`);
  const change = { kind: 'remove', memberId: member.userId } as const;
  return publishGroupStateAfterChange(admin.userId, dialogId, roster, change);
}

/**
 * Takes the same path as a removal, but as the member and with the member's own id. No group state
 * is published here.
 */
export async function leave(member: Person, dialogId: number): Promise<void> {
  await actAs(member);
  await apiDelete(`${membersPath(dialogId)}/${member.userId}`);
}
