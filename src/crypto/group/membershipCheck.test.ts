/*
 * Checks who ends up with a group's sender keys when the server's member list, signed history or
 * key directory departs from what admins have signed. Tests start from a fresh group of two, act
 * as one person at a time, bend a server answer with `serve(path, lie)` and bring the honest one
 * back with `serve(path)`. Results show in the distributions listed for a person, in the error
 * that stops a write, and in the notices caught in place of toasts. A lie stays in force until it
 * is replaced or withdrawn, so the order of these calls matters.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { apiPost } from '@/api/client';
import type { GroupSecurity, GroupStateEntry, SignedPrekey } from '@/contract/encryption';
import { resetPeerSession } from '@/crypto/direct/sessions';
import {
  getGroupSecurity,
  getPrekeyBundle,
  getPrekeyStatus,
  listSenderKeyDistributions,
  publishSigningKey,
} from '@/crypto/keyServer';
import {
  encodeGroupState,
  GENESIS_PREV,
  type GroupMembershipState,
  groupStateHash,
} from '@/crypto/protocol/group/membershipState';
import { createSigningKeyPair, signPrekey } from '@/crypto/protocol/prekeys';
import { memberVerificationState } from '@/crypto/verification/memberVerificationState';
import { base64Decode, base64Encode } from '@/lib/bytes';
import { changeMemberRole } from '@/messaging/api/groups';
import { createTestGroup } from '@/testing/conversations';
import { addMember, read, write } from '@/testing/groupMembers';
import { requestLog, serve } from '@/testing/network';
import { actAs, equip, type Person, registerPerson } from '@/testing/people';
import { setNoticeDisplay } from '@/ui/overlays/toast';
import { deleteAllGroupStates, loadGroupState } from './groupStateStore';
import { makeSigningKeyResolver } from './membershipChain';
import { handleGroupMembershipEvent } from './membershipEvents';
import {
  latestGroupState,
  publishGroupStateAfterChange,
  type RosterEntry,
  signGroupState,
} from './membershipPublishing';
import { resendSenderKeyToMember } from './senderKeyRequests';

type SigningKeyPair = Awaited<ReturnType<typeof createSigningKeyPair>>;

const HOUR = 3_600_000;
/** Where the author of a state stands in its bytes. */
const CHANGED_BY = 37;

let admin: Person;
let member: Person;
let eve: Person;
let dialogId: number;
let notices: (string | undefined)[];
/**
 * A function, because `dialogId` is set anew before each test and a constant would be built before
 * there is a group.
 */
const statePath = () => `/api/e2ee/groups/${dialogId}/state`;
const chainPath = () => `${statePath()}-chain`;
/**
 * The two people an admin has approved. Eve is left out, so tests that need the server's longer
 * list add her by hand.
 */
const roster = (): RosterEntry[] => [
  { id: admin.userId, role: 'owner' },
  { id: member.userId, role: 'member' },
];

beforeEach(async () => {
  // The awaits in the array run one after another, so the three registrations do not overlap. Eve
  // gets an account here but no place in the group.
  [admin, member, eve] = [await registerPerson(), await registerPerson(), await registerPerson()];
  dialogId = await createTestGroup([admin.userId, member.userId]);
  // Gives the group a signed first state, and lets the admin's device see the group as closed
  // before a test bends an answer.
  await write(admin, dialogId, 'The history begins');
  notices = [];
  // Keeps the description and drops the title. `void` discards the new length that `push` returns.
  setNoticeDisplay(({ description }) => void notices.push(description));
});

/**
 * The value read here is compared with the distribution ids from `keysFor` and sent as
 * `distributionId` in resend requests.
 */
const keyOf = (wire: string): string => JSON.parse(wire).d;

/**
 * Leaves `person` as the acting account, so a caller that goes on as somebody else must call
 * `actAs` again. Collected distributions are included, because a key that was already fetched
 * still counts as received.
 */
async function keysFor(person: Person): Promise<string[]> {
  await actAs(person);
  const { distributions } = await listSenderKeyDistributions(dialogId, { includeCollected: true });
  return distributions.map(({ distributionId }) => distributionId);
}

/** A history that only an account without known keys vouches for. */
async function signedByNobody(members: number[]): Promise<GroupStateEntry> {
  // An id that stands for no registered person. The key that signs below is made on the spot and
  // published nowhere, so the state is well formed but its signer cannot be looked up.
  const nobody = 999_999;
  const { state, signature } = await signGroupState((await createSigningKeyPair()).privateJwk, {
    v: 1,
    dialogId,
    epoch: 1,
    members: [...members, nobody],
    admins: [nobody],
    prev: GENESIS_PREV,
    changedBy: nobody,
    at: Date.now(),
  });
  return { state: base64Encode(encodeGroupState(state)), signature };
}

/** An admin signs Eve out, and the server goes on listing her. */
async function hideRemovalOfEve(): Promise<void> {
  await addMember(admin, dialogId, roster(), eve);
  // Two senders write while Eve is a member, which gives her exactly two keys. Later checks
  // compare against these.
  for (const person of [admin, member]) await write(person, dialogId, 'Hello, Eve');
  await actAs(admin);
  // Eve stays in the list handed over, as the server still names her. Nothing asks the server to
  // remove her: the signed state alone does.
  const everybody = [...roster(), { id: eve.userId }];
  const change = { kind: 'remove', memberId: eve.userId } as const;
  const { userId } = admin;
  const result = await publishGroupStateAfterChange(userId, dialogId, everybody, change);
  // Epochs rise by one: the first state is 1, letting Eve in makes 2 and signing her out makes 3.
  expect(result).toMatchObject({ published: true, epoch: 3 });
}

test('whom only the server lists gets no key and no answer, and people hear of it', async () => {
  await actAs(admin);
  // Tells the server alone. No state is signed, so the list of members and the signed history now
  // disagree about Eve.
  await apiPost(`/api/chat/groups/${dialogId}/members`, { username: eve.username });
  for (const person of [admin, member]) {
    const wire = await write(person, dialogId, 'Who is that?');
    expect(await keysFor(member)).toContain(keyOf(wire));
    // `splice(0)` empties the list while returning it, so the second round sees just its own
    // notice. The announcement is remembered per account and group, which is why the member is
    // told although the admin was told before.
    expect(notices.splice(0)).toEqual([expect.stringContaining('1 member(s) whom no admin')]);

    await actAs(person);
    const request = { dialogId, recipientId: eve.userId, distributionId: keyOf(wire) };
    // Asks for the key on Eve's behalf. The call itself is not expected to fail; her empty list at
    // the end of the test shows that nothing was sent.
    await resendSenderKeyToMember(person.identity, person.userId, request);
  }
  // An admin who lets somebody else in does not let Eve in with them.
  const friend = await registerPerson();
  const everybody = [...roster(), { id: eve.userId }];
  expect(await addMember(admin, dialogId, everybody, friend)).toMatchObject({ published: true });
  const wire = await write(admin, dialogId, 'Welcome');
  // The friend holds the key of the message written after joining and none of the earlier ones.
  expect(await keysFor(friend)).toEqual([keyOf(wire)]);
  expect(await keysFor(eve)).toEqual([]);
});

test('whom an admin has removed gets nothing more, however the server hides it', async () => {
  await hideRemovalOfEve();
  const before = await keysFor(eve);
  expect(before).toHaveLength(2);
  const security = `/api/e2ee/groups/${dialogId}/state`;
  // An hour ahead, so the claimed change of membership is later than the signed removal.
  const returned = new Date(Date.now() + HOUR).toISOString();
  // The second time, the server says that she has come back.
  for (const lie of [
    undefined,
    (honest: object) => ({ ...honest, membershipChangedAt: returned }),
  ]) {
    // In the first round `lie` is undefined and the usual answer stands, which still lists Eve
    // because her removal exists in the signed history alone.
    serve(security, lie);
    for (const person of [admin, member]) {
      const wire = await write(person, dialogId, 'Eve is gone');
      const request = { dialogId, recipientId: eve.userId, distributionId: keyOf(wire) };
      await resendSenderKeyToMember(person.identity, person.userId, request);
    }
  }
  serve(security);
  expect(notices).toContainEqual(expect.stringContaining('1 member(s) whom no admin'));

  const forged = await signedByNobody([admin.userId, member.userId, eve.userId]);
  // Each lie gets the honest body and returns the one to serve. Cutting the last link leaves
  // epochs 1 and 2, which fit together and still name Eve as a member. What gives it away is the
  // state of epoch 3 that the device has seen.
  const lies: [string, (body: { chain: GroupStateEntry[] }) => unknown][] = [
    ['GROUP_STATE_BROKEN_CHAIN', ({ chain }) => ({ chain: chain.slice(0, -1) })],
    ['GROUP_STATE_EMPTY_CHAIN', () => ({ chain: [] })],
    ['GROUP_STATE_UNAVAILABLE', () => ({})],
    ['GROUP_STATE_UNKNOWN_SIGNER', () => ({ chain: [forged] })],
  ];
  for (const [code, lie] of lies) {
    serve(chainPath(), lie);
    for (const person of [admin, member]) {
      await expect(write(person, dialogId, 'Is she?')).rejects.toMatchObject({ code });
    }
    serve(chainPath());
  }
  // Eve keeps the two keys from her time in the group. A third would mean that a refused write had
  // still handed out its key.
  expect(await keysFor(eve)).toEqual(before);
});

/**
 * Both ways must drop the account's own sender key state but keep what the device knows of the
 * group's membership, or the server could start the history afresh.
 */
const forget = {
  'the account is said to be removed': (userId: number) =>
    handleGroupMembershipEvent(userId, { dialogId, action: 'removed', affectedUserId: userId }),
  'the account gets new keys': deleteAllGroupStates,
};

test.each(Object.entries(forget))(
  'a device remembers whom an admin has removed when %s',
  async (_, forgetKeys) => {
    await hideRemovalOfEve();
    // Makes the member's device verify and store the state without Eve before it is told to
    // forget. Without this write it might have nothing newer to remember.
    await write(member, dialogId, 'Eve is gone');
    const before = await keysFor(eve);
    await actAs(member);
    await forgetKeys(member.userId);
    // `own` shows that forgetting took place, and `isClosed` that the group cannot afterwards be
    // called open.
    expect(await loadGroupState(member.userId, dialogId)).toMatchObject({
      own: null,
      isClosed: true,
    });
    serve(chainPath(), () => ({ chain: [] }));
    await expect(write(member, dialogId, 'Is she?')).rejects.toThrow();
    serve(chainPath());
    expect(await keysFor(eve)).toEqual(before);
    // With its own state gone, the device must still be able to send, and the admin must get the
    // key of the new message.
    const wire = await write(member, dialogId, 'Here I am');
    expect(await keysFor(admin)).toContain(keyOf(wire));
  },
);

test('a server that calls a closed group open lets nobody in, and people hear of it', async () => {
  // Written while the server still answers honestly, so the member's device records the group as
  // closed too. From then on `isOpenToAll` returns false even when the answer says public and
  // open.
  await write(member, dialogId, 'Only the two of us');
  await actAs(admin);
  await apiPost(`/api/chat/groups/${dialogId}/members`, { username: eve.username });
  const security = `/api/e2ee/groups/${dialogId}/state`;
  serve(security, (honest: object) => ({ ...honest, isPublic: true, joinPolicy: 'open' }));
  const joined = { dialogId, action: 'added' as const, affectedUserId: eve.userId };
  await handleGroupMembershipEvent(admin.userId, joined);
  for (const person of [admin, member]) {
    // Two messages but one notice: the second finds the same ids stored for this account and
    // group, and `announceUnsignedMembers` returns early.
    for (const text of ['Who is that?', 'Anybody?']) await write(person, dialogId, text);
    expect(notices.splice(0)).toEqual([expect.stringContaining('1 member(s) whom no admin')]);
  }
  serve(security);
  expect(await keysFor(eve)).toEqual([]);
});

/** The server shows a history in which a key of its own signs Eve in, for the admin who has signed last. */
async function signInEve(
  signingJwk: JsonWebKey,
  forged: Partial<GroupMembershipState> = {},
): Promise<void> {
  const last = await latestGroupState(dialogId);
  if (last === null) throw new Error('The group has no history');
  // The link is right in all but its signer: the epoch is one higher and `prev` is the hash of the
  // last state. The author and date come from that state unless `forged`, spread last, overrides
  // them.
  const { state, signature } = await signGroupState(signingJwk, {
    ...last,
    epoch: last.epoch + 1,
    members: [...last.members, eve.userId],
    prev: await groupStateHash(last),
    ...forged,
  });
  const link = { state: base64Encode(encodeGroupState(state)), signature };
  serve(chainPath(), ({ chain }: { chain: GroupStateEntry[] }) => ({ chain: [...chain, link] }));
}

test('a key that the server slips into the key directory signs for no admin', async () => {
  await write(member, dialogId, 'So it begins');
  await actAs(admin);
  const slipped = await createSigningKeyPair();
  await publishSigningKey(slipped.publicKeyB64, true);
  await apiPost(`/api/chat/groups/${dialogId}/members`, { username: eve.username });
  await signInEve(slipped.privateJwk);
  const code = 'GROUP_STATE_BAD_SIGNATURE';
  await expect(write(admin, dialogId, 'Did I?')).rejects.toMatchObject({ code });
  // The true key is published again before the member looks, so the slipped key is refused even
  // once it is no longer the latest one published.
  await publishSigningKey(admin.signingKeyB64, true);
  await expect(write(member, dialogId, 'Did you?')).rejects.toMatchObject({ code });
  serve(chainPath());
  expect(await keysFor(eve)).toEqual([]);

  // Not even for somebody who has never looked into the directory.
  const { userId: id, identity, signingKeyB64 } = await registerPerson();
  await publishSigningKey(slipped.publicKeyB64, true);
  const listed = { id, identityKey: identity.publicKeyB64, signingKey: slipped.publicKeyB64 };
  // Both the directory and the list passed in name the slipped key for this account. The resolver
  // must still answer with the one key the account was registered with.
  const keysOf = makeSigningKeyResolver(id, new Map([[id, listed]]), true);
  expect(await keysOf(id, Date.now())).toEqual([signingKeyB64]);
});

/** The server no longer lists somebody, nor tells their keys. */
function hide({ userId }: Person): void {
  serve(statePath(), (honest: Partial<GroupSecurity>) => ({
    ...honest,
    members: honest.members?.filter(({ id }) => id !== userId),
  }));
}

/**
 * Passes an empty list of people, so the members of the new state cannot come from the caller. A
 * refusal comes back as a result with `published: false` instead of being thrown.
 */
const promote = async (by: Person, { userId: memberId }: Person) => {
  await actAs(by);
  const change = { kind: 'role', memberId, role: 'admin' } as const;
  return publishGroupStateAfterChange(by.userId, dialogId, [], change);
};

test('who changes a role signs nobody in whom only a forged link names', async () => {
  const friend = await registerPerson();
  await addMember(admin, dialogId, [], friend);
  expect(await promote(admin, friend)).toMatchObject({ published: true });
  // Empties the shared log in place, so the later check for a POST covers just the refused
  // attempts.
  requestLog.length = 0;
  hide(friend);
  const { privateJwk } = await createSigningKeyPair();
  // The admin's key is known, so a link in their name fails on its signature. The hidden friend's
  // key is not told, so a link in their name fails because its signer is unknown.
  for (const [author, code] of [
    [admin, 'GROUP_STATE_BAD_SIGNATURE'],
    [friend, 'GROUP_STATE_UNKNOWN_SIGNER'],
  ] as const) {
    await signInEve(privateJwk, { changedBy: author.userId });
    expect(await promote(admin, member)).toMatchObject({ published: false, error: { code } });
    serve(chainPath());
  }
  expect(requestLog).not.toContain(`POST ${statePath()}`);
  expect(await promote(admin, member)).toMatchObject({ published: true });
  serve(statePath());
});

test('a group goes on without its founder, also on devices that have never met them', async () => {
  const [friend, guest] = [await registerPerson(), await registerPerson()];
  // The signed history and the server's own roles are two records, and both must change. The
  // founder's account makes the server call even when somebody else signs.
  const makeAdmin = async (by: Person, person: Person) => {
    expect(await promote(by, person)).toMatchObject({ published: true });
    await actAs(admin);
    await changeMemberRole(dialogId, person.userId, 'admin');
  };
  await makeAdmin(admin, member);
  hide(admin);
  const letIn = async (by: Person, person: Person) =>
    expect(await addMember(by, dialogId, [], person)).toMatchObject({ published: true });
  await letIn(member, friend);
  await makeAdmin(member, friend);
  await letIn(friend, eve);
  await letIn(member, guest);
  const wire = await write(member, dialogId, 'Hello all');
  for (const person of [friend, eve, guest]) expect(await keysFor(person)).toEqual([keyOf(wire)]);
  // States signed after the founder was hidden no longer name them, yet the links they signed
  // still carry the history.
  expect((await latestGroupState(dialogId))?.members).not.toContain(admin.userId);
  serve(statePath());
});

/** Where the server can name a signing key of its own beside the true keys of somebody. */
const places = {
  'in the list of members, which a screen compares': async (
    friend: Person,
    signing: SigningKeyPair,
  ) => {
    serve(statePath(), (honest: GroupSecurity) => ({
      ...honest,
      members: honest.members.map((each) =>
        each.id === friend.userId ? { ...each, signingKey: signing.publicKeyB64 } : each,
      ),
    }));
    // Runs the listed people through the comparison as a screen would, to show that looking at a
    // key does not make the device accept it for signing.
    for (const listed of (await getGroupSecurity(dialogId)).members) {
      await memberVerificationState(member.userId, listed);
    }
  },
  'with their prekeys, signed anew': async ({ userId }: Person, signing: SigningKeyPair) => {
    const bundle = await getPrekeyBundle(userId, { omitOneTime: true });
    // Signs both prekeys again with their ids, public keys and dates unchanged, so the bundle
    // agrees with the signing key it names.
    const sign = async (kind: 'spk' | 'kpk', key: SignedPrekey) => {
      const { keyId, publicKey, createdAt } = key;
      const { privateJwk } = signing;
      return { ...key, signature: await signPrekey(privateJwk, kind, keyId, publicKey, createdAt) };
    };
    const forged = {
      ...bundle,
      signingKey: signing.publicKeyB64,
      signedPreKey: await sign('spk', bundle.signedPreKey),
      kemPreKey: await sign('kpk', bundle.kemPreKey),
    };
    serve(`/api/e2ee/prekeys/bundle/${userId}`, () => forged);
    // Sending makes the member's device deal with the altered bundle. The honest one is back
    // before the test goes on.
    await write(member, dialogId, 'Hello to you');
    serve(`/api/e2ee/prekeys/bundle/${userId}`);
  },
};

test.each(Object.entries(places))(
  'a signing key that the server names beside an admin signs nobody in: %s',
  async (_, slipIn) => {
    await write(member, dialogId, 'So it begins');
    const friend = await registerPerson();
    await addMember(admin, dialogId, [], friend);
    expect(await promote(admin, friend)).toMatchObject({ published: true });
    // The member has no keys of the friend yet but the one that this was sealed with.
    const hello = await write(friend, dialogId, 'Hello');
    expect(await read(member, dialogId, friend, hello)).toBe('Hello');

    const slipped = await createSigningKeyPair();
    await slipIn(friend, slipped);
    await actAs(admin);
    await apiPost(`/api/chat/groups/${dialogId}/members`, { username: eve.username });
    await signInEve(slipped.privateJwk, { changedBy: friend.userId });
    await expect(write(member, dialogId, 'Only for us')).rejects.toMatchObject({
      code: expect.stringMatching(/UNKNOWN_SIGNER|BAD_SIGNATURE/),
    });
    serve(statePath());
    serve(chainPath());
    expect(await keysFor(eve)).toEqual([]);
    await write(member, dialogId, 'It goes on');
  },
);

test('a key that an admin has replaced signs nothing new, whatever date it gives', async () => {
  await write(member, dialogId, 'So it begins');
  await actAs(admin);
  const { nextKeyId } = await getPrekeyStatus();
  // The same account with new keys laid over the old. `admin` still holds the old signing key,
  // which the links further down are signed with.
  const renewed = { ...admin, ...(await equip(admin.userId, nextKeyId)) };
  await actAs(member);
  await resetPeerSession(member.identity, member.userId, admin.userId);
  // The states so far bear the old key's signature, so this write fails if replacing a key undoes
  // them.
  await write(member, dialogId, 'What was signed before still counts');
  const friend = await registerPerson();
  const addedAt = Date.now();
  expect(await addMember(renewed, dialogId, roster(), friend)).toMatchObject({ published: true });
  await write(member, dialogId, 'Welcome');

  await actAs(renewed);
  await apiPost(`/api/chat/groups/${dialogId}/members`, { username: eve.username });
  const code = 'GROUP_STATE_BAD_SIGNATURE';
  // One date is after the replacement, the other an hour before it, when the old key was still in
  // use. Both links follow one signed with the new key, so the earlier date must not help.
  for (const at of [Date.now(), addedAt - HOUR]) {
    await signInEve(admin.signingJwk, { at });
    for (const person of [member, friend]) {
      await expect(write(person, dialogId, 'Who is that?')).rejects.toMatchObject({ code });
    }
    serve(chainPath());
  }
  expect(await keysFor(eve)).toEqual([]);
});

test.each([
  [
    'whose clock was ahead',
    async () => {
      const friend = await registerPerson();
      // Fakes `Date` alone, so timers keep running. The state is dated an hour ahead, and the keys
      // made after the real clock returns seem older than it.
      vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + HOUR });
      expect(await addMember(admin, dialogId, roster(), friend)).toMatchObject({ published: true });
      vi.useRealTimers();
    },
  ],
  [
    'who has dated a change to the next century',
    () => signInEve(admin.signingJwk, { at: Date.now() + 876_000 * HOUR }),
  ],
])('a group outlives an admin %s, once they have new keys', async (_, sign) => {
  await write(member, dialogId, 'So it begins');
  await sign();
  await actAs(admin);
  const { nextKeyId } = await getPrekeyStatus();
  await equip(admin.userId, nextKeyId);
  await actAs(member);
  await resetPeerSession(member.identity, member.userId, admin.userId);
  await write(member, dialogId, 'It goes on');
  serve(chainPath());
});

test('a changed history stops the next message, and the sender is told why', async () => {
  await hideRemovalOfEve();
  const changed = (text: string, place: number) => {
    const bytes = base64Decode(text);
    // Flips the lowest bit of one byte and keeps the length. `?? 0` satisfies the type of an
    // indexed read.
    bytes[place] = (bytes[place] ?? 0) ^ 1;
    return base64Encode(bytes);
  };
  const before = await keysFor(eve);
  // Changing byte 0 of the signature breaks the signature alone. Changing byte 37 of the state
  // names another author, and that is what the sender is told, although the signature no longer
  // fits either.
  for (const [field, place, message] of [
    ['signature', 0, 'The group membership record is not correctly signed'],
    ['state', CHANGED_BY, 'This membership change was not authorised by a group admin'],
  ] as const) {
    serve(chainPath(), ({ chain }: { chain: GroupStateEntry[] }) => {
      const last = chain.at(-1) as GroupStateEntry;
      // `with` returns a copy with the last link replaced, so the honest chain is not altered in
      // place.
      return { chain: chain.with(-1, { ...last, [field]: changed(last[field], place) }) };
    });
    for (const person of [admin, member]) {
      await expect(write(person, dialogId, 'Hello')).rejects.toMatchObject({ message });
    }
    serve(chainPath());
  }
  expect(await keysFor(eve)).toEqual(before);
});
