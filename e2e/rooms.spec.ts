/*
 * Brings four signed-in browsers into one room and follows it from its start to its end. The steps
 * share that room and run in order: who is inside decides how many voices are expected, and
 * somebody who was removed later plays the recording from the chat. Guest finds the controls in
 * the language of its page and measures sound by comparing two readings. The last test uses no
 * browser: it opens a peer connection of the server in the test process and notes where its
 * packets go.
 */
import { Socket } from 'node:dgram';
import type { BrowserContextOptions, Page } from '@playwright/test';
import { findChromium } from '../scripts/chromium.ts';
import {
  closePeerConnection,
  openPeerConnection,
  prepareConnections,
} from '../server/media/peerConnection.ts';
import { expect, test } from './device.ts';
import { inEnglish, inPersian, type Say } from './language.ts';
import { fillSignIn, keepRecoveryKey } from './signIn.ts';
import { heardSoFar, keepConnections } from './voices.ts';

// Chromium's made-up microphone gives off beeps, so there is something to hear in the room without
// hardware, and access is granted without a prompt.
test.use({
  launchOptions: {
    executablePath: findChromium(),
    args: ['--use-fake-device-for-media-stream', '--use-fake-ui-for-media-stream'],
  },
});

/** Somebody in a room, with the buttons of the app. */
class Guest {
  constructor(
    readonly page: Page,
    readonly say: Say,
  ) {}

  /**
   * Functions and not fields with a fixed locator, since the names depend on the language and on
   * who is asked for.
   */
  button = (name: string) => this.page.getByRole('button', { name: this.say(name), exact: true });
  room = () => this.page.getByRole('dialog', { name: this.say('Room'), exact: true });
  tile = (name: string) => this.room().getByRole('article', { name, exact: true });

  async enter(): Promise<void> {
    await this.room()
      .getByRole('button', { name: this.say('Join now') })
      .click();
    // The button to leave is the proof that joining has succeeded; callers can go on from there.
    await expect(this.button('Leave room')).toBeVisible();
  }

  /** How many of the others can be heard. */
  async voices(): Promise<number> {
    const before = await heardSoFar(this.page);
    await this.page.waitForTimeout(1500);
    const after = await heardSoFar(this.page);
    // An id counts if its value grew within the 1.5 seconds, and one that is new counts from zero.
    // With a: 10, b: 5 before and a: 14, b: 5, c: 2 after, the result is 2: a and c.
    return Object.keys(after).filter((id) => (after[id] ?? 0) > (before[id] ?? 0)).length;
  }
}

const phone = { viewport: { width: 390, height: 844 }, hasTouch: true, isMobile: true };

test('a group meets, on phones and desktops, in two languages', async ({ openBrowser, server }) => {
  test.setTimeout(300_000);
  const arrive = async (username: string, say: Say, options: BrowserContextOptions = {}) => {
    const page = await openBrowser({ permissions: ['camera', 'microphone'], ...options });
    // This and the language script come before the first page load. An init script runs in
    // documents loaded after it was added, ahead of their own scripts, so even the login page
    // opens in Persian.
    await keepConnections(page);
    if (say === inPersian) {
      await page.addInitScript(() => localStorage.setItem('osmire.language', 'fa'));
    }
    const password = `${username} keeps this`;
    const userId = await server.addAccount({ username, password });
    await page.goto('/login');
    await fillSignIn(page, username, password, say);
    await keepRecoveryKey(page, say);
    return { userId, guest: new Guest(page, say) };
  };
  const arrivals = await Promise.all([
    arrive('mina', inEnglish),
    arrive('omid', inPersian, phone),
    arrive('sara', inPersian),
    arrive('leila', inEnglish, phone),
  ]);
  // `map` returns a plain array, so the cast restores the four places. Their order is that of the
  // calls above, whoever finishes first.
  const [mina, omid, sara, leila] = arrivals.map(({ guest }) => guest) as [
    Guest,
    Guest,
    Guest,
    Guest,
  ];
  const userIds = arrivals.map(({ userId }) => userId);
  const dialogId = await server.addConversation({ type: 'group', title: 'Hike', userIds });

  await test.step('one starts, the others come by the banner, the line in the chat and a link', async () => {
    // Leila is left out here because she comes by the link, without having opened the chat.
    for (const { page } of [mina, omid, sara]) await page.goto(`/chat/${dialogId}`);
    await mina.button('Start a room').click();
    await mina.button('Start room').click();
    await expect(mina.button('Leave room')).toBeVisible();
    await omid.page.locator('.room-banner').click();
    await omid.enter();
    await sara.page
      .getByRole('log')
      .getByRole('button', { name: sara.say('Join') })
      .click();
    await sara.enter();
    await leila.page.goto(`/chat/${dialogId}?room=1`);
    await leila.enter();
    // The `$` demands that the room parameter is gone from the address once she is in.
    await expect(leila.page).toHaveURL(new RegExp(`/chat/${dialogId}$`));
    for (const name of ['omid', 'sara', 'leila']) await expect(mina.tile(name)).toBeVisible();
  });

  await test.step('everybody hears everybody, sees a camera and a raised hand', async () => {
    for (const guest of [mina, omid, sara, leila]) {
      // Three, because nobody counts their own voice. Each try takes at least 1.5 seconds, hence
      // the longer timeout while connections are being made.
      await expect.poll(() => guest.voices(), { timeout: 30_000 }).toBe(3);
    }
    await sara.button('Turn on camera').click();
    // A video element can be visible and still show nothing, so the frames it has played are
    // counted.
    const frames = () =>
      omid
        .tile('sara')
        .locator('video')
        .evaluate(
          (video) => (video as HTMLVideoElement).getVideoPlaybackQuality().totalVideoFrames,
        );
    await expect.poll(frames).toBeGreaterThan(5);
    await leila.button('Raise hand').click();
    await expect(mina.tile('leila').getByRole('img', { name: 'Hand raised' })).toBeVisible();
  });

  await test.step('two write to each other beside the small bar', async () => {
    // Each entry holds a guest, the way out of the room view and the words to send. Locators are
    // resolved at the click, so the button for omid, which must name mina, may appear after she
    // has written.
    for (const [guest, way, words] of [
      [mina, mina.button('Minimize to chat'), 'Who brings the rope?'],
      // The conversation is open, but behind the room.
      [omid, omid.page.getByRole('button', { name: /mina.*:/ }), 'طناب با من'],
    ] as const) {
      await way.click();
      await guest.page.getByRole('textbox', { name: guest.say('Message') }).fill(words);
      await guest.button('Send message').click();
    }
    await expect(mina.page.getByRole('log').getByText('طناب با من')).toBeVisible();
    await expect(omid.page.getByRole('log').getByText('Who brings the rope?')).toBeVisible();
    // Both return to the room view, where the next steps look for tiles and buttons.
    await omid.button('Return to room').click();
    await mina.page.getByRole('log').getByRole('button', { name: 'Open' }).click();
  });

  await test.step('one is removed, and the others go on talking', async () => {
    await mina.tile('leila').hover();
    await mina.tile('leila').getByRole('button', { name: 'Participant options' }).click();
    await mina.page.getByRole('menuitem', { name: 'Remove from room' }).click();
    await expect(leila.page.getByText('You were removed from the room.')).toBeVisible();
    await leila.button('Back to chat').click();
    await expect(mina.tile('leila')).toBeHidden();
    // Long enough for the others to speak with a new key.
    await mina.page.waitForTimeout(5000);
    // Three are left, so mina hears two.
    await expect.poll(() => mina.voices()).toBe(2);
  });

  await test.step('what the server records is played from the chat, in nobody’s name', async () => {
    await mina.button('Record room on the server').click();
    await expect(sara.room().getByText(sara.say('Server recording'))).toBeVisible();
    await mina.page.waitForTimeout(3000);
    await mina.button('Stop recording and send from the server').click();
    // Leila is out of the room but still in the conversation, so she finds the recording there.
    // Its name has to begin with these words and not with a person.
    const recording = leila.page.getByRole('article', { name: /^Room recording/ });
    await recording.getByRole('button', { name: /^Play/ }).click();
    await expect(recording.locator('[data-voice-active]')).toBeVisible();
  });

  await test.step('the last one who leaves ends it', async () => {
    // Mina goes last, so the end of the room is looked for in her chat.
    for (const guest of [omid, sara, mina]) {
      await guest.button('Leave room').click();
      await expect(guest.page.getByText(guest.say('You left the room'))).toBeVisible();
      await guest.button('Back to chat').click();
    }
    await expect(mina.page.getByRole('group', { name: 'Room ended' })).toBeVisible();
  });
});

test('a room asks nobody outside this machine for its addresses', async () => {
  const asked = new Set<string>();
  const { send } = Socket.prototype;
  // A regular function, because `this` must be the socket. The data is expected as bytes, so the
  // first string among the arguments is the address; a call without one is noted as "undefined"
  // and fails the comparison.
  Socket.prototype.send = function note(this: Socket, ...args: unknown[]) {
    asked.add(String(args.find((arg) => typeof arg === 'string')));
    return Reflect.apply(send, this, args);
  };
  // Runs after the replacement, so packets sent during preparation are noted too.
  await prepareConnections();
  const connection = openPeerConnection('127.0.0.1');
  try {
    // Without a media section in the offer there would be nothing to gather addresses for.
    connection.addTransceiver('audio');
    await connection.setLocalDescription(await connection.createOffer());
    // Equality works both ways: another address fails, and so does an empty set, which would mean
    // that nothing was noted.
    expect([...asked]).toEqual(['127.0.0.1']);
  } finally {
    // The prototype is shared by the whole process, so it is restored even when the test fails.
    Socket.prototype.send = send;
    closePeerConnection(connection);
  }
});
