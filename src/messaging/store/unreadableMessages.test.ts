/*
 * Fills the message store by hand, calls applyEncryptionEpoch and looks at what is left: message
 * ids, load state, the dialogs query, a named browser cache and the number of change events. The
 * three calls in the test build on each other: the first brings new keys, the second repeats them
 * and the third changes one of the two. Their order therefore matters, as does the count, which
 * goes on from call to call.
 */
import { beforeEach, expect, test } from 'vitest';
import { queryClient } from '@/api/queryClient';
import { queryKeys } from '@/api/queryKeys';
import type { ChatMessage } from '@/contract/messages';
import { toCurrentUser } from '@/contract/users';
import { applyEncryptionEpoch } from '@/crypto/identity/epoch';
import { base64Encode } from '@/lib/bytes';
import { useMessageStore } from '@/messaging/store/messageStore';
import { useAuthStore } from '@/session/authStore';
import { registerTestAccount } from '@/testing/people';
import '@/messaging/feature';

/**
 * A 4 and 64 times the given byte make 65 bytes, so point(1) and point(2) differ in all but the
 * first.
 */
const point = (byte: number) => base64Encode(Uint8Array.of(4, ...new Uint8Array(64).fill(byte)));
const [oldKey, newKey] = [point(1), point(2)];
const [oldPqKey, newPqKey] = ['AAAA', 'BBBB'];

let me: number;
let changes: number;
window.addEventListener('osmire:e2ee-epoch-changed', () => {
  changes += 1;
});

beforeEach(async () => {
  const user = toCurrentUser(await registerTestAccount());
  useAuthStore.getState().setAuthenticated(user);
  me = user.id;
  changes = 0;
});

/**
 * The id doubles as the time in milliseconds, so a higher id is also newer. The given fields come
 * last and can replace any default, as message 7 does with e2eeEncrypted.
 */
function message(id: number, fields: Partial<ChatMessage>): ChatMessage {
  const sent = {
    id,
    dialogId: 5,
    senderId: 99,
    type: 'text',
    createdAt: new Date(id).toISOString(),
  };
  return { ...sent, e2eeEncrypted: true, ...fields } as ChatMessage;
}

const keptIds = () => useMessageStore.getState().byDialog[5]?.items.map(({ id }) => id);

test('new keys drop the cached messages that only the old ones could open', async () => {
  const items = [
    message(1, { e2eePeerPublicKeyAtSend: oldKey }),
    message(2, { senderId: me, e2eeSenderPublicKeyAtSend: oldKey }),
    message(3, {}),
    message(4, { e2eePeerPublicKeyAtSend: newKey }),
    message(5, { senderId: me, e2eeSenderPublicKeyAtSend: newKey }),
    message(6, { e2eeProtocol: 'OGS1' }),
    message(7, { e2eeEncrypted: false }),
    message(8, { type: 'call' }),
    message(9, { _tempId: 'on its way', e2eeSenderPublicKeyAtSend: oldKey, senderId: me }),
    message(10, {
      e2eePeerPublicKeyAtSend: newKey,
      e2eePqEnvelope: '{}',
      e2eePeerPqPublicKeyAtSend: oldPqKey,
    }),
  ];
  const entry = { items, hasMore: false, nextBeforeId: null, loaded: true, syncedAt: 1 };
  const oldOnly = { ...entry, items: [message(11, { e2eePeerPublicKeyAtSend: oldKey })] };
  useMessageStore.getState().hydrateCache({ 5: entry, 6: oldOnly });
  queryClient.setQueryData(queryKeys.dialogs, []);
  await applyEncryptionEpoch(me, newKey, newPqKey);
  // Gone are 1 and 2 with the old key, 3 that names none, and 10, whose first key is new but whose
  // Pq key is old. Message 9 has an old key too, but its _tempId keeps it.
  expect(keptIds()).toEqual([4, 5, 6, 7, 8, 9]);
  // Both are read from the server again, and of one there is nothing to show until then.
  expect(useMessageStore.getState().byDialog).toMatchObject({
    5: { loaded: true, syncedAt: 0 },
    6: { loaded: false, syncedAt: 0 },
  });
  // The list was set to an empty array before, so undefined shows that it was removed.
  expect(queryClient.getQueryData(queryKeys.dialogs)).toBeUndefined();
  expect(changes).toBe(1);

  // What the server gives of the old messages stays, with every start.
  useMessageStore.getState().hydrateCache({ 5: entry });
  queryClient.setQueryData(queryKeys.dialogs, []);
  await caches.open('osmire-media-test');
  // The same pair as before is no change: the count stays at 1, and the old messages just put back
  // are left alone.
  await applyEncryptionEpoch(me, newKey, newPqKey);
  expect([changes, queryClient.getQueryData(queryKeys.dialogs)]).toEqual([1, []]);
  expect(keptIds()).toHaveLength(10);
  expect(await caches.has('osmire-media-test')).toBe(true);

  // One different key of the pair is enough: the count rises to 2 and the media cache goes.
  await applyEncryptionEpoch(me, newKey, oldPqKey);
  expect(changes).toBe(2);
  expect(await caches.has('osmire-media-test')).toBe(false);
});
