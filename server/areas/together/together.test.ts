/*
 * Exercises the together routes end to end through the API client, with a fresh world for each
 * test. The helpers share one mutable actor: actAs switches both the server's session and the
 * account named in the request header, so it has to run before requests are made for another
 * person. The three tests follow a memory through approval and removal, an agreement through
 * matching and withdrawal, and a locked message through each kind of unlock rule.
 */
import { beforeEach, expect, test } from 'vitest';
import { apiDelete, apiGet, apiPatch, apiPost, apiPut } from '@/api/client';
import type { Board } from '@/contract/boards';
import type { PollRecord } from '@/contract/polls';
import type {
  AgreementAnswer,
  CreateTogetherRequest,
  TogetherItem,
  TogetherPage,
  UnlockRule,
} from '@/contract/together';
import type { ServerUser } from '@/contract/users';
import { connectTestSocket, createTestDialog, createTestGroup } from '@/testing/conversations';
import { registerTestAccount } from '@/testing/people';
import { controlServer, enterFreshWorld } from '@/testing/world';

const HOUR = 3_600_000;
const inHours = (hours: number) => new Date(Date.now() + hours * HOUR).toISOString();
const sealed = {
  ...{ encrypted: true, content: 'c', iv: 'i', hmac: 'h', pqEnvelope: 'e' },
  ...{ senderPublicKey: 's', peerPublicKey: 'p', senderPqPublicKey: 'q', peerPqPublicKey: 'r' },
} as const;

let actor: ServerUser;
/**
 * A function rather than a constant, so the header names whoever is the actor at the time of the
 * call.
 */
const options = () => ({ headers: { 'x-osmire-expected-user': String(actor.id) } });
const read = (id: string) => apiGet<TogetherItem>(`/api/together/${id}`, options());
const respond = (id: string, body: object) =>
  apiPut(`/api/together/${id}/response`, body, options());

/**
 * Sets the header's account and the server's session together; the memory test changes only the
 * session on purpose, to make them disagree.
 */
async function actAs(user: ServerUser): Promise<void> {
  actor = user;
  await controlServer({ actAs: user.id });
}

/**
 * The conditional type spreads Omit over the members of the union one by one. A plain Omit on the
 * union would keep just the keys that all kinds of request share.
 */
type Fields<Request> = Request extends unknown ? Omit<Request, 'operationId'> : never;

/**
 * A new operationId for each call makes a new item; a test passes its own to repeat a request.
 */
function create(fields: Fields<CreateTogetherRequest>, operationId: string = crypto.randomUUID()) {
  return apiPost<TogetherItem>('/api/together', { ...fields, operationId }, options());
}

function sendFor(dialogId: number, rule: UnlockRule): Promise<TogetherItem> {
  return create({
    ...{ kind: 'conditional', dialogId, rule, ciphertext: 'text', iv: 'iv', wrappedKey: sealed },
  });
}

beforeEach(enterFreshWorld);

test('a memory is shared when both approve it, and gone when both remove it', async () => {
  const [ali, bea] = [await registerTestAccount(), await registerTestAccount()];
  const dialogId = await createTestDialog(ali.id, bea.id);
  await actAs(ali);
  const memory = { kind: 'memory', dialogId, category: 'promises', sourceMessageId: null } as const;
  const operationId = crypto.randomUUID();
  const { id } = await create({ ...memory, payload: sealed }, operationId);
  // The same operationId again gives back the first item instead of creating a second.
  expect((await create({ ...memory, payload: sealed }, operationId)).id).toBe(id);
  await expect(respond(id, { action: 'reject' })).rejects.toMatchObject({ status: 403 });
  // The creator's own approval changes nothing: the memory stays pending until Bea answers.
  await respond(id, { action: 'approve' });
  expect((await read(id)).status).toBe('pending');

  await actAs(bea);
  await respond(id, { action: 'approve' });
  // Repeated on purpose, as is the removal below: a second identical response must succeed and
  // leave the state as it was, with Bea listed once in removals.
  await respond(id, { action: 'approve' });
  expect(await read(id)).toMatchObject({ status: 'approved', payload: sealed });
  await respond(id, { action: 'remove' });
  await respond(id, { action: 'remove' });
  expect(await read(id)).toMatchObject({ status: 'removal_requested', removals: [bea.id] });
  // The page still shows Bea while the cookie is Ali's.
  await controlServer({ actAs: ali.id });
  // This 409 comes from the account check, not from a late removal: the header still names Bea.
  // Ali's removal therefore has not counted yet.
  await expect(respond(id, { action: 'remove' })).rejects.toMatchObject({ status: 409 });
  await actAs(ali);
  await respond(id, { action: 'remove' });
  const removed = await read(id);
  expect(removed.status).toBe('deleted');
  expect(removed.payload).toBeUndefined();
});

test('an agreement reveals what works for everyone, and nobody’s answer', async () => {
  // Cem stays outside the group at first; adding him by username later is what changes the
  // membership.
  const [ali, bea, cem] = [
    await registerTestAccount(),
    await registerTestAccount(),
    await registerTestAccount({ username: 'cem' }),
  ];
  const dialogId = await createTestGroup([ali.id, bea.id]);
  await actAs(ali);
  const [near, far] = [crypto.randomUUID(), crypto.randomUUID()];
  const { id } = await create({
    ...{ kind: 'agreement', dialogId, title: 'Dinner?', currency: 'EUR' },
    ...{ memberIds: [ali.id, bea.id], expiresAt: inHours(48) },
    options: [
      // 20:30 in Tehran.
      { id: near, label: 'Near', cost: 20, at: '2031-05-04T17:00:00Z' },
      { id: far, label: 'Far', cost: 10, at: null },
    ],
  });
  // The window runs past midnight, from 18:00 to 01:00. An offset of 210 minutes turns 17:00 UTC
  // into 20:30, which lies inside it. Near costs 20 of a budget of 25 and fits; Far is 30 away
  // where 5 is allowed and does not.
  const limits: AgreementAnswer = {
    ...{ budget: 25, from: '18:00', to: '01:00', offset: 210 },
    ...{ maxDistance: 5, preferred: [near], excluded: [], distances: { [far]: 30 } },
  };
  await respond(id, limits);
  await actAs(bea);
  // Bea learns how many have answered, here 1 of 2, before giving an answer of her own.
  expect(await read(id)).toMatchObject({ status: 'pending', answeredCount: 1, memberCount: 2 });
  // With a budget of 15 Near is too expensive for Bea, and Far is too distant for both, so no
  // option is left. Times come back as minutes of the day: 18:00 is 1080 and 01:00 is 60.
  await respond(id, { ...limits, budget: 15 });
  const hints = await read(id);
  expect(hints).toMatchObject({ status: 'no_match', myAnswer: { budget: 15, from: 1080, to: 60 } });
  expect(hints.privateHints).toEqual([
    { optionId: near, changes: [{ kind: 'budget', value: 20 }] },
    { optionId: far, changes: [{ kind: 'distance', value: 30 }] },
  ]);
  // Ali's hints speak of his own limits alone. Near fits him, so its absence here tells him
  // nothing about Bea's budget.
  await actAs(ali);
  expect((await read(id)).privateHints).toEqual([
    { optionId: far, changes: [{ kind: 'distance', value: 30 }] },
  ]);

  await actAs(bea);
  // Withdrawing while the agreement is open sets it back to pending and clears the hints, which
  // makes room for the new answer below.
  await apiDelete(`/api/together/${id}/response`, undefined, options());
  expect(await read(id)).toMatchObject({ status: 'pending', privateHints: [] });
  await respond(id, limits);
  expect(await read(id)).toMatchObject({ status: 'matched', matches: [near] });
  // A match closes the agreement to new answers, yet the withdrawal after it still works: it
  // erases Bea's answer and leaves the result alone.
  await expect(respond(id, limits)).rejects.toMatchObject({ status: 409 });
  await apiDelete(`/api/together/${id}/response`, undefined, options());
  const erased = await read(id);
  expect(erased).toMatchObject({ status: 'matched', matches: [near] });
  expect(erased.myAnswer).toBe(undefined);

  await actAs(ali);
  const again = await create({
    ...{ kind: 'agreement', dialogId, title: 'Lunch?', currency: '', expiresAt: inHours(48) },
    memberIds: [ali.id, bea.id],
    options: [near, far].map((option) => ({ id: option, label: 'Here', cost: 0, at: null })),
  });
  // The agreement is still pending and in time, so the new member is the one reason for the
  // refusal that follows.
  await apiPost(`/api/chat/groups/${dialogId}/members`, { username: cem.username });
  await expect(respond(again.id, limits)).rejects.toMatchObject({ status: 409 });
  expect((await read(again.id)).membershipChanged).toBe(true);
});

test('the recipient gets the key only when the condition has been met', async () => {
  const [ali, bea] = [await registerTestAccount(), await registerTestAccount()];
  const dialogId = await createTestDialog(ali.id, bea.id);
  await actAs(ali);
  const { board } = await apiPost<{ board: Board }>('/api/boards', {
    ...{ title: 'Trip', color: 'blue', template: 'simple', language: 'en' },
  });
  // Sends the version of the board it is given and returns the changed board, so a following
  // change has to start from that result, as the board case does.
  const changeBoard = async ({ version }: Board, operation: object) =>
    (await apiPatch<{ board: Board }>(`/api/boards/${board.id}`, { version, operation })).board;
  const listId = board.lists[0]?.id;
  const planned = await changeBoard(board, { type: 'addCard', listId, title: 'Pack' });
  const cardId = planned.cards[0]?.id ?? '';
  const poll = await apiPost<PollRecord>('/api/polls', {
    ...{ dialogId, operationId: crypto.randomUUID(), optionCount: 2 },
  });
  const place = { label: 'Home', lat: 52.5, lng: 13.4, radius: 200 };
  const arrive = (id: string, position: object) =>
    apiPost(`/api/together/${id}/location`, position, options());

  const sockets = [await connectTestSocket(ali.id)];
  // Pairs each rule with the steps that meet it. The order matters for the two clock cases at the
  // end and for the comparison with the list.
  const cases: [UnlockRule, (item: TogetherItem) => Promise<unknown>][] = [
    [{ type: 'manual' }, ({ id }) => apiPut(`/api/together/${id}/release`, {}, options())],
    [
      { type: 'board', boardId: board.id, cardId, label: 'Pack' },
      async () => {
        const done = { type: 'updateCard', id: cardId, completed: true };
        const changed = await changeBoard(planned, done);
        // The card is unticked again before Bea reads the message, so the release must have been
        // recorded when the card was ticked.
        await changeBoard(changed, { ...done, completed: false });
      },
    ],
    [{ type: 'poll', pollId: poll.id }, () => apiPut(`/api/polls/${poll.id}/close`, {})],
    [
      { type: 'online' },
      async () => {
        // Bea is gone again before the message is read; having been online for a moment must be
        // enough.
        (await connectTestSocket(bea.id)).disconnect();
      },
    ],
    [
      { type: 'location', ...place },
      async ({ id }) => {
        await actAs(bea);
        // About 0.001 degrees of latitude, or 111 metres, from the centre and so within the radius
        // of 200. The first report is still refused for its accuracy of 500, and 52.503 is some
        // 330 metres away.
        const inside = { lat: 52.501, lng: 13.4 };
        const locked = { status: 'pending' };
        expect(await arrive(id, { ...inside, accuracy: 500 })).toEqual(locked);
        expect(await arrive(id, { lat: 52.503, lng: 13.4, accuracy: 20 })).toEqual(locked);
        expect(await arrive(id, { ...inside, accuracy: 20 })).toEqual({ status: 'released' });
      },
    ],
    [{ type: 'delay', seconds: 3600 }, () => controlServer({ moveClock: HOUR })],
    [{ type: 'at', at: inHours(3) }, () => controlServer({ moveClock: 2 * HOUR })],
  ];
  for (const [rule, meet] of cases) {
    await actAs(ali);
    const item = await sendFor(dialogId, rule);
    // The sender gets the wrapped key back at once, whereas the recipient sees the ciphertext
    // without it until the release.
    expect(item.wrappedKey, rule.type).toEqual(sealed);
    await actAs(bea);
    expect(await read(item.id), rule.type).toMatchObject({ status: 'pending', ciphertext: 'text' });
    expect((await read(item.id)).wrappedKey, rule.type).toBeUndefined();
    await actAs(ali);
    await meet(item);
    await actAs(bea);
    const released = { status: 'released', wrappedKey: sealed };
    expect(await read(item.id), rule.type).toMatchObject(released);
  }
  for (const socket of sockets) socket.disconnect();
  const list = `/api/together/dialog/${dialogId}`;
  const { items, nextBefore } = await apiGet<TogetherPage>(list, options());
  // The list runs from newest to oldest, hence the reversed cases. Seven items fit on one page, so
  // there is no nextBefore.
  expect(items.map(({ rule }) => rule?.type)).toEqual(cases.map(([{ type }]) => type).reverse());
  expect(nextBefore).toBeUndefined();
});
