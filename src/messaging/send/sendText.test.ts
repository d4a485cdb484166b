/*
 * Follows a text from the moment it is written until others read it, against a test server that
 * can delay, refuse or lose answers. Most tests send through `send`, then look at the same message
 * from several sides: what the page shows, what waits in the outbox, what the server has and what
 * each person can read. `notices` collects what the user was told, so an empty list is a claim of
 * its own. People and notices are shared within a file, which is why tests switch accounts and
 * empty the list themselves.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { apiPatch } from '@/api/client';
import { queryClient } from '@/api/queryClient';
import { queryKeys } from '@/api/queryKeys';
import type { DialogSecurity } from '@/contract/encryption';
import type { CurrentUser } from '@/contract/users';
import { useE2eeStore } from '@/crypto/identity/e2eeStore';
import { encodePrivateTextPayload } from '@/crypto/protocol/privatePayload';
import { readPlaintext } from '@/crypto/vault/plaintextStore';
import { getMessages } from '@/messaging/api/messages';
import { readMessageForAdvisor } from '@/messaging/decrypt/advisorReader';
import {
  enqueueOutgoingMessage,
  flushOutbox,
  pendingOutboxMessages,
} from '@/messaging/outbox/outbox';
import { useConnectionStatusStore } from '@/messaging/store/connectionStatusStore';
import { createLocalMessage } from '@/messaging/store/localMessage';
import { useMessageStore } from '@/messaging/store/messageStore';
import { useAuthStore } from '@/session/authStore';
import { vaultStores } from '@/storage/localVault';
import { createChannel, createDirect, createGroup } from '@/testing/conversations';
import { loseNextAnswer, meetPeople, notices, part } from '@/testing/device';
import { withUnreadable } from '@/testing/disk';
import { actAs, type Person, registerPerson, unlock } from '@/testing/people';
import { controlServer } from '@/testing/world';
import { editTextMessage } from './editText';
import { type SendTarget, sealOutgoing } from './sealOutgoing';
import { type SendFailure, type SendTextOptions, sendTextMessage } from './sendText';

let ada: Person;
let bea: Person;

beforeEach(async () => {
  [ada, bea] = await meetPeople();
});
afterEach(part);

const levelPath = (dialogId: number) => `/api/e2ee/dialogs/${dialogId}/security`;
const send = (target: SendTarget, text: string, options?: SendTextOptions) =>
  sendTextMessage({ ...target, ...options, text });
/**
 * Undefined until the page holds something for the conversation, which differs from an empty list.
 */
const shown = ({ dialogId }: SendTarget) => useMessageStore.getState().byDialog[dialogId]?.items;

async function readAs(person: Person, { dialogId }: SendTarget): Promise<(string | null)[]> {
  await actAs(person);
  // Other people have other conversations.
  queryClient.removeQueries({ queryKey: queryKeys.dialogs });
  // Has to follow the change of account, as the messages are fetched and opened as that person.
  const { messages } = await getMessages(dialogId);
  const { signal } = new AbortController();
  const texts: (string | null)[] = [];
  for (const message of messages) {
    texts.push(await readMessageForAdvisor(message, person.userId, signal));
  }
  return texts;
}

test.each([
  ['direct conversation', createDirect],
  ['group', createGroup],
])('a %s stays what it was, whatever the server calls it later', async (_, create) => {
  const target = await create(ada, bea);
  expect(await send(target, 'secret')).toBe(true);
  const eve = await registerPerson();
  await actAs(ada);
  const others: SendTarget[] = [
    await createDirect(ada, eve),
    { dialogId: 0, dialogType: 'channel' },
    { dialogId: 0, dialogType: target.dialogType === 'group' ? 'channel' : 'group' },
  ];
  for (const other of others) {
    // The id is replaced in each case, so the zeros above never reach the server. What remains is
    // the known conversation under another type or with another peer.
    const renamed = { ...other, dialogId: target.dialogId };
    // Emptied in place, since the list is shared with the module that fills it.
    notices.length = 0;
    expect(await send(renamed, 'secret')).toBe(false);
    expect(notices).toEqual([expect.stringContaining('others than before can read this chat')]);
  }
  // The refusals must leave the conversation itself usable.
  expect(await send(target, 'secret')).toBe(true);
});

test('a device that cannot read for a moment who has read along believes no server about it', async () => {
  const target = await createDirect(ada, bea);
  expect(await send(target, 'secret')).toBe(true);
  const sendPlain = () => send({ dialogId: target.dialogId, dialogType: 'channel' }, 'secret');
  // Being unable to read the record must not count as having none: the text would then leave
  // unprotected, as in a channel.
  expect(await withUnreadable(vaultStores.appSecrets, sendPlain)).toBe(false);
  // With the store readable again, the same call fails for the other reason, which shows that the
  // record has survived.
  expect(await sendPlain()).toBe(false);
  expect(notices).toEqual([
    expect.stringContaining('could not open protected storage'),
    expect.stringContaining('others than before can read this chat'),
  ]);
});

test.each([
  ['direct conversation', createDirect, 'OMR1'],
  ['group', createGroup, 'OGS1'],
  ['channel', createChannel, null],
])('a text in a %s is acknowledged, and everybody reads it', async (_, create, protocol) => {
  const target = await create(ada, bea);
  // The spaces around the text are gone when it is read below. The card shows that other fields
  // are sealed along with the words.
  const sent = send(target, ' secret ', { payload: { card: 'secret too' }, replyToMessageId: 5 });
  // Looked at before `sent` is awaited: the row appears at once, not after sealing.
  expect(shown(target)).toMatchObject([{ _status: 'sending' }]);
  expect(await sent).toBe(true);
  await expect
    .poll(() => shown(target))
    .toMatchObject([{ id: expect.any(Number), _status: 'sent' }]);
  await expect.poll(() => pendingOutboxMessages(target.dialogId)).toEqual([]);

  const { messages } = await getMessages(target.dialogId);
  expect(messages).toMatchObject([{ e2eeProtocol: protocol }]);
  // Only the channel, which has no protocol, may show the word to the server. For the others
  // neither the text nor the card may appear anywhere in the answer.
  expect(JSON.stringify(messages).includes('secret')).toBe(protocol === null);
  const [message] = messages;
  if (protocol !== null && message) {
    // The sender's own text is found by message id and content, with the card still in it.
    const kept = await readPlaintext(ada.userId, message.id, message.content);
    expect(kept).toContain('secret too');
  }
  expect(await readAs(bea, target)).toEqual(['secret']);
  expect(await readAs(ada, target)).toEqual(['secret']);
  expect(notices).toEqual([]);
});

test('what waits for its turn when the other person signs in here keeps nobody from answering', async () => {
  const target = await createDirect(ada, bea);
  const path = levelPath(target.dialogId);
  // Holds the first question about the conversation's level for 300 ms, so both texts are still
  // being prepared when the account changes.
  await controlServer({ fault: { path, times: 1, kind: 'delay', ms: 300 } });
  const waiting = ['one', 'two'].map((text) => send(target, text));
  // Changes the account in the middle of sending. What the first account wrote must not leave
  // under the second.
  useAuthStore.setState({ user: { id: bea.userId } as CurrentUser });
  expect(await Promise.all(waiting)).toEqual([false, false]);
  await actAs(bea);
  // `target` describes the conversation as the first person sees it, so the peer and the key have
  // to be turned round for the answer.
  const answer = { ...target, peerUserId: ada.userId, peerPublicKey: ada.identity.publicKeyB64 };
  expect(await send(answer, 'hello')).toBe(true);
  expect(notices).toEqual([]);
});

test('what is written first arrives first, also when its preparation takes longer', async () => {
  const target = await createChannel(ada, bea);
  const direct = await createDirect(ada, bea);
  const path = levelPath(direct.dialogId);
  // Only one request is late. Without a fixed order, 'two' and 'three' could overtake 'one' while
  // it waits.
  await controlServer({ fault: { path, times: 1, kind: 'delay', ms: 300 } });
  const texts = ['one', 'two', 'three'];
  // All three start without waiting for each other; sending them in turn would prove nothing about
  // the order.
  await Promise.all(texts.map((text) => send(direct, text)));
  await Promise.all(texts.map((text) => send(target, text)));
  await expect.poll(() => pendingOutboxMessages(direct.dialogId)).toEqual([]);
  expect(await readAs(bea, direct)).toEqual(texts);
  expect(await readAs(bea, target)).toEqual(texts);
});

test.each([
  ['connecting', 'a group', createGroup],
  ['reconnecting', 'a group', createGroup],
  ['reconnecting', 'somebody for the first time', createDirect],
] as const)(
  'what is written while the page is %s to %s leaves with the connection, in its order',
  async (status, _, createTarget) => {
    const target = await createTarget(ada, bea);
    const { setStatus } = useConnectionStatusStore.getState();
    setStatus(status);
    // Refuses whatever sealing has to ask for, so nothing can be prepared before the faults are
    // cleared.
    await controlServer({ fault: { path: '/api/e2ee', kind: 'refuse', status: 503, times: 99 } });
    const sent = ['one', 'two'].map((text) => send(target, text, { waitsForConnection: true }));
    const isSettled = vi.fn();
    // Settles with whichever text is done first, whether sent or refused, so one unused spy covers
    // both.
    void Promise.race(sent).then(isSettled);
    await new Promise((resolve) => setTimeout(resolve, 500));
    expect(isSettled).not.toHaveBeenCalled();
    expect(shown(target)).toMatchObject([{ _status: 'sending' }, { _status: 'sending' }]);
    // Cleared before the status changes, so that the sends that resume do not run into the old
    // refusals.
    await controlServer({ clear: true });
    setStatus('connected');
    expect(await Promise.all(sent)).toEqual([true, true]);
    expect(notices).toEqual([]);
    await expect.poll(() => pendingOutboxMessages(target.dialogId)).toEqual([]);
    expect(await readAs(bea, target)).toEqual(['one', 'two']);
  },
);

test.each([
  ['somebody', createDirect, 2],
  ['a group', createGroup, 3],
] as const)(
  'the first words to %s outlast a line that died unnoticed, and a server that is busy after it',
  async (_, createTarget, times) => {
    const target = await createTarget(ada, bea);
    const path = '/api/e2ee/prekeys/bundle';
    // The status is left alone here, so the page has no sign of trouble except the refusals. They
    // run out after two or three requests, and sending has to last longer than that.
    await controlServer({ fault: { path, kind: 'refuse', status: 503, times } });
    expect(await send(target, 'one', { waitsForConnection: true })).toBe(true);
    expect(notices).toEqual([]);
    expect(await readAs(bea, target)).toEqual(['one']);
  },
);

test('a text that was edited elsewhere before its acknowledgement is not kept as the edited one', async () => {
  const target = await createDirect(ada, bea);
  // The message reaches the server, but this page is not told and keeps it in the outbox.
  await loseNextAnswer();
  await send(target, 'before');
  await expect.poll(async () => (await getMessages(target.dialogId)).messages).toHaveLength(1);
  const [message] = (await getMessages(target.dialogId)).messages;
  // Plays another device: based on revision 1, it makes the message revision 2 while the first
  // text still waits here for its acknowledgement.
  const edit = { content: 'sealed elsewhere', expectedRevision: 1, e2eeProtocol: 'OMR1' };
  await apiPatch(`/api/chat/messages/${message?.id}`, edit);
  // Makes the waiting message go out again, and the answer now describes the edited one.
  await flushOutbox();
  await expect.poll(() => pendingOutboxMessages(target.dialogId)).toEqual([]);
  expect(shown(target)).toMatchObject([{ content: 'sealed elsewhere', revision: 2 }]);
  // 'before' belongs to revision 1. Shown beside the new content, it would pass for the edited
  // text.
  expect(shown(target)?.[0]?._plaintext).toBeUndefined();
  // The lookup uses the new content and revision, where the old text must not have been stored
  // either.
  const kept = await readPlaintext(ada.userId, message?.id ?? 0, edit.content, 2);
  expect(kept).toBeUndefined();
});

test('an own message leaves the queue only once its text is safe', async () => {
  const target = await createDirect(ada, bea);
  const { dialogId, dialogType } = target;
  // The first message gets a copy that cannot be opened, the second a good one.
  for (const isReadable of [false, true]) {
    const tempId = crypto.randomUUID();
    const inner = encodePrivateTextPayload({ body: 'from the copy' });
    const { payload, row } = await sealOutgoing('OMR1', ada.userId, target, inner, tempId, {
      offline: '',
      keysLocked: '',
      groupFailed: '',
    });
    // The rest of the payload stays valid, so the server accepts this message and only its own
    // copy is of no use.
    if (!isReadable) payload.e2eeSelfCopy = '{"v":1}';
    const { user, sessionVersion } = useAuthStore.getState();
    if (user === null) throw new Error('Nobody is signed in.');
    // Queued directly and without the plain text, which leaves the sealed copy as the only place
    // to get it from.
    await enqueueOutgoingMessage({
      userId: user.id,
      sessionVersion,
      tempId,
      dialogId,
      dialogType,
      payload: { dialogId, type: 'text', tempId, ...payload },
      optimistic: createLocalMessage(user, tempId, { dialogId, type: 'text', ...row }),
    });
  }
  // Both have arrived, yet one stays: dropping it would lose the last chance to keep its text.
  await expect.poll(() => pendingOutboxMessages(dialogId)).toHaveLength(1);
  const [unsafe, safe] = (await getMessages(dialogId)).messages;
  const textOf = (message = unsafe) =>
    readPlaintext(ada.userId, message?.id ?? 0, message?.content ?? '');
  expect(await textOf(safe)).toContain('from the copy');
  expect(await textOf(unsafe)).toBeUndefined();
});

test('a message goes on when the server confirms the account, and ends with a sign-out', async () => {
  const target = await createChannel(ada, bea);
  const { user, setAuthenticated, setUnauthenticated } = useAuthStore.getState();
  if (user === null) throw new Error('Nobody is signed in.');
  const confirmed = send(target, 'confirmed');
  // The same account in a new object, as after a confirmation by the server. Comparing objects
  // instead of accounts would end the message here.
  setAuthenticated({ ...user });
  expect(await confirmed).toBe(true);
  const late = send(target, 'late');
  // The sign-out comes before 'late' is through, so it has to end as not sent, and without a
  // notice.
  setUnauthenticated();
  expect(await late).toBe(false);
  // Signed in again only to read: 'late' must not have been sent afterwards.
  setAuthenticated(user);
  expect(await readAs(ada, target)).toEqual(['confirmed']);
  expect(notices).toEqual([]);
});

const cannotVerify = 'Could not verify message protection';
const notPrepared = 'Could not prepare message';

test.each<[string, (dialogId: number) => unknown, string, Partial<SendFailure>]>([
  [
    'the level cannot be learnt',
    (dialogId) => {
      // `send` is called without `waitsForConnection` in this table, so a lost answer ends in a
      // failure instead of a wait.
      useConnectionStatusStore.getState().setStatus('reconnecting');
      const fault = { kind: 'lose-answer', times: 1 } as const;
      return controlServer({ fault: { path: levelPath(dialogId), ...fault } });
    },
    'hello',
    { title: cannotVerify, detail: 'Your message was not sent. Reconnect and try again.' },
  ],
  [
    'nobody can be asked for the keys of its readers',
    async () => {
      // Runs once per kind of conversation. Of the 99 refusals from the first round many may be
      // left, and they would meet requests that the second should get through.
      await controlServer({ clear: true });
      useConnectionStatusStore.getState().setStatus('reconnecting');
      // `skip: 1` lets one request through, so this case fails at a later step than the one above.
      const fault = { kind: 'refuse', status: 503, times: 99, skip: 1 } as const;
      await controlServer({ fault: { path: '/api/e2ee', ...fault } });
    },
    'hello',
    { detail: 'Your message was not sent. Reconnect and try again.' },
  ],
  [
    'the conversation has an old level',
    (dialogId) =>
      queryClient.setQueryData(queryKeys.dialogSecurity(dialogId), {
        level: 'hybrid',
      } as DialogSecurity),
    'hello',
    { title: cannotVerify, code: 'PROTECTION_UNAVAILABLE' },
  ],
  ['it is too long', () => undefined, 'a'.repeat(5001), { title: notPrepared }],
  [
    'the keys are locked',
    () => useE2eeStore.getState().setLocked(null, true),
    'hello',
    { title: 'Encryption locked', code: 'KEYS_LOCKED' },
  ],
])(
  'a private text is not sent when %s, and that is said once',
  async (_, prepare, text, failure) => {
    for (const create of [createDirect, createGroup]) {
      await actAs(bea);
      await actAs(ada);
      notices.length = 0;
      const target = await create(ada, bea);
      // Comes after the conversation exists, as creating it needs the server and the keys that
      // some cases take away.
      await prepare(target.dialogId);
      const onFailure = vi.fn();
      expect(await send(target, text, { onFailure })).toBe(false);
      expect(onFailure).toHaveBeenCalledExactlyOnceWith(expect.objectContaining(failure));
      expect(notices).toHaveLength(1);
      // The list may be missing or empty. Either way no row is left that looks as if it were being
      // sent.
      expect(shown(target) ?? []).toEqual([]);
      expect((await getMessages(target.dialogId)).messages).toEqual([]);
    }
  },
);

test('a full disk and a text that is too long say what they are, also to who edits', async () => {
  const full = 'This device could not store it. Free some space, then try again.';
  for (const create of [createDirect, createGroup]) {
    const target = await create(ada, bea);
    expect(await send(target, 'hello')).toBe(true);
    await expect.poll(async () => (await getMessages(target.dialogId)).messages.length).toBe(1);
    const [message] = (await getMessages(target.dialogId)).messages;
    if (message === undefined) throw new Error('Nothing has arrived.');
    const edit = (text: string) => editTextMessage({ ...target, message, text });
    notices.length = 0;
    // Tried while the disk still works, so the length alone is the reason.
    expect(await edit('a'.repeat(5001))).toBe('failed');
    const { put } = IDBObjectStore.prototype;
    // A plain function, because `this` has to be the store that is written to.
    vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(function (
      this: IDBObjectStore,
      row,
    ) {
      // Only the stores with key state are full. The failure therefore comes from sealing, and
      // other writes go on as usual.
      if (!['ratchet-sessions', 'group-keys'].includes(this.name)) return put.call(this, row);
      throw new DOMException('The disk is full', 'QuotaExceededError');
    });
    // The elements are awaited from left to right, which gives the order of the last two notices.
    expect([await send(target, 'again'), await edit('hallo')]).toEqual([false, 'failed']);
    // Restored inside the loop, or the group's turn could not store its keys.
    vi.restoreAllMocks();
    expect(notices).toEqual([
      'Cannot edit: A message can have up to 5,000 characters. Shorten it and send it again.',
      `Message not delivered: ${full}`,
      `Cannot edit: ${full}`,
    ]);
  }
});

test('a note to oneself, written before the keys are open, is sealed for them', async () => {
  const note = { ...(await createDirect(ada, ada)), peerPublicKey: null, peerPqPublicKey: null };
  // The keys are gone and the note names none, so there is nothing to seal with at the time of
  // writing.
  useE2eeStore.getState().clear();
  const sending = send(note, 'Buy milk');
  // Opened only after sending has begun. Sealing waits for this and then takes the account's keys
  // from the store, not from the `null` values in the note.
  unlock(ada);
  expect([await sending, notices]).toEqual([true, []]);
  await expect.poll(() => shown(note)?.map(({ _status }) => _status)).toEqual(['sent']);
});

test('Saved Messages name the keys that have to be restored', async () => {
  const saved = await createDirect(ada, ada);
  useE2eeStore.getState().setSigningKeyConflict(true);
  expect(await send(saved, 'note')).toBe(false);
  // For a conversation with oneself this code has its own wording in place of the general one.
  expect(notices[0]).toContain('restore your encryption keys before saving messages');
  useE2eeStore.getState().setSigningKeyConflict(false);
  // A blank note is refused quietly: the count below is still the one notice from before.
  expect(await send(saved, '   ')).toBe(false);
  expect(notices).toHaveLength(1);
});
