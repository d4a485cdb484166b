/*
 * Runs the calls of the dialog, folder, group, message and people modules against a test server,
 * in three long stories. Each registers its own accounts and then builds on what the earlier steps
 * left there, so the order of the steps matters. The account registered last is the one that acts,
 * until controlServer names another or a further one is registered. What a call changed is mostly
 * checked by reading it back through another call.
 */
import { expect, test } from 'vitest';
import { addTestMessages, createTestDialog } from '@/testing/conversations';
import { registerTestAccount } from '@/testing/people';
import { controlServer } from '@/testing/world';
import {
  createDialogWithUserId,
  createDialogWithUsername,
  createSavedMessages,
  deleteDialog,
  getDialog,
  getDialogInfo,
  getDialogMedia,
  getDialogs,
  joinDialog,
  pinDialog,
  searchPublicRooms,
  setDialogTheme,
  setPinnedMessage,
  unpinDialog,
  updateDialogInfo,
  uploadDialogAvatar,
} from './dialogs';
import {
  addDialogToFolder,
  createCustomFolder,
  createSmartFolder,
  deleteFolder,
  getFolders,
  removeDialogFromFolder,
  renameFolder,
} from './folders';
import {
  addGroupMember,
  changeMemberRole,
  createChannel,
  createGroup,
  getGroupRoster,
  getJoinRequests,
  getMemberLog,
  joinChannel,
  removeGroupMember,
  reviewJoinRequest,
  updateGroupSettings,
  updateMemberRestrictions,
} from './groups';
import {
  deleteMessageRest,
  getMessage,
  getMessages,
  setMessageReaction,
  uploadDialogFile,
} from './messages';
import { deleteContact, getContacts, saveContact, searchUsers } from './people';

test('a direct conversation is found, read in pages, pinned and cleared', async () => {
  const ada = await registerTestAccount({ username: 'ada' });
  const me = await registerTestAccount({ username: 'bea' });
  const path = '/api/chat/users/search';
  // The first search is refused with 500, once only, so the next line passes only if the request
  // is tried again.
  await controlServer({ fault: { path, kind: 'refuse', status: 500, times: 1 } });
  expect(await searchUsers('ada')).toMatchObject([{ id: ada.id }]);
  const { dialogId } = await createDialogWithUsername('ada');
  expect(await createDialogWithUserId(ada.id)).toMatchObject({ dialogId });
  await saveContact({ userId: ada.id, alias: 'Ada & Co #1' });
  expect(await getContacts()).toMatchObject([{ id: ada.id, alias: 'Ada & Co #1' }]);
  // The alias holds & and #, which would split or cut the address if the query went out unencoded.
  expect(await searchUsers('Ada & Co #1')).toHaveLength(1);

  const ids = await addTestMessages(dialogId, ada.id, ['a', 'b', 'c', 'd']);
  const newest = await getMessages(dialogId, { limit: 2, beforeId: 0 });
  // Of a, b, c and d the page of two holds c and d, and nextBeforeId names its oldest message, c.
  expect(newest).toMatchObject({ hasMore: true, nextBeforeId: ids[2] });
  const { nextBeforeId: beforeId } = newest;
  const older = await getMessages(dialogId, { limit: 5, beforeId });
  // beforeId itself is left out: asking for five before c gives just a and b.
  expect(older.messages.map(({ id }) => id)).toEqual(ids.slice(0, 2));
  expect((await getMessages(dialogId)).messages).toHaveLength(4);
  expect(await getMessage(ids[0] ?? 0)).toMatchObject({ content: 'a' });
  await setMessageReaction(ids[0] ?? 0, '👍', true);
  expect((await getMessage(ids[0] ?? 0)).reactions).toEqual({
    '👍': { count: 1, userIds: [me.id] },
  });
  // Message a was sent by ada, and the acting account may not delete it.
  await expect(deleteMessageRest(ids[0] ?? 0)).rejects.toMatchObject({ status: 403 });

  await pinDialog(dialogId);
  await setPinnedMessage(dialogId, ids[1] ?? 0);
  await setDialogTheme(dialogId, '#123456');
  expect(await getDialogs()).toMatchObject([{ dialogId, pinnedAt: expect.any(String) }]);
  expect(await getDialog(dialogId)).toMatchObject({
    pinnedMessageId: ids[1],
    themeAccent: '#123456',
  });
  await unpinDialog(dialogId);
  await deleteDialog(dialogId, 'self');
  // self empties the history, though the conversation can still be asked for its messages.
  expect((await getMessages(dialogId)).messages).toEqual([]);
  await deleteContact(ada.id);
  expect(await getContacts()).toEqual([]);
  const saved = await createSavedMessages();
  expect(await getDialog(saved.dialogId)).toMatchObject({ savedMessages: true });
});

test('a group is made, furnished, watched over and left', async () => {
  const ada = await registerTestAccount();
  const cem = await registerTestAccount();
  const me = await registerTestAccount();
  const { id } = await createGroup({
    title: 'Rowing',
    participantUsernames: [ada.username],
    publicUsername: 'rowing_club',
    isPublic: true,
  });
  await updateDialogInfo(id, { title: 'Rowing club', description: null });
  await uploadDialogAvatar(id, new File(['x'], 'a.png', { type: 'image/png' }));
  expect(await getDialog(id)).toMatchObject({
    title: 'Rowing club',
    avatarUrl: expect.any(String),
  });
  // The maker and ada are two; cem is the third.
  expect(await addGroupMember(id, { username: cem.username })).toMatchObject({
    participantCount: 3,
  });
  await changeMemberRole(id, ada.id, 'admin');
  await updateMemberRestrictions(id, cem.id, { muteSeconds: 60 });
  await updateGroupSettings(id, { joinPolicy: 'approval' });
  const roster = await getGroupRoster(id);
  expect(roster).toMatchObject({ settings: { joinPolicy: 'approval' } });
  // The roster type does not always have members; without them the left side is false and the
  // comparison fails.
  expect('members' in roster && roster.members).toEqual(
    expect.arrayContaining([
      expect.objectContaining({ id: ada.id, role: 'admin' }),
      expect.objectContaining({ id: cem.id, muted: true }),
    ]),
  );
  // cem has to be out before acting below: the search expects isMember false, and joining again
  // needs the approval set above.
  await removeGroupMember(id, cem.id);
  expect((await getMemberLog(id)).length).toBeGreaterThan(1);

  await controlServer({ actAs: cem.id });
  expect(await searchPublicRooms('rowing club')).toMatchObject([{ id, isMember: false }]);
  expect(await joinDialog(id)).toMatchObject({ pending: true });
  await controlServer({ actAs: me.id });
  // The request carries the id of the account that asked, which the review then takes.
  expect(await getJoinRequests(id)).toMatchObject([{ id: cem.id }]);
  await reviewJoinRequest(id, cem.id, 'approve');
  // Three fell to two with the removal, and the approval brings it back to three.
  expect(await getDialog(id)).toMatchObject({ participantCount: 3 });
  await deleteDialog(id, 'everyone');
  await expect(getDialog(id)).rejects.toMatchObject({ status: 404 });
});

test('a channel is joined, and folders and files keep their place', async () => {
  await registerTestAccount();
  const { id } = await createChannel({ title: 'News', isPublic: true });
  const form = new FormData();
  form.append('file', new Blob(['bytes']), 'a.txt');
  const progress: number[] = [];
  const onProgress = (fraction: number) => progress.push(fraction);
  const file = await uploadDialogFile(id, form, { onProgress });
  // The content is five ASCII characters, hence five bytes.
  expect(file).toMatchObject({ fileName: 'a.txt', fileSize: 5 });
  expect(progress.at(-1)).toBe(1);

  // From here on the reader acts, not the maker of the channel.
  const reader = await registerTestAccount();
  expect(await joinChannel(id)).toMatchObject({ dialogId: id });
  const own = await createTestDialog(reader.id);
  const { folder } = await createCustomFolder('Reading');
  await createSmartFolder('channels');
  const folderId = Number(folder.id);
  await renameFolder(folderId, 'To read');
  await addDialogToFolder(folderId, id);
  await addDialogToFolder(folderId, own);
  await removeDialogFromFolder(folderId, own);
  // Asks the server anew each time, so both the rename and the deletion are seen there.
  const find = async () => (await getFolders()).find((each) => each.id === folderId);
  expect(await find()).toMatchObject({ name: 'To read', dialogIds: [id] });
  await deleteFolder(folderId);
  expect(await find()).toBeUndefined();
  // The file was uploaded but never sent in a message, so the channel counts no media.
  expect(await getDialogInfo(id)).toMatchObject({ mediaCount: 0 });
  expect(await getDialogMedia(id)).toEqual([]);
});
