/*
 * Tests the signed membership history of a group: who may sign a state, which replaced keys still
 * count, and that neither a changed byte nor a second spelling of a state gets through. signChain
 * builds histories with real signatures from small changes to one first state, and verify decodes
 * and checks them as one promise. The signer keys are shared by the tests, so a test that adds a
 * signer has to take it out again.
 */
import { expect, test } from 'vitest';
import type { GroupStateEntry } from '@/contract/encryption';
import {
  decodeGroupState,
  encodeGroupState,
  GENESIS_PREV,
  type GroupMembershipState,
  groupStateHash,
} from '@/crypto/protocol/group/membershipState';
import { createSigningKeyPair } from '@/crypto/protocol/prekeys';
import { base64Decode, base64Encode, utf8Encode } from '@/lib/bytes';
import { vaultRequest } from '@/storage/localVault';
import { decodeChain, makeSigningKeyResolver, verifyGroupStateChain } from './membershipChain';
import { signGroupState } from './membershipPublishing';

const first: GroupMembershipState = {
  v: 1,
  dialogId: 7,
  epoch: 1,
  members: [1, 2, 30],
  admins: [1],
  prev: GENESIS_PREV,
  changedBy: 1,
  at: 1_700_000_000_000,
};
/**
 * Holds promises of key pairs, hence the awaits where they are used. Member 30 has none and cannot
 * sign.
 */
const signers = new Map([1, 2].map((id) => [id, createSigningKeyPair()]));
const resolveKeys = async (id: number) => (await signers.get(id))?.publicKeyB64;

/** Each state follows the one before it, but for what is given. */
async function signChain(...changes: Partial<GroupMembershipState>[]): Promise<GroupStateEntry[]> {
  const chain: GroupStateEntry[] = [];
  let previous: GroupMembershipState | undefined;
  for (const change of changes) {
    // Undefined for the first state, where spreading it adds nothing. The given change is spread
    // last and so wins: `{ epoch: 4 }` as the third change replaces the computed 3.
    const next = previous && {
      epoch: previous.epoch + 1,
      prev: await groupStateHash(previous),
    };
    const state = { ...first, ...previous, ...next, ...change };
    const signer = await signers.get(state.changedBy);
    const { signature } = await signGroupState(signer?.privateJwk ?? {}, state);
    chain.push({ state: base64Encode(encodeGroupState(state)), signature });
    // Changes carry over: after `{ admins: [2] }`, later states keep 2 as the only admin unless
    // told otherwise.
    previous = state;
  }
  return chain;
}

/**
 * decodeChain throws synchronously. Inside `then` that becomes a rejection, which `rejects` can
 * catch.
 */
const verify = (chain: GroupStateEntry[]) =>
  Promise.resolve(chain)
    .then(decodeChain)
    .then((entries) => verifyGroupStateChain(entries, resolveKeys));

const otherHash = base64Encode(new Uint8Array(32).fill(1));

test('only an admin of the state before signs the next one', async () => {
  const handOver = { admins: [2] };
  expect(await verify(await signChain({}, handOver, { changedBy: 2, members: [2, 30] }))).toEqual({
    ...first,
    epoch: 3,
    prev: expect.any(String),
    members: [2, 30],
    admins: [2],
    changedBy: 2,
  });
  // Apart from the empty chain, each history is correctly signed by its `changedBy`, so it is the
  // rules that refuse it and not the signature. After handOver, for example, 1 is still a member
  // but no longer an admin, and may not sign the third state.
  const cases: [string, Partial<GroupMembershipState>[]][] = [
    ['GROUP_STATE_EMPTY_CHAIN', []],
    ['GROUP_STATE_UNAUTHORISED', [{ changedBy: 2 }]],
    ['GROUP_STATE_BAD_EPOCH', [{ epoch: 2 }]],
    ['GROUP_STATE_BAD_PREV', [{ prev: otherHash }]],
    ['GROUP_STATE_UNAUTHORISED', [{}, { changedBy: 2 }]],
    ['GROUP_STATE_UNAUTHORISED', [{}, handOver, { changedBy: 1 }]],
    ['GROUP_STATE_BAD_EPOCH', [{}, {}, { epoch: 4 }]],
    ['GROUP_STATE_BROKEN_CHAIN', [{}, { prev: otherHash }]],
    ['GROUP_STATE_WRONG_GROUP', [{}, { dialogId: 8 }]],
  ];
  for (const [code, states] of cases) {
    await expect(verify(await signChain(...states)), code).rejects.toMatchObject({ code });
  }
  // Signer 3 has a key only while the chain is being signed. As an admin of the first state 3 may
  // sign the second, so the check gets as far as looking for a key and finds none.
  signers.set(3, createSigningKeyPair());
  const byStranger = await signChain({ members: [1, 3], admins: [1, 3] }, { changedBy: 3 });
  signers.delete(3);
  const code = 'GROUP_STATE_UNKNOWN_SIGNER';
  await expect(verify(byStranger)).rejects.toMatchObject({ code });
});

test('replaced keys count for what was signed before, and in pins that name no date for all', async () => {
  const keys = await Promise.all([1, 2].map(createSigningKeyPair));
  const [present = '', previous = ''] = keys.map(({ publicKeyB64 }) => publicKeyB64);
  const pin = { id: '7:8', userId: 7, peerUserId: 8, signingPublicKey: present };
  // A resolver remembers its answer for each signer, so every call needs a new one to see the pin
  // just written. With an empty roster and no history, the keys come from the pin alone.
  const keysAt = async (at: number, replacedAt?: number) => {
    const row = { ...pin, previousSigningKeys: [previous], replacedAt };
    await vaultRequest('peer-identities', 'readwrite', (store) => store.put(row));
    return makeSigningKeyResolver(7, new Map(), false)(8, at);
  };
  // A key counts as replaced from `replacedAt` on: 99 is before 100 and gets both keys, 100 is not
  // and gets the present one. Without a date, no time is too late for the old key.
  expect(await keysAt(99, 100)).toEqual([present, previous]);
  expect(await keysAt(100, 100)).toEqual([present]);
  expect(await keysAt(100)).toEqual([present, previous]);
});

test('no byte of a history can be changed, nor pass for an unknown signer', async () => {
  const chain = await signChain({}, { members: [1, 2] }, { members: [1, 2, 4] });
  for (const [i, entry] of chain.entries()) {
    for (const field of ['state', 'signature'] as const) {
      const bytes = base64Decode(entry[field]);
      for (let place = 0; place < bytes.length; place += 1) {
        // Flips the lowest bit of one byte. `with` copies, so the chain itself stays intact for
        // the next round.
        const changed = base64Encode(bytes.with(place, (bytes[place] ?? 0) ^ 1));
        const failure = verify(chain.with(i, { ...entry, [field]: changed }));
        // judgeChain can let failures with these codes pass as an unverified group, so a forged
        // history must not end in one of them.
        await expect(failure, `${field} ${i}, byte ${place}`).rejects.toMatchObject({
          name: 'GroupStateError',
          code: expect.not.stringMatching(/UNKNOWN|UNVERIFIABLE|UNAVAILABLE/),
        });
      }
    }
  }
});

test('a state has one encoding', () => {
  const bytes = encodeGroupState(first);
  expect(decodeGroupState(base64Encode(bytes))).toEqual(first);
  // The lists follow these 80 bytes as text, with a zero byte between members and admins.
  const head = bytes.subarray(0, 80);
  const withLists = (...lists: string[]) =>
    base64Encode(Uint8Array.of(...head, ...utf8Encode(lists.join('\0'))));
  // Rebuilding the valid state first shows that the refusals below are due to the lists and not to
  // how they are put together.
  expect(decodeGroupState(withLists('1,2,30', '1'))).toEqual(first);
  const many = Array.from({ length: 2049 }, (_, i) => i + 1).join();
  // In turn: unsorted, repeated, leading zero, space, id 0; then no admin list, a third list, no
  // members, no admins, an admin who is no member, and too many members.
  const malformed: string[][] = [
    ...[
      ['1,30,2', '1'],
      ['1,2,2,30', '1'],
      ['1,02,30', '1'],
      ['1, 2', '1'],
      ['0,1', '1'],
    ],
    ...[['1,2,30'], ['1,2,30', '1', ''], ['', '1'], ['1,2', ''], ['1,2', '3'], [many, '1']],
  ];
  for (const lists of malformed) {
    const decode = () => decodeGroupState(withLists(...lists));
    expect(decode, lists.join(' ').slice(0, 20)).toThrow('Group state payload is malformed');
  }
  for (const value of [base64Encode(head.subarray(1)), '!', 7, null]) {
    expect(() => decodeGroupState(value)).toThrow('Group state payload is malformed');
  }
  // The ids repeat as well, yet it is the size that encoding reports.
  const tooMany = { ...first, members: new Array(2049).fill(1) };
  expect(() => encodeGroupState(tooMany)).toThrow('Group members is too large');
});
