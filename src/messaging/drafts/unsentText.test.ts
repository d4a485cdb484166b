import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { CurrentUser } from '@/contract/users';
import type { Leaving } from '@/session/accounts';
import { createChannel, createTestChannel } from '@/testing/conversations';
import { disconnect, meetPeople, part } from '@/testing/device';
import { type OtherTab, openOtherTab } from '@/testing/otherTab';
import type { Person } from '@/testing/people';
import { chooseSeed, seededRandom } from '@/testing/random';
import { useChatUiStore } from './chatUiStore';
import { loadComposerDrafts, loadLeavingTexts } from './draftRecords';
import { addEarlierText, giveBack, startSending } from './unsentText';

let ada: Person;
let bea: Person;
let dialogId = 0;
beforeEach(async () => {
  [ada, bea] = await meetPeople();
  ({ dialogId } = await createChannel(ada, bea));
});
afterEach(part);

const typed = () => useChatUiStore.getState().getDraft(dialogId);
const type = (text: string) => useChatUiStore.getState().setDraft(dialogId, text);
const leaveField = (text: string) => startSending(dialogId, text, { dialogType: 'channel' });

test('texts that fail come back in the order in which they were written', () => {
  const waiting = ['one', 'two', 'three'].map(leaveField);
  type('new');
  expect(waiting.map(giveBack)).toEqual([false, false, false]);
  expect(typed()).toBe('one\ntwo\nthree\nnew');
});

test('a text that comes back stands alone when nothing was typed since', () => {
  const [one, two] = [leaveField('one'), leaveField('two')];
  expect(giveBack(one)).toBe(true);
  expect(typed()).toBe('one');
  type('only one');
  expect(giveBack(two)).toBe(false);
  expect(typed()).toBe('two\nonly one');
});

test('a draft that is found late joins what is typed, and not what is on its way', () => {
  leaveField('sent');
  addEarlierText(dialogId, 'from yesterday');
  expect(typed()).toBe('from yesterday');
});

async function openApp(prepare: (window: OtherTab['window']) => void = () => undefined) {
  const tab = openOtherTab();
  prepare(tab.window);
  const [
    device,
    { useChatUiStore },
    { giveBack, startSending },
    { sendTextMessage },
    { expectDrafts },
    { leaveAccount },
    { useAuthStore },
    { keepUnsavedText },
    { hasUnsentMessages },
  ] = await Promise.all([
    tab.load<typeof import('@/testing/device')>('/src/testing/device.ts'),
    tab.load<typeof import('./chatUiStore')>('/src/messaging/drafts/chatUiStore.ts'),
    tab.load<typeof import('./unsentText')>('/src/messaging/drafts/unsentText.ts'),
    tab.load<typeof import('@/messaging/send/sendText')>('/src/messaging/send/sendText.ts'),
    tab.load<typeof import('./composerDrafts')>('/src/messaging/drafts/composerDrafts.ts'),
    tab.load<typeof import('@/session/leaveAccount')>('/src/session/leaveAccount.ts'),
    tab.load<typeof import('@/session/authStore')>('/src/session/authStore.ts'),
    tab.load<typeof import('./unsavedTexts')>('/src/messaging/drafts/unsavedTexts.ts'),
    tab.load<typeof import('@/messaging/send/unsentMessages')>(
      '/src/messaging/send/unsentMessages.ts',
    ),
    tab.load('/src/app/features.ts'),
  ]);
  const signIn = () => device.signIn({ id: ada.userId, username: ada.username } as CurrentUser);
  signIn();
  await expectDrafts();
  const drafts = useChatUiStore.getState();
  return {
    field: (of = dialogId) => drafts.getDraft(of),
    type: (text: string) => drafts.setDraft(dialogId, text),
    leaveField: (text: string) => startSending(dialogId, text, { dialogType: 'channel' }),
    giveBack,
    writeArticle: (text: string) => keepUnsavedText('article', dialogId, text),
    async send(text: string, to = dialogId) {
      const operationId = startSending(to, text, { dialogType: 'channel' });
      await sendTextMessage({ dialogId: to, dialogType: 'channel', operationId, text });
    },
    queued: async () =>
      (await device.pendingOutboxMessages(dialogId)).map(({ content }) => content ?? ''),
    hasUnsent: () => hasUnsentMessages(ada.userId),
    signIn,
    window: tab.window,
    connect: device.connect,
    async leave(why: Leaving) {
      const left = leaveAccount(why);
      useAuthStore.getState().setUnauthenticated();
      await left;
    },
    close: tab.close,
  };
}

/** A page that is closed before leaves nothing of it. */
async function waitUntilStored(...texts: string[]): Promise<void> {
  const stored = async () => [
    ...(await loadComposerDrafts(ada.userId)).values(),
    ...(await loadLeavingTexts(ada.userId)).map(({ text }) => text),
  ];
  await expect.poll(stored).toEqual(expect.arrayContaining(texts));
}

const seed = chooseSeed();

test(`whenever a page closes, each word is either in the field or on its way (VITE_SEED=${seed})`, {
  timeout: 60_000,
}, async () => {
  const random = seededRandom(seed);
  disconnect();
  const written: string[] = [];
  for (let page = 0; page <= 12; page += 1) {
    const app = await openApp();
    const everywhere = async () =>
      [app.field(), ...(await app.queued())].flatMap((text) => text.split('\n')).filter(Boolean);
    await expect.poll(async () => (await everywhere()).sort()).toEqual(written);
    written.push(String.fromCharCode(97 + page));
    const text = `${app.field()}\n${written.at(-1)}`.trim();
    app.type(text);
    void app.send(text);
    await new Promise((resolve) => setTimeout(resolve, random() * 40));
    app.close();
  }
});

test('a page that runs on while it is being closed does not send what it has left to the next one', async () => {
  disconnect();
  const app = await openApp();
  app.type('hello');
  await waitUntilStored('hello');
  const { prototype } = app.window.IDBObjectStore;
  const { put } = prototype;
  const writing = vi.spyOn(prototype, 'put').mockImplementationOnce(function (
    this: IDBObjectStore,
    ...row
  ) {
    app.window.dispatchEvent(new PageTransitionEvent('pagehide'));
    return put.apply(this, row);
  });
  // Other pages are busy, and come late to what it has left.
  await navigator.locks.request(`osmire.closing-drafts.${ada.userId}`, async () => {
    void app.send('hello');
    await expect.poll(() => writing.mock.calls.length).toBeGreaterThan(0);
    await new Promise((resolve) => setTimeout(resolve, 300));
    app.close();
  });
  const next = await openApp();
  const words = async () => [next.field(), ...(await next.queued())].filter(Boolean);
  await expect.poll(words).not.toEqual([]);
  await new Promise((resolve) => setTimeout(resolve, 600));
  expect(await words()).toEqual(['hello']);
  next.close();
});

test('a draft that is sent elsewhere while it is being read does not join what is typed', async () => {
  disconnect();
  const first = await openApp();
  first.type('hello');
  await waitUntilStored('hello');
  let goOn: () => void = () => undefined;
  const isRead = new Promise<void>((resolve) => {
    goOn = resolve;
  });
  const second = await openApp(({ crypto: { subtle } }) => {
    const { decrypt } = subtle;
    vi.spyOn(subtle, 'decrypt').mockImplementation(async (...values) => {
      const { additionalData } = values[0] as AesGcmParams;
      const isDraft = new TextDecoder().decode(additionalData).includes('composer-draft');
      if (isDraft) await isRead;
      return decrypt.apply(subtle, values);
    });
  });
  second.type('next');
  const isTold = new Promise<void>((resolve) => {
    const news = new second.window.BroadcastChannel('osmire-drafts');
    news.onmessage = ({ data }) => data.text === '' && resolve();
  });
  await first.send('hello');
  await isTold;
  goOn();
  await waitUntilStored('next');
  expect([first.field(), second.field()]).toEqual(['next', 'next']);
  first.close();
  second.close();
});

test('a text that one tab sends leaves the fields of the others, which send it once it is closed', async () => {
  disconnect();
  const first = await openApp();
  first.type('hello');
  await waitUntilStored('hello');
  const second = await openApp();
  await expect.poll(() => second.field()).toBe('hello');
  first.leaveField('hello');
  await expect.poll(() => second.field()).toBe('');
  second.type('words of its own');
  first.leaveField('words');
  first.close();
  await expect.poll(second.queued).toEqual(['hello', 'words']);
  const third = await openApp();
  await expect.poll(() => third.field()).toBe('words of its own');
  await new Promise((resolve) => setTimeout(resolve, 600));
  expect([second.field(), third.field()]).toEqual(['words of its own', 'words of its own']);
  expect(await third.queued()).toEqual(['hello', 'words']);
  second.close();
  third.close();
});

test.each([
  ['empties', null, ''],
  ['keeps what was typed since', 'hello again', 'hello again'],
])(
  'a tab that hears late that its draft was sent, by one that has closed, %s',
  async (_, next, expected) => {
    disconnect();
    const first = await openApp();
    first.type('hello');
    await waitUntilStored('hello');
    first.leaveField('hello');
    first.close();
    const entry = `osmire.closing-drafts.${ada.userId}`;
    const left = localStorage.getItem(entry) ?? '';
    localStorage.removeItem(entry);
    const second = await openApp();
    await expect.poll(() => second.field()).toBe('hello');
    if (next !== null) second.type(next);
    localStorage.setItem(entry, left);
    await expect.poll(second.queued).toEqual(['hello']);
    expect(second.field()).toBe(expected);
    second.close();
  },
);

test('a page that is still writing a draft while it closes tells nobody of it once it was sent', async () => {
  disconnect();
  const [first, second] = [await openApp(), await openApp()];
  const { prototype } = first.window.IDBObjectStore;
  const { put } = prototype;
  vi.spyOn(prototype, 'put').mockImplementationOnce(function (this: IDBObjectStore, ...row) {
    first.leaveField('hello');
    first.window.dispatchEvent(new PageTransitionEvent('pagehide'));
    return put.apply(this, row);
  });
  first.type('hello');
  await waitUntilStored('hello');
  await new Promise((resolve) => setTimeout(resolve, 600));
  expect(second.field()).toBe('');
  first.close();
  await expect.poll(second.queued).toEqual(['hello']);
  second.close();
});

test('a text of which a closing page can keep nothing stays in the other fields', async () => {
  disconnect();
  const [first, second] = [await openApp(), await openApp()];
  first.type('hello');
  await waitUntilStored('hello');
  await expect.poll(() => second.field()).toBe('hello');
  vi.spyOn(first.window.Storage.prototype, 'setItem').mockImplementation(() => {
    throw new first.window.DOMException('No room', 'QuotaExceededError');
  });
  first.leaveField('hello');
  first.close();
  await new Promise((resolve) => setTimeout(resolve, 600));
  expect([second.field(), await second.queued()]).toEqual(['hello', []]);
  second.close();
});

test('a text that was sent does not come back with what a crash has left on the disk', async () => {
  disconnect();
  const first = await openApp();
  first.type('hello');
  first.close();
  const left = { ...localStorage };
  const second = await openApp();
  await expect.poll(() => second.field()).toBe('hello');
  await second.send('hello');
  second.close();
  Object.assign(localStorage, left);
  const third = await openApp();
  await new Promise((resolve) => setTimeout(resolve, 600));
  expect([third.field(), await third.queued()]).toEqual(['', ['hello']]);
  third.close();
});

test('whoever goes on writing in another tab finds there what they have begun', async () => {
  disconnect();
  const [first, second] = [await openApp(), await openApp()];
  first.type('begun');
  await expect.poll(() => second.field()).toBe('begun');
  first.type('begun here');
  first.close();
  await expect.poll(() => second.field()).toBe('begun here');
  second.type('begun here, ended there');
  await waitUntilStored('begun here, ended there');
  second.close();
  const third = await openApp();
  await expect.poll(() => third.field()).toBe('begun here, ended there');
  third.close();
});

test('a text that another tab still sends holds up no other, and comes back to all fields', async () => {
  disconnect();
  const [first, closed] = [await openApp(), await openApp()];
  const waiting = first.leaveField('on its way');
  closed.leaveField('from a closed tab');
  await waitUntilStored('from a closed tab', 'on its way');
  closed.close();
  const second = await openApp();
  await expect.poll(second.queued).toEqual(['from a closed tab']);
  first.giveBack(waiting);
  await expect.poll(() => [first.field(), second.field()]).toEqual(['on its way', 'on its way']);
  expect(await second.queued()).toEqual(['from a closed tab']);
  first.close();
  second.close();
});

test('an article whose tab is closed comes back to the others as it was in the end', async () => {
  disconnect();
  const first = await openApp();
  first.writeArticle('Once');
  await waitUntilStored('Once');
  const second = await openApp();
  await new Promise((resolve) => setTimeout(resolve, 300));
  first.writeArticle('Once upon');
  await waitUntilStored('Once upon');
  first.writeArticle('Once upon a time');
  first.close();
  await expect.poll(() => second.field()).toBe('Once upon a time');
  const third = await openApp();
  await new Promise((resolve) => setTimeout(resolve, 600));
  const fields = () => [second.field(), third.field()];
  await expect.poll(fields).toEqual(['Once upon a time', 'Once upon a time']);
  second.close();
  third.close();
});

test('a text that fails in one tab is not lost to somebody who types in another', async () => {
  disconnect();
  const [first, second] = [await openApp(), await openApp()];
  const waiting = first.leaveField('on its way');
  await waitUntilStored('on its way');
  second.type('ne');
  await expect.poll(() => first.field()).toBe('ne');
  second.type('new');
  first.giveBack(waiting);
  const both = 'on its way\nnew';
  await expect.poll(() => [first.field(), second.field()]).toEqual([both, both]);
  first.close();
  second.close();
});

test.each<[string, Leaving, string[]]>([
  ['leaves after the server has ended the session', 'refused', ['on its way']],
  ['goes with a sign-out', 'signed-out', []],
])('a text on its way %s, a draft goes with both', async (_, why, expected) => {
  disconnect();
  const app = await openApp();
  app.leaveField('on its way');
  app.type('draft');
  await waitUntilStored('on its way', 'draft');
  await app.leave(why);
  expect(app.field()).toBe('');
  app.signIn();
  await new Promise((resolve) => setTimeout(resolve, 600));
  await expect.poll(app.queued).toEqual(expected);
  expect(app.field()).toBe('');
  app.close();
});

test('what the server refuses is in the field of the next page', async () => {
  const foreign = await createTestChannel([bea.userId]);
  const app = await openApp();
  await app.connect();
  await app.send('let me in', foreign);
  await waitUntilStored('let me in');
  expect(app.field(foreign)).toBe('');
  app.close();
  const next = await openApp();
  await expect.poll(() => next.field(foreign)).toBe('let me in');
  next.close();
});

test('whoever signs out hears of all that is unsent, in other tabs and from earlier pages', async () => {
  disconnect();
  const [app, other] = [await openApp(), await openApp()];
  expect(await app.hasUnsent()).toBe(false);
  const waiting = other.leaveField('waits for keys');
  await waitUntilStored('waits for keys');
  expect(await app.hasUnsent()).toBe(true);
  other.giveBack(waiting);
  await expect.poll(app.hasUnsent).toBe(false);
  other.close();
  await app.send('hello');
  app.close();
  const next = await openApp();
  expect(await next.hasUnsent()).toBe(true);
  next.close();
});

test('what is sent once the device has room again does not come back as a draft', async () => {
  disconnect();
  const app = await openApp();
  app.type('hello');
  await waitUntilStored('hello');
  const { IDBObjectStore, DOMException } = app.window;
  const writing = vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(() => {
    throw new DOMException('No room', 'QuotaExceededError');
  });
  await app.send('hello');
  writing.mockRestore();
  expect(await app.queued()).toEqual(['hello']);
  await app.connect();
  await expect.poll(app.queued).toEqual([]);
  app.window.dispatchEvent(new PageTransitionEvent('pagehide'));
  app.close();
  const next = await openApp();
  await new Promise((resolve) => setTimeout(resolve, 600));
  expect(next.field()).toBe('');
  next.close();
});
