import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { ChatMessage } from '@/contract/messages';
import type { CurrentUser } from '@/contract/users';
import { healPeerIdentityChange } from '@/crypto/direct/identityChange';
import { useE2eeStore } from '@/crypto/identity/e2eeStore';
import {
  attachmentCaption,
  attachmentMetadata,
  parseAttachmentKeyPayload,
} from '@/crypto/protocol/envelopes/attachment';
import { getMessages } from '@/messaging/api/messages';
import { decryptMessageText } from '@/messaging/decrypt/messageText';
import type { SendTarget } from '@/messaging/send/sealOutgoing';
import { sendTextMessage } from '@/messaging/send/sendText';
import { hasUnsentMessages } from '@/messaging/send/unsentMessages';
import { forgetConversation } from '@/messaging/store/forgetMessages';
import { createLocalMessage } from '@/messaging/store/localMessage';
import { useMessageStore } from '@/messaging/store/messageStore';
import { isBusy } from '@/page/busy';
import { useAuthStore } from '@/session/authStore';
import { vaultStores } from '@/storage/localVault';
import { accountsWithSealedFiles, sealedFileNames } from '@/storage/sealedFiles';
import { createChannel, createDirect, createGroup } from '@/testing/conversations';
import { connect, disconnect, meetPeople, notices, part } from '@/testing/device';
import { withFullDisk } from '@/testing/disk';
import { type OtherTab, openOtherTab } from '@/testing/otherTab';
import { actAs, type Person, publishIdentity } from '@/testing/people';
import { chooseSeed, seededRandom } from '@/testing/random';
import { dumpStorage, storedForm } from '@/testing/storageDump';
import { controlServer } from '@/testing/world';
import { retryUpload, uploadAttachment } from './uploadAttachment';
import { uploadsTo } from './uploadRegistry';
import type { AttachmentUploadRequest } from './uploadRequest';
import { readFileOf, storeFile } from './waitingFiles';

let ada: Person;
let bea: Person;
const tabs: OtherTab[] = [];

beforeEach(async () => {
  [ada, bea] = await meetPeople();
});
afterEach(async () => {
  vi.restoreAllMocks();
  for (const tab of tabs.splice(0)) tab.close();
  await part();
});

const photoOf = (target: SendTarget, caption: string): AttachmentUploadRequest => ({
  ...target,
  data: new File([`the bytes of ${caption}`], `${caption}.jpg`),
  fileName: `${caption}.jpg`,
  mimeType: 'image/jpeg',
  type: 'image',
  caption,
  meta: { w: 4, h: 3, spoiler: true },
  replyToMessageId: 3,
});
const send = (target: SendTarget, caption: string) => uploadAttachment(photoOf(target, caption));

const rows = ({ dialogId }: SendTarget) =>
  useMessageStore.getState().byDialog[dialogId]?.items ?? [];
const shown = (target: SendTarget) =>
  rows(target).map(({ _captionPlain, _status }) => `${_captionPlain} ${_status}`);
const stored = async ({ dialogId }: SendTarget) => (await getMessages(dialogId)).messages;
const uploads = ({ dialogId }: SendTarget) => `/api/chat/dialogs/${dialogId}/upload`;

async function captionOf(message: ChatMessage, reader: Person): Promise<string> {
  if (!message.e2eeEncrypted) return message.content;
  const { text } = await decryptMessageText(message, reader.userId);
  return message.fileUrl ? attachmentCaption(parseAttachmentKeyPayload(text)) : text;
}

async function readAs(reader: Person, target: SendTarget): Promise<string[]> {
  await actAs(reader);
  const captions: string[] = [];
  for (const message of await stored(target)) captions.push(await captionOf(message, reader));
  return captions;
}

/** Another page of Ada, as it is after a reload. */
async function openApp() {
  const tab = openOtherTab();
  tabs.push(tab);
  const [
    device,
    { setSocketToken },
    { resolveKeyState },
    uploading,
    registry,
    { takeUpFiles },
    { useMessageStore },
  ] = await Promise.all([
    tab.load<typeof import('@/testing/device')>('/src/testing/device.ts'),
    tab.load<typeof import('@/api/socket')>('/src/api/socket.ts'),
    tab.load<typeof import('@/crypto/identity/keyService')>('/src/crypto/identity/keyService.ts'),
    tab.load<typeof import('./uploadAttachment')>('/src/messaging/uploads/uploadAttachment.ts'),
    tab.load<typeof import('./uploadRegistry')>('/src/messaging/uploads/uploadRegistry.ts'),
    tab.load<typeof import('./takeUpFiles')>('/src/messaging/uploads/takeUpFiles.ts'),
    tab.load<typeof import('@/messaging/store/messageStore')>(
      '/src/messaging/store/messageStore.ts',
    ),
  ]);
  device.signIn({ id: ada.userId, username: ada.username } as CurrentUser);
  await resolveKeyState(ada.userId);
  return {
    ...device,
    setSocketToken,
    send: (target: SendTarget, caption: string, after?: Promise<void>) =>
      uploading.uploadAttachment({ ...photoOf(target, caption), after }),
    retry: uploading.retryUpload,
    cancel: registry.cancelUpload,
    takeUpFiles,
    rows: ({ dialogId }: SendTarget) => useMessageStore.getState().byDialog[dialogId]?.items ?? [],
    close: tab.close,
  };
}

/** Lets no file out until the returned function is called. */
function holdUploads(): () => void {
  const { send } = XMLHttpRequest.prototype;
  const held: (() => void)[] = [];
  vi.spyOn(XMLHttpRequest.prototype, 'send').mockImplementation(function (
    this: XMLHttpRequest,
    body,
  ) {
    held.push(() => send.call(this, body));
  });
  return () => {
    vi.restoreAllMocks();
    for (const go of held) go();
  };
}

/** Else this page would be one more tab, which goes on with what the others leave. */
function leaveHere(): void {
  disconnect();
  useAuthStore.setState({ user: null });
}

test.each([
  ['direct conversation', createDirect],
  ['group', createGroup],
  ['channel', createChannel],
])(
  'files sent to a %s without a connection leave with the next one, in their order, and no text waits for them',
  async (_, create) => {
    const target = await create(ada, bea);
    disconnect();
    const sent = ['one', 'two', 'three'].map((caption) => send(target, caption));
    expect(shown(target)).toEqual(['one sending', 'two sending', 'three sending']);
    // Whoever has sent them need not look on.
    expect(await Promise.all(sent)).toEqual([true, true, true]);
    expect(await hasUnsentMessages(ada.userId)).toBe(true);

    const release = holdUploads();
    await connect();
    expect(await sendTextMessage({ ...target, text: 'hello' })).toBe(true);
    await expect.poll(() => stored(target)).toHaveLength(1);
    release();
    await expect.poll(() => stored(target), { timeout: 15_000 }).toHaveLength(4);
    expect(notices).toEqual([]);
    await expect.poll(() => sealedFileNames(ada.userId)).toEqual([]);
    const captions = await readAs(bea, target);
    expect(captions.slice(1)).toEqual(['one', 'two', 'three']);
  },
);

test('what a closed page has left is sealed on the device, and leaves from the next page with all that was chosen', async () => {
  const target = await createDirect(ada, bea);
  leaveHere();
  const before = await openApp();
  // It has no connection, and must not get one by sending.
  before.setSocketToken('nobody');
  for (const caption of ['one', 'two', 'three']) {
    expect(await before.send(target, caption)).toBe(true);
  }
  before.cancel(target.dialogId, before.rows(target)[1]?.operationId ?? '');
  await expect.poll(() => sealedFileNames(ada.userId)).toHaveLength(2);
  before.close();
  expect(await dumpStorage()).not.toContain(storedForm('the bytes of'));

  const after = await openApp();
  void after.connect();
  await expect.poll(() => after.rows(target)).toHaveLength(2);
  expect(after.rows(target)[0]).toMatchObject({
    fileName: 'one.jpg',
    _captionPlain: 'one',
    payload: '{"w":4,"h":3,"spoiler":true}',
  });
  await expect.poll(() => after.rows(target)[0]?._localPreviewUrl).toMatch(/^blob:/);
  await expect.poll(() => stored(target)).toHaveLength(2);
  await expect.poll(() => sealedFileNames(ada.userId)).toEqual([]);
  expect(await readAs(bea, target)).toEqual(['one', 'three']);
  const { text } = await decryptMessageText((await stored(target))[0] as ChatMessage, bea.userId);
  const media = { w: 4, h: 3, spoiler: true };
  expect(attachmentMetadata(parseAttachmentKeyPayload(text))).toMatchObject({
    media,
    replyToMessageId: 3,
  });
});

test('what waits is sealed for the keys that its reader has when it leaves', async () => {
  const target = await createDirect(ada, bea);
  await sendTextMessage({ ...target, text: 'hello' });
  await expect.poll(() => stored(target)).toHaveLength(1);
  disconnect();
  await send(target, 'one');
  await actAs(bea);
  const renewed = { ...bea, ...(await publishIdentity(bea.userId, 100)) };
  await actAs(ada);
  const approval = { approval: 'user-confirmed' as const };
  await healPeerIdentityChange(ada.identity, ada.userId, bea.userId, 'Bea', approval);
  await connect();
  await expect.poll(() => stored(target)).toHaveLength(2);
  disconnect();
  expect((await readAs(renewed, target)).at(-1)).toBe('one');
});

test.each(['before', 'while'])(
  'what is heard of new keys from another device %s a waiting file leaves holds it until they are here',
  async (moment) => {
    const target = await createDirect(ada, bea);
    disconnect();
    await send(target, 'one');
    const keys = useE2eeStore.getState();
    if (moment === 'before') keys.setLocked(null, true);
    const path = `/api/e2ee/dialogs/${target.dialogId}/security`;
    await controlServer({ fault: { path, kind: 'delay', ms: 300, times: 1 } });
    await connect();
    await new Promise((resolve) => setTimeout(resolve, 100));
    keys.setLocked(null, true);
    await new Promise((resolve) => setTimeout(resolve, 500));
    expect([shown(target), notices]).toEqual([['one sending'], []]);
    useE2eeStore.setState(keys);
    await expect.poll(() => stored(target)).toHaveLength(1);
  },
);

test('a photo that is gone from its folder by the time of sending arrives as it was', async () => {
  const target = await createChannel(ada, bea);
  const photo = photoOf(target, 'one');
  disconnect();
  await uploadAttachment(photo);
  const gone = new DOMException('', 'NotReadableError');
  vi.spyOn(photo.data, 'slice').mockReturnValue({
    arrayBuffer: () => Promise.reject(gone),
  } as unknown as Blob);
  await connect();
  await expect.poll(() => stored(target)).toHaveLength(1);
  const [message] = await stored(target);
  expect(await (await fetch(message?.fileUrl ?? '')).text()).toBe('the bytes of one');
});

test('files whose key could not be read for a moment are not taken for damaged', async () => {
  const target = await createChannel(ada, bea);
  disconnect();
  await send(target, 'one');
  const tab = openOtherTab();
  tabs.push(tab);
  const { readWaitingFiles } = await tab.load<typeof import('./waitingFiles')>(
    '/src/messaging/uploads/waitingFiles.ts',
  );
  const store = tab.window.IDBObjectStore.prototype;
  const { get } = store;
  store.get = function (key) {
    if (this.name === vaultStores.localVaultKeys) throw new Error('The disk is busy');
    return get.call(this, key);
  };
  await expect(readWaitingFiles(ada.userId)).rejects.toThrow('The disk is busy');
  store.get = get;
  expect(await readWaitingFiles(ada.userId)).toHaveLength(1);
});

test('a new page leaves alone what another one is still storing', async () => {
  let goOn = () => {};
  const pause = new Promise<void>((resolve) => {
    goOn = resolve;
  });
  const film = new File([new Uint8Array(5_000_000)], 'film.mp4');
  film.slice = (start, end) => {
    const part = Blob.prototype.slice.call(film, start, end);
    if (start) part.arrayBuffer = () => pause.then(() => new Response(part).arrayBuffer());
    return part;
  };
  const file = { ...photoOf(await createChannel(ada, bea), 'film'), data: film };
  const row = createLocalMessage({ id: ada.userId } as CurrentUser, 'film', file);
  const storing = storeFile(file, row, new AbortController().signal);
  await expect.poll(() => sealedFileNames(ada.userId)).toHaveLength(1);
  const tab = openOtherTab();
  tabs.push(tab);
  const { readWaitingFiles } = await tab.load<typeof import('./waitingFiles')>(
    '/src/messaging/uploads/waitingFiles.ts',
  );
  expect(await readWaitingFiles(ada.userId)).toEqual([]);
  // The other page looks for its last part, and hears only then that nobody is at it any more.
  const { locks } = tab.window.navigator;
  const request = locks.request.bind(locks) as (...args: unknown[]) => Promise<unknown>;
  Object.assign(locks, {
    request: async (...args: unknown[]) => {
      goOn();
      await storing;
      return request(...args);
    },
  });
  expect(await readWaitingFiles(ada.userId)).toHaveLength(1);
  expect((await readFileOf(row, '')).size).toBe(film.size);
});

test.each([0, 1])(
  'closing the page asks for as long as a file is in it alone, though the server refuses it %i times',
  async (times) => {
    const isAsked = () => !dispatchEvent(new Event('beforeunload', { cancelable: true }));
    const target = await createChannel(ada, bea);
    if (times > 0) {
      await controlServer({ fault: { path: uploads(target), times, kind: 'refuse', status: 403 } });
    }
    expect(await withFullDisk(() => send(target, 'one'))).toBe(false);
    expect([shown(target), isAsked(), isBusy()]).toEqual([['one failed'], true, true]);
    await retryUpload(target.dialogId, rows(target)[0]?.operationId ?? '');
    await expect.poll(() => stored(target)).toHaveLength(1);
    expect([isAsked(), isBusy()]).toEqual([false, false]);
  },
);

test('what waits goes first, though the clock was ahead when it was sent', async () => {
  const target = await createChannel(ada, bea);
  disconnect();
  const now = vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 86_400_000);
  expect(await send(target, 'one')).toBe(true);
  now.mockRestore();
  leaveHere();
  const next = await openApp();
  await next.takeUpFiles();
  expect(await next.send(target, 'two')).toBe(true);
  next.close();

  const last = await openApp();
  await last.connect();
  await expect.poll(() => stored(target)).toHaveLength(2);
  expect(await readAs(bea, target)).toEqual(['one', 'two']);
});

test('two tabs never send the same file; the second goes on when the first is closed in the middle', async () => {
  const target = await createGroup(ada, bea);
  const [first, second] = [await openApp(), await openApp()];
  await Promise.all([first.connect(), second.connect()]);
  await controlServer({ fault: { path: uploads(target), times: 1, kind: 'delay', ms: 8000 } });
  void first.send(target, 'film');
  await expect.poll(() => second.rows(target)).toMatchObject([{ _status: 'sending' }]);
  await new Promise((resolve) => setTimeout(resolve, 300));
  expect(await stored(target)).toEqual([]);
  first.close();
  await expect.poll(() => stored(target)).toHaveLength(1);
  await expect.poll(() => second.rows(target)).toMatchObject([{ _status: 'sent' }]);
  expect(await readAs(bea, target)).toEqual(['film']);
});

test('files whose turn has not come when their page is killed leave from another tab, in their order', async () => {
  const target = await createGroup(ada, bea);
  const [killed, other] = [await openApp(), await openApp()];
  await Promise.all([killed.connect(), other.connect()]);
  await controlServer({ fault: { path: uploads(target), times: 1, kind: 'delay', ms: 8000 } });
  const captions = ['one', 'two', 'three', 'four', 'five'];
  let before: Promise<void> | undefined;
  for (const caption of captions) {
    before = killed.send(target, caption, before).then(() => undefined);
  }
  await expect.poll(() => other.rows(target), { timeout: 5000 }).toHaveLength(5);
  // Its person sees one after the other.
  expect(killed.rows(target)).toHaveLength(1);
  expect(await stored(target)).toEqual([]);
  killed.close();
  await expect.poll(() => stored(target)).toHaveLength(5);
  expect(await readAs(bea, target)).toEqual(captions);
  await expect.poll(() => sealedFileNames(ada.userId)).toEqual([]);
});

test('what is taken back in one tab leaves the other, which was sending it', async () => {
  const target = await createGroup(ada, bea);
  const other = await openApp();
  await other.connect();
  await controlServer({ fault: { path: uploads(target), times: 1, kind: 'delay', ms: 5000 } });
  const sent = send(target, 'film');
  await expect.poll(() => other.rows(target)).toHaveLength(1);
  other.cancel(target.dialogId, rows(target)[0]?.operationId ?? '');
  expect(await sent).toBe(false);
  expect([rows(target), other.rows(target)]).toEqual([[], []]);
  await expect.poll(() => sealedFileNames(ada.userId)).toEqual([]);
  expect(await stored(target)).toEqual([]);
});

test('what the server refuses waits for its author, also on the next page', async () => {
  const target = await createDirect(ada, bea);
  const before = await openApp();
  await before.connect();
  await controlServer({ fault: { path: uploads(target), times: 1, kind: 'refuse', status: 403 } });
  expect(await before.send(target, 'one')).toBe(false);
  before.close();

  const after = await openApp();
  await after.connect();
  await expect.poll(() => after.rows(target)).toMatchObject([{ _status: 'failed' }]);
  expect(await stored(target)).toEqual([]);
  const operationId = after.rows(target)[0]?.operationId ?? '';
  await Promise.all([
    after.retry(target.dialogId, operationId),
    after.retry(target.dialogId, operationId),
  ]);
  await expect.poll(() => stored(target)).toHaveLength(1);
  await expect.poll(() => after.rows(target)).toMatchObject([{ _status: 'sent', operationId }]);
});

test('a file waits for what encrypts it, where the line breaks before that is loaded', async () => {
  const target = await createDirect(ada, bea);
  class LostWorker extends Worker {
    constructor(url: string | URL, options?: WorkerOptions) {
      const isSealing = String(url).includes('sealFile');
      if (isSealing) disconnect();
      super(isSealing ? '/gone.js' : url, options);
    }
  }
  vi.stubGlobal('Worker', LostWorker);
  expect(await send(target, 'one')).toBe(true);
  expect(shown(target)).toEqual(['one sending']);
  vi.unstubAllGlobals();
  await connect();
  await expect.poll(() => shown(target)).toEqual(['one sent']);
  expect(notices).toEqual([]);
});

test('a line that breaks after the server has the file makes no second message', async () => {
  const target = await createDirect(ada, bea);
  const path = uploads(target);
  await controlServer({ fault: { path, times: 2, kind: 'lose-answer' } });
  await controlServer({ fault: { path, times: 1, kind: 'refuse', status: 502 } });
  expect(await send(target, 'one')).toBe(true);
  await expect.poll(() => stored(target)).toHaveLength(1);
  await expect.poll(() => shown(target)).toEqual(['one sent']);
  expect(notices).toEqual([]);
});

test('a deleted conversation takes along what waits in it', async () => {
  const target = await createGroup(ada, bea);
  disconnect();
  await send(target, 'one');
  await forgetConversation(ada.userId, target.dialogId);
  expect(uploadsTo(target.dialogId)).toEqual([]);
  await expect.poll(accountsWithSealedFiles).toEqual([]);
});

const seed = chooseSeed();

test(`files arrive once and in their order, whenever lines break and pages close (VITE_SEED=${seed})`, {
  timeout: 180_000,
}, async () => {
  const random = seededRandom(seed);
  const wait = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));
  const target = await createGroup(ada, bea);
  leaveHere();
  const sent: string[] = [];
  let count = 0;
  for (let page = 0; page < 6; page += 1) {
    const app = await openApp();
    void app.connect();
    for (let i = 0; i < 3; i += 1) {
      count += 1;
      const caption = String(count);
      void app.send(target, caption).then((isSent) => isSent && sent.push(caption));
      if (random() < 0.3) await controlServer({ dropSockets: true });
      if (random() < 0.3) {
        await controlServer({ fault: { path: uploads(target), times: 1, kind: 'lose-answer' } });
      }
      await wait(random() * 150);
    }
    await wait(random() * 300);
    app.close();
  }
  await controlServer({ clear: true });
  const last = await openApp();
  await last.connect();
  await expect.poll(() => sealedFileNames(ada.userId), { timeout: 60_000 }).toEqual([]);
  await expect.poll(() => last.pendingOutboxMessages(target.dialogId)).toEqual([]);
  const captions = await readAs(bea, target);
  expect(captions).toEqual([...new Set(captions)].sort((a, b) => Number(a) - Number(b)));
  expect(captions).toEqual(expect.arrayContaining(sent));
  expect(sent.length).toBeGreaterThan(5);
});
