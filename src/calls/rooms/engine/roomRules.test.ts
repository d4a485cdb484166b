/*
 * Checks the rules of the room engine with small made-up values: which account an identity belongs
 * to, how keys follow each other and are read, how long to wait before reconnecting, and how raw
 * members become participants. The reaction test goes through the shared room store. member and
 * shown are base values that the later tests spread and vary one field at a time.
 */
import { expect, test } from 'vitest';
import { useRoomStore } from '@/calls/rooms/roomStore';
import { accountOf, lowestIdentity } from './identities';
import { createRoomKey, encodeRoomKey, isNewer, parseRoomKey } from './keys/roomKey';
import type { LiveRoom } from './liveRoom';
import type { MediaMember } from './media/mediaRoom';
import { reconnectDelay } from './media/reconnectDelay';
import { keepUnchanged, parseParticipantMetadata, toRoomParticipant } from './participants';
import { takeSignal } from './signals';

// Zero is no account, and only plain digits before the dot count. The last number is 2 ** 53 + 1,
// which a JavaScript number cannot hold exactly; rounding it would name a different account.
test.each([
  ['12.a', 12],
  ['0.recorder', null],
  ['12', 12],
  ['.a', null],
  ['1e3.a', null],
  ['-4.a', null],
  ['12x.a', null],
  ['9007199254740993.a', null],
])('%s gets keys as account %s', (identity, userId) => {
  expect(accountOf(identity)).toBe(userId);
});

test('all devices elect the same one, members of the server included', () => {
  // The order is that of text, not of numbers: '12.a' comes before '7.b' because '1' sorts before
  // '7'.
  expect(lowestIdentity(['9.c', '12.a', '7.b'])).toBe('12.a');
  expect(lowestIdentity(['12.a', '0.recorder'])).toBe('0.recorder');
  expect(lowestIdentity([])).toBeNull();
});

test('emoji float over a room, and no words', () => {
  // The cast is enough here, because a reaction reads nothing of the room but its dialogId.
  const room = { dialogId: 3 } as LiveRoom;
  for (const value of ['👏', '👏 evil.example', 'Mina is gone']) {
    takeSignal(room, { dialogId: 3, fromIdentity: '2.a', kind: 'reaction', value });
  }
  // toMatchObject also compares the length of arrays, so this fails if either of the two texts got
  // through.
  expect(useRoomStore.getState().reactions).toMatchObject([{ emoji: '👏' }]);
});

test('each key takes the next place and is later than the last, whatever the clock says', () => {
  const first = createRoomKey(null, 1000);
  expect(first).toMatchObject({ keyIndex: 0, epoch: 1000 });
  // The clock has gone back from 1000 to 400, so the epoch becomes the last one plus one, 1001.
  // Below, the clock says 5000, which is later than 1001, and is used as it is.
  const second = createRoomKey(first, 400);
  expect(second).toMatchObject({ keyIndex: 1, epoch: 1001 });
  expect(second.key).not.toEqual(first.key);
  // Places run from 0 to 15, so the key after place 15 returns to 0. Its epoch still grows.
  expect(createRoomKey({ ...second, keyIndex: 15 }, 5000)).toMatchObject({
    keyIndex: 0,
    epoch: 5000,
  });
  expect([isNewer(second, first), isNewer(first, second), isNewer(first, first)]).toEqual([
    true,
    false,
    false,
  ]);
});

test('only a whole key of this room is read', () => {
  const key = createRoomKey(null);
  const sealed = encodeRoomKey(7, key);
  expect(parseRoomKey(sealed, 7)).toEqual(key);
  expect(parseRoomKey(sealed, 8)).toBeNull();
  const withField = (field: object) => JSON.stringify({ ...JSON.parse(sealed), ...field });
  // Each entry replaces one field of a key that is otherwise good, so a null can only come from
  // that field. 16 is one past the last place, and 2 ** 53 is one past the safe integers.
  const spoiled = [
    { i: 16 },
    { i: 0.5 },
    { v: 2 },
    { e: 2 ** 53 },
    { e: 8.64e15 },
    { k: btoa('short') },
    { k: '%' },
  ];
  for (const field of spoiled) expect(parseRoomKey(withField(field), 7)).toBeNull();
  expect(parseRoomKey('no JSON', 7)).toBeNull();
});

test('whoever lost the room tries for two minutes, ever less often', () => {
  // The delay doubles from 500 and stays at 10000. A third argument of 1 adds 500 to that, and
  // once the second reaches 120000, two minutes, null ends the attempts.
  const delays = [0, 1, 2, 3, 4, 5, 9].map((attempt) => reconnectDelay(attempt, 0, 0));
  expect(delays).toEqual([500, 1000, 2000, 4000, 8000, 10_000, 10_000]);
  expect(reconnectDelay(5, 119_999, 1)).toBe(10_500);
  expect(reconnectDelay(5, 120_000)).toBeNull();
});

const member: MediaMember = {
  identity: '7.b',
  name: '',
  metadata: '',
  joinedAt: 5,
  isSpeaking: false,
  audioLevel: 0,
  quality: 'good',
  micOn: false,
  camOn: false,
  screenOn: false,
  isEncrypted: null,
};
const shown = { isLocal: false, handRaisedAt: null, hasKey: true, seenAt: 9 };

// An id written as text is accepted, while 0 is not and gives way to the 7 of the identity '7.b'.
// An avatarUrl that is no text becomes null, and broken JSON yields defaults instead of throwing.
test.each([
  ['', { userId: 7, role: 'member', username: null }],
  ['{"userId":"8","role":"owner","username":"bea"}', { userId: 8, role: 'owner', username: 'bea' }],
  ['{"userId":0,"avatarUrl":4}', { userId: 7, avatarUrl: null }],
  ['{broken', { userId: 7, role: 'member' }],
])('what the server says of somebody is read with care: %s', (metadata, account) => {
  expect(parseParticipantMetadata(metadata, '7.b')).toMatchObject(account);
});

test('nobody is without a name, and encryption is told as it is', () => {
  // The member's own name goes first, then the username, then the account number. 'x' holds no
  // account, so plain 'Member' is left.
  const name = (fields: Partial<MediaMember>) =>
    toRoomParticipant({ ...member, ...fields }, shown).name;
  expect(name({ name: 'Bea', metadata: '{"username":"b"}' })).toBe('Bea');
  expect(name({ metadata: '{"username":"b"}' })).toBe('b');
  expect(name({})).toBe('Member 7');
  expect(name({ identity: 'x' })).toBe('Member');
  // Null, where nothing is known yet, counts as encrypted. Only an explicit false of somebody else
  // is shown as unencrypted.
  const isEncrypted = (sends: boolean | null, isLocal = false) =>
    toRoomParticipant({ ...member, isEncrypted: sends }, { ...shown, isLocal }).encrypted;
  expect([isEncrypted(null), isEncrypted(false), isEncrypted(false, true)]).toEqual([
    true,
    false,
    true,
  ]);
});

test('tiles of people who have not changed are not drawn again', () => {
  const people = ['1.a', '2.b'].map((identity) =>
    toRoomParticipant({ ...member, identity }, shown),
  );
  // The copies are equal but new objects, so toBe shows that the old array itself comes back, not
  // merely one with the same content.
  const copy = people.map((each) => ({ ...each }));
  expect(keepUnchanged(people, copy)).toBe(people);
  const [first, second] = keepUnchanged(
    people,
    copy.map((each, i) => ({ ...each, micOn: i === 1 })),
  );
  expect(first).toBe(people[0]);
  expect(second?.micOn).toBe(true);
});
