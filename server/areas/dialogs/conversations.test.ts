/*
 * Checks conversations through the client's own HTTP calls and sockets: history, journal,
 * encryption, membership and the right to write. Requests come from the account registered last
 * until actAs names another, so the place of those switches decides whose view is tested. The
 * steps of a test build on each other, and several set up a listener before the action that is to
 * trigger it.
 */
import { expect, test } from 'vitest';
import { apiDelete, apiGet, apiPatch, apiPost, apiPut } from '@/api/client';
import type { Board } from '@/contract/boards';
import type { DialogDetail, DialogSummary } from '@/contract/dialogs';
import type { GroupRoster } from '@/contract/groups';
import type { ChatMessage } from '@/contract/messages';
import { membersOf } from '@/messaging/api/groups';
import {
  addTestMessages,
  connectTestSocket,
  createTestChannel,
  createTestDialog,
  createTestGroup,
  nextEvent,
} from '@/testing/conversations';
import { registerTestAccount } from '@/testing/people';
import { publishKeys } from '@/testing/signedKeys';
import { controlServer } from '@/testing/world';

/**
 * Messages stand from old to new within a page.
 */
interface Page {
  messages: ChatMessage[];
  hasMore: boolean;
  nextBeforeId: number | null;
}

test('a history is paged without gaps, and clearing it hides it from oneself only', async () => {
  const [ali, bea] = [await registerTestAccount(), await registerTestAccount()];
  const dialogId = await createTestDialog(ali.id, bea.id);
  const ids = await addTestMessages(dialogId, ali.id, Array(25).fill('text'));
  const page = (query: string) => apiGet<Page>(`/api/chat/dialogs/${dialogId}/messages?${query}`);

  const found: number[] = [];
  // Starts undefined, which asks for the newest page, and ends at null. With 25 messages and a
  // limit of 10 it takes three rounds: 10, 10 and 5.
  for (let beforeId: number | null | undefined; beforeId !== null; ) {
    const { messages, hasMore, nextBeforeId } = await page(`limit=10&beforeId=${beforeId ?? ''}`);
    // Each round brings older messages, so they go in front, and the whole list ends up in the
    // order of the ids.
    found.unshift(...messages.map((message) => message.id));
    // The oldest message of a page is the mark for the next one; a wrong mark would skip or repeat
    // messages.
    expect(nextBeforeId).toBe(hasMore ? messages[0]?.id : null);
    beforeId = nextBeforeId;
  }
  expect(found).toEqual(ids);

  // Moving the clock puts a second between the messages and the reaction. A "since" half a second
  // back falls into that gap, so only the message with the reaction counts as changed.
  const { now } = await controlServer({ moveClock: 1000 });
  await apiPut(`/api/chat/messages/${ids[3]}/reaction`, { emoji: '👍', active: true });
  const changed = await page(`since=${new Date(now - 500).toISOString()}`);
  expect(changed.messages).toMatchObject([{ id: ids[3], reactions: { '👍': { count: 1 } } }]);

  await apiDelete(`/api/chat/dialogs/${dialogId}`, { scope: 'self' });
  expect((await page('')).messages).toEqual([]);
  // The cleared message is hidden from a direct request as well, not just from the list.
  await expect(apiGet(`/api/chat/messages/${ids[0]}`)).rejects.toMatchObject({ status: 404 });
  await addTestMessages(dialogId, ali.id, ['after']);
  expect((await page('')).messages).toMatchObject([{ content: 'after' }]);
  await controlServer({ actAs: ali.id });
  // Ali still has everything: the 25 messages from before and the one that came after Bea cleared
  // her side.
  expect((await page('')).messages).toHaveLength(26);
});

interface Journal {
  events: { sequence: number; entityType: string; payload: { dialogId?: number } }[];
  hasMore: boolean;
}

test('the journal counts every change of an account, live and afterwards', async () => {
  const [ali, bea] = [await registerTestAccount(), await registerTestAccount()];
  const dialogId = await createTestDialog(ali.id, bea.id);
  // Taken after the conversation was made, so the events counted below begin with the first
  // message.
  const { cursor } = await apiGet<{ cursor: number }>('/api/sync/bootstrap');
  const socket = await connectTestSocket(bea.id);
  const live: unknown[] = [];
  socket.on('sync_event', (event) => live.push(event));
  await addTestMessages(dialogId, ali.id, Array(5).fill('text'));
  // The reaction is the last change made, so once its event is here the live list is complete.
  const last = nextEvent(
    socket,
    'sync_event',
    (event: { entityType: string }) => event.entityType === 'message_reaction',
  );
  const { messages } = await apiGet<Page>(`/api/chat/dialogs/${dialogId}/messages`);
  await apiPut(`/api/chat/messages/${messages[0]?.id}/reaction`, { emoji: '👍', active: true });
  await last;

  // Five messages and one reaction make six events. With a limit of 4 the first read brings four
  // and says there are more, the second brings the other two.
  const read = (after: number) => apiGet<Journal>(`/api/sync/events?after=${after}&limit=4`);
  const first = await read(cursor);
  const second = await read(cursor + 4);
  expect([first.hasMore, second.hasMore]).toEqual([true, false]);
  const events = [...first.events, ...second.events];
  expect(events.map(({ sequence }) => sequence - cursor)).toEqual([1, 2, 3, 4, 5, 6]);
  // Somebody who was away must be able to catch up on exactly what a connected page received, in
  // the same order.
  expect(events).toEqual(live);
  expect(events.every(({ payload }) => payload.dialogId === dialogId)).toBe(true);
  expect(await read(cursor + 6)).toEqual({ events: [], hasMore: false });
  socket.disconnect();
});

test('a direct conversation becomes encrypted once both people have their keys', async () => {
  const [ali, bea] = [await registerTestAccount(), await registerTestAccount()];
  const dialogId = await createTestDialog(ali.id, bea.id);
  const path = `/api/e2ee/dialogs/${dialogId}`;
  await publishKeys();
  expect(await apiGet(`${path}/security`)).toMatchObject({
    ...{ level: 'off', canChange: true, me: { ready: true }, peer: { ready: false } },
  });
  // Bea has published her keys but Ali has not, so the level cannot be raised yet; she can only
  // ask for it.
  await expect(apiPut(`${path}/security`, { level: 'ratchet' })).rejects.toMatchObject({
    serverCode: 'E2EE_REQUIRED',
  });
  const alis = await connectTestSocket(ali.id);
  const asked = nextEvent(alis, 'dialog_security_changed');
  await apiPost(`${path}/encryption-request`, { level: 'ratchet' });
  expect(await asked).toMatchObject({ request: { by: { id: bea.id } }, me: { ready: false } });
  // The promise gives the same event again. A mere request changes no level, so there is no
  // previous one to name.
  expect(await asked).not.toHaveProperty('previousLevel');

  await controlServer({ actAs: ali.id });
  const { dialogs } = await apiGet<{ dialogs: DialogSummary[] }>('/api/chat/dialogs');
  expect(dialogs).toMatchObject([
    { encryptionRequestPending: true, encryptionRequestFromMe: false, securityLevel: 'off' },
  ]);
  // Ali's keys were the last thing lacking: publishing them raises the level at once, before he
  // accepts anything.
  const raised = nextEvent(alis, 'dialog_security_changed');
  await publishKeys();
  expect(await raised).toMatchObject({ level: 'ratchet', previousLevel: 'off' });
  // The accept comes after the level was raised and is answered without an error, with no request
  // left.
  expect(await apiPost(`${path}/encryption-request/accept`, {})).not.toHaveProperty('request');
  alis.disconnect();
});

test('a public group is found, joined as its policy says, and guards its settings', async () => {
  const [ali, bea] = [await registerTestAccount(), await registerTestAccount()];
  const handle = `club_${ali.id}`;
  await controlServer({ actAs: ali.id });
  const group = { title: 'Chess club', publicUsername: handle, participantUsernames: [] };
  const { id } = await apiPost<{ id: number }>('/api/chat/groups', { ...group, isPublic: true });
  // Groups and channels share one set of public names, and case makes no difference, so the same
  // handle in capitals is refused.
  const taken = apiPost('/api/chat/channels', { title: 'Other', username: handle.toUpperCase() });
  await expect(taken).rejects.toMatchObject({ status: 409 });
  await apiPatch(`/api/chat/groups/${id}/settings`, { joinPolicy: 'approval' });

  await controlServer({ actAs: bea.id });
  const search = () => apiGet<{ results: object[] }>('/api/search/public?q=chess');
  expect(await apiPost(`/api/chat/dialogs/${id}/join`)).toEqual({ pending: true, dialogId: id });
  expect((await search()).results).toMatchObject([{ id, joinPending: true, isMember: false }]);
  // A pending request opens nothing: to Bea the group still looks as if it were not there.
  await expect(apiGet(`/api/chat/dialogs/${id}`)).rejects.toMatchObject({ status: 404 });

  await controlServer({ actAs: ali.id });
  await apiPatch(`/api/chat/dialogs/${id}/join-requests/${bea.id}`, { action: 'approve' });
  await controlServer({ actAs: bea.id });
  expect(await apiGet<DialogDetail>(`/api/chat/dialogs/${id}`)).toMatchObject({
    ...{ participantCount: 2, userRole: 'member', publicUsername: handle },
    myPermissions: { sendMessages: true, changeInfo: false },
  });
  // Functions instead of promises, so that each request starts in its turn and no rejection
  // happens before something awaits it. Bea is a member now, hence 403 and not the 404 from
  // before.
  for (const change of [
    () => apiPatch(`/api/chat/dialogs/${id}/info`, { title: 'Mine' }),
    () => apiPatch(`/api/chat/groups/${id}/settings`, { joinPolicy: 'open' }),
    () => apiPatch(`/api/chat/groups/${id}/members/${bea.id}`, { role: 'admin' }),
    () => apiDelete(`/api/chat/groups/${id}/members/${ali.id}`),
    () => apiDelete(`/api/chat/dialogs/${id}`, { scope: 'everyone' }),
  ]) {
    await expect(change()).rejects.toMatchObject({ status: 403 });
  }
});

// Bea's request must vanish when Ali adds her by name. Otherwise it would turn up again as open
// once she is removed.
test('who is let in by another way asks no more, neither then nor after leaving', async () => {
  const [ali, bea] = [await registerTestAccount(), await registerTestAccount()];
  const id = await createTestGroup([ali.id]);
  await controlServer({ actAs: ali.id });
  await apiPatch(`/api/chat/dialogs/${id}/info`, { isPublic: true });
  await apiPatch(`/api/chat/groups/${id}/settings`, { joinPolicy: 'approval' });
  await controlServer({ actAs: bea.id });
  await apiPost(`/api/chat/dialogs/${id}/join`);
  await controlServer({ actAs: ali.id });
  const requests = () => apiGet(`/api/chat/dialogs/${id}/join-requests`);
  expect(await requests()).toMatchObject({ requests: [{ id: bea.id }] });
  await apiPost(`/api/chat/groups/${id}/members`, { username: bea.username });
  expect(await requests()).toEqual({ requests: [] });
  await apiDelete(`/api/chat/groups/${id}/members/${bea.id}`);
  expect(await requests()).toEqual({ requests: [] });
});

/**
 * The message is compared too, so that a 403 for some other reason does not pass for this one.
 */
const forbidden = { status: 403, message: 'You cannot write in this conversation.' };

// A muted member must not get words across by editing an old message, sharing a board or making a
// poll, and must not shed the mute by leaving and joining again.
test('who may not write says nothing in another way, and is not freed by leaving', async () => {
  const [ali, bea] = [await registerTestAccount(), await registerTestAccount()];
  const id = await createTestGroup([ali.id, bea.id]);
  const [messageId] = await addTestMessages(id, bea.id, ['hello']);
  const member = `/api/chat/groups/${id}/members/${bea.id}`;
  await controlServer({ actAs: ali.id });
  await apiPatch(`/api/chat/dialogs/${id}/info`, { isPublic: true });
  await apiPatch(`${member}/restrictions`, { permissions: { sendMedia: false, addMembers: true } });
  // A second change, naming only the mute, has to leave the permissions set just before as they
  // are.
  await apiPatch(`${member}/restrictions`, { muteSeconds: 60 });

  await controlServer({ actAs: bea.id });
  const edit = { content: 'words', e2eeProtocol: 'OGS1', expectedRevision: 1 };
  // The board is Bea's own, so the refusal below concerns the conversation and not her rights to
  // the board.
  const { board } = await apiPost<{ board: Board }>('/api/boards', {
    ...{ title: 'Words', template: 'simple', language: 'en', color: 'blue' },
  });
  for (const speak of [
    () => apiPatch(`/api/chat/messages/${messageId}`, edit),
    () => apiPut(`/api/boards/${board.id}/dialogs/${id}`, { role: 'viewer' }),
    () => apiPost('/api/polls', { operationId: crypto.randomUUID(), dialogId: id, optionCount: 2 }),
  ]) {
    await expect(speak()).rejects.toMatchObject(forbidden);
  }
  await apiDelete(member);
  await apiPost(`/api/chat/dialogs/${id}/join`);
  const roster = await apiGet<GroupRoster>(`/api/chat/groups/${id}/members`);
  // The mute and the withheld sendMedia outlast the return, while addMembers, granted earlier, is
  // gone. sendMessages stays true, as the mute is kept apart from the permissions.
  expect(membersOf(roster).at(-1)).toMatchObject({
    ...{ id: bea.id, muted: true },
    permissions: { sendMessages: true, sendMedia: false, addMembers: false },
  });
});

test('those who follow a channel neither write in it nor see when others are there', async () => {
  const [ali, bea, cem] = [
    await registerTestAccount(),
    await registerTestAccount(),
    await registerTestAccount(),
  ];
  const id = await createTestChannel([ali.id, bea.id]);
  const [messageId] = await addTestMessages(id, bea.id, ['from when I was an admin']);
  await controlServer({ actAs: ali.id });
  await apiPatch(`/api/chat/dialogs/${id}/info`, { isPublic: true });
  await controlServer({ actAs: cem.id });
  await apiPost(`/api/chat/dialogs/${id}/join`);

  await controlServer({ actAs: bea.id });
  // toMatchObject also compares the length of an array, so the test fails if Cem, who has just
  // joined, is listed beside Ali.
  expect(await apiGet('/api/user/presence')).toMatchObject({ presences: [{ userId: ali.id }] });
  const edit = { content: 'words', expectedRevision: 1 };
  // Even her own earlier message is closed to Bea now, since an edit would be a way to write.
  await expect(apiPatch(`/api/chat/messages/${messageId}`, edit)).rejects.toMatchObject(forbidden);
  // Words behind an emoji would be another way to write. This is refused as malformed, with 400,
  // and not for lack of a right.
  const reaction = apiPut(`/api/chat/messages/${messageId}/reaction`, {
    emoji: '👍 words',
    active: true,
  });
  await expect(reaction).rejects.toMatchObject({ status: 400 });
});

// Ali's part in the group passes to Bea, who becomes its owner and keeps her own message there.
// The direct conversation is gone for her as well.
test('a deleted account leaves its groups in other hands and takes its own messages along', async () => {
  const [ali, bea] = [await registerTestAccount(), await registerTestAccount()];
  const group = await createTestGroup([ali.id, bea.id]);
  const direct = await createTestDialog(ali.id, bea.id);
  await addTestMessages(group, ali.id, ['of ali']);
  await addTestMessages(group, bea.id, ['of bea']);
  await controlServer({ deleteAccount: ali.id });
  expect(await apiGet(`/api/chat/dialogs/${group}`)).toMatchObject({ userRole: 'owner' });
  const { messages } = await apiGet<Page>(`/api/chat/dialogs/${group}/messages`);
  expect(messages).toMatchObject([{ content: 'of bea' }]);
  await expect(apiGet(`/api/chat/dialogs/${direct}`)).rejects.toMatchObject({ status: 404 });
});
