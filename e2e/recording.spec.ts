/*
 * Records voice, video and photos on one account's page and checks that they arrive in the log of
 * another's. Recorder finds the controls of the recording dialog in the language it is given, and
 * the test decides when to pause, stop and send. The receiving page stays open on the conversation
 * throughout. The second step turns the sending page to Persian and to phone size, and the third
 * relies on both staying so.
 */
import type { Locator, Page } from '@playwright/test';
import { findChromium } from '../scripts/chromium.ts';
import { expect, test } from './device.ts';
import { inEnglish, inPersian, type Say } from './language.ts';

// The first flag gives Chromium a made-up camera and microphone, the second grants access without
// a prompt that somebody would have to answer.
test.use({
  launchOptions: {
    executablePath: findChromium(),
    args: ['--use-fake-device-for-media-stream', '--use-fake-ui-for-media-stream'],
  },
});

/** The recorder of a conversation, in the language of its page. */
class Recorder {
  /**
   * Locators are resolved at each use, so both can be made before the dialog exists.
   */
  readonly sheet: Locator;
  readonly status: Locator;

  constructor(
    private readonly page: Page,
    private readonly say: Say = inEnglish,
  ) {
    this.sheet = page.getByRole('dialog');
    this.status = this.sheet.getByRole('status');
  }

  button(english: string): Locator {
    return this.page.getByRole('button', { name: this.say(english), exact: true });
  }

  async open(dialogId: number): Promise<void> {
    await this.page.goto(`/chat/${dialogId}`);
    await this.button('Record voice or video message').click();
  }

  /**
   * The time runs from the moment the status says that it records, so a slow start does not
   * shorten the recording. It is still running on return; the caller pauses or stops it.
   */
  async record(kind: 'voice' | 'video', milliseconds: number): Promise<void> {
    await this.button(`Record ${kind} message`).press('Enter');
    await expect(this.status).toContainText(this.say('RECORDING'));
    await this.page.waitForTimeout(milliseconds);
  }
}

test('voice and video messages reach the other side, also over a bad line', async ({
  join,
  server,
}) => {
  test.setTimeout(240_000);
  const [mina, sara] = await Promise.all([join('mina'), join('sara')]);
  const { page } = mina.device;
  const dialogId = await mina.device.meet('sara');
  await sara.device.page.goto(`/chat/${dialogId}`);
  const received = sara.device.page.getByRole('log');

  await test.step('a voice message with a pause, by keyboard alone', async () => {
    const recorder = new Recorder(page);
    await recorder.open(dialogId);
    await recorder.record('voice', 2000);
    await recorder.button('Pause recording').press('Enter');
    // Escape must not throw away a paused recording: the button to resume it is still expected
    // afterwards.
    await page.keyboard.press('Escape');
    // Two seconds before the pause and one after it make 0:03. If these three counted as well, the
    // length would be 0:06, which the pattern below refuses.
    await page.waitForTimeout(3000);
    await recorder.button('Resume recording').press('Enter');
    await page.waitForTimeout(1000);
    await recorder.button('Stop & preview').press('Enter');
    await expect(recorder.sheet.getByRole('button', { name: 'Play', exact: true })).toBeFocused();
    // Without the pause. A busy machine may stop it late.
    const length = /^0:0[345]$/;
    await expect(recorder.sheet.getByText(length)).toBeVisible();
    await recorder.button('Send message').press('Enter');
    await expect(recorder.sheet).toBeHidden();
    await expect(received.getByRole('slider', { name: 'Voice message position' })).toBeVisible();
    await expect(received.getByText(length)).toBeVisible();
  });

  await test.step('a video message on a phone in Persian, sent while the line is broken', async () => {
    await page.setViewportSize({ width: 390, height: 844 });
    // This changes storage alone; the page load in `open` makes it take effect.
    await page.evaluate(() => localStorage.setItem('osmire.language', 'fa'));
    const recorder = new Recorder(page, inPersian);
    await recorder.open(dialogId);
    await recorder.sheet.getByRole('tab', { name: inPersian('Video') }).click();
    await recorder.record('video', 2000);
    await recorder.button('Stop & preview').click();
    await expect(recorder.status).toContainText(inPersian('PREVIEW'));
    const path = `/api/chat/dialogs/${dialogId}/upload`;
    // The first upload is held for four seconds, which leaves time to cancel it. The same
    // recording must then still be there to send.
    await server.breakOn({ path, method: 'POST', times: 1, kind: 'delay', ms: 4000 });
    await recorder.button('Send message').click();
    await recorder.button('Cancel').click();

    await page.context().setOffline(true);
    await recorder.button('Send message').click();
    // The dialog closes while the line is down, so sending must not wait for the upload.
    await expect(recorder.sheet).toBeHidden();
    await page.context().setOffline(false);
    await expect(received.locator('.video-note')).toBeVisible();
    await page.reload();
    // Exactly one: neither the cancelled attempt nor the one made offline may leave a second copy.
    await expect(page.getByRole('log').locator('.video-note')).toHaveCount(1);
  });

  await test.step('a video and a photo from the camera', async () => {
    const preview = page.getByRole('dialog', { name: inPersian('Preview before sending') });
    // The label is a template, so its placeholder is cut out: "Send {0}" becomes "Send". The name
    // is matched as a part, so whatever fills the gap does not matter.
    const next = (english: string) =>
      preview.getByRole('button', { name: inPersian(english).replace('{0}', '').trim() }).click();
    // Holding the shutter for two seconds makes a video, a plain click a photo; the second value
    // is the element that must show up at the other side.
    for (const [delay, file] of [
      [2000, 'video'],
      [0, 'img'],
    ] as const) {
      await page.getByRole('button', { name: inPersian('Attach') }).click();
      await page.getByRole('button', { name: inPersian('Camera'), exact: true }).click();
      const shutter = page.getByRole('button', { name: inPersian('Take photo (hold for video)') });
      await shutter.click({ delay });
      await next('Send {0}');
      await expect(preview).toBeHidden();
      await expect(received.locator(`.media-frame ${file}`)).toBeVisible();
    }
  });
});
