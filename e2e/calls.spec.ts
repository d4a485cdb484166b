/*
 * Plays whole calls between two signed-in people in real browser pages and judges them by measured
 * sound, counted frames and visible controls. Caller wraps one page together with its language, so
 * that the same steps work on the English desk and the Persian phone. The steps of the first test
 * run on shared pages, each starting from the state the one before left behind: shared screens
 * must have ended before the cameras go on, and the cable must be whole again before the call is
 * ended. The second test takes the id of a call from socket traffic and opens the address that
 * carries it.
 */
import type { Page } from '@playwright/test';
import { findChromium } from '../scripts/chromium.ts';
import { Cable } from './cable.ts';
import { expect, test } from './device.ts';
import { inEnglish, inPersian, type Say } from './language.ts';
import { enterNew } from './signIn.ts';
import { heardSoFar, keepConnections } from './voices.ts';

// Chromium supplies a made-up camera and microphone and answers the permission prompts itself, so
// no step waits for a dialog outside the page.
test.use({
  launchOptions: {
    executablePath: findChromium(),
    args: ['--use-fake-device-for-media-stream', '--use-fake-ui-for-media-stream'],
  },
});

/** Two presses within a few milliseconds, so that what follows from them crosses on its way. */
async function pressTogether(name: string, ...callers: Caller[]): Promise<void> {
  // Half a second gives both pages time to receive the script before the agreed moment. A page
  // reached after 120 ms waits 380 ms, one reached after 150 ms waits 350 ms, and both click at
  // the same time. If it takes longer than 500 ms, the delay is negative and the click follows at
  // once, no longer together with the other.
  const pressAt = Date.now() + 500;
  const press = (button: Element, at: number) => {
    setTimeout(() => (button as HTMLElement).click(), at - Date.now());
  };
  await Promise.all(callers.map((caller) => caller.button(name).evaluate(press, pressAt)));
}

/** Somebody on the phone, with the buttons of the app. */
class Caller {
  constructor(
    readonly page: Page,
    readonly say: Say = inEnglish,
  ) {}

  button = (name: string) => this.page.getByRole('button', { name: this.say(name), exact: true });
  /** The picture of the other, as large as the screen. */
  picture = () => this.page.locator('.call > .call-video');
  ownPicture = () => this.page.locator('.call-self video');

  async call(type: 'Voice call' | 'Video call'): Promise<void> {
    await this.button('Call').click();
    await this.page.getByRole('menuitem', { name: this.say(type) }).click();
  }

  /** The controls step back while two look at each other, also just before they are pressed. */
  async press(name: string): Promise<void> {
    const show = this.button('Show call controls');
    // The controls may disappear between the look and the click, so both are repeated as a pair
    // until the click succeeds.
    await expect(async () => {
      if (await show.isVisible()) await show.click({ timeout: 2000 });
      // A press that takes a busy machine longer has still been made, and may have given the button another name.
      await this.button(name).click({ timeout: 10_000 });
    }).toPass();
  }

  /** Voices are measured, since nobody listens. */
  async hears(): Promise<void> {
    // The energies only mean something as growth: a call that has fallen silent keeps its old sum,
    // so the value before is taken first and has to be exceeded.
    const heard = async () =>
      Object.values(await heardSoFar(this.page)).reduce((sum, energy) => sum + energy, 0);
    const before = await heard();
    await expect.poll(heard).toBeGreaterThan(before + 0.01);
  }

  async seesPicture(): Promise<void> {
    // A frozen picture is still visible, so the count of frames has to rise as well.
    const frames = () =>
      this.picture().evaluate(
        (video) => (video as HTMLVideoElement).getVideoPlaybackQuality().totalVideoFrames,
      );
    await expect(this.picture()).toBeVisible();
    const before = await frames();
    await expect.poll(frames).toBeGreaterThan(before);
  }
}

test('two people call each other, one of them on a phone in Persian', async ({
  openBrowser,
  openPersianPhone,
  server,
}) => {
  test.setTimeout(240_000);
  const enter = async (username: string, page: Page, say: Say) => {
    const userId = await enterNew(server, page, username, say);
    return { userId, caller: new Caller(page, say) };
  };
  // Only with these does a browser name its addresses.
  const permissions = ['camera', 'microphone'];
  const phone = await openPersianPhone({ permissions });
  const desk = await openBrowser({ permissions });
  const cable = new Cable();
  // This has to happen before the pages load the app: init scripts run only in documents loaded
  // afterwards, and connections made earlier would go around the cable.
  for (const page of [phone, desk]) {
    await cable.connect(page);
    await keepConnections(page);
  }
  const [{ caller: mina, ...first }, { caller: sara, ...second }] = await Promise.all([
    enter('mina', desk, inEnglish),
    enter('sara', phone, inPersian),
  ]);
  const userIds = [first.userId, second.userId];
  const dialogId = await server.addConversation({ type: 'direct', userIds });
  await desk.goto(`/chat/${dialogId}`);
  // A second tab in the same browser context shares the sign-in. It isn't connected to the cable,
  // which doesn't matter because it never answers.
  const otherTab = new Caller(await phone.context().newPage(), inPersian);
  await otherTab.page.goto('/chat');

  await test.step('it rings in both tabs, and one answers', async () => {
    await mina.call('Voice call');
    await expect(otherTab.button('Accept')).toBeVisible();
    await sara.button('Accept').click();
    await expect(otherTab.button('Accept')).toBeHidden();
    // A page behind another one draws no pictures.
    await otherTab.page.close();
    // Matches 0:01 to 0:59 but not 0:00, so the clock has to have started running.
    await expect(desk.getByText(/^0:(0[1-9]|[1-5]\d)$/).first()).toBeVisible();
    await expect(sara.button('End call')).toBeVisible();
  });

  await test.step('both share their screens at once, and again, and nothing of it stays', async () => {
    // The second round shows that the first left nothing behind that hinders sharing again.
    for (const _ of ['once', 'again']) {
      await pressTogether('Share screen', mina, sara);
      await Promise.all([mina.seesPicture(), sara.seesPicture()]);
      await Promise.all([mina.hears(), sara.hears()]);
      // The stops come one after the other, and the pictures are checked only after both, because
      // each side shows what the other one shares.
      for (const caller of [mina, sara]) await caller.press('Stop sharing');
      await expect(sara.picture()).toBeHidden();
      await expect(mina.picture()).toBeHidden();
    }
  });

  await test.step('both turn their cameras on at once', async () => {
    await pressTogether('Turn camera on', mina, sara);
    await Promise.all([mina.seesPicture(), sara.seesPicture()]);
    await Promise.all([mina.hears(), sara.hears()]);
  });

  await test.step('both flip their cameras, and one mutes and turns the camera off', async () => {
    for (const caller of [mina, sara]) {
      // Gives the id of the video track being shown. Flipping has to put another track in its
      // place, so a changed id proves the switch even where both pictures look alike.
      const label = () =>
        caller.ownPicture().evaluate((video) => {
          const { srcObject } = video as HTMLVideoElement;
          return (srcObject as MediaStream).getVideoTracks()[0]?.id;
        });
      const before = await label();
      await caller.press('Flip camera');
      await expect.poll(label).not.toBe(before);
    }
    await Promise.all([mina.seesPicture(), sara.seesPicture()]);
    await sara.press('Mute');
    await sara.press('Turn camera off');
    await expect(desk.getByText('sara muted')).toBeVisible();
    await sara.press('Turn camera on');
    await sara.press('Unmute');
    await mina.seesPicture();
  });

  await test.step('the line is gone for ten seconds', async () => {
    // Three things make up the outage: the cable stops sound and picture, the offline mode stops
    // new requests of the phone, and the server drops the sockets that are already open. The phone
    // goes offline before the sockets are dropped, or it could reconnect at once.
    cable.isCut = true;
    await phone.context().setOffline(true);
    await server.dropSockets();
    await expect(desk.getByText('Reconnecting…').first()).toBeVisible();
    await phone.waitForTimeout(5000);
    cable.isCut = false;
    await phone.context().setOffline(false);
    await expect(desk.getByText('Reconnecting…')).toHaveCount(0, { timeout: 20_000 });
    await Promise.all([mina.seesPicture(), sara.seesPicture()]);
  });

  await test.step('the conversation tells of the call', async () => {
    await mina.press('End call');
    await expect(sara.button('End call')).toBeHidden();
    await expect(desk.getByRole('note', { name: /^Voice call · \d/ })).toBeVisible();
  });

  await test.step('what one does while the line of the other is broken is seen afterwards', async () => {
    await mina.call('Voice call');
    await sara.button('Accept').click();
    await Promise.all([mina.hears(), sara.hears()]);
    // Here the cable stays whole, so only the messages about the call are interrupted, not the
    // sound or picture. The wait for a new socket is set up before the old ones are dropped,
    // because a quick reconnect would otherwise be missed. Mina presses only once her page has
    // opened one, while the phone is still offline.
    const whileSaraIsOffline = async (press: string) => {
      await phone.context().setOffline(true);
      const nextLine = desk.waitForEvent('websocket');
      await server.dropSockets();
      await nextLine;
      await mina.press(press);
      // What she tells goes nowhere now.
      await phone.waitForTimeout(2000);
      await phone.context().setOffline(false);
    };
    await whileSaraIsOffline('Mute');
    // The name is cut out of the translated sentence and the rest is looked for as part of the
    // text. In English “{0} muted” would leave “muted”.
    await expect(phone.getByText(inPersian('{0} muted').replace('{0}', '').trim())).toBeVisible();
    await whileSaraIsOffline('Turn camera on');
    await sara.seesPicture();
  });
  cable.close();
});

test('a notification of a call opens a page that rings', async ({ join, server }) => {
  const [mina, sara] = [await join('mina'), await join('sara')];
  const userIds = [mina.userId, sara.userId];
  const dialogId = await server.addConversation({ type: 'direct', userIds });
  // The context outlives its page and keeps the sign-in, so the page opened later belongs to sara
  // without signing in again.
  const context = sara.device.page.context();
  await sara.device.page.close();
  const caller = new Caller(mina.device.page);
  // Listening starts before the page is loaded, since sockets opened earlier aren't reported. A
  // frame containing "call_initiated",{"callId":"abc" gives abc; the promise keeps the first id
  // and ignores later ones.
  const named = new Promise<string>((resolve) => {
    caller.page.on('websocket', (socket) =>
      socket.on('framereceived', ({ payload }) => {
        const callId = /"call_initiated",\{"callId":"([^"]+)"/.exec(String(payload))?.[1];
        if (callId !== undefined) resolve(callId);
      }),
    );
  });
  await caller.page.goto(`/chat/${dialogId}`);
  await caller.call('Video call');
  const callId = await named;
  const callee = new Caller(await context.newPage());
  await callee.page.goto(`/chat/${dialogId}?incomingCall=${callId}`);
  await callee.button('Decline').click();
  // The pattern ends right after the conversation, so the call has to be gone from the address;
  // otherwise loading the page again would name a call that is over.
  await expect(callee.page).toHaveURL(new RegExp(`/chat/${dialogId}$`));
  await expect(caller.page.getByText('Call declined', { exact: true })).toBeVisible();
  await expect(caller.button('End call')).toBeHidden();
  await expect(caller.page.getByRole('note', { name: 'Video call declined' })).toBeVisible();
});
