/*
 * Sends a photo, a playable film and a file that is no film into one conversation, then tries the
 * viewer from both ends: with made-up touches on a narrow Persian page, with mouse and keys on the
 * other. The first three steps share those attachments, so the sending comes before them. Touches
 * go through a raw DevTools session, which ties the test to Chromium. The last step uses a group
 * of its own, where a photo stays locked while requests for keys are refused.
 */
import type { CDPSession, Page } from '@playwright/test';
import { expect, type PickedFile, test } from './device.ts';
import { inPersian } from './language.ts';

const photoIn = (page: Page, label = 'Open photo.jpg') =>
  page.getByRole('log').getByRole('button', { name: label });
const viewerIn = (page: Page) => page.getByRole('dialog');

async function openIn(page: Page, dialogId: number): Promise<void> {
  await page.goto(`/chat/${dialogId}`);
  await page.getByRole('log').waitFor();
}

/**
 * A screenshot of whatever the page shows serves as a real JPEG. Its name has to stay in line with
 * the default label of `photoIn`.
 */
async function takePhoto(page: Page): Promise<PickedFile> {
  return {
    name: 'photo.jpg',
    mimeType: 'image/jpeg',
    buffer: await page.screenshot({ type: 'jpeg' }),
  };
}

/** Fingers on the glass, each on its way from one point to another. */
async function touch(devtools: CDPSession, ways: [from: number[], to: number[]][]): Promise<void> {
  // Places each finger on a straight line: from 170 to 95, a `part` of 1/6 gives 170 - 75/6 =
  // 157.5. The index serves as `id`, so a finger keeps its identity from one event to the next.
  const at = (part: number) =>
    ways.map(([from, to], id) => {
      const [x = 0, y = 0] = from.map((start, axis) => start + ((to[axis] ?? 0) - start) * part);
      return { x, y, id };
    });
  // DevTools wants an empty list of points with `touchEnd`, so `part` has no effect there.
  const send = (type: 'touchStart' | 'touchMove' | 'touchEnd', part: number) =>
    devtools.send('Input.dispatchTouchEvent', {
      type,
      touchPoints: type === 'touchEnd' ? [] : at(part),
    });
  await send('touchStart', 0);
  // The sixth move has a part of 1, so the fingers reach their ends before they are lifted, since
  // lifting carries no position.
  for (let step = 1; step <= 6; step += 1) await send('touchMove', step / 6);
  await send('touchEnd', 1);
}

test('photos and films are sent, looked at by hand, mouse and keys, and saved', async ({
  join,
  server,
}) => {
  test.setTimeout(240_000);
  const [mina, sara] = await Promise.all([join('mina'), join('sara')]);
  const dialogId = await mina.device.meet('sara');
  // The film leaves the page as base64 text and is decoded here. Its 3600 seconds are the 60:00
  // that the viewer is expected to show later.
  const film = Buffer.from(await mina.device.app.makeVideo(3600), 'base64');
  // The third file has the name and type of a video but plain text inside, so it is accepted as a
  // film and fails only when it is to be played.
  await mina.device.sendFiles('Gallery', [
    await takePhoto(mina.device.page),
    { name: 'film.webm', mimeType: 'video/webm', buffer: film },
    { name: 'broken film.webm', mimeType: 'video/webm', buffer: Buffer.from('no film at all') },
  ]);

  await test.step('on a phone in Persian, by touch', async () => {
    const { page } = sara.device;
    await page.setViewportSize({ width: 390, height: 844 });
    // Stored before `openIn`, whose navigation loads the page anew and lets it start in Persian.
    await page.evaluate(() => localStorage.setItem('osmire.language', 'fa'));
    await openIn(page, dialogId);
    const devtools = await page.context().newCDPSession(page);
    await devtools.send('Emulation.setTouchEmulationEnabled', { enabled: true });
    // Without its placeholder the label is only a part of the button's name, which is enough
    // because role names match by substring.
    await photoIn(page, inPersian('Open {0}').replace('{0}', '')).first().click();
    const percent = viewerIn(page).getByText(/^[۰-۹]+٪$/);
    await expect(percent).toHaveText('۱۰۰٪');
    await page.waitForTimeout(400);
    // The fingers start 50 pixels apart and end 200 apart, and 200 / 50 is the fourfold zoom
    // expected next. Their middle stays at 195, half the width of the screen.
    await touch(devtools, [
      [
        [170, 400],
        [95, 400],
      ],
      [
        [220, 400],
        [295, 400],
      ],
    ]);
    await expect(percent).toHaveText('۴۰۰٪');
    await viewerIn(page)
      .getByRole('button', { name: inPersian('Reset zoom') })
      .click();
    await expect(percent).toHaveText('۱۰۰٪');
    await page.waitForTimeout(400);
    // One finger pulls 240 pixels straight down. The zoom was reset first, so this is a pull on
    // the whole picture, which closes the viewer.
    await touch(devtools, [
      [
        [195, 400],
        [195, 640],
      ],
    ]);
    await expect(viewerIn(page)).toBeHidden();
  });

  await test.step('on a desktop, by mouse and keys', async () => {
    const { page } = mina.device;
    await openIn(page, dialogId);
    await photoIn(page).press('Enter');
    await expect(viewerIn(page).getByRole('button', { name: 'Close', exact: true })).toBeFocused();
    // The wheel turns wherever the pointer is, so the pointer has to be over the picture first.
    await page.mouse.move(640, 400);
    await page.mouse.wheel(0, -500);
    await expect(viewerIn(page).getByText('200%')).toBeVisible();
    // Pulled until the pointer is beside the picture, which must not close it.
    await page.mouse.down();
    await page.mouse.move(20, 400, { steps: 4 });
    await page.mouse.up();
    await page.waitForTimeout(300);
    await expect(viewerIn(page)).toBeVisible();
    await page.keyboard.press('Escape');
    await expect(viewerIn(page)).toBeHidden();
    await expect(photoIn(page)).toBeFocused();

    await page.getByRole('button', { name: 'Play film.webm' }).click();
    await expect(viewerIn(page).getByText('/ 60:00')).toBeVisible();
    // End takes the slider to its maximum, which spares the test an hour of playing.
    await viewerIn(page).getByRole('slider', { name: 'Video position' }).press('End');
    await expect(viewerIn(page).getByText('60:00 / 60:00')).toBeVisible();
    await page.keyboard.press('Escape');
  });

  await test.step('a film that cannot be played can be saved', async () => {
    const { page } = mina.device;
    // The wait begins before the click, or a quick download could be over before anybody listens.
    const saving = page.waitForEvent('download');
    await page.getByRole('log').getByRole('link', { name: 'Download' }).click();
    expect((await saving).suggestedFilename()).toBe('broken film.webm');
  });

  await test.step('a photo waits for its key', async () => {
    const group = await mina.device.createGroup('Trip', ['sara']);
    const keys = '/api/e2ee/groups/sender-keys';
    // Set before the photo is sent, and with enough refusals that repeated requests do not use
    // them up before `mend` is called.
    await server.breakOn({ path: keys, method: 'GET', times: 1000, kind: 'refuse', status: 503 });
    await mina.device.sendFiles('Gallery', [await takePhoto(mina.device.page)]);
    const { page } = sara.device;
    await openIn(page, group);
    const locked = page.getByText(inPersian('Waiting for the sender’s encryption key'));
    await expect(locked).toBeVisible();
    await server.mend();
    // The page is not reloaded: the app has to ask for the key again by itself, which may take
    // longer than the usual timeout.
    await expect(locked).toBeHidden({ timeout: 40_000 });
    await expect(page.getByRole('log').getByAltText('photo.jpg')).toBeVisible();
  });
});
