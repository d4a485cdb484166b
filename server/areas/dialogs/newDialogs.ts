/*
 * Creates conversations together with the membership rows that belong to them. A direct
 * conversation is first looked up by its pair of accounts and only made when that finds none,
 * while a group or channel is made on each call. Both paths store the dialog row first, because a
 * membership needs its id, then add the members, and announce the dialog last, when its members
 * are already stored.
 */
import type { GroupRole } from '../../../src/contract/groups.ts';
import { isReady, keysOf } from '../../rows/accountKeys.ts';
import {
  type DialogRow,
  dialogsTable,
  findDialog,
  saveDialog,
  saveMember,
} from '../../rows/conversations.ts';
import { messagesOf } from '../../rows/messages.ts';
import { defineTable } from '../../tables.ts';
import type { World } from '../../world.ts';
import { tellOfDialog } from './dialogNews.ts';

/** The conversation of each pair of accounts, the smaller id first; one with oneself is Saved Messages. */
const pairsTable = defineTable<number>('directPairs');

export function addMember(
  world: World,
  dialog: DialogRow,
  userId: number,
  role: GroupRole = 'member',
): void {
  saveMember(world, {
    dialogId: dialog.id,
    userId,
    role,
    joinedAt: world.isoNow(),
    pinnedAt: null,
    clearedAt: null,
    clearedUpTo: 0,
    // What was written before does not wait to be read.
    readUpTo: messagesOf(world, dialog.id).at(-1)?.id ?? 0,
    mutedUntil: 0,
    lastSentAt: 0,
    permissions: {},
  });
}

function createDialog(world: World, fields: Partial<DialogRow>): DialogRow {
  // The caller's fields replace the defaults, but the id stands after the spread, so it comes from
  // the table even if the fields carry one.
  const dialog: DialogRow = {
    type: 'direct',
    savedMessages: false,
    title: null,
    description: null,
    publicUsername: null,
    isPublic: false,
    avatarUrl: null,
    themeAccent: null,
    pinnedMessageId: null,
    createdAt: world.isoNow(),
    securityLevel: 'off',
    encryptionRequestBy: null,
    membershipChangedAt: null,
    defaultPermissions: {},
    slowModeSeconds: 0,
    joinPolicy: 'open',
    ...fields,
    id: world.table(dialogsTable).nextId(),
  };
  saveDialog(world, dialog);
  return dialog;
}

export function openDirectDialog(world: World, userId: number, peerId: number): DialogRow {
  // The sort must compare numbers: the default one compares texts and would put 10 before 9.
  // Accounts 12 and 5 give "5:12" whichever of them opens the conversation, and account 5 with
  // itself gives "5".
  const people = userId === peerId ? [userId] : [userId, peerId].sort((a, b) => a - b);
  const pair = people.join(':');
  const known = findDialog(world, world.table(pairsTable).get(pair) ?? 0);
  if (known !== undefined) return known;
  // Encryption is on from the start only if everyone in the pair has keys ready. Otherwise the
  // level begins at "off" and can be raised later.
  const ready = people.every((id) => isReady(keysOf(world, id)));
  const dialog = createDialog(world, {
    savedMessages: userId === peerId,
    securityLevel: ready ? 'ratchet' : 'off',
  });
  world.table(pairsTable).set(pair, dialog.id);
  for (const id of people) addMember(world, dialog, id);
  tellOfDialog(world, dialog.id, 'dialog.created');
  return dialog;
}

/** A group or a channel. The first person is its owner. */
export function createGroup(
  world: World,
  userIds: readonly number[],
  fields: Partial<DialogRow> & { type: 'group' | 'channel' },
): DialogRow {
  const isGroup = fields.type === 'group';
  const dialog = createDialog(world, {
    securityLevel: isGroup ? 'senderkey' : 'off',
    defaultPermissions: isGroup ? { sendMessages: true, sendMedia: true } : {},
    membershipChangedAt: world.isoNow(),
    ...fields,
  });
  // The order of the ids matters: place 0 becomes the owner, and the same first id is left out of
  // "added_to_group" below.
  for (const [place, id] of userIds.entries()) {
    addMember(world, dialog, id, place === 0 ? 'owner' : 'member');
  }
  world.hub.toUsers(userIds, 'new_group');
  world.hub.toUsers(userIds.slice(1), 'added_to_group');
  tellOfDialog(world, dialog.id, 'dialog.created');
  return dialog;
}
