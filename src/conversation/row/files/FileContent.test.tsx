/*
 * Renders messages with files in a real browser and checks what stands in the bubble while a file
 * waits, loads, fails, is sent or is veiled. Most tests go through show(), which puts one message
 * into a column 320 pixels wide, so that expected heights follow from the width and height in the
 * payload. Files made by a test come in as blob URLs in _localPreviewUrl; the others are fetched
 * from fileUrl, and requestLog tells how often. The settings in usePerfStore are shared between
 * tests and are put back after each one.
 */
import '@/appearance/styles.css';
import { QueryClientProvider } from '@tanstack/react-query';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { queryClient } from '@/api/queryClient';
import { usePerfStore } from '@/appearance/perfStore';
import type { ChatMessage } from '@/contract/messages';
import { MessageRow } from '@/conversation/row/MessageRow';
import { useE2eeStore } from '@/crypto/identity/e2eeStore';
import { setLanguage } from '@/i18n/translate';
import { sendPageEvent } from '@/lib/pageEvents';
import { uploadControllers } from '@/messaging/uploads/uploadRegistry';
import { makeLongVideo } from '@/testing/longVideo';
import { testMessage } from '@/testing/messages';
import { requestLog } from '@/testing/network';
import { actAs, registerPerson } from '@/testing/people';
import { FileContent } from './FileContent';

const PNG = '/expressions/noto/1f600.png';
const MOVING = '/expressions/noto/1f600.webp';

/**
 * Counted up by show(), so that two messages of one run never share an id and with it anything
 * kept by id.
 */
let id = 0;

beforeEach(() => setLanguage('en'));
afterEach(() => {
  usePerfStore.setState({ mediaAutoload: true, motion: true });
});

const button = (name: string | RegExp) => page.getByRole('button', { name });

async function show(fields: Partial<ChatMessage>, isOwn = false) {
  id += 1;
  // The fields come last, so a test can replace each default, even the id, and can set fileUrl to
  // null.
  const message = testMessage({ id, type: 'image', fileUrl: PNG, content: '', ...fields });
  await render(
    <QueryClientProvider client={queryClient}>
      <div style={{ inlineSize: 320 }}>
        <FileContent message={message} isOwn={isOwn} />
      </div>
    </QueryClientProvider>,
  );
}

const downloads = (path: string) => requestLog.filter((line) => line === `GET ${path}`).length;
const frame = () => document.querySelector<HTMLElement>('.media-frame');

test('without autoload a photo waits for a tap, in the room that it will need', async () => {
  // Has to be set before the message is rendered, or loading could start without the tap.
  usePerfStore.setState({ mediaAutoload: false });
  await show({ fileSize: 1_258_291, payload: '{"w":1080,"h":1920}', fileName: 'tower.png' });
  await expect.element(button('Tap to load · 1.2 MB')).toBeVisible();
  const height = frame()?.offsetHeight;
  // At full width a 1080 by 1920 photo needs 320 * 16 / 9 = 568.9 pixels, rounded to 569. The same
  // height is checked again after loading, so the list does not jump.
  expect(height).toBe(Math.round((320 * 16) / 9));
  await button(/Tap to load/).click();
  await expect.element(page.getByAltText('tower.png')).toBeVisible();
  expect(frame()?.offsetHeight).toBe(height);
});

test('a veiled photo opens with the second tap, an own one with the first', async () => {
  await show({ payload: '{"spoiler":true}', fileName: 'surprise.png' });
  await button('Reveal spoiler image').click();
  // The first tap only lifted the veil; the button that opens the viewer has its own name and
  // needs a second one.
  await button('Open surprise.png').click();
  await expect
    .element(page.getByRole('dialog', { name: 'Image viewer: surprise.png' }))
    .toBeVisible();
  // The anchors demand the whole name, so a button that merely has "Close" in its name does not
  // match.
  await button(/^Close$/).click();
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();

  await show({ payload: '{"spoiler":true}', fileName: 'mine.png' }, true);
  await expect.element(button('Open mine.png')).toBeVisible();
});

test('nothing of a veiled video can be seen before it is tapped', async () => {
  const film = URL.createObjectURL(await makeLongVideo(1));
  await show({ type: 'video', payload: '{"spoiler":true}', _localPreviewUrl: film });
  // Gives null until the video element exists, which lets the poll below go on instead of
  // throwing.
  const filter = () => {
    const video = document.querySelector('.video-thumbnail');
    return video && getComputedStyle(video).filter;
  };
  await expect.poll(filter).toBe('blur(28px)');
  await button('Reveal spoiler video').click();
  await expect.poll(filter).toBe('none');
});

// This one needs the whole MessageRow, since the menu belongs to the row and not to the file.
test('a photo that is held shows the menu of its message, and stays closed', async () => {
  const message = testMessage({ id: 5000, type: 'image', fileUrl: PNG, fileName: 'held.png' });
  await render(
    <MessageRow
      message={{ ...message, content: '' }}
      isOwn={false}
      myId={2}
      isGroup={false}
      showAvatar={false}
      showName
      canModerate={false}
    />,
  );
  const photo = button('Open held.png');
  await expect.element(photo).toBeVisible();
  // Events sent by hand do not bring about the others that a real touch would, so the test sends
  // pointerdown, pointerup and click itself. Between the first two it waits for the menu, which
  // makes the press a long one.
  const touch = (type: string) =>
    photo.element().dispatchEvent(new PointerEvent(type, { bubbles: true, isPrimary: true }));
  touch('pointerdown');
  await expect.element(page.getByRole('dialog', { name: 'Message actions' })).toBeVisible();
  touch('pointerup');
  // A browser sends a click after the finger is lifted. This is the one that must not open the
  // photo.
  photo.element().dispatchEvent(new MouseEvent('click', { bubbles: true, cancelable: true }));
  // That something does not appear cannot be waited for, so the viewer gets 300 ms in which it
  // could have opened.
  await new Promise((resolve) => setTimeout(resolve, 300));
  expect(document.querySelector('.viewer')).toBeNull();
});

test('a WebP is a photo; when it moves, it does so where the photo stood', async () => {
  await show({ fileUrl: MOVING, fileName: 'dance.webp', payload: '{"w":4,"h":3}' });
  await expect.poll(() => document.querySelector('.moving-photo img')).not.toBeNull();
  // The payload says 4 to 3, so 320 pixels of width make 320 * 3 / 4 = 240 of height, also for the
  // moving picture.
  expect(frame()?.offsetHeight).toBe(240);
  await expect.element(button('Open dance.webp')).toBeVisible();
});

test('a photo that could not be loaded in a tunnel comes with the connection', async () => {
  // A TypeError is what fetch rejects with when the network fails, unlike an HTTP error, which
  // resolves.
  const network = vi.spyOn(window, 'fetch').mockRejectedValue(new TypeError('Failed to fetch'));
  await show({ fileName: 'tunnel.png' });
  await expect.element(page.getByText('Couldn’t load · tap to retry')).toBeVisible();
  // The real fetch must be back before the event is sent, or the new attempt would fail as well.
  network.mockRestore();
  sendPageEvent('osmire:connected');
  await expect.element(button('Open tunnel.png')).toBeVisible();
});

test('a film in a format that this browser lacks can be saved under its name', async () => {
  // Other tests load the same picture, so only the difference to this count says something about
  // this message.
  const before = downloads(PNG);
  await show({ type: 'video', fileName: 'holiday.hevc' });
  const link = page.getByRole('link', { name: 'Download' });
  await expect.element(link).toHaveAttribute('download', 'holiday.hevc');
  // The bytes are a PNG, which no video element can play. The file is requested twice in all, and
  // the link is there at the end.
  expect(downloads(PNG) - before).toBe(2);
});

// Each row pairs the text to expect with the fields that lead to it. A missing file and an address
// on another host end in the same text, while a failed upload asks for a new choice of file only
// when fileUrl is null.
test.each<[string, Partial<ChatMessage>]>([
  ['Encrypted · unlock to view', { e2eeEncrypted: true, e2eeProtocol: 'OGS1' }],
  ['Couldn’t load · tap to retry', { fileUrl: '/api/none.png' }],
  ['Couldn’t load · tap to retry', { fileUrl: 'https://example.com/a.png' }],
  ['Upload failed · tap to retry', { _status: 'failed', _tempId: 'x' }],
  ['Choose the attachment again to resend it.', { _status: 'failed', _tempId: 'x', fileUrl: null }],
])('%s stands where no file can be shown', async (text, fields) => {
  // Locks the keys for the first row, the only encrypted one; the rows after it do not depend on
  // them.
  useE2eeStore.getState().setLocked(null, false);
  await show(fields);
  await expect.element(page.getByText(text)).toBeVisible();
});

test.each(['image', 'voice', 'video_message', 'file'] as const)(
  'with open keys nothing asks to unlock a file of type %s that was made for others',
  async (type) => {
    const ada = await registerPerson();
    await actAs(ada);
    // Neither value is a key of the person who was just registered, so the message stays closed to
    // her although she is its sender.
    const keys = { e2eeSenderPublicKeyAtSend: 'older', e2eePeerPublicKeyAtSend: 'hers' };
    await show({ type, senderId: ada.userId, e2eeEncrypted: true, e2eeProtocol: 'OMR1', ...keys });
    const reason = page.getByText('This older message is unavailable on this device');
    await expect.element(reason).toBeVisible();
  },
);

test('a file on its way shows how far it is, and can be called back', async () => {
  const upload = new AbortController();
  // Registered under the same 'x' as _tempId, which is how the cancel button finds the controller
  // to abort.
  uploadControllers.set('x', upload);
  await show({ _status: 'sending', _tempId: 'x', _uploadProgress: 0.42, fileUrl: null });
  await expect.element(page.getByText('42%')).toBeVisible();
  await button('Cancel upload').click();
  expect(upload.signal.aborted).toBe(true);
});

test('a text file is read, and a page that calls itself a PDF is not run', async () => {
  // Seven characters 200,000 times make 1,400,000, more than the 1,000,000 that the preview is
  // expected to show.
  const text = URL.createObjectURL(new Blob(['# Plan\n'.repeat(200_000)]));
  await show({ type: 'file', fileName: 'plan.md', _localPreviewUrl: text });
  await button('Open plan.md preview').click();
  await expect.poll(() => document.querySelector('pre')?.textContent?.length).toBe(1_000_000);
  await userEvent.click(button('Close'));
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();

  // With the viewer reported as present, a missing iframe can only come from the content: the name
  // ends in .pdf, but the blob is HTML.
  vi.spyOn(navigator, 'pdfViewerEnabled', 'get').mockReturnValue(true);
  const html = URL.createObjectURL(new Blob(['<script>alert(1)</script>'], { type: 'text/html' }));
  await show({ type: 'file', fileName: 'bill.pdf', _localPreviewUrl: html });
  await button('Open bill.pdf preview').click();
  await expect.element(page.getByRole('link', { name: 'Open or save' })).toBeVisible();
  expect(document.querySelector('iframe')).toBeNull();
});

test.each([
  [true, 1],
  [false, 0],
])(
  'a PDF is shown in a frame where the browser can (%j), else it can be saved',
  async (can, frames) => {
    // Replaces what the browser says about itself, so both rows run the same way in every browser.
    vi.spyOn(navigator, 'pdfViewerEnabled', 'get').mockReturnValue(can);
    const url = URL.createObjectURL(new Blob(['%PDF-1.4']));
    await show({ type: 'file', fileName: 'bill.pdf', _localPreviewUrl: url });
    await button('Open bill.pdf preview').click();
    const shown = can
      ? page.getByTitle('bill.pdf')
      : page.getByRole('link', { name: 'Open or save' });
    await expect.element(shown).toBeVisible();
    expect(document.querySelectorAll('iframe')).toHaveLength(frames);
  },
);

test('a round video loops in silence until it is tapped', async () => {
  // Browsers can refuse to play sound on a page that nobody has touched yet, so the page gets a
  // click first.
  await userEvent.click(document.body);
  const film = URL.createObjectURL(await makeLongVideo(12));
  await show({ type: 'video_message', payload: '{"dur":12}', _localPreviewUrl: film });
  const video = () => document.querySelector<HTMLVideoElement>('.video-note video');
  // Browsers let a muted video start by itself, which is why silence and playing go together here.
  // The tap then turns off both muted and loop.
  await expect.poll(video).toMatchObject({ paused: false, muted: true, loop: true });
  await button('Play video message with sound').click();
  await expect.poll(video).toMatchObject({ paused: false, muted: false, loop: false });
  await expect.element(page.getByText('0:11')).toBeVisible();
  await button('Pause video message').click();
  await expect.poll(video).toMatchObject({ paused: true });
});

test('a video message that was lost with its page says so, instead of loading for ever', async () => {
  // With neither a fileUrl nor a local preview there is nothing left to send again or to play.
  await show({ type: 'video_message', fileUrl: null, _status: 'failed', _tempId: 'x' }, true);
  await expect.element(button(/^Not sent, and the recording is gone/)).toBeVisible();
});
