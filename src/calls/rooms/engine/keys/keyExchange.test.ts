/*
 * Drives a real KeyExchange against a stubbed media room and a socket whose emits are recorded
 * instead of sent, while accounts, groups and sealing go through the app's own code. Each test
 * enters the room as one person, feeds in requests or shares by hand, then looks at the recorded
 * events and at the keys given to the media. These records and the list of identities present are
 * shared by the tests and reset on each entry, so what a later step needs must be read before
 * entering again.
 */
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { apiPost } from '@/api/client';
import { getSocket } from '@/api/socket';
import { encryptDirectMessage } from '@/crypto/direct/directMessages';
import { requireSession } from '@/session/session';
import { createTestGroup } from '@/testing/conversations';
import { connect, disconnect } from '@/testing/device';
import { write } from '@/testing/groupMembers';
import { actAs, type Person, registerPerson } from '@/testing/people';
import { enterFreshWorld } from '@/testing/world';
import { KeyExchange, type KeyRoom } from './keyExchange';
import { createRoomKey, encodeRoomKey } from './roomKey';

/** This page is Bea's. Ada is in the group; that Eve is, only the server says. */
let bea: Person;
let ada: Person;
let eve: Person;
let dialogId: number;
/**
 * Read afresh on each access by the stubbed media, so assigning it moves people in or out of a
 * running room.
 */
let identities: string[];
let sent: { event: string; value: Record<string, unknown> }[];
const sealWith = vi.fn(async () => undefined);

/**
 * The user id has to come first: requests and shares are dropped when the account in the identity
 * differs from the sender's.
 */
const inRoom = ({ userId }: Person) => `${userId}.device`;
/**
 * One entry per emitted share, so an identity that is sent two forms of a key appears twice.
 */
const sharesTo = () =>
  sent.flatMap(({ event, value }) => (event === 'room_key_share' ? value.toIdentity : []));

beforeAll(async () => {
  enterFreshWorld();
  [bea, ada, eve] = [await registerPerson(), await registerPerson(), await registerPerson()];
  dialogId = await createTestGroup([bea.userId, ada.userId]);
  await write(bea, dialogId, 'The history begins');
  await apiPost(`/api/chat/groups/${dialogId}/members`, { username: eve.username });
});

/** From here on this person is in the room, with these identities, who were there before or came `later`. */
async function enterRoom(
  others: string[],
  { person = bea, later = false } = {},
): Promise<KeyExchange> {
  // This device joined at 10. The first other one gets 0 + 0 + 1 = 1, or 10 + 0 + 1 = 11 when
  // later, which decides who came first.
  const arrival = later ? 10 : 0;
  await actAs(person);
  await connect();
  sent = [];
  vi.spyOn(getSocket(), 'emit').mockImplementation((...[event, value]) => {
    sent.push({ event, value: { ...value } });
    return getSocket();
  });
  identities = others;
  sealWith.mockClear();
  const media = {
    get otherIdentities() {
      return identities;
    },
    // They came one after the other.
    get others() {
      return identities.map((identity, index) => ({ identity, joinedAt: arrival + index + 1 }));
    },
    me: { joinedAt: 10 },
    has: (identity: string) => identities.includes(identity),
    isEncrypting: true,
    sealWith,
    alsoOpenWith: async () => undefined,
  };
  const room = {
    session: requireSession(person.userId),
    dialogId,
    identity: inRoom(person),
    media,
    isOver: false,
    after: (delay: number, run: () => void) => {
      const timer = setTimeout(run, delay);
      return () => clearTimeout(timer);
    },
  };
  // The cast hides gaps: a member that KeyExchange starts to use must be added to the stub by
  // hand, as the compiler won't ask for it.
  return new KeyExchange(room as unknown as KeyRoom, false, () => undefined);
}

afterAll(() => {
  vi.restoreAllMocks();
  disconnect();
});

test('the key goes to members of the group, and only to their own devices', async () => {
  const keys = await enterRoom([]);
  keys.ask();
  await expect.poll(() => sealWith).toHaveBeenCalledOnce();
  // They must be present before they ask, or their requests would only be parked.
  identities = [inRoom(ada), inRoom(eve), '0.recorder'];
  const ask = (fromIdentity: string, { userId }: Person) =>
    keys.takeRequest({ dialogId, fromIdentity, fromUserId: userId });
  // Eve's identity fits her account, so it is the check of the audience that stops her. The next
  // two fail earlier, as identity and account differ.
  ask(inRoom(eve), eve);
  ask('0.recorder', ada);
  ask(inRoom(eve), ada);
  // Longer than the 1500 ms for which a device may leave the answer to others, so a delayed share
  // would show up too.
  await new Promise((resolve) => setTimeout(resolve, 1800));
  expect(sharesTo()).toEqual([]);
  ask(inRoom(ada), ada);
  await expect.poll(sharesTo).toEqual([inRoom(ada)]);
});

test('a key is taken from members of the group, and only from their own devices', async () => {
  const key = createRoomKey(null);
  const text = encodeRoomKey(dialogId, key);
  const sealBy = async ({ identity, userId }: Person) =>
    (await encryptDirectMessage(identity, userId, bea.userId, text)).wire;
  await actAs(ada);
  // One message per attempt, so a refusal can't be blamed on a message that was opened before.
  const adas = [await sealBy(ada), await sealBy(ada), await sealBy(ada)];
  await actAs(eve);
  const eves = await sealBy(eve);

  const keys = await enterRoom([inRoom(ada), inRoom(eve), '0.recorder']);
  const take = (fromIdentity: string, { userId: fromUserId }: Person, sealed = '') => {
    const { keyIndex, epoch } = key;
    const to = { toUserId: bea.userId, toIdentity: inRoom(bea) };
    return keys.takeShare({ dialogId, ...to, fromIdentity, fromUserId, sealed, keyIndex, epoch });
  };
  await take(inRoom(eve), eve, eves);
  await take('0.recorder', ada, adas[0]);
  await take(inRoom(eve), ada, adas[1]);
  expect(sealWith).not.toHaveBeenCalled();
  await take(inRoom(ada), ada, adas[2]);
  expect(sealWith).toHaveBeenCalledExactlyOnceWith(key.key, key.keyIndex);
});

test('a device that cannot open the key asks again, and gets a copy for any device of its account', async () => {
  const beas = await enterRoom([]);
  beas.ask();
  await expect.poll(() => sealWith).toHaveBeenCalledOnce();
  const [[key]] = sealWith.mock.calls as unknown as [[Uint8Array]];
  identities = [inRoom(ada)];
  const request = { dialogId, fromIdentity: inRoom(ada), fromUserId: ada.userId };
  beas.takeRequest(request);
  await expect.poll(sharesTo).toHaveLength(1);
  beas.takeRequest(request);
  // One sealed message for the first request, then two for the second: a copy for any device and
  // another message.
  await expect.poll(sharesTo).toHaveLength(3);
  // The copy is emitted ahead of the message that goes with it, which makes it the second of the
  // three.
  const [, copy] = sent.filter(({ event }) => event === 'room_key_share');
  const share = { ...copy?.value, fromUserId: bea.userId } as Parameters<
    KeyExchange['takeShare']
  >[0];

  const adas = await enterRoom([inRoom(bea)], { person: ada });
  // This text is no copy and doesn't open as a message either; the failure leads to a new request
  // because the share's epoch is later than having no key.
  await adas.takeShare({ ...share, sealed: 'for another device' });
  expect(sent).toEqual([
    {
      event: 'room_key_request',
      value: { dialogId, identity: inRoom(ada), toUserIds: [bea.userId] },
    },
  ]);
  // Only the date moves, while timers keep running. Ten minutes exceed the five for which a copy
  // is valid.
  vi.setSystemTime(Date.now() + 10 * 60_000);
  await adas.takeShare(share);
  vi.useRealTimers();
  expect(sealWith).not.toHaveBeenCalled();
  // The same copy opens once the clock is right again: the failed attempt hasn't used it up.
  await adas.takeShare(share);
  expect(sealWith).toHaveBeenCalledExactlyOnceWith(key, share.keyIndex);
});

test('of those who join at the same time, the first one makes the key for all', async () => {
  // Ada's 11 is after this device's 10, so it makes a key without asking.
  const keys = await enterRoom([inRoom(ada)], { later: true });
  keys.ask();
  await expect.poll(sharesTo).toEqual([inRoom(ada)]);
  expect(sealWith).toHaveBeenCalledOnce();

  const second = await enterRoom([inRoom(ada)]);
  second.ask();
  // No polling is needed, as the request is emitted before ask returns. Ada's 1 is before 10, so
  // no key is made here.
  expect(sent.map(({ event }) => event)).toEqual(['room_key_request']);
  expect(sealWith).not.toHaveBeenCalled();
});
