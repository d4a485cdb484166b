/*
 * Sends photos and a video from one account to another, and looks at what arrives on the other
 * side. The files are made up on the spot: photos are drawn in the page and come back as base64,
 * and the video is dropped on the conversation like a file from the desktop. The uploads are
 * disturbed by rules given to the test server beforehand, so a break has to be set before the
 * press that starts the sending. What counts in the end is that everything arrives once.
 */
import type { Page } from '@playwright/test';
import { expect, type PickedFile, test } from './device.ts';

/** Photos as a camera makes them: too large for a message, and full of detail. */
async function takePhotos(page: Page, count: number): Promise<PickedFile[]> {
  const photos = await page.evaluate(async (wanted) => {
    const canvas = new OffscreenCanvas(3200, 2400);
    const context = canvas.getContext('2d');
    if (context === null) throw new Error('This browser draws nothing.');
    const made: string[] = [];
    for (let index = 0; index < wanted; index += 1) {
      // Random patches compress badly, which keeps the files large. Each photo has its own range
      // of hues: the first 0 to 30, the second 36 to 66, the tenth 324 to 354.
      for (let patch = 0; patch < 3000; patch += 1) {
        context.fillStyle = `hsl(${index * 36 + Math.random() * 30} 60% ${Math.random() * 80}%)`;
        context.fillRect(Math.random() * 3200, Math.random() * 2400, 120, 90);
      }
      const photo = await canvas.convertToBlob({ type: 'image/jpeg', quality: 0.95 });
      const bytes = new Uint8Array(await photo.arrayBuffer());
      // Byte by byte, since handing millions of bytes to one call of `fromCharCode` would exceed
      // the number of arguments allowed. `btoa` takes such a string, with one character for each
      // byte.
      made.push(Array.from(bytes, (byte) => String.fromCharCode(byte)).join(''));
    }
    // Only plain values come back from the page, so the bytes travel as base64 and become a
    // `Buffer` outside.
    return made.map(btoa);
  }, count);
  return photos.map((photo, index) => ({
    name: `photo-${index + 1}.jpg`,
    mimeType: 'image/jpeg',
    buffer: Buffer.from(photo, 'base64'),
  }));
}

async function drop(page: Page, name: string, video: Buffer): Promise<void> {
  // A `DataTransfer` can exist only within the page. The handle keeps it there, so both events
  // below carry the same object.
  const dataTransfer = await page.evaluateHandle(
    async ([fileName, data]) => {
      const film = await (await fetch(`data:video/webm;base64,${data}`)).blob();
      const dragged = new DataTransfer();
      dragged.items.add(new File([film], fileName, { type: 'video/webm' }));
      return dragged;
    },
    [name, video.toString('base64')] as const,
  );
  const conversation = page.getByRole('log');
  await conversation.dispatchEvent('dragover', { dataTransfer });
  // The drop comes only after the page has answered the dragging.
  await expect(page.getByText('Drop to send')).toBeVisible();
  await conversation.dispatchEvent('drop', { dataTransfer });
}

const preview = (page: Page) => page.getByRole('dialog', { name: 'Preview before sending' });
/**
 * Without `first`, so the name has to fit exactly one button in the dialogs, or the click fails.
 */
const press = (page: Page, name: string | RegExp) =>
  page.getByRole('dialog').getByRole('button', { name, exact: true }).click();

test('ten photos go out edited and captioned, though the line breaks on the way', async ({
  join,
  server,
}) => {
  test.setTimeout(240_000);
  const [mina, sara] = await Promise.all([join('mina'), join('sara')]);
  const { page } = mina.device;
  const dialogId = await mina.device.meet('sara');
  await sara.device.page.goto(`/chat/${dialogId}`);
  const sentBy = (reader: Page) => reader.getByRole('log').getByRole('article');
  const path = `/api/chat/dialogs/${dialogId}/upload`;

  await mina.device.pickFiles('Gallery', await takePhotos(page, 10));
  await expect(preview(page).getByText('10 selected')).toBeVisible();
  await press(page, 'Edit image');
  await press(page, '1:1');
  await press(page, 'Rotate');
  await press(page, 'Apply edits');
  await preview(page).getByLabel('Caption').fill('Ten from the lake');

  await press(page, 'Prepare 10');
  await expect(preview(page).getByText('Ready to send')).toBeVisible({ timeout: 60_000 });

  await test.step('the server refuses the third one; it and those behind it stay', async () => {
    // Two uploads pass and the third gets the 500, so 10 - 2 = 8 photos stay selected.
    await server.breakOn({ path, times: 1, skip: 2, kind: 'refuse', status: 500 });
    await press(page, 'Send 10');
    await expect(preview(page).getByRole('alert')).toBeVisible();
    await expect(preview(page).getByText('8 selected')).toBeVisible();
  });

  await test.step('sending is called off, and taken up again; it goes on by itself when the line breaks', async () => {
    // The delay of three seconds keeps an upload under way long enough for Cancel to be pressed.
    await server.breakOn({ path, times: 1, kind: 'delay', ms: 3000 });
    // One digit, as at most 8 are left. How many remain after the cancelling is not fixed.
    await press(page, /^Send \d$/);
    await press(page, 'Cancel');
    // The answer to the third upload is lost. The count of exactly 10 below would show a photo
    // that was sent twice because of it.
    await server.breakOn({ path, times: 1, skip: 2, kind: 'lose-answer' });
    await press(page, /^Send \d$/);
    await expect(preview(page)).toBeHidden({ timeout: 60_000 });
  });

  for (const reader of [page, sara.device.page]) {
    await expect(sentBy(reader)).toHaveCount(10);
    await expect(reader.getByRole('log').getByText('Ten from the lake')).toHaveCount(1);
  }
});

test('photos whose page is killed on the way all arrive, once and in their order', async ({
  join,
  server,
}) => {
  test.setTimeout(240_000);
  const [mina, sara] = await Promise.all([join('mina'), join('sara')]);
  const { page } = mina.device;
  const dialogId = await mina.device.meet('sara');
  await sara.device.page.goto(`/chat/${dialogId}`);
  const path = `/api/chat/dialogs/${dialogId}/upload`;
  // The third photo is held for a minute, longer than the 30 seconds allowed for the arrival at
  // the end.
  await server.breakOn({ path, times: 1, skip: 2, kind: 'delay', ms: 60_000 });
  const photos = await takePhotos(page, 5);
  await mina.device.pickFiles('Gallery', photos);
  await press(page, 'Send 5');
  // The third one is on its way.
  await expect.poll(server.isBreakWaiting).toBe(false);

  // It stays empty until the first page is gone, and loads the app only then.
  const next = await page.context().newPage();
  // As a phone does with what is in the background: nothing in the page hears of it.
  const devtools = await page.context().newCDPSession(page);
  // The command kills the page it is sent to, so it may fail or never be answered. Whichever comes
  // first, the crash or the end of the command, lets the test go on.
  await Promise.race([page.waitForEvent('crash'), devtools.send('Page.crash').catch(() => {})]);
  await next.goto('/chat');
  const arrived = sara.device.messages.getByAltText(/^photo-/);
  const names = () => arrived.evaluateAll((all) => all.map((photo) => photo.getAttribute('alt')));
  // Comparing the whole list shows a missing photo, a double one and a wrong order alike.
  await expect.poll(names, { timeout: 30_000 }).toEqual(photos.map(({ name }) => name));
});

test('a long video is cut down to what matters, and sent', async ({ join }) => {
  const [mina, sara] = await Promise.all([join('mina'), join('sara')]);
  const { page, app } = mina.device;
  const dialogId = await mina.device.meet('sara');
  await sara.device.page.goto(`/chat/${dialogId}`);
  const video = Buffer.from(await app.makeVideo(1800), 'base64');
  await drop(page, 'concert.webm', video);

  await press(page, 'Edit video');
  await page.getByRole('tab', { name: 'Trim & sound' }).click();
  const dialog = page.getByRole('dialog');
  await dialog.getByRole('slider', { name: 'Trim start' }).fill('1200');
  // From 1200 to 1203 leaves 3 seconds, which the other side sees as 0:03.
  await dialog.getByRole('slider', { name: 'Trim end' }).fill('1203');
  await expect(dialog.getByText('3.0 seconds selected')).toBeVisible();
  await press(page, 'Keep sound');
  await press(page, 'Apply edits');
  await press(page, 'Prepare 1');
  // Preparing is called off and started again, so an interrupted run must not spoil the next one.
  await press(page, 'Cancel');
  await press(page, 'Prepare 1');
  await expect(preview(page).getByText('Ready to send')).toBeVisible({ timeout: 60_000 });
  await preview(page).getByLabel('Caption').press('Control+Enter');
  await expect(preview(page)).toBeHidden();
  await expect(sara.device.page.getByRole('log').getByText(/0:03/)).toBeVisible();
});
