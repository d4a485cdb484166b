import { randomUUID } from 'node:crypto';
import type { Page } from '@playwright/test';
import { fillSignIn, keepRecoveryKey } from '../e2e/signIn.ts';
import { findChromium } from '../scripts/chromium.ts';
import { AI_CONSENT_VERSION } from '../src/contract/aiConsent.ts';
import { test } from './release.ts';

const ROUNDS = 8;
const permissions = ['camera', 'microphone'];

test.use({
  launchOptions: {
    executablePath: findChromium(),
    args: ['--use-fake-device-for-media-stream', '--use-fake-ui-for-media-stream'],
  },
});

/** Marks in the page when "Accept" is pressed, and when the other is heard and seen. */
function watchAnswer(): void {
  const once = (name: string) => {
    if (performance.getEntriesByName(name).length === 0) performance.mark(name);
  };
  document.addEventListener(
    'click',
    ({ target }) => {
      if (!(target as Element).closest('.call-button-accept')) return;
      for (const name of ['accept', 'voice', 'picture']) performance.clearMarks(name);
      once('accept');
      const look = setInterval(() => {
        document
          .querySelector<HTMLVideoElement>('.call > .call-video')
          ?.requestVideoFrameCallback(() => once('picture'));
        if (performance.getEntriesByName('picture').length > 0) clearInterval(look);
      }, 5);
    },
    true,
  );
  window.RTCPeerConnection = class extends RTCPeerConnection {
    constructor(configuration?: RTCConfiguration) {
      super(configuration);
      const listen = setInterval(() => {
        const sources = this.getReceivers().flatMap((receiver) =>
          receiver.track.kind === 'audio' ? receiver.getSynchronizationSources() : [],
        );
        if (sources.length === 0) return;
        clearInterval(listen);
        once('voice');
      }, 5);
    }
  };
}

test('calls', async ({ browser, baseURL, playwright, report }) => {
  const world = randomUUID();
  const server = await playwright.request.newContext({
    baseURL,
    extraHTTPHeaders: {
      Cookie: `osmire_world=${world}; csrf_token=bench`,
      'X-CSRF-Token': 'bench',
    },
  });
  const control = async (route: string, data: object) =>
    (await server.post(`/api/_control${route}`, { data })).json();
  const enter = async (username: string): Promise<{ page: Page; userId: number }> => {
    const password = `${username} keeps this`;
    const account = { username, password, aiConsentVersion: AI_CONSENT_VERSION };
    const { user } = await control('', { account });
    const context = await browser.newContext({ baseURL, permissions, reducedMotion: 'reduce' });
    await context.addCookies([{ name: 'osmire_world', value: world, url: baseURL ?? '' }]);
    const page = await context.newPage();
    await page.addInitScript(watchAnswer);
    await page.goto('/login');
    await fillSignIn(page, username, password);
    await keepRecoveryKey(page);
    return { page, userId: user.id };
  };
  const [caller, callee] = [await enter('mina'), await enter('sara')];
  const userIds = [caller.userId, callee.userId];
  const { dialogId } = await control('/conversation', { type: 'direct', userIds });
  await caller.page.goto(`/chat/${dialogId}`);

  const button = ({ page }: { page: Page }, name: string) =>
    page.getByRole('button', { name, exact: true });
  const times: { voice: number; picture: number }[] = [];
  while (times.length < ROUNDS) {
    await button(caller, 'Call').click();
    await caller.page.getByRole('menuitem', { name: 'Video call' }).click();
    await button(callee, 'Accept').click();
    const answer = await callee.page.waitForFunction(() => {
      const [accept, voice, picture] = ['accept', 'voice', 'picture'].map(
        (name) => performance.getEntriesByName(name)[0]?.startTime,
      );
      return accept && voice && picture && { voice: voice - accept, picture: picture - accept };
    });
    times.push((await answer.jsonValue()) as { voice: number; picture: number });
    // By the keyboard: the buttons may have stepped back.
    await button(callee, 'End call').press('Enter');
    await button(caller, 'End call').waitFor({ state: 'hidden' });
  }
  // What else the machine does can only slow the others.
  const best = (part: 'voice' | 'picture') => Math.min(...times.map((time) => time[part]));
  await report([
    {
      name: 'Call: from "Accept" to the other’s voice',
      value: best('voice'),
      unit: 'ms',
      limit: 300,
    },
    { name: '… to the picture', value: best('picture'), unit: 'ms', limit: 600 },
  ]);
  await server.dispose();
});
