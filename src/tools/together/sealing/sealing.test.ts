/*
 * Runs sealing and opening between two people, Ada and Bea, against the test network, then tampers
 * with keys, payloads and ids to see each refused. `create` seals and posts as Ada, while
 * `receive` switches to Bea and fetches the item. The acting person is shared state that stays
 * switched, so the order of these calls matters.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import type { SealedTogetherPayload, TogetherItem } from '@/contract/together';
import { observationOf, observePeerIdentity } from '@/crypto/direct/peerPins';
import type { SendTarget } from '@/messaging/send/sealOutgoing';
import { createDirect, createGroup } from '@/testing/conversations';
import { meetPeople, part } from '@/testing/device';
import { requestLog } from '@/testing/network';
import { actAs, type Person, publishIdentity, registerPerson, unlock } from '@/testing/people';
import { togetherApi } from '@/tools/together/togetherApi';
import { openTogetherItem } from './openedItem';
import { type NewTogetherItem, prepareTogetherBody } from './prepareTogetherBody';
import { sealTogetherPayload } from './sealedPayload';

const memory = { title: 'Key', text: 'Under the stone' };
const proposal: NewTogetherItem = {
  kind: 'memory',
  category: 'reminders',
  sourceMessageId: null,
  payloadInput: memory,
};
const message: NewTogetherItem = {
  kind: 'conditional',
  rule: { type: 'manual' },
  textInput: 'Happy birthday',
};

let ada: Person;
let bea: Person;
let target: SendTarget;

// Each test gets new people and a new dialog, so pins and keys changed by one do not reach the
// next.
beforeEach(async () => {
  [ada, bea] = await meetPeople();
  target = await createDirect(ada, bea);
  for (const [me, peer] of [
    [ada, bea],
    [bea, ada],
  ] as const) {
    // Done in both directions. Without Ada's pin of Bea's keys, `prepareTogetherBody` would refuse
    // to seal anything.
    await observePeerIdentity(me.userId, peer.userId, observationOf(peer.publicIdentity));
  }
});
afterEach(part);

/**
 * Ada has to be the acting person here. Each call uses a new operation id, so two items made from
 * the same form stay distinct.
 */
async function create(form: NewTogetherItem): Promise<TogetherItem> {
  const body = await prepareTogetherBody(ada.userId, form, target, crypto.randomUUID());
  return togetherApi.create(body);
}

/** The item as the other person's device gets it. */
async function receive({ id }: TogetherItem): Promise<TogetherItem> {
  await actAs(bea);
  return togetherApi.get(id);
}

test('both people read a memory, and the server does not', async () => {
  const item = await create(proposal);
  // "stone" is part of the memory's text, so finding it in the item would mean that it was sent
  // readable.
  expect(JSON.stringify(item)).not.toContain('stone');
  expect(await openTogetherItem(item)).toEqual(memory);
  expect(await openTogetherItem(await receive(item))).toEqual(memory);
  // Bea is still the acting person after `receive`. With the new identity unlocked, there is no
  // private key for the public key recorded in the item.
  unlock(await publishIdentity(bea.userId, 100));
  await expect(openTogetherItem(item)).rejects.toThrow('Unlock your encryption identity');
});

test('a locked message opens for its recipient once it is released', async () => {
  const item = await create(message);
  // The creator can read the message before its release; only the recipient has to wait.
  expect(await openTogetherItem(item)).toMatchObject({ text: 'Happy birthday' });
  const locked = await receive(item);
  await expect(openTogetherItem(locked)).rejects.toMatchObject({ code: 'NOT_RELEASED' });
  // Needed because `receive` has left Bea acting, and the release is Ada's to make.
  await actAs(ada);
  await togetherApi.release(item.id);
  expect(await openTogetherItem(await receive(item))).toMatchObject({ text: 'Happy birthday' });
});

test.each<[string, () => Promise<Partial<SendTarget>>]>([
  [
    'keys that the server has put in their place',
    async () => {
      // A complete and valid pair of keys, but not the pair pinned for Bea.
      const { publicIdentity, pqPublicKeyB64 } = await registerPerson();
      await actAs(ada);
      return { peerPublicKey: publicIdentity.p256, peerPqPublicKey: pqPublicKeyB64 };
    },
  ],
  [
    'another ML-KEM key alone',
    async () => {
      // The P-256 key remains Bea's, so this case fails only if the pin covers both keys.
      const { pqPublicKeyB64 } = await registerPerson();
      await actAs(ada);
      return { peerPqPublicKey: pqPublicKeyB64 };
    },
  ],
  [
    'somebody whom this device does not know',
    async () => {
      // The keys really are the stranger's. They are refused because Ada's device has never
      // observed them.
      const stranger = await registerPerson();
      await actAs(ada);
      return createDirect(ada, stranger);
    },
  ],
  ['somebody without keys', async () => ({ peerPublicKey: null })],
  ['a group', () => createGroup(ada, bea)],
])('nothing is sealed for %s', async (_, change) => {
  // The case's fields replace those of the good target, so a case can change one key and leave the
  // rest valid.
  const changed = { ...target, ...(await change()) };
  // Emptied after the setup, so that only requests from the sealing attempts are counted.
  requestLog.length = 0;
  for (const form of [proposal, message]) {
    const body = prepareTogetherBody(ada.userId, form, changed, crypto.randomUUID());
    await expect(body).rejects.toThrow();
  }
  expect(requestLog.filter((request) => request.startsWith('POST /api/together'))).toEqual([]);
});

test('the server can neither write a memory nor hand out a key for another message', async () => {
  const plain = (value: unknown): SealedTogetherPayload => ({
    encrypted: false,
    content: JSON.stringify(value),
  });
  const proposed = await create(proposal);
  // Unencrypted but well formed, so it is the missing encryption that gets it refused, not its
  // shape.
  const forged = { ...proposed, payload: plain(memory) };
  await expect(openTogetherItem(forged)).rejects.toMatchObject({ code: 'INVALID_MEMORY' });
  // The same plain payload opens when the item is dated 2020: whether plain content is accepted
  // depends on the creation date.
  const old = { ...forged, createdAt: '2020-01-01T00:00:00Z' };
  expect(await openTogetherItem(old)).toEqual(memory);

  const [item, other] = [await create(message), await create(message)];
  const { dialogId, operationId } = item;
  const mismatch = { code: 'CONDITIONAL_BINDING_MISMATCH' };
  const open = (wrappedKey: TogetherItem['wrappedKey']) =>
    openTogetherItem({ ...item, wrappedKey });
  // This wrapped key opens properly, since Ada sealed it too. The operation id inside it names the
  // other message, and that is what fails.
  await expect(open(other.wrappedKey)).rejects.toMatchObject(mismatch);
  // The ids are right this time, but a wrapped key in the clear is not even read.
  await expect(open(plain({ key: 'AAAA', dialogId, operationId }))).rejects.toMatchObject(mismatch);
  // The item's own key passes the id check, then AES-GCM rejects the foreign ciphertext. That
  // error comes from the decryption itself, so no code is expected.
  const moved = { ...item, ciphertext: other.ciphertext, iv: other.iv };
  await expect(openTogetherItem(moved)).rejects.toThrow();
});

test('a stranger’s words are not shown as those of the other person', async () => {
  const item = await create(proposal);
  const stranger = await registerPerson();
  await actAs(stranger);
  // Sealed with Bea's real keys, so she could decrypt it. Only the check of the sender's key
  // stands between these words and her screen.
  const payload = await sealTogetherPayload(memory, bea.identity.publicKeyB64, bea.pqPublicKeyB64);
  await actAs(bea);
  const unknown = { code: 'UNKNOWN_KEYS' };
  await expect(openTogetherItem({ ...item, payload })).rejects.toMatchObject(unknown);
  // Naming the stranger as creator does not help: Bea's peer in this dialog is Ada, so another
  // creator is out of place.
  const renamed = { ...item, payload, creatorId: stranger.userId };
  await expect(openTogetherItem(renamed)).rejects.toMatchObject(unknown);
});

test.each([
  [12_000, true],
  [12_001, false],
])('a memory of %i characters opens: %s', async (length, opens) => {
  const text = 'x'.repeat(length);
  // Creating succeeds for both lengths, as the limit applies on opening. The empty title survives
  // because the input is sealed as given, without `memoryContent`.
  const item = await create({ ...proposal, payloadInput: { title: '', text } });
  const opened = openTogetherItem(item);
  if (opens) expect(await opened).toEqual({ title: '', text });
  else await expect(opened).rejects.toMatchObject({ code: 'INVALID_MEMORY' });
});
