/*
 * Plays three stories through chatApi and a test server: a direct conversation, a group, and a
 * channel with folders and an upload. Every story makes accounts first, and later steps rely on
 * ids and state from earlier ones. Calls run as the newest account unless controlServer switches
 * with actAs. Changes are mostly followed by reads, so that request paths, bodies and the
 * unwrapping of answers are checked together.
 */
import { expect, test } from 'vitest';
import { registerTestAccount } from '@/testing/accounts';
import { addTestMessages, createTestDialog } from '@/testing/conversations';
import { controlServer } from '@/testing/world';
import * as chat from './chatApi';

test('a direct conversation is found, read in pages, pinned and cleared', async () => {
  const ada = await registerTestAccount({ username: 'ada' });
  const me = await registerTestAccount({ username: 'bea' });
  expect(await chat.searchUsers('ada')).toMatchObject([{ id: ada.id }]);
  const { dialogId } = await chat.createDialogWithUsername('ada');
  // Asking by user id must lead to the conversation already made by name, not to a second one.
  expect(await chat.createDialogWithUserId(ada.id)).toMatchObject({ dialogId });
  await chat.saveContact({ userId: ada.id, alias: 'Ada & Co #1' });
  expect(await chat.getContacts()).toMatchObject([{ id: ada.id, alias: 'Ada & Co #1' }]);
  // searchUsers encodes the query, so & and # reach the server as part of the alias.
  expect(await chat.searchUsers('Ada & Co #1')).toHaveLength(1);

  const ids = await addTestMessages(dialogId, ada.id, ['a', 'b', 'c', 'd']);
  // getMessages drops a beforeId of 0, so this asks for the newest two, c and d.
  const newest = await chat.getMessages(dialogId, { limit: 2, beforeId: 0 });
  expect(newest).toMatchObject({ hasMore: true, nextBeforeId: ids[2] });
  const { nextBeforeId: beforeId } = newest;
  // Only a and b are older than c, so a limit of five still gives two.
  const older = await chat.getMessages(dialogId, { limit: 5, beforeId });
  expect(older.messages.map(({ id }) => id)).toEqual(ids.slice(0, 2));
  expect((await chat.getMessages(dialogId)).messages).toHaveLength(4);
  expect(await chat.getMessage(ids[0] ?? 0)).toMatchObject({ content: 'a' });
  await chat.setMessageReaction(ids[0] ?? 0, '👍', true);
  expect((await chat.getMessage(ids[0] ?? 0)).reactions).toEqual({
    '👍': { count: 1, userIds: [me.id] },
  });
  // Only a refusal passes here: the acting account did not write the message.
  await expect(chat.deleteMessageRest(ids[0] ?? 0)).rejects.toMatchObject({ status: 403 });

  await chat.pinDialog(dialogId);
  await chat.setPinnedMessage(dialogId, ids[1] ?? 0);
  await chat.setDialogTheme(dialogId, '#123456');
  expect(await chat.getDialogs()).toMatchObject([{ dialogId, pinnedAt: expect.any(String) }]);
  expect(await chat.getDialog(dialogId)).toMatchObject({
    pinnedMessageId: ids[1],
    themeAccent: '#123456',
  });
  await chat.unpinDialog(dialogId);
  // Clears for the acting account; the empty page on the next line is what shows it.
  await chat.deleteDialog(dialogId, 'self');
  expect((await chat.getMessages(dialogId)).messages).toEqual([]);
  await chat.deleteContact(ada.id);
  expect(await chat.getContacts()).toEqual([]);
  const saved = await chat.createSavedMessages();
  expect(await chat.getDialog(saved.dialogId)).toMatchObject({ savedMessages: true });
});

test('a group is made, furnished, watched over and left', async () => {
  const ada = await registerTestAccount();
  const cem = await registerTestAccount();
  const me = await registerTestAccount();
  const { id } = await chat.createGroup({
    title: 'Rowing',
    participantUsernames: [ada.username],
    publicUsername: 'rowing_club',
    isPublic: true,
  });
  await chat.updateDialogInfo(id, { title: 'Rowing club', description: null });
  await chat.uploadDialogAvatar(id, new File(['x'], 'a.png', { type: 'image/png' }));
  expect(await chat.getDialog(id)).toMatchObject({
    title: 'Rowing club',
    avatarUrl: expect.any(String),
  });
  // createGroup named ada alone, and the maker counts too, so cem makes three.
  expect(await chat.addGroupMember(id, { username: cem.username })).toMatchObject({
    participantCount: 3,
  });
  await chat.changeMemberRole(id, ada.id, 'admin');
  await chat.updateMemberRestrictions(id, cem.id, { muteSeconds: 60 });
  // Must come before cem asks to join, or the answer would not be pending.
  await chat.updateGroupSettings(id, { joinPolicy: 'approval' });
  const roster = await chat.getGroupRoster(id);
  expect(roster).toMatchObject({ settings: { joinPolicy: 'approval' } });
  // Narrows the roster to the kind that lists members; any other kind gives false and fails.
  expect('members' in roster && roster.members).toEqual(
    expect.arrayContaining([
      expect.objectContaining({ id: ada.id, role: 'admin' }),
      expect.objectContaining({ id: cem.id, muted: true }),
    ]),
  );
  await chat.removeGroupMember(id, cem.id);
  // Several changes came before, so more than one entry is expected; the exact number is left
  // open.
  expect((await chat.getMemberLog(id)).length).toBeGreaterThan(1);

  // cem, removed above, now looks at the group from outside.
  await controlServer({ actAs: cem.id });
  expect(await chat.searchPublicRooms('rowing club')).toMatchObject([{ id, isMember: false }]);
  expect(await chat.joinDialog(id)).toMatchObject({ pending: true });
  await controlServer({ actAs: me.id });
  expect(await chat.getJoinRequests(id)).toMatchObject([{ id: cem.id }]);
  await chat.reviewJoinRequest(id, cem.id, 'approve');
  expect(await chat.getDialog(id)).toMatchObject({ participantCount: 3 });
  await chat.deleteDialog(id, 'everyone');
  // everyone removes the conversation itself, unlike self in the first story: even its maker gets
  // 404.
  await expect(chat.getDialog(id)).rejects.toMatchObject({ status: 404 });
});

test('a channel is joined, and folders and files keep their place', async () => {
  await registerTestAccount();
  const { id } = await chat.createChannel({ title: 'News', isPublic: true });
  const form = new FormData();
  form.append('file', new Blob(['bytes']), 'a.txt');
  const progress: number[] = [];
  const onProgress = (fraction: number) => progress.push(fraction);
  const file = await chat.uploadDialogFile(id, form, { onProgress });
  expect(file).toMatchObject({ fileName: 'a.txt', fileSize: 5 });
  // Progress is a fraction, so the last report must be 1.
  expect(progress.at(-1)).toBe(1);

  const reader = await registerTestAccount();
  expect(await chat.joinChannel(id)).toMatchObject({ dialogId: id });
  const own = await createTestDialog(reader.id);
  const { folder } = await chat.createCustomFolder('Reading');
  await chat.createSmartFolder('channels');
  // find compares with ===, so the id has to be a number.
  const folderId = Number(folder.id);
  await chat.renameFolder(folderId, 'To read');
  await chat.addDialogToFolder(folderId, id);
  await chat.addDialogToFolder(folderId, own);
  await chat.removeDialogFromFolder(folderId, own);
  const find = async () => (await chat.getFolders()).find((each) => each.id === folderId);
  expect(await find()).toMatchObject({ name: 'To read', dialogIds: [id] });
  await chat.deleteFolder(folderId);
  expect(await find()).toBeUndefined();
  // An upload alone adds nothing to the media; no message carried the file.
  expect(await chat.getDialogInfo(id)).toMatchObject({ mediaCount: 0 });
  expect(await chat.getDialogMedia(id)).toEqual([]);
});
