/*
 * Tests what the service worker does for the app when the network, the server or the release
 * changes: starting and sending offline, linking devices directly, swapping releases, failing
 * over, showing notifications and storing the scripts of the staff. One release server per test
 * process gives the pages their origin, and its settings are put back before each test. The tests
 * wait until the worker controls a page before they cut the network, publish or push, because its
 * stores are complete only then. Marks on the window tell whether a page was loaded again.
 */
import { randomBytes } from 'node:crypto';
import type { Page, Worker } from '@playwright/test';
import { Device } from './device.ts';
import { linkDevices, messagesOf, writeNearby } from './directConnect.ts';
import { inPersian } from './language.ts';
import { type ReleaseServer, startReleaseServer } from './releaseServer.ts';
import { fillSignIn, keepRecoveryKey, signIn, signOut } from './signIn.ts';
import { test as base, expect } from './world.ts';

const test = base.extend<object, { releases: ReleaseServer }>({
  releases: [
    // biome-ignore lint/correctness/noEmptyPattern: the test runner reads the names from this pattern
    async ({}, use) => {
      // Started once and closed after the last test that uses it. What a test changes on it would
      // stay for the next one, hence the reset below.
      const server = await startReleaseServer();
      await use(server);
      await server.close();
    },
    { scope: 'worker', timeout: 240_000 },
  ],
  // Relative addresses such as /login lead to the release server this way.
  baseURL: async ({ releases }, use) => use(releases.origin),
});

test.use({ serviceWorkers: 'allow' });
// One after the other: they share the server and what it delivers.
test.describe.configure({ mode: 'default' });
// Earlier tests leave their traces: one ends with a stopped server, one with hanging pages, and
// others with the second release published.
test.beforeEach(({ releases }) => {
  releases.pages = 'served';
  releases.isStopped = false;
  releases.publish('first');
});

const mina = { username: 'mina', password: 'open sesame 12' };

/** The worker has stored everything by the time that it takes over the page. */
async function waitForWorker(page: Page): Promise<void> {
  // The controller stays null until a worker has taken over this very page, even if one is
  // installed already.
  await page.waitForFunction(() => navigator.serviceWorker.controller !== null);
}

/**
 * Read from the loaded document, so it tells the release of the page and not that of the worker.
 */
const releaseOf = (page: Page) => page.locator('meta[name="release"]').getAttribute('content');

/** Whether the page is still the one that was marked, and not loaded again. */
const mark = (page: Page) => page.evaluate(() => void Object.assign(window, { isMarked: true }));
/**
 * A new load brings a new window without the mark. While the page is navigating the call throws,
 * so those who poll for false take an error as still marked and ask again.
 */
const isMarked = (page: Page) => page.evaluate(() => 'isMarked' in window);

/** Test browsers show all their pages at once. */
const hide = (page: Page) =>
  page.evaluate(() => Object.defineProperty(document, 'visibilityState', { value: 'hidden' }));

/** Waits until the page of the new release is the one that starts. */
async function updateWorker(page: Page): Promise<void> {
  const devtools = await page.context().newCDPSession(page);
  await devtools.send('ServiceWorker.enable');
  // Asks for the worker's script again now, instead of waiting until the browser does so by
  // itself.
  await page.evaluate(async () => (await navigator.serviceWorker.ready).update());
  await expect
    .poll(async () => {
      // A worker that was just answering a request stays, and a browser that is watched does not ask it again.
      await devtools.send('ServiceWorker.skipWaiting', { scopeURL: new URL('/', page.url()).href });
      // The newest worker is asked first. If the active one came first, its 'activated' would end
      // the wait while the new one is still installing.
      const state = page.evaluate(async () => {
        const { installing, waiting, active } = await navigator.serviceWorker.ready;
        return (installing ?? waiting ?? active)?.state;
      });
      // An idle page is loaded again as soon as the worker has changed.
      return state.catch(() => 'activated');
    })
    .toBe('activated');
  await devtools.detach();
}

test('without network the app starts signed in, with everything it shows', async ({
  page,
  context,
  server,
  releases,
}) => {
  // Browsers refuse to open a page with what came by a redirect, as the worker's copy does here.
  releases.pages = 'redirected';
  await server.addAccount(mina);
  await signIn(page, mina);
  await keepRecoveryKey(page);
  await waitForWorker(page);
  await context.setOffline(true);

  await page.goto('/chat');
  const logo = page.getByRole('img', { name: 'Osmire' }).first();
  // An image element is there even if its file is missing, but then it has a natural width of 0.
  await expect(logo).not.toHaveJSProperty('naturalWidth', 0);
  await page.getByRole('button', { name: 'Open account menu' }).click();
  await page.getByRole('menuitem', { name: 'Settings' }).click();
  await page.getByRole('button', { name: 'Language' }).click();
  // Persian was not chosen before the network went, so its texts must have been stored ahead of
  // their first use.
  await page.getByRole('radio', { name: 'فارسی' }).check();
  await expect(page.getByRole('heading', { name: 'زبان برنامه' })).toBeVisible();
});

test('a page that was still loading when the worker took over gets it too', async ({ page }) => {
  await page.goto('/login');
  await waitForWorker(page);
  // Loads the page past the worker, as one is that nobody has taken over.
  const devtools = await page.context().newCDPSession(page);
  // Listens before the reload is asked for. Otherwise the wait below could still see the old page,
  // which has a controller, and pass at once.
  const loaded = page.waitForEvent('load');
  await devtools.send('Page.reload', { ignoreCache: true });
  await loaded;
  await waitForWorker(page);
});

/** Runs in a page of the app: whether it has stored this for its next start. */
const isSaved = (key: string) =>
  new Promise<boolean>((resolve, reject) => {
    const opening = indexedDB.open('osmire-cache');
    opening.onerror = () => reject(opening.error);
    opening.onsuccess = () => {
      // Counting the key gives 0 or 1 and leaves the large value unread.
      const asked = opening.result.transaction('state').objectStore('state').count(key);
      asked.onsuccess = () => {
        // An open connection would block the app if it wanted to upgrade or delete the database.
        opening.result.close();
        resolve(asked.result > 0);
      };
    };
  });

test('from the disk of a device, a long conversation is there without network', async ({
  playwright,
  launchOptions,
  baseURL,
  world,
  server,
}) => {
  // Other browsers here keep everything in memory, where large values are read in another order.
  const device = await playwright.chromium.launchPersistentContext('', {
    ...launchOptions,
    baseURL,
  });
  // This context is opened by hand, so it needs the cookie that ties its requests to the world of
  // this test, where the account is added.
  await device.addCookies([{ name: 'osmire_world', value: world, url: baseURL }]);
  const page = await device.newPage();
  const senderId = await server.addAccount(mina);
  const dialogId = await server.addConversation({
    type: 'channel',
    userIds: [senderId],
    title: 'Keys',
  });
  // What repeats itself would take less room than it does when it is sealed.
  const messages = Array.from({ length: 100 }, (_, n) => ({
    content: `Key ${n} ${randomBytes(1000).toString('base64')}`,
  }));
  // 1000 random bytes make 1336 characters of base64, so the hundred messages come to more than
  // 130 kB.
  await server.addMessages({ dialogId, senderId, messages });
  await signIn(page, mina);
  await keepRecoveryKey(page);
  await waitForWorker(page);
  await page.getByRole('link', { name: 'Keys' }).click();
  const newest = page.getByRole('log').getByText('Key 99 ');
  await expect(newest).toBeVisible();
  // It is saved a moment later.
  await expect.poll(() => page.evaluate(isSaved, `message-cache:${dialogId}`)).toBe(true);
  await device.setOffline(true);

  // A new load drops what the page had in memory, so the messages have to come from the disk.
  await page.goto(`/chat/${dialogId}`);
  await expect(newest).toBeVisible();
  await device.close();
});

test('what is sent on a train without network outlives its page, and arrives once and in order', async ({
  playwright,
  launchOptions,
  baseURL,
  world,
  server,
  page: sarasPage,
}) => {
  const sara = { username: 'sara', password: 'open sesame 12' };
  await Promise.all([server.addAccount(mina), server.addAccount(sara)]);
  await signIn(sarasPage, sara);
  await keepRecoveryKey(sarasPage);
  // The switches for a fake microphone, and for granting access to it without a question, have to
  // be given when a browser starts. So Mina gets one of her own, which is closed by hand at the
  // end.
  const browser = await playwright.chromium.launch({
    ...launchOptions,
    args: ['--use-fake-device-for-media-stream', '--use-fake-ui-for-media-stream'],
  });
  const train = await browser.newContext({ baseURL });
  await train.addCookies([{ name: 'osmire_world', value: world, url: baseURL }]);
  const page = await train.newPage();
  await signIn(page, mina);
  await keepRecoveryKey(page);
  await waitForWorker(page);
  const device = new Device(page);
  const dialogId = await device.meet('sara');
  await device.write('Off we go');
  await sarasPage.goto(`/chat/${dialogId}`);

  // The bytes are made from the name, so no two of the files are alike.
  const file = (name: string, mimeType: string) => {
    return { name, mimeType, buffer: Buffer.from(`The bytes of ${name}`) };
  };
  await train.setOffline(true);
  await device.sendFiles('File', [file('a.txt', 'text/plain'), file('b.txt', 'text/plain')], 'Tea');
  await device.button('Record voice or video message').click();
  await device.button('Record voice message').click();
  // Gives the recording a second of sound before it is stopped.
  await page.waitForTimeout(1000);
  await device.button('Stop & preview').click();
  await device.button('Send message').click();
  // The closed dialog shows that the recording has been handed over, so the next file comes after
  // it in the order.
  await expect(page.getByRole('dialog')).toHaveCount(0);
  await device.sendFiles('File', [file('c.txt', 'text/plain')], 'The last one');
  await device.write('No signal here');
  await device.sendFiles('File', [file('d.txt', 'text/plain')], 'Better not');
  // Deleted while it still waits to be sent, so it must turn up neither after the reload nor at
  // Sara's.
  await device.choose('Better not', 'Delete');
  await device.dialog('Delete message?').getByRole('button', { name: 'Delete' }).click();

  // Still offline, so what waits has to come back from storage.
  await page.reload();
  // Six are left: "Off we go", a.txt, b.txt, the recording, c.txt and the last text. The deleted
  // d.txt is gone.
  await expect.poll(() => device.read()).toHaveLength(6);
  // "Off we go" was sent before the network went, so five of the six are still waiting.
  await expect(page.getByRole('log').getByRole('img', { name: 'Sending' })).toHaveCount(5);

  await train.setOffline(false);
  const reader = new Device(sarasPage);
  await expect.poll(() => reader.read(), { timeout: 30_000 }).toHaveLength(6);
  // It waits for none of the files.
  const linesOfFiles = async () =>
    (await reader.read()).filter((line) => line !== 'mina: No signal here');
  // A caption shows once it is decrypted.
  await expect
    .poll(linesOfFiles)
    .toEqual([
      'mina: Off we go',
      'mina: Tea',
      'mina: 📎 File',
      'mina: 🎤 Voice message',
      'mina: The last one',
    ]);
  await expect(page.getByRole('log').getByRole('img', { name: 'Sending' })).toHaveCount(0);
  // Still six: what was sent has taken the place of what waited, and does not stand beside it.
  expect(await device.read()).toHaveLength(6);
  await browser.close();
});

test('without server and account, the last of three devices in a row reads what the first one writes', async ({
  browser,
  baseURL,
  releases,
}) => {
  // Each device gets its own context, so they share no storage. It opens the app while the server
  // still answers, for the worker to store it.
  const openDevice = async () => {
    const context = await browser.newContext({ baseURL, serviceWorkers: 'allow' });
    const page = await context.newPage();
    await page.goto('/login');
    await waitForWorker(page);
    return { page };
  };
  const [first, second, third] = await Promise.all([openDevice(), openDevice(), openDevice()]);
  // The browser's own offline mode would cut the line between the devices as well.
  releases.isStopped = true;
  // The server is stopped by now, so these pages can come from the worker alone.
  for (const { page } of [first, second, third]) await page.goto('/direct-connect');

  await linkDevices(first, second);
  await writeNearby(first, 'Only the two of us');
  await expect(messagesOf(second)).toContainText('Only the two of us');
  await first.page.getByRole('button', { name: 'Disconnect' }).click();

  await first.page.getByRole('button', { name: 'Offline mesh' }).click();
  await linkDevices(first, second);
  // The second device is now linked to both others, while the first and third have no link of
  // their own. What the first one writes can reach the third only through it.
  await second.page.getByRole('button', { name: 'Add neighbor' }).click();
  await linkDevices(second, third);
  await writeNearby(first, 'Over the hill');
  await expect(messagesOf(third)).toContainText('Over the hill');
  // This was written over the direct link, before the mesh, and must not be passed on.
  await expect(messagesOf(third)).not.toContainText('Only the two of us');
  await expect(messagesOf(first)).not.toContainText('Sending…');
  await Promise.all([first, second, third].map(({ page }) => page.context().close()));
});

test('a new release takes over idle pages at once, and the others when they are done', async ({
  page,
  context,
  releases,
}) => {
  // Both pages are in one context, so the same worker serves them, and a new release concerns
  // both.
  const idle = await context.newPage();
  await idle.goto('/login');
  await page.goto('/login');
  await waitForWorker(page);
  // Text in a field makes this page a busy one, while the other has nothing to lose.
  await page.getByLabel('Email address or username').fill('mina');
  const first = await releaseOf(page);
  await Promise.all([mark(page), mark(idle)]);

  releases.publish('second');
  await updateWorker(page);
  // Nobody reloads this page here: the missing mark shows that it did so by itself.
  await expect.poll(() => isMarked(idle).catch(() => true)).toBe(false);
  expect(await releaseOf(idle)).not.toBe(first);
  await expect(page.getByLabel('Email address or username')).toHaveValue('mina');
  expect(await isMarked(page)).toBe(true);

  await page.getByLabel('Email address or username').fill('');
  // Longer than the page takes to see that it is idle; but whoever has just pressed a key is still looking.
  await page.waitForTimeout(2500);
  expect(await isMarked(page)).toBe(true);
  // This changes the value without sending an event, so the app finds out when it next looks.
  await hide(page);
  await expect.poll(() => isMarked(page).catch(() => true)).toBe(false);
  expect(await releaseOf(page)).toBe(await releaseOf(idle));
  // Nobody needs the scripts of the first release any more.
  const storedReleases = async () =>
    (await caches.keys()).filter((name) => name.startsWith('osmire-assets-')).length;
  // Two such caches are needed while a page of the first release is open. Now both pages have
  // moved on.
  await expect.poll(() => page.evaluate(storedReleases)).toBe(1);
});

test('a recovery key on the screen outlives a release, whose scripts are gone', async ({
  page,
  server,
  releases,
}) => {
  await server.addAccount(mina);
  await signIn(page, mina);
  // The open dialog is what keeps this page from being replaced: the key on it would be lost.
  await expect(page.getByRole('dialog', { name: 'Save your recovery key' })).toBeVisible();
  await waitForWorker(page);
  await mark(page);

  releases.publish('second');
  await updateWorker(page);
  // Its script is fetched now, and the server has only the one of the second release.
  await page.evaluate(() => window.dispatchEvent(new Event('beforeinstallprompt')));
  // The page still belongs to the first release, so its script has to come from what the worker
  // stored.
  await expect(page.getByRole('region', { name: 'Install Osmire' })).toBeVisible();
  // With the key put away and the page hidden, nothing holds back the new release any longer.
  await keepRecoveryKey(page);
  await hide(page);
  await expect.poll(() => isMarked(page).catch(() => true)).toBe(false);
});

test('when the primary server fails, people go to the other one', async ({
  page,
  context,
  releases,
}) => {
  const signInScreen = page.getByRole('heading', { name: 'Welcome back' });
  await page.goto('/login');
  await waitForWorker(page);
  // A page without a session empties the caches of the one before.
  await page.reload();
  await expect(signInScreen).toBeVisible();
  const { origin, failoverOrigin } = releases;

  // Set after the worker is in charge, so it is the worker that has to answer for the failing
  // server.
  releases.pages = 'failing';
  await page.goto('/chat/5');
  // Nobody is signed in there, so the address of a chat ends at the sign-in screen.
  await expect(page).toHaveURL(`${failoverOrigin}/login`);
  await page.goto(`${origin}/register?from=friend#top`);
  // The path, the query and the part after # all have to survive the move.
  await expect(page).toHaveURL(`${failoverOrigin}/register?from=friend#top`);
  // A server that hangs gives no error to react to, so the worker has to stop waiting by itself.
  releases.pages = 'hanging';
  await page.goto(`${origin}/chat`);
  await expect(page).toHaveURL(`${failoverOrigin}/login`);

  // Without network the other server is out of reach, too.
  await context.setOffline(true);
  // Now the stored page has to be shown on the first origin, instead of a move to a server that
  // cannot answer.
  await page.goto(`${origin}/login`);
  await expect(signInScreen).toBeVisible();
});

/** Test browsers show no notifications, so the worker gets a place that holds them instead. */
async function holdNotifications(worker: Worker) {
  await worker.evaluate(() => {
    const shown: Partial<Notification>[] = [];
    const { registration } = globalThis as unknown as { registration: ServiceWorkerRegistration };
    registration.showNotification = async (title, options) => {
      // Closing one empties the whole list, which is enough as long as a test shows one at a time.
      const notification = { ...options, title, close: () => shown.splice(0) };
      shown.push(notification);
    };
    // With a tag it gives only the notifications that carry it, and without one all of them, as
    // the browser's own method does.
    registration.getNotifications = async (filter) =>
      shown.filter(({ tag }) => !filter?.tag || filter.tag === tag) as Notification[];
    Object.assign(globalThis, { shown });
  });
  return {
    titles: () =>
      worker.evaluate(() =>
        (globalThis as unknown as { shown: Notification[] }).shown.map(({ title }) => title),
      ),
    click: () =>
      worker.evaluate(() => {
        const [notification] = (globalThis as unknown as { shown: Notification[] }).shown;
        // A plain event has no waitUntil, so the worker's listener gets one that does nothing.
        const waitUntil = () => undefined;
        dispatchEvent(Object.assign(new Event('notificationclick'), { notification, waitUntil }));
      }),
  };
}

async function pushService(
  page: Page,
  origin: string,
): Promise<(message: object) => Promise<void>> {
  const devtools = await page.context().newCDPSession(page);
  // The listener is set before the domain is enabled, because the registrations that exist already
  // are reported then. An empty report is passed over until one with a registration comes.
  const registered = new Promise<string>((resolve) => {
    devtools.on('ServiceWorker.workerRegistrationUpdated', ({ registrations: [registration] }) => {
      if (registration) resolve(registration.registrationId);
    });
  });
  await devtools.send('ServiceWorker.enable');
  const registrationId = await registered;
  // The session stays attached, since each later message goes through it.
  return async (message) => {
    const data = JSON.stringify(message);
    await devtools.send('ServiceWorker.deliverPushMessage', { origin, registrationId, data });
  };
}

test('push messages become notifications, and a click opens what they tell of', async ({
  page,
  context,
  server,
  releases,
}) => {
  await server.addAccount(mina);
  await signIn(page, mina);
  await waitForWorker(page);
  await mark(page);
  const [worker] = context.serviceWorkers();
  if (worker === undefined) throw new Error('No worker runs.');
  const notifications = await holdNotifications(worker);
  const push = await pushService(page, releases.origin);

  // Whoever looks at the app sees a message there; a call rings all the same.
  await push({ title: 'Sara', data: { type: 'message', dialogId: 12 } });
  await push({ title: 'Reza', tag: 'call-7', data: { type: 'call', dialogId: 12, callId: '7' } });
  // Sara's message was pushed first, so a list with Reza alone shows that it was left out and not
  // just late.
  await expect.poll(notifications.titles).toEqual(['Reza']);
  // The cancelled call is found by its id: 7 belongs to the notification tagged call-7.
  await push({ data: { type: 'call_cancel', callId: '7' } });
  await expect.poll(notifications.titles).toEqual([]);

  await push({ title: 'Mina, your boards', data: { url: '/chat/boards' } });
  await expect.poll(notifications.titles).toHaveLength(1);
  await notifications.click();
  await expect(page).toHaveURL(`${releases.origin}/chat/boards`);
  // The mark is still there, so the click moved the running app to the boards without loading it
  // again.
  expect(await isMarked(page)).toBe(true);
});

/** The scripts in the browser's caches that hold the console of the staff, or its Persian. */
const staffScriptsIn = (page: Page) =>
  page.evaluate(async (words) => {
    // This code runs in the page and cannot see the variables of the test, so the words are handed
    // over as an argument.
    const found: string[] = [];
    for (const name of await caches.keys()) {
      const cache = await caches.open(name);
      for (const request of await cache.keys()) {
        const script = await (await cache.match(request))?.text();
        if (words.some((word) => script?.includes(word))) found.push(new URL(request.url).pathname);
      }
    }
    return found;
  }, staffWords);
const staffOnly = 'This area is only available to platform staff.';
/**
 * The sentence and its translation are in different scripts, so each of them gives away one.
 */
const staffWords = [staffOnly, inPersian(staffOnly)];

test('the code of the staff reaches their browsers alone, and stays there', async ({
  page,
  context,
  server,
  releases,
}) => {
  const loaded: Promise<string>[] = [];
  page.on('response', (response) => {
    // A body can be gone once the page has moved on; it then counts as empty instead of failing
    // the test.
    if (response.url().endsWith('.js')) loaded.push(response.text().catch(() => ''));
  });
  const openConsole = () => page.goto('/settings/admin');
  const profile = page.getByLabel(inPersian('Display name'));
  await server.addAccount(mina);
  await signIn(page, mina);
  await keepRecoveryKey(page);
  // Takes effect with the next load, so opening the console also asks for its Persian texts.
  await page.evaluate(() => localStorage.setItem('osmire.language', 'fa'));
  await openConsole();
  // Mina has no role on the platform, so she gets her own profile at this address.
  await expect(profile).toBeVisible();
  await waitForWorker(page);
  const release = await releaseOf(page);
  // The update is tested as well: storing a new release must not bring the scripts of the staff
  // along.
  releases.publish('second');
  await hide(page);
  await updateWorker(page);
  await expect.poll(() => releaseOf(page).catch(() => release)).not.toBe(release);
  await waitForWorker(page);
  await openConsole();
  await expect(profile).toBeVisible();
  const scripts = (await Promise.all(loaded)).join();
  // Proves that the bodies were gathered and hold Persian texts. With an empty list the next check
  // would pass for nothing.
  expect(scripts).toContain(inPersian('Display name'));
  expect(staffWords.filter((word) => scripts.includes(word))).toEqual([]);
  expect(await staffScriptsIn(page)).toEqual([]);

  const olga = { ...mina, username: 'olga', platformRole: 'owner' } as const;
  await server.addAccount(olga);
  await page.goto('/chat');
  await signOut(page, inPersian);
  await fillSignIn(page, olga.username, olga.password, inPersian);
  await expect(page).toHaveURL(/\/chat/);
  await keepRecoveryKey(page, inPersian);
  await openConsole();
  await expect(page.getByText('@olga').first()).toBeVisible();
  // Two scripts: the console and its Persian. They are stored now that someone of the staff has
  // opened it.
  await expect.poll(() => staffScriptsIn(page)).toHaveLength(2);
  await context.setOffline(true);
  // Without network the console can open only from these stored scripts.
  await openConsole();
  await expect(page.getByRole('button', { name: inPersian('Administration') })).toBeVisible();
});
