/*
 * Sends files through the test server as one person and reads them back as the other: sealed in
 * direct conversations and groups, plain in channels. Further cases take a file through
 * cancelling, refusal, retry, a full device and a lost connection. The rows of the message store
 * stand for what the sender sees, and getMessages for what the server holds. A send resolves once
 * its message is queued, so what follows from it is polled for.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { queryClient } from '@/api/queryClient';
import { queryKeys } from '@/api/queryKeys';
import type { ChatMessage } from '@/contract/messages';
import { useE2eeStore } from '@/crypto/identity/e2eeStore';
import {
  decryptAttachment,
  parseAttachmentKeyPayload,
} from '@/crypto/protocol/envelopes/attachment';
import { getMessages } from '@/messaging/api/messages';
import { decryptMessageText } from '@/messaging/decrypt/messageText';
import { bindDraftAccount } from '@/messaging/drafts/composerDrafts';
import { loadLeavingTexts } from '@/messaging/drafts/draftRecords';
import { pendingOutboxMessages } from '@/messaging/outbox/outbox';
import type { SendTarget } from '@/messaging/send/sealOutgoing';
import { createLocalMessage } from '@/messaging/store/localMessage';
import { useMessageStore } from '@/messaging/store/messageStore';
import { isBusy } from '@/page/busy';
import { useAuthStore } from '@/session/authStore';
import { createChannel, createDirect, createGroup } from '@/testing/conversations';
import { connect, disconnect, loseNextAnswer, meetPeople, notices, part } from '@/testing/device';
import { actAs, type Person } from '@/testing/people';
import { controlServer } from '@/testing/world';
import { retryUpload, uploadAttachment } from './uploadAttachment';
import { cancelAllUploads, cancelUpload, uploadRetryRequests } from './uploadRegistry';
import type { AttachmentUploadRequest } from './uploadRequest';

let ada: Person;
let bea: Person;

beforeEach(async () => {
  [ada, bea] = await meetPeople();
});
afterEach(async () => {
  // The spies go first, so that the cleanup after them runs on the real browser functions. The
  // upload registries are maps of their module and outlive a test, which is why they are emptied
  // here too.
  vi.restoreAllMocks();
  await part();
  cancelAllUploads();
});

const photo = new File(['the bytes of a photo'], 'beach.jpg');
/**
 * The type has capitals and a parameter so that normalizing it shows: 'Image/JPEG; x=y' must
 * arrive as 'image/jpeg'. The fields are spread last and win over both the defaults and the
 * target.
 */
const send = (target: SendTarget, fields: Partial<AttachmentUploadRequest> = {}) =>
  uploadAttachment({
    data: photo,
    fileName: photo.name,
    mimeType: 'Image/JPEG; x=y',
    type: 'image',
    caption: 'the sea',
    meta: { w: 4 },
    ...target,
    ...fields,
  });

const shown = ({ dialogId }: SendTarget) =>
  useMessageStore.getState().byDialog[dialogId]?.items ?? [];
const stored = async ({ dialogId }: SendTarget) => (await getMessages(dialogId)).messages;
const bytesOf = async ({ fileUrl }: ChatMessage) =>
  new Uint8Array(await (await fetch(fileUrl ?? '')).arrayBuffer());
const isQueueEmpty = async ({ dialogId }: SendTarget) =>
  (await pendingOutboxMessages(dialogId)).length === 0;

test.each([createDirect, createGroup])(
  'the server learns nothing of a file in a private conversation',
  async (create) => {
    const target = await create(ada, bea);
    expect(await send(target, { replyToMessageId: 3 })).toBe(true);
    await expect.poll(() => shown(target)).toMatchObject([{ _status: 'sent', _uploadProgress: 1 }]);
    await expect.poll(() => isQueueEmpty(target)).toBe(true);

    await actAs(bea);
    const [message] = await stored(target);
    if (message === undefined) throw new Error('The message did not arrive.');
    // The search covers the whole message as the server returns it and ignores case, so a name,
    // type or caption in whatever field would be found.
    expect(JSON.stringify(message)).not.toMatch(/beach\.jpg|image\/jpeg|the sea/i);
    const { text } = await decryptMessageText(message, bea.userId);
    const keys = parseAttachmentKeyPayload(text);
    // What the server may not see has to come out of the decrypted text instead: caption, name,
    // type, media details and the message replied to.
    expect(keys).toMatchObject({
      cap: 'the sea',
      meta: { mime: 'image/jpeg', name: 'beach.jpg', media: { w: 4 }, replyToMessageId: 3 },
    });
    const ciphertext = await bytesOf(message);
    expect(new TextDecoder().decode(ciphertext)).not.toContain('photo');
    const bytes = await decryptAttachment(ciphertext, keys);
    expect(new TextDecoder().decode(bytes)).toBe('the bytes of a photo');
  },
);

test('a file in a channel travels as it is', async () => {
  const target = await createChannel(ada, bea);
  expect(await send(target)).toBe(true);
  await expect.poll(() => shown(target)).toMatchObject([{ _status: 'sent' }]);
  // Nothing is decrypted here: caption, name and size are plain fields of the message, and the
  // media details are its payload as JSON.
  const [message] = await stored(target);
  expect(message).toMatchObject({
    content: 'the sea',
    fileName: 'beach.jpg',
    fileSize: photo.size,
    payload: '{"w":4}',
  });
});

test('a cancelled upload leaves nothing behind, on either side', async () => {
  const target = await createDirect(ada, bea);
  const path = `/api/chat/dialogs/${target.dialogId}/upload`;
  // The operation id is looked up when the cancel runs, since each round shows a new row with an
  // id of its own.
  const cancelInList = () => cancelUpload(target.dialogId, shown(target)[0]?.operationId ?? '');
  const controller = new AbortController();
  for (const cancel of [cancelInList, () => controller.abort()]) {
    // The delay keeps the request open after its bytes have gone out. The cancel thus comes at
    // progress 1 but before the answer, the latest moment at which the upload itself can still be
    // stopped.
    await controlServer({ fault: { path, times: 1, kind: 'delay', ms: 200 } });
    const sent = send(target, { signal: controller.signal });
    await expect.poll(() => shown(target)[0]?._uploadProgress).toBe(1);
    // The list needs an entry in the cache to be marked as invalidated. Setting it anew also
    // clears the mark of the round before, so the second round has to earn its own.
    queryClient.setQueryData(queryKeys.dialogs, []);
    cancel();
    expect(await sent).toBe(false);
    expect([shown(target), uploadRetryRequests.size, notices]).toEqual([[], 0, []]);
    expect(queryClient.getQueryState(queryKeys.dialogs)?.isInvalidated).toBe(true);
  }
  // The second round has aborted this controller for good, so this send ends before it makes a
  // row.
  expect(await send(target, { signal: controller.signal })).toBe(false);
  expect(await stored(target)).toEqual([]);
});

test.each([
  [413, 'This file is too large. Choose a lower video quality and try again.'],
  [500, 'The disk is full.'],
])('an upload refused with %i is explained once, and can be tried again', async (status, text) => {
  const target = await createGroup(ada, bea);
  const path = `/api/chat/dialogs/${target.dialogId}/upload`;
  // The server gives the same words in both cases. For 413 the app puts its own text in their
  // place; 500 has no text of its own, so the server's words reach the user.
  const error = 'The disk is full.';
  await controlServer({ fault: { path, times: 1, kind: 'refuse', status, error } });
  const onError = vi.fn();
  expect(await send(target, { onError })).toBe(false);
  expect(onError).toHaveBeenCalledExactlyOnceWith(text);
  expect(notices).toHaveLength(1);
  expect(shown(target)).toMatchObject([{ _status: 'failed' }]);

  const retry = () => retryUpload(target.dialogId, shown(target)[0]?.operationId ?? '');
  // A retry that cannot even begin keeps the file for the next one.
  queryClient.setQueryData(['e2ee', 'dialog-security', target.dialogId], { level: 'off' });
  await retry();
  expect(shown(target)).toMatchObject([{ _status: 'failed', fileName: 'beach.jpg' }]);
  // The level put into the cache made the last retry fail. Without it the next retry asks the
  // server again and goes through with the file that was kept, as one message and not two.
  queryClient.clear();
  await retry();
  await expect.poll(() => shown(target)).toMatchObject([{ _status: 'sent' }]);
  expect(await stored(target)).toHaveLength(1);
});

/** The browser gives no room for files. */
function fillDisk(): void {
  // The real put is taken before the spy replaces it, because writes to other stores still have to
  // work. Only 'pieces' is full. The replacement is a function and not an arrow, as it needs the
  // store as its this.
  const { put } = IDBObjectStore.prototype;
  vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(function (
    this: IDBObjectStore,
    row,
    key,
  ) {
    if (this.name !== 'pieces') return put.call(this, row, key);
    throw new DOMException('The disk is full', 'QuotaExceededError');
  });
}

test('a file that the device has no room for says so while it waits, and leaves with the connection', async () => {
  const target = await createDirect(ada, bea);
  fillDisk();
  disconnect();
  // A full device is no failure: the send still counts as waiting, with the file held by the page
  // alone. That is why the page has to report itself busy until the file has left.
  expect(await send(target)).toBe(true);
  expect(notices).toEqual([
    'Keep Osmire open until this file is sent: This device has no room left to store it.',
  ]);
  expect(isBusy()).toBe(true);
  await connect();
  await expect.poll(() => stored(target)).toHaveLength(1);
  await expect.poll(isBusy).toBe(false);
});

test('words wait beside the draft while their photo is only in this page, until it is sent or taken back', async () => {
  bindDraftAccount(ada.userId, () => undefined);
  const target = await createDirect(ada, bea);
  const words = async () => (await loadLeavingTexts(ada.userId)).map(({ text }) => text);
  const path = `/api/chat/dialogs/${target.dialogId}/upload`;
  // Three refusals, one for each first attempt below: the lake, the sea and the shore all fail and
  // stay as rows. The retry further down is the fourth request and gets through.
  await controlServer({ fault: { path, times: 3, kind: 'refuse', status: 500 } });
  // They would come back to the field although the next page has them with the photo.
  await send(target, { caption: 'the lake' });
  await expect.poll(words).toEqual([]);
  // The first photo was stored on the device with its caption. From here on photos cannot be
  // stored, so their captions have to be kept as texts.
  fillDisk();
  await send(target);
  await expect.poll(words).toEqual(['the sea']);
  await send(target, { caption: 'the shore' });
  await expect.poll(words).toEqual(['the sea', 'the shore']);

  // The row of the lake still stands first, so it is skipped: the sea is second and the shore
  // third.
  const [, second, third] = shown(target).map(({ operationId }) => operationId ?? '');
  await retryUpload(target.dialogId, second ?? '');
  await expect.poll(words).toEqual(['the shore']);
  cancelUpload(target.dialogId, third ?? '');
  await expect.poll(words).toEqual([]);
});

test('a retry that is cancelled before it begins sends nothing', async () => {
  const target = await createDirect(ada, bea);
  const path = `/api/chat/dialogs/${target.dialogId}/upload`;
  await controlServer({ fault: { path, times: 1, kind: 'refuse', status: 500 } });
  expect(await send(target)).toBe(false);
  const operationId = shown(target)[0]?.operationId ?? '';
  // This is not awaited on purpose. The retry runs to its first await, and the cancel follows in
  // the same turn, before any answer could be handled.
  const retried = retryUpload(target.dialogId, operationId);
  cancelUpload(target.dialogId, operationId);
  await retried;
  expect([shown(target), uploadRetryRequests.size]).toEqual([[], 0]);
  expect(await stored(target)).toEqual([]);
});

test('what is queued is never uploaded a second time', async () => {
  const target = await createDirect(ada, bea);
  // The server handles the request, but its answer never gets here, so the sender cannot tell
  // whether the message exists. Repeating it must still end in one stored message under the same
  // operation id.
  await loseNextAnswer();
  expect(await send(target)).toBe(true);
  const operationId = shown(target)[0]?.operationId ?? '';
  await retryUpload(target.dialogId, operationId);
  await expect.poll(() => shown(target)).toMatchObject([{ _status: 'sent', operationId }]);
  await expect.poll(() => isQueueEmpty(target)).toBe(true);
  expect(await stored(target)).toHaveLength(1);
  // Once sent, neither a held file nor an outbox item is left for this id, so the retry ends in
  // the notice.
  await retryUpload(target.dialogId, operationId);
  expect(notices).toEqual(['Retry unavailable: Choose the attachment again to resend it.']);
  // That path also takes the optimistic row away, but a message that was sent has to stay.
  expect(shown(target)).toHaveLength(1);
});

test('what is left of a photo whose page was closed goes once its person knows', async () => {
  const target = await createDirect(ada, bea);
  const { dialogId } = target;
  const { user } = useAuthStore.getState();
  if (user === null) throw new Error('Nobody is signed in.');
  // This row has no file in the registry and no item in the outbox, as after a reload when nothing
  // was stored.
  const lost = createLocalMessage(user, 'lost', { dialogId, type: 'image', _status: 'failed' });
  useMessageStore.getState().addOptimistic(dialogId, lost);
  await retryUpload(dialogId, 'lost');
  expect(notices).toEqual(['Retry unavailable: Choose the attachment again to resend it.']);
  expect(shown(target)).toEqual([]);
});

test('no file leaves for a peer who is not known, without own keys, or beyond the limit', async () => {
  const megabyte = new Blob([new Uint8Array(1_048_576)]);
  // 201 references to one megabyte make a film just one MiB over the limit, without filling 201
  // different buffers.
  const film = new Blob(Array.from({ length: 201 }, () => megabyte));
  const target = await createDirect(ada, bea);
  const inGroup = await createGroup(ada, bea);
  // The order counts: the last case locks the keys and nothing unlocks them, so a case after it
  // would fail for that reason instead of its own.
  const cases: [SendTarget, Partial<AttachmentUploadRequest>, string][] = [
    [
      { ...target, peerUserId: null },
      {},
      'Conversation not ready. Reopen this chat and try again.',
    ],
    [target, { data: film }, 'This file is larger than 200 MB. Choose a smaller one.'],
    [target, { fileName: 'a\nb' }, 'Attachment name is malformed'],
    [inGroup, {}, 'Unlock your keys in Settings → Security to send media.'],
  ];
  for (const [to, fields, text] of cases) {
    if (to === inGroup) useE2eeStore.getState().setLocked(null, true);
    const onError = vi.fn();
    expect(await send(to, { ...fields, onError })).toBe(false);
    expect(onError).toHaveBeenCalledExactlyOnceWith(text);
    // The first three cases share one conversation and their failed rows pile up there, so only
    // the newest is looked at. Even a file that is refused at once leaves such a row.
    expect(shown(to).at(-1)?._status).toBe('failed');
  }
  expect(notices).toHaveLength(cases.length);
});
