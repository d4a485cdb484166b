/*
 * Sends messages between two test people and checks what becomes of them when the server is busy
 * or somebody's keys change before they arrive. Most tests queue texts by disconnecting and
 * stubbing the socket's `connect`, change something as one person or the other, then connect
 * again. The results are read from two sides: the row status in the message store, and the
 * messages that the server holds. One device plays both people, so `actAs` decides whose keys are
 * in use at each step.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { getSocket } from '@/api/socket';
import { healPeerIdentityChange } from '@/crypto/direct/identityChange';
import { deleteAllGroupStates } from '@/crypto/group/groupStateStore';
import { useE2eeStore } from '@/crypto/identity/e2eeStore';
import { getMessages } from '@/messaging/api/messages';
import { readMessageForAdvisor } from '@/messaging/decrypt/advisorReader';
import type { SendTarget } from '@/messaging/send/sealOutgoing';
import { sendTextMessage } from '@/messaging/send/sendText';
import { useMessageStore } from '@/messaging/store/messageStore';
import { uploadAttachment } from '@/messaging/uploads/uploadAttachment';
import { createDirect, createGroup } from '@/testing/conversations';
import { connect, disconnect, meetPeople, part, pendingOutboxMessages } from '@/testing/device';
import { holdRequests, requestLog } from '@/testing/network';
import { actAs, equip, publishIdentity } from '@/testing/people';
import { controlServer } from '@/testing/world';

afterEach(part);

test.each(['/api/sync/events', '/api/chat/dialogs'])(
  'what waited keeps its order when %s is busy for a moment',
  async (path) => {
    const [ada, bea] = await meetPeople();
    const target = await createDirect(ada, bea);
    disconnect();
    // Keeps the socket down while the texts are written, so that they stay in the outbox. It is
    // restored before `connect()`, which needs the real method.
    const outage = vi.spyOn(getSocket(), 'connect').mockReturnThis();
    for (const text of ['one', 'two', 'three']) await sendTextMessage({ ...target, text });
    outage.mockRestore();
    // Taken while all three still wait, as the order that the server must end up with.
    const written = (await pendingOutboxMessages(target.dialogId)).map((row) => row.operationId);
    // The first two requests to this path get a 503 and the third goes through.
    await controlServer({ fault: { path, times: 2, kind: 'refuse', status: 503 } });
    await connect();
    const arrived = async () =>
      (await getMessages(target.dialogId)).messages.map((row) => row.operationId);
    // Waits for the full number first, because the order can only be compared once all have
    // arrived. The retries may take longer than the default time of a poll.
    await expect.poll(arrived, { timeout: 8000 }).toHaveLength(3);
    expect(await arrived()).toEqual(written);
  },
);

// The last column is the route that is refused during the renewed sealing. `ID` becomes the
// dialog's id, so dialog 12 gives `groups/12/state`; the direct route has no such part and stays
// as it is.
test.each([
  ['direct conversation', createDirect, 'prekeys/bundle'],
  ['group', createGroup, 'groups/ID/state'],
])(
  'what waited in a %s while its author got new keys arrives readable',
  async (_, create, route) => {
    const [ada, bea] = await meetPeople();
    const target = await create(ada, bea);
    const { dialogId } = target;
    const onServer = async () => (await getMessages(dialogId)).messages;
    const shown = () =>
      useMessageStore.getState().byDialog[dialogId]?.items.map((row) => row._status);
    await sendTextMessage({ ...target, text: 'one' });
    // The first text must have arrived before the connection goes, or it would wait in the outbox
    // as well.
    await expect.poll(async () => (await onServer()).length).toBe(1);
    const { signal } = new AbortController();
    // Leaves the device acting as Bea, so whoever calls it has to switch back before doing
    // anything as Ada. `place` is the index in the server's list.
    const readAsBea = async (place: number) => {
      await actAs(bea);
      const message = (await onServer())[place];
      return message && readMessageForAdvisor(message, bea.userId, signal);
    };
    disconnect();
    const outage = vi.spyOn(getSocket(), 'connect').mockReturnThis();
    await sendTextMessage({ ...target, text: 'two' });
    outage.mockRestore();
    expect(await readAsBea(0)).toBe('one');

    // Another device makes them: what this one has sealed waits until it has them too.
    await actAs(ada);
    await publishIdentity(ada.userId, 100);
    await connect();
    // The waiting text shows as failed and the server still has one message: nothing sealed with
    // the old keys went out.
    await expect.poll(shown).toEqual(['sent', 'failed']);
    expect(await onServer()).toHaveLength(1);
    disconnect();

    // The fields from `equip` replace those of `ada`, so that the later `actAs(renewed)` takes up
    // the same account with its new keys.
    const renewed = { ...ada, ...(await equip(ada.userId, 200)) };
    await deleteAllGroupStates(ada.userId);
    await actAs(bea);
    const approval = { approval: 'user-confirmed' as const };
    // Bea has to accept Ada's new identity, which is why this runs while the device acts as her.
    await healPeerIdentityChange(bea.identity, bea.userId, ada.userId, 'Ada', approval);
    await actAs(renewed);
    // The server is busy for a moment just when it is sealed anew.
    const path = `/api/e2ee/${route.replace('ID', String(dialogId))}`;
    // Three refusals in a row, set before connecting so that they meet the first attempts.
    await controlServer({ fault: { path, method: 'GET', kind: 'refuse', status: 503, times: 3 } });
    await connect();
    await expect.poll(async () => (await onServer()).length).toBe(2);
    disconnect();
    // Index 1 is the text that waited; reading it as Bea shows that it was sealed anew in a form
    // she can open.
    expect(await readAsBea(1)).toBe('two');
  },
);

test('after a time without a network, keys made elsewhere count though the connection has held', async () => {
  const [ada, bea] = await meetPeople();
  const target = await createGroup(ada, bea);
  const shown = () =>
    useMessageStore.getState().byDialog[target.dialogId]?.items.map((row) => row._status);
  await sendTextMessage({ ...target, text: 'one' });
  await expect.poll(shown).toEqual(['sent']);
  await publishIdentity(ada.userId, 100);
  // The connection is never dropped in this test; this event alone tells the page that the network
  // is back.
  window.dispatchEvent(new Event('online'));
  // The page may notice the new keys sooner, and leaves the text where it was written.
  const isQueued = await sendTextMessage({ ...target, text: 'two' });
  // Both outcomes are allowed: a queued text shows as failed, one that was not queued adds no row.
  // In either case the server keeps only the first message.
  await expect.poll(shown).toEqual(isQueued ? ['sent', 'failed'] : ['sent']);
  expect((await getMessages(target.dialogId)).messages).toHaveLength(1);
});

const photo = { fileName: 'one.jpg', mimeType: 'image/jpeg', type: 'image' } as const;

test.each<[string, (target: SendTarget) => Promise<unknown>]>([
  ['text', (target) => sendTextMessage({ ...target, text: 'one' })],
  ['file', (target) => uploadAttachment({ ...target, ...photo, data: new Blob(['one']) })],
])(
  'a %s waits for the new keys when the old ones go as it is sealed for a group',
  async (_, send) => {
    const [ada, bea] = await meetPeople();
    const target = await createGroup(ada, bea);
    const { dialogId } = target;
    const [whoReads, ownKey] = [
      `/api/e2ee/groups/${dialogId}/state`,
      `/api/e2ee/public-key/${ada.userId}`,
    ];
    // Holding both requests stops the sending at two known points, so that the keys can change
    // exactly between them.
    const releases = [holdRequests(whoReads), holdRequests(ownKey)];
    // Emptied so that requests made during the setup cannot satisfy the polls below.
    requestLog.length = 0;
    // Not awaited yet, since it cannot finish before the held requests are released further down.
    const sending = send(target);
    await expect.poll(() => requestLog).toContain(`GET ${whoReads}`);
    // Happens while the group's state is still held, so the sending goes on without the keys it
    // began with.
    useE2eeStore.getState().setLocked(null, true);
    releases[0]?.();
    // It is queued by now.
    await expect.poll(() => requestLog).toContain(`GET ${ownKey}`);
    // Published before the second release, so the sending continues only once the account's key
    // has changed.
    await publishIdentity(ada.userId, 100);
    releases[1]?.();
    await sending;
    const shown = () =>
      useMessageStore.getState().byDialog[dialogId]?.items.map((row) => row._status);
    // One failed row and an empty server: the message is kept, and nothing was sent under the old
    // keys.
    await expect.poll(shown).toEqual(['failed']);
    expect((await getMessages(dialogId)).messages).toEqual([]);
  },
);

test('what waited while a contact got new keys waits for the approval, and arrives readable', async () => {
  const [ada, bea] = await meetPeople();
  const target = await createDirect(ada, bea);
  const { dialogId } = target;
  const onServer = async () => (await getMessages(dialogId)).messages;
  const shown = () =>
    useMessageStore.getState().byDialog[dialogId]?.items.map((row) => row._status);
  await sendTextMessage({ ...target, text: 'one' });
  await expect.poll(async () => (await onServer()).length).toBe(1);
  disconnect();
  const outage = vi.spyOn(getSocket(), 'connect').mockReturnThis();
  await sendTextMessage({ ...target, text: 'two' });
  await sendTextMessage({ ...target, text: 'three' });
  outage.mockRestore();
  await actAs(bea);
  // Bea's new keys are made while acting as her; the device then returns to Ada, whose two texts
  // are waiting.
  const renewed = { ...bea, ...(await publishIdentity(bea.userId, 100)) };
  await actAs(ada);

  await connect();
  await expect.poll(shown).toEqual(['sent', 'failed', 'failed']);
  expect(await onServer()).toHaveLength(1);
  const approval = { approval: 'user-confirmed' as const };
  // The approval alone sets the waiting texts going: there is no new connection between the failed
  // rows and the sent ones.
  expect(await healPeerIdentityChange(ada.identity, ada.userId, bea.userId, 'Bea', approval)).toBe(
    'healed',
  );
  await expect.poll(shown).toEqual(['sent', 'sent', 'sent']);

  disconnect();
  await actAs(renewed);
  const { signal } = new AbortController();
  const texts: (string | null)[] = [];
  // Skips the first message, which was sealed for Bea's former keys. Reading one after the other
  // keeps the texts in the server's order for the comparison.
  for (const message of (await onServer()).slice(1)) {
    texts.push(await readMessageForAdvisor(message, bea.userId, signal));
  }
  expect(texts).toEqual(['two', 'three']);
});
