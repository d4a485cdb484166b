import { afterEach, beforeEach, expect, test } from 'vitest';
import type { ChatMessage } from '@/contract/messages';
import type { CurrentUser } from '@/contract/users';
import { getMessages } from '@/messaging/api/messages';
import { readMessage } from '@/messaging/decrypt/messageText';
import { loadLeavingTexts } from '@/messaging/drafts/draftRecords';
import { createDirect, createGroup } from '@/testing/conversations';
import { disconnect, meetPeople, part } from '@/testing/device';
import { openOtherTab } from '@/testing/otherTab';
import { actAs, type Person } from '@/testing/people';
import type { SendTarget } from './sealOutgoing';

let ada: Person;
let bea: Person;

beforeEach(async () => {
  [ada, bea] = await meetPeople();
  disconnect();
});
afterEach(part);

/** A page of its own, which has no network until it connects. */
async function openApp() {
  const tab = openOtherTab();
  const [
    device,
    { resolveKeyState },
    { startSending, giveBack },
    { useUnsavedTexts },
    { sendTextMessage },
    { useChatUiStore },
    { useMessageStore },
    { cancelUpload },
  ] = await Promise.all([
    tab.load<typeof import('@/testing/device')>('/src/testing/device.ts'),
    tab.load<typeof import('@/crypto/identity/keyService')>('/src/crypto/identity/keyService.ts'),
    tab.load<typeof import('@/messaging/drafts/unsentText')>('/src/messaging/drafts/unsentText.ts'),
    tab.load<typeof import('@/messaging/drafts/unsavedTexts')>(
      '/src/messaging/drafts/unsavedTexts.ts',
    ),
    tab.load<typeof import('./sendText')>('/src/messaging/send/sendText.ts'),
    tab.load<typeof import('@/messaging/drafts/chatUiStore')>(
      '/src/messaging/drafts/chatUiStore.ts',
    ),
    tab.load<typeof import('@/messaging/store/messageStore')>(
      '/src/messaging/store/messageStore.ts',
    ),
    tab.load<typeof import('@/messaging/uploads/uploadRegistry')>(
      '/src/messaging/uploads/uploadRegistry.ts',
    ),
    tab.load('/src/app/features.ts'),
  ]);
  const request = tab.window.fetch.bind(tab.window);
  const rowsOf = ({ dialogId }: SendTarget): readonly ChatMessage[] =>
    useMessageStore.getState().byDialog[dialogId]?.items ?? [];
  const user = { id: ada.userId, username: ada.username } as CurrentUser;
  // The own keys would be asked for several times before those of the device have to do.
  tab.window.fetch = async (url, options) => {
    if (/chat|groups|prekeys/.test(String(url))) throw new TypeError('No network');
    return request(url, options);
  };
  device.signIn(user);
  await resolveKeyState(user.id);
  return {
    /** As the message field does. */
    async write(target: SendTarget, text: string, replyToMessageId?: number) {
      const { dialogId, dialogType, peerUserId } = target;
      const sentTo = { dialogType, peerUserId, replyToMessageId };
      const operationId = startSending(dialogId, text, sentTo);
      const options = { operationId, replyToMessageId, waitsForConnection: true };
      const isSent = await sendTextMessage({ ...target, ...options, text });
      if (!isSent) giveBack(operationId);
    },
    shown: (target: SendTarget) =>
      rowsOf(target).map(({ _plaintext = '', _status }) => `${_status}: ${_plaintext}`),
    takeBack(target: SendTarget, text: string) {
      const row = rowsOf(target).find(({ _plaintext }) => _plaintext?.includes(text));
      cancelUpload(target.dialogId, row?._tempId ?? '');
    },
    /** How many texts this page sends as soon as it can. */
    count: () => Object.keys(useUnsavedTexts.getState()).length,
    field: ({ dialogId }: SendTarget) => useChatUiStore.getState().getDraft(dialogId),
    async connect(answer?: typeof fetch) {
      tab.window.fetch = answer ?? request;
      await device.connect();
    },
    request,
    close: tab.close,
  };
}

const stored = async () => (await loadLeavingTexts(ada.userId)).map(({ text }) => text);

const arrived = async ({ dialogId }: SendTarget) => (await getMessages(dialogId)).messages.length;

async function readByBea({ dialogId }: SendTarget): Promise<string[]> {
  await actAs(bea);
  const { messages } = await getMessages(dialogId);
  const lines = messages.map(async (message) => {
    const { text, privatePayload } = await readMessage(message, bea.userId);
    const answered = privatePayload?.replyToMessageId ?? message.replyTo?.id;
    return answered === undefined ? text : `${text} (to ${answered})`;
  });
  return Promise.all(lines);
}

test.each([
  ['somebody for the first time', createDirect],
  ['a group', createGroup],
])('what was written to %s without a connection leaves with the next page', async (_, create) => {
  const target = await create(ada, bea);
  const first = await openApp();
  void first.write(target, 'one');
  void first.write(target, 'two', 5);
  void first.write(target, 'three');
  await expect.poll(stored).toEqual(['one', 'two', 'three']);
  first.close();
  const next = await openApp();
  await expect.poll(() => next.shown(target)).toHaveLength(3);
  expect(next.shown(target)[1]).toMatch(/^sending: .*"two".*5/);
  void next.write(target, 'four');
  await next.connect();
  await expect.poll(() => arrived(target)).toBe(4);
  next.close();
  expect(await readByBea(target)).toEqual(['one', 'two (to 5)', 'three', 'four']);
});

test('two tabs leave their texts to a third one, which sends each once and as they were written', async () => {
  const target = await createGroup(ada, bea);
  const [first, second, third] = [await openApp(), await openApp(), await openApp()];
  for (const [i, text] of ['one', 'two', 'three', 'four', 'five'].entries()) {
    void [first, second, third][i % 3]?.write(target, text);
    await expect.poll(stored).toContain(text);
  }
  second.close();
  first.close();
  await expect.poll(third.count).toBe(5);
  await third.connect();
  await expect.poll(() => arrived(target)).toBe(5);
  third.close();
  expect(await readByBea(target)).toEqual(['one', 'two', 'three', 'four', 'five']);
});

test('a text that its author has taken back never leaves, in this page or the next', async () => {
  const target = await createGroup(ada, bea);
  const first = await openApp();
  for (const text of ['no', 'neither', 'yes']) void first.write(target, text);
  await expect.poll(stored).toHaveLength(3);
  first.takeBack(target, 'no');
  await expect.poll(stored).toEqual(['neither', 'yes']);
  first.close();
  const next = await openApp();
  await expect.poll(() => next.shown(target)).toHaveLength(2);
  next.takeBack(target, 'neither');
  await next.connect();
  await expect.poll(() => arrived(target)).toBe(1);
  await expect.poll(stored).toEqual([]);
  next.close();
  expect(await readByBea(target)).toEqual(['yes']);
});

test('what was written for a group does not leave in the clear where the server calls it a channel', async () => {
  const target = await createGroup(ada, bea);
  const first = await openApp();
  void first.write(target, 'secret');
  await expect.poll(stored).toEqual(['secret']);
  first.close();
  const next = await openApp();
  await next.connect(async (url, options) =>
    String(url).includes(`/dialogs/${target.dialogId}/security`)
      ? Response.json({ level: 'off' })
      : next.request(url, options),
  );
  await expect.poll(() => next.field(target)).toBe('secret');
  expect(next.shown(target)).toEqual([]);
  next.close();
  expect((await getMessages(target.dialogId)).messages).toEqual([]);
});
