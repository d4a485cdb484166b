/*
 * Exercises group encryption through the HTTP client and test sockets: the signed state chain, the
 * delivery of sender keys, and the news of a changing membership. `controlServer({ actAs })`
 * switches the account that the following requests come from, so the order of those calls decides
 * whose rights a request is tested with. States are encoded and signed here byte by byte, which
 * lets a test post links that are wrong in one chosen respect.
 */
import { expect, test } from 'vitest';
import { apiDelete, apiGet, apiPatch, apiPost } from '@/api/client';
import { type Bytes, base64Encode, concatBytes, sha256, utf8Encode } from '@/lib/bytes';
import { connectTestSocket, createTestGroup, nextEvent } from '@/testing/conversations';
import { registerTestAccount } from '@/testing/people';
import { publishKeys, type Signer, u32, u64, zero } from '@/testing/signedKeys';
import { controlServer } from '@/testing/world';

interface State {
  dialogId: number;
  epoch: number;
  changedBy: number;
  previous?: Bytes;
  members: number[];
  admins: number[];
}

/**
 * Mirrors the layout that `readState` takes apart. Without `previous` the hash is 32 zero bytes,
 * which suits a first link and makes a later one fail.
 */
const encodeState = ({ dialogId, epoch, changedBy, previous, members, admins }: State) =>
  concatBytes(
    ...[utf8Encode('osmire/ogst1/state/v1'), zero, u32(1), u32(dialogId), u32(epoch)],
    ...[u32(changedBy), u64(Date.now()), zero, previous ?? new Uint8Array(32)],
    ...[zero, utf8Encode(members.join(',')), zero, utf8Encode(admins.join(','))],
  );

/**
 * The signer is chosen apart from the acting account, so a state can be posted by one person with
 * the signature of another.
 */
async function post(groupId: number, signer: Signer, state: Bytes) {
  const signature = await signer.sign(state);
  return apiPost(`/api/e2ee/groups/${groupId}/state`, { state: base64Encode(state), signature });
}

test('the group state grows by one signed link of an admin at a time', async () => {
  const ali = await registerTestAccount();
  const { signer: alis } = await publishKeys();
  const bea = await registerTestAccount();
  const { signer: beas } = await publishKeys();
  const dialogId = await createTestGroup([ali.id, bea.id]);
  const members = [ali.id, bea.id];
  const first: State = { dialogId, epoch: 1, changedBy: ali.id, members, admins: [ali.id] };
  const refused = (status: number) => ({ status });

  // The bytes alone would do for a first link, as bea is both author and admin in them. Her place
  // in the roster is what fails.
  const beasFirst = encodeState({ ...first, changedBy: bea.id, admins: [bea.id] });
  await expect(post(dialogId, beas, beasFirst)).rejects.toMatchObject(refused(403));

  await controlServer({ actAs: ali.id });
  const firstBytes = encodeState(first);
  // Ali acts and the link is right, but the signature is bea's.
  await expect(post(dialogId, beas, firstBytes)).rejects.toMatchObject(refused(403));
  expect(await post(dialogId, alis, firstBytes)).toEqual({ epoch: 1 });
  // The epoch is right and the hash is still zero, so this is refused with 409; adding `previous`
  // below is the one change that makes it pass. The id 999_999 belongs to no member, which shows
  // that the signed list is not compared with the roster.
  const next = { ...first, epoch: 2, members: [...members, 999_999] };
  await expect(post(dialogId, alis, encodeState(next))).rejects.toMatchObject(refused(409));
  const previous = await sha256(firstBytes);
  const secondBytes = encodeState({ ...next, previous });
  expect(await post(dialogId, alis, secondBytes)).toEqual({ epoch: 2 });

  // An admin by the roster whom no signed state names cannot sign.
  await apiPatch(`/api/chat/groups/${dialogId}/members/${bea.id}`, { role: 'admin' });
  await controlServer({ actAs: bea.id });
  // Epoch, hash and author all fit, and the roster now lets bea manage the group. The refusal
  // comes from the second link, whose admin list holds ali alone.
  const third = { ...next, epoch: 3, changedBy: bea.id, previous: await sha256(secondBytes) };
  await expect(post(dialogId, beas, encodeState(third))).rejects.toMatchObject(refused(403));

  const path = `/api/e2ee/groups/${dialogId}/state-chain?since=0`;
  const { chain } = await apiGet<{ chain: { state: string }[] }>(path);
  // The chain comes oldest first, and the refused posts have left nothing in it.
  expect(chain.map(({ state }) => state)).toEqual([firstBytes, secondBytes].map(base64Encode));
});

interface Distribution {
  id: number;
  senderId: number;
  ciphertext: string;
}
const distributions = async (query = '') =>
  (await apiGet<{ distributions: Distribution[] }>(`/api/e2ee/groups/sender-keys${query}`))
    .distributions;

test('sender keys wait for each member, stay after their collection and answer requests', async () => {
  // The awaits in the array run one after another, so the accounts are registered in this order.
  const [ali, bea, cem] = [
    await registerTestAccount(),
    await registerTestAccount(),
    await registerTestAccount(),
  ];
  const dialogId = await createTestGroup([ali.id, bea.id]);
  const distributionId = 'AAAA';
  const beas = await connectTestSocket(bea.id);
  const alis = await connectTestSocket(ali.id);

  await controlServer({ actAs: bea.id });
  // Listening starts before the request is posted; otherwise the event could arrive with nobody
  // waiting for it. The same holds for the other `nextEvent` calls.
  const asked = nextEvent(alis, 'group_sender_key_requested');
  const request = { senderId: ali.id, distributionId };
  await apiPost(`/api/e2ee/groups/${dialogId}/sender-key/request`, request);
  expect(await asked).toEqual({ dialogId, recipientId: bea.id, distributionId });
  await controlServer({ actAs: ali.id });
  const requests = () => apiGet('/api/e2ee/groups/sender-key-requests');
  // The request is also kept for ali to fetch, so a sender who missed the event still finds it.
  expect(await requests()).toMatchObject({ requests: [{ recipientId: bea.id }] });

  const available = nextEvent(beas, 'group_sender_key_available');
  const distribute = (ciphertext: string) =>
    apiPost(`/api/e2ee/groups/${dialogId}/sender-key`, {
      distributionId,
      entries: [ali.id, bea.id, cem.id].map((recipientId) => ({ recipientId, ciphertext })),
    });
  // Cem is outside the group, so his entry is reported as skipped while the others go through. The
  // distribution also settles bea's open request, as the empty list below shows.
  expect(await distribute('one')).toEqual({ skipped: [cem.id] });
  expect(await available).toEqual({ dialogId, senderId: ali.id });
  expect(await requests()).toEqual({ requests: [] });

  await controlServer({ actAs: bea.id });
  const [first] = await distributions(`?dialogId=${dialogId}`);
  expect(first).toMatchObject({ senderId: ali.id, ciphertext: 'one' });
  // The unknown id 12345 does not spoil the acknowledgement of the real one. An acknowledged key
  // leaves the plain list but can still be read with `all=1`.
  await apiPost('/api/e2ee/groups/sender-keys/ack', { ids: [first?.id, 12345] });
  expect(await distributions()).toEqual([]);
  expect(await distributions('?all=1')).toEqual([first]);

  await controlServer({ actAs: ali.id });
  await distribute('two');
  await controlServer({ actAs: bea.id });
  // `afterId` leaves out the first key and what came before it, so 'two' stands alone.
  const [second, ...others] = await distributions(`?afterId=${first?.id}`);
  expect([second?.ciphertext, others]).toEqual(['two', []]);
  beas.disconnect();
  alis.disconnect();
});

test('a changing membership is told to those who stay and to the one who goes', async () => {
  const [ali, bea] = [await registerTestAccount(), await registerTestAccount()];
  const dialogId = await createTestGroup([ali.id]);
  const beas = await connectTestSocket(bea.id);
  await controlServer({ actAs: ali.id });
  // Reads as whoever acts when it is called: first ali, at the end bea.
  const state = () => apiGet<{ members: object[] }>(`/api/e2ee/groups/${dialogId}/state`);
  const change = () => nextEvent(beas, 'group_membership_changed');

  const added = change();
  const path = `/api/chat/groups/${dialogId}/members`;
  expect(await apiPost(path, { username: bea.username })).toEqual({ participantCount: 2 });
  const affectedUserId = bea.id;
  expect(await added).toEqual({ dialogId, participantCount: 2, action: 'added', affectedUserId });
  expect((await state()).members).toHaveLength(2);

  const removed = change();
  await apiDelete(`${path}/${bea.id}`);
  // Bea is no longer a member at this point and still receives the event about her own removal.
  expect(await removed).toMatchObject({ participantCount: 1, action: 'removed', affectedUserId });
  // Ali is the one member left, and removing him is refused.
  await expect(apiDelete(`${path}/${ali.id}`)).rejects.toMatchObject({ status: 409 });
  await controlServer({ actAs: bea.id });
  // An outsider gets 404, the answer for a group that is not there, and not 403.
  await expect(state()).rejects.toMatchObject({ status: 404 });
  beas.disconnect();
});
