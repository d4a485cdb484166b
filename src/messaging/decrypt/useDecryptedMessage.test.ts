/*
 * Mounts the hook that decides what the row of an encrypted message shows, and compares the whole
 * sequence of what it showed, so that a brief flash of a wrong state fails as well. Messages are
 * sealed and delivered between two people registered once for all tests. The key store, the query
 * client and the socket are shared with the app code, and the tests drive the hook through them:
 * they change keys, announce a sender key or swap the server's answer, then poll until the mounted
 * row has followed.
 */
import { afterEach, beforeAll, expect, test, vi } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { queryClient } from '@/api/queryClient';
import { queryKeys } from '@/api/queryKeys';
import { getSocket } from '@/api/socket';
import type { DialogDetail } from '@/contract/dialogs';
import type { ChatMessage } from '@/contract/messages';
import { healPeerIdentityChange } from '@/crypto/direct/identityChange';
import { useE2eeStore } from '@/crypto/identity/e2eeStore';
import { pendingIdentityChanges } from '@/crypto/identity/identityChangeStore';
import { encodePrivateTextPayload } from '@/crypto/protocol/privatePayload';
import { normalizePublicKeyText } from '@/crypto/protocol/publicIdentity';
import { readPlaintext } from '@/crypto/vault/plaintextStore';
import { sendPageEvent } from '@/lib/pageEvents';
import { createTestDialog, createTestGroup } from '@/testing/conversations';
import { deliver, writeMessage } from '@/testing/encryptedMessages';
import { write } from '@/testing/groupMembers';
import { testMessage } from '@/testing/messages';
import { serve } from '@/testing/network';
import { actAs, equip, type Person, registerPerson } from '@/testing/people';
import type { DisplayResult } from './displayResult';
import { useDecryptedMessage } from './useDecryptedMessage';

/**
 * The address whose answer some tests replace; calling `serve` with it and no handler ends the
 * replacement.
 */
const KEYS = '/api/e2ee/groups/sender-keys';

let ada: Person;
let bea: Person;

beforeAll(async () => {
  [ada, bea] = [await registerPerson(), await registerPerson()];
});

afterEach(() => {
  vi.restoreAllMocks();
  serve(KEYS);
});

/** A row on the screen, and everything that it has shown. */
async function showRow(message: ChatMessage) {
  // Grows only when the shown value differs from the last one, so renders that change nothing
  // leave no trace: decrypting, decrypting, before is kept as two entries.
  const shown: string[] = [];
  const { result, rerender, unmount } = await renderHook(
    (props?: { message: ChatMessage }) => {
      const shows: DisplayResult = useDecryptedMessage(props?.message ?? message);
      // A result without text is recorded by the name of its state, which is why texts and states
      // stand side by side in the expected lists.
      const now = shows.text || shows.state;
      if (shown.at(-1) !== now) shown.push(now);
      return shows;
    },
    { initialProps: { message } },
  );
  // Rerenders the same mounted hook, so the message it holds and its latest result survive; a
  // second `showRow` starts with fresh state instead.
  const change = (changed: ChatMessage) => rerender({ message: changed });
  return { shown, result, change, unmount };
}

test('a row shows its text, and after an edit never the old one again', async () => {
  const dialogId = await createTestDialog(ada.userId, bea.userId);
  const message = await deliver(dialogId, bea, ada, await writeMessage(bea, ada, 'before'));
  const edit = await writeMessage(bea, ada, 'after');
  await actAs(ada);
  const row = await showRow(message);
  await expect.poll(() => row.shown).toEqual(['decrypting', 'before']);
  // A receipt and a reaction make a new message object, but the hook goes on with the one it
  // holds. Were it to decrypt again, a third entry would appear.
  await row.change({ ...message, isRead: true, reactions: { '👍': { count: 1, userIds: [1] } } });
  expect(row.shown).toHaveLength(2);
  // The edit brings other content and revision 2. The result held for the old work no longer
  // matches, so the row falls back to 'decrypting' and cannot show 'before' under the new message.
  const edited = { ...message, ...edit, revision: 2 } as ChatMessage;
  await row.change(edited);
  await expect.poll(() => row.shown).toEqual(['decrypting', 'before', 'decrypting', 'after']);
  await row.unmount();
  // A row mounted anew finds the text during its first render, hence no 'decrypting' before it.
  expect((await showRow(edited)).shown).toEqual(['after']);
});

test('the text of an own message shows at once, and is kept once the server has the message', async () => {
  await actAs(ada);
  // The field holds the encoded payload, not the bare words: the row shows the body, while the
  // reply id comes out in `privatePayload`.
  const _plaintext = encodePrivateTextPayload({ body: 'mine', replyToMessageId: 4 });
  const fields = { senderId: ada.userId, content: 'cipher', e2eeEncrypted: true, _plaintext };
  const row = await showRow(testMessage({ id: 70_001, ...fields, e2eeProtocol: 'OGS1' }));
  expect(row.shown).toEqual(['mine']);
  expect(row.result.current.privatePayload).toEqual({ body: 'mine', replyToMessageId: 4 });
  // Saving happens in an effect after the render and is asynchronous, so the store has to be
  // polled. It needs a positive id and a sealed protocol, both of which this message has.
  await expect.poll(() => readPlaintext(ada.userId, 70_001, 'cipher')).toBe(_plaintext);
});

test('nothing asks to be unlocked while the keys are on their way', async () => {
  const { setLoading, clear, setLocked } = useE2eeStore.getState();
  clear();
  setLoading();
  const fields = { content: 'cipher', e2eeEncrypted: true, e2eeProtocol: 'OGS1' as const };
  const row = await showRow(testMessage({ id: 70_003, ...fields }));
  // The hook turns 'locked' into 'decrypting' as long as the status of the store is 'loading'.
  expect(row.shown).toEqual(['decrypting']);
  // With loading over and the keys still closed, the same row has to say 'locked' without being
  // rendered again from outside.
  setLocked(null, true);
  await expect.poll(() => row.shown).toEqual(['decrypting', 'locked']);
});

test('what was read before shows while the keys are on their way, if it was made for them', async () => {
  const dialogId = await createTestDialog(ada.userId, bea.userId);
  const message = await deliver(dialogId, bea, ada, await writeMessage(bea, ada, 'known'));
  const news = await deliver(dialogId, bea, ada, await writeMessage(bea, ada, 'new'));
  await actAs(ada);
  // Reading the first message leaves its text behind for later rows. The second one is
  // deliberately not opened here, so nothing is known of it below.
  await expect.poll(async () => (await showRow(message)).shown.at(-1)).toBe('known');

  // A snapshot of the store with the keys in it, taken before they are cleared; setting it again
  // further down stands for their arrival.
  const keys = useE2eeStore.getState();
  // Imitates a start of the app: no keys yet, only the public pair they last belonged to. The
  // ML-KEM half is ada's in both calls, so the P-256 half alone decides whether the saved text
  // fits.
  const start = (p256: string) => {
    sendPageEvent('osmire:e2ee-epoch-changed');
    keys.clear();
    useE2eeStore.setState({ lastEpoch: { p256, mlKem: ada.pqPublicKeyB64 } });
  };
  // With bea's key in the pair the saved text counts as made for other keys, and the row must not
  // show it.
  start(normalizePublicKeyText(bea.identity.publicKeyB64));
  const foreign = await showRow(message);
  expect(foreign.shown).toEqual(['decrypting']);
  await foreign.unmount();
  start(normalizePublicKeyText(ada.identity.publicKeyB64));
  // Now the pair is ada's own: the text read before appears without any private key, while the
  // unread message has to wait.
  const [known, sealed] = [await showRow(message), await showRow(news)];
  await expect.poll(() => known.shown).toEqual(['decrypting', 'known']);
  expect(sealed.shown).toEqual(['decrypting']);
  useE2eeStore.setState(keys);
  await expect.poll(() => sealed.shown).toEqual(['decrypting', 'new']);
  // The arrival of the keys makes new work for this row too, yet it must not fall back to
  // 'decrypting' on the way.
  expect(known.shown).toEqual(['decrypting', 'known']);
});

test('own words stand in a group while they are being sealed', async () => {
  await actAs(ada);
  const dialogId = 70_002;
  // No group is created for this id; the cached detail is what tells the code that the
  // conversation is one.
  queryClient.setQueryData(queryKeys.dialog(dialogId), { dialogId, type: 'group' } as DialogDetail);
  const _plaintext = encodePrivateTextPayload({ body: 'mine' });
  const fields = { senderId: ada.userId, dialogId, e2eeEncrypted: true, _plaintext };
  // A negative id and no protocol: the message is not on the server yet, so its text can come from
  // `_plaintext` alone, and nothing is saved for it.
  expect((await showRow(testMessage({ id: -1, ...fields }))).shown).toEqual(['mine']);
});

test('a message under new keys of a contact shows once the user has accepted them', async () => {
  const cem = await registerPerson();
  const dialogId = await createTestDialog(ada.userId, cem.userId);
  const first = await deliver(dialogId, cem, ada, await writeMessage(cem, ada, 'hello'));
  const known = await showRow(first);
  await expect.poll(() => known.shown.at(-1)).toBe('hello');
  await actAs(cem);
  // The same user id with new keys laid over the old ones, so ada meets a known contact under an
  // identity she has not accepted.
  const newCem = { ...cem, ...(await equip(cem.userId, 100)) };
  const message = await deliver(
    dialogId,
    newCem,
    ada,
    await writeMessage(newCem, ada, 'new phone'),
  );
  const row = await showRow(message);
  await expect.poll(() => row.shown).toEqual(['decrypting', 'identity-change']);
  expect(pendingIdentityChanges.isPending(cem.userId)).toBe(true);
  // Accepting the new identity is all that happens here. The row stays mounted and must open the
  // message by itself.
  await healPeerIdentityChange(ada.identity, ada.userId, cem.userId, null, {
    approval: 'user-confirmed',
  });
  await expect.poll(() => row.shown.at(-1)).toBe('new phone');
});

test('an own message in a group waits for nobody, and its key is asked for all the same', async () => {
  const dialogId = await createTestGroup([ada.userId, bea.userId]);
  await actAs(ada);
  // An empty list of distributions: the server answers, but has no key to give.
  serve(KEYS, () => ({ distributions: [] }));
  // The spy still lets the timers run. It records their delays, so the next request can be proved
  // without waiting 15 seconds for it.
  const timers = vi.spyOn(window, 'setTimeout');
  const content = JSON.stringify({ v: 1, d: 'lost', i: 0, c: '', s: '' });
  const fields = { senderId: ada.userId, content, e2eeEncrypted: true } as const;
  const row = await showRow(testMessage({ id: 70_004, dialogId, ...fields, e2eeProtocol: 'OGS1' }));
  // The missing key would read 'awaiting-key' for a message of somebody else; since ada is the
  // sender, the hook turns it into 'unavailable'.
  await expect.poll(() => row.shown).toEqual(['decrypting', 'unavailable']);
  expect(timers.mock.calls.some(([, delay]) => delay === 15_000)).toBe(true);
});

test('a group message waits for the key of its sender', async () => {
  const dialogId = await createTestGroup([ada.userId, bea.userId]);
  const content = await write(bea, dialogId, encodePrivateTextPayload({ body: 'hello, all' }));
  const fields = { content, e2eeEncrypted: true, e2eeProtocol: 'OGS1' as const };
  const message = await deliver(dialogId, bea, ada, fields);
  serve(KEYS, () => ({ distributions: [] }));
  const timers = vi.spyOn(window, 'setTimeout');
  const row = await showRow(message);
  await expect.poll(() => row.shown).toEqual(['decrypting', 'awaiting-key']);
  expect(timers.mock.calls.some(([, delay]) => delay === 15_000)).toBe(true);
  // A row that comes back meanwhile says so at once.
  expect((await showRow(message)).shown).toEqual(['awaiting-key']);

  // The real answer has to be back before the announcement, or the request that follows it would
  // again find no key.
  serve(KEYS);
  // Calls the listeners directly, as if the socket had received the event.
  const announce = (senderId: number) => {
    const key = { dialogId, senderId };
    for (const listener of getSocket().listeners('group_sender_key_available')) listener(key);
  };
  announce(ada.userId);
  // A key of another sender must not move the row. The pause gives a wrong reaction time to show
  // before the check.
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect(row.shown.at(-1)).toBe('awaiting-key');
  announce(bea.userId);
  await expect.poll(() => row.shown.at(-1)).toBe('hello, all');
  // Once the text is there, nobody listens any longer, including the second row, which is still
  // mounted.
  await expect.poll(() => getSocket().listeners('group_sender_key_available')).toEqual([]);

  // The same sealed content delivered as another message: although the key is now present, it must
  // not open a second time.
  const replayed = await showRow(await deliver(dialogId, bea, ada, fields));
  await expect.poll(() => replayed.shown).toEqual(['decrypting', 'unavailable']);
});
