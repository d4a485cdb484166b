/*
 * Checks which way reactions travel, how they are taken back and how both kinds are joined for
 * display. Most tests run with two registered people and a direct conversation between them,
 * acting as the first one. The contact's ability to receive encrypted reactions is set up in two
 * steps, a signed statement on the key server and a locally pinned identity, and several tests
 * leave out or spoil one of them.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import type { DialogType } from '@/contract/dialogs';
import type { CurrentUser } from '@/contract/users';
import { observationOf, observePeerIdentity, recordPeerCapability } from '@/crypto/direct/peerPins';
import { putCapabilityStatement } from '@/crypto/keyServer';
import { readPrivateReactions, storePrivateReaction } from '@/crypto/payload/privateReactions';
import { type CapabilityStatement, signCapabilityStatement } from '@/crypto/protocol/capabilities';
import { getMessages, setMessageReaction } from '@/messaging/api/messages';
import { useAuthStore } from '@/session/authStore';
import { createTestDialog } from '@/testing/conversations';
import { deliver, writeMessage } from '@/testing/encryptedMessages';
import { actAs, type Person, registerPerson } from '@/testing/people';
import { chooseReactionRoute } from './chooseReactionRoute';
import { joinReactions } from './joinReactions';
import { sendMessageReaction } from './sendMessageReaction';
import { usePrivateReactions } from './usePrivateReactions';

let me: Person;
let peer: Person;
let dialogId: number;

// Each test registers its own pair, so pins, statements and reactions stored by an earlier test
// belong to other people.
beforeEach(async () => {
  vi.useRealTimers();
  [me, peer] = [await registerPerson(), await registerPerson()];
  dialogId = await createTestDialog(me.userId, peer.userId);
  await actAs(me);
});

/**
 * Signs and uploads as the contact, then returns to the first person. `fields` is spread last, so
 * a test can replace any default, such as `seq`.
 */
async function publish(fields: Partial<CapabilityStatement>): Promise<void> {
  await actAs(peer);
  const { statement, signature } = await signCapabilityStatement(peer.signingJwk, {
    v: 1,
    userId: peer.userId,
    seq: 2,
    caps: ['omp1-ctrl'],
    minimum: 'omr1',
    issuedAt: Date.now(),
    ...fields,
  });
  await putCapabilityStatement(JSON.stringify(statement), signature);
  await actAs(me);
}

const choose = (dialogType: DialogType = 'direct') =>
  chooseReactionRoute({ dialogId, dialogType, myId: me.userId, peerUserId: peer.userId });

/**
 * Stores the identity against which the contact's statement is checked. Publishing alone is not
 * enough for the encrypted route.
 */
const pinPeer = () =>
  observePeerIdentity(me.userId, peer.userId, observationOf(peer.publicIdentity, 1));

test('a reaction travels encrypted once the contact has signed that it can', async () => {
  await publish({});
  // The statement is there, but no identity is pinned yet.
  expect(await choose()).toBe('server');
  // What was found stays for five minutes.
  await pinPeer();
  // Still the earlier answer, although the pin would now allow encryption.
  expect(await choose()).toBe('server');
  // The lookup took place before this moment, so at least five minutes lie between the two and the
  // capability is looked up again.
  const soon = Date.now() + 5 * 60_000;
  vi.spyOn(Date, 'now').mockReturnValue(soon);
  expect(await choose()).toBe('encrypted');
  expect(await choose('group')).toBe('server');
  // The account's own mode is checked before the capability, so the positive answer found above no
  // longer counts.
  useAuthStore.setState({ user: { id: me.userId, encryptionMode: 'standard' } as CurrentUser });
  expect(await choose()).toBe('server');
});

test('a reaction to somebody of whom only messages are known travels encrypted, too', async () => {
  await publish({});
  const p256PublicKey = peer.identity.publicKeyB64;
  // Pins only the P-256 key, without the full identity that `pinPeer` records.
  await observePeerIdentity(me.userId, peer.userId, { p256PublicKey });
  expect(await choose()).toBe('encrypted');
});

test('a reaction from a device whose clock is ahead can be taken back on another one', async () => {
  await pinPeer();
  await publish({});
  const reaction = { dialogId, messageId: 7, emoji: '🔥' };
  const place = { ...reaction, userId: me.userId, reactorId: me.userId };
  // Stamped an hour ahead of this clock. A withdrawal that carried only the present time would
  // look older than the reaction and lose against it.
  await storePrivateReaction({ ...place, active: true, at: Date.now() + 3_600_000 });
  const people = { myId: me.userId, peerUserId: peer.userId };
  await sendMessageReaction(
    { ...reaction, ...people, dialogType: 'direct', active: false, isOnServer: false },
    async () => undefined,
  );
  // An empty result shows that the withdrawal won over the later stamp.
  expect(await readPrivateReactions(me.userId, dialogId)).toEqual({});
});

test.each([
  ['on the server', true, false],
  ['sealed', false, true],
  ['both', true, true],
])(
  'a reaction that stands %s is taken back there, whatever the contact can now',
  async (_, isOnServer, isSealed) => {
    // A real message is needed, as the server has to accept a reaction to it and give it back
    // below.
    const { id: messageId } = await deliver(dialogId, peer, me, await writeMessage(peer, me, 'Hi'));
    await actAs(me);
    const reaction = { dialogId, messageId, emoji: '😍' };
    if (isOnServer) await setMessageReaction(messageId, '😍', true);
    const place = { ...reaction, userId: me.userId, reactorId: me.userId };
    // No capability is published or pinned in this test, so a new reaction would go to the server.
    // The sealed one must be withdrawn under encryption all the same.
    if (isSealed) await storePrivateReaction({ ...place, active: true, at: 1 });
    const people = { myId: me.userId, peerUserId: peer.userId };
    const sent = vi.fn(async () => undefined);
    await sendMessageReaction(
      { ...reaction, ...people, dialogType: 'direct', active: false, isOnServer },
      sent,
    );
    const { messages } = await getMessages(dialogId);
    expect(messages[0]?.reactions ?? {}).toEqual({});
    // The callback stands for the encrypted sending: one call where a sealed reaction exists, none
    // where only the server has it.
    expect(sent).toHaveBeenCalledTimes(isSealed ? 1 : 0);
    expect(await readPrivateReactions(me.userId, dialogId)).toEqual({});
  },
);

test('a reaction that waits until its person has left is not made in the name of the next one', async () => {
  const { id: messageId } = await deliver(dialogId, peer, me, await writeMessage(peer, me, 'Hi'));
  // The session now belongs to the contact, while the reaction below still names the first person
  // in `myId`.
  await actAs(peer);
  const target = { dialogId, dialogType: 'group' as const, myId: me.userId, peerUserId: null };
  const reaction = { ...target, messageId, emoji: '😍', active: true, isOnServer: false };
  await expect(sendMessageReaction(reaction, async () => undefined)).rejects.toMatchObject({
    code: 'ACCOUNT_CHANGED',
  });
  // The error alone would not prove that nothing was sent, so the message is read again.
  const { messages } = await getMessages(dialogId);
  expect(messages[0]?.reactions ?? {}).toEqual({});
});

test('people are counted once for an emoji, wherever their reactions stand', () => {
  // Derives the count from the ids, so `by(1, 2)` has a count of 2. For the flame, person 2 stands
  // on both sides and the total stays 2; for the heart, persons 1 and 2 add up to 2.
  const by = (...userIds: number[]) => ({ count: userIds.length, userIds });
  expect(
    joinReactions({ '❤️': by(1), '🔥': by(1, 2) }, { '❤️': by(2), '🔥': by(2), '👍': by(1) }),
  ).toEqual({
    '❤️': by(1, 2),
    '🔥': by(1, 2),
    '👍': by(1),
  });
});

test('a contact whose reaction is a word that every object knows takes no message away', () => {
  // The known side is an empty object, not undefined, so this goes through the joining loop and
  // not through the early return.
  expect(joinReactions({}, { constructor: { count: 1, userIds: [2] } })).toEqual({});
});

test('a statement that the contact did not sign counts for nothing', async () => {
  await pinPeer();
  const stranger = peer.signingJwk;
  // `publish` signs with this key, so the statement names the contact but carries the first
  // person's signature.
  peer.signingJwk = me.signingJwk;
  await publish({}).catch(() => undefined);
  peer.signingJwk = stranger;
  expect(await choose()).toBe('server');
});

test('a statement that is older than one seen before stops the reaction', async () => {
  await pinPeer();
  await publish({ seq: 5 });
  expect(await choose()).toBe('encrypted');

  // Records number 9 as already seen, while the key server still offers number 5.
  await recordPeerCapability(me.userId, peer.userId, {
    v: 1,
    userId: peer.userId,
    seq: 9,
    caps: [],
    minimum: 'omr1',
    issuedAt: 1,
  });
  // Six minutes are past the five for which the earlier answer is kept, so the statement is read
  // and compared again.
  const later = Date.now() + 6 * 60_000;
  vi.spyOn(Date, 'now').mockReturnValue(later);
  // An older statement is an error, not a quiet change to the server route: otherwise replaying it
  // could decide how a reaction travels.
  await expect(choose()).rejects.toMatchObject({ code: 'CAPABILITY_ROLLBACK' });
});

test('private reactions follow what is stored, in direct conversations only', async () => {
  const reaction = { userId: me.userId, dialogId, messageId: 7, emoji: '🔥', at: 1 };
  const { result, rerender } = await renderHook((kind: 'direct' | 'group' = 'direct') =>
    usePrivateReactions(dialogId, kind),
  );
  // Kept to compare by identity at the end: `toBe` demands the very same empty object for a group,
  // not just an equal one.
  const none = result.current;
  await storePrivateReaction({ ...reaction, reactorId: peer.userId, active: true });
  // The hook learns of the stored reaction asynchronously, so the expectation is repeated until it
  // holds.
  await vi.waitFor(() =>
    expect(result.current).toEqual({ 7: { '🔥': { count: 1, userIds: [peer.userId] } } }),
  );
  await rerender('group');
  expect(result.current).toBe(none);
});
