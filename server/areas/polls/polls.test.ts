/*
 * Takes one poll through its whole life against a fresh world: created twice, bound by a socket
 * message, voted on by two members, closed, and refused to an outsider. The order matters, because
 * each step builds on the state that the last one left and on who is acting at that moment.
 */
import { beforeEach, expect, test } from 'vitest';
import { apiDelete, apiGet, apiPost, apiPut } from '@/api/client';
import type { PollRecord } from '@/contract/polls';
import { connectTestSocket, createTestGroup, nextEvent } from '@/testing/conversations';
import { registerTestAccount } from '@/testing/people';
import { controlServer, enterFreshWorld } from '@/testing/world';

beforeEach(enterFreshWorld);

test('a poll belongs to its message, and counts one vote of each member until it is closed', async () => {
  const [ali, bea] = [await registerTestAccount(), await registerTestAccount()];
  const dialogId = await createTestGroup([ali.id, bea.id]);
  await controlServer({ actAs: ali.id });
  const operationId = crypto.randomUUID();
  const create = () => apiPost<PollRecord>('/api/polls', { dialogId, operationId, optionCount: 3 });
  const poll = await create();
  // The same operation id must give the same poll back, not a second one.
  expect(await create()).toEqual(poll);
  const path = `/api/polls/${poll.id}`;

  const alis = await connectTestSocket(ali.id);
  // Both waits begin before the message is sent, as an event could otherwise pass unheard.
  const bound = nextEvent(alis, 'sync_event', ({ eventType }) => eventType === 'poll.updated');
  const acknowledged = nextEvent(alis, 'message_ack');
  const message = { dialogId, content: 'sealed', type: 'text', e2eeProtocol: 'OGS1' } as const;
  // The poll's operation id travels as tempId, and this is what ties the message to the poll.
  alis.emit('send_message', { ...message, tempId: operationId });
  expect(await bound).toMatchObject({ entityId: poll.id, payload: { pollId: poll.id } });
  expect((await apiGet<PollRecord>(path)).messageId).toBe((await acknowledged).message.id);
  await expect(apiDelete(`${path}/draft`)).rejects.toMatchObject({ status: 409 });

  await apiPut(`${path}/vote`, { optionIndex: 0 });
  // Replaces the vote for 0. Together with the vote that follows from the other member, this makes
  // [0, 0, 2] with a total of 2, not 3.
  await apiPut(`${path}/vote`, { optionIndex: 2 });
  await controlServer({ actAs: bea.id });
  const voted = await apiPut(`${path}/vote`, { optionIndex: 2 });
  expect(voted).toMatchObject({ total: 2, counts: [0, 0, 2], myVote: 2 });
  expect(await apiDelete(`${path}/vote`)).toMatchObject({ counts: [0, 0, 1], myVote: null });
  // With three options the last index is 2, so 3 is the first one outside.
  await expect(apiPut(`${path}/vote`, { optionIndex: 3 })).rejects.toMatchObject({ status: 400 });
  await expect(apiPut(`${path}/close`, {})).rejects.toMatchObject({ status: 403 });

  await controlServer({ actAs: ali.id });
  await apiPut(`${path}/close`, {});
  await expect(apiPut(`${path}/vote`, { optionIndex: 1 })).rejects.toMatchObject({ status: 409 });
  // The new account is the one that acts from here on, and it is not in the group.
  await registerTestAccount();
  await expect(apiGet(path)).rejects.toMatchObject({ status: 404 });
  alis.disconnect();
});
