/*
 * Runs CameraCapture in a real browser with a drawn canvas in place of the camera. Each request
 * for a camera adds its stream to streams, so the tests can tell by index which opening is live,
 * and notices gathers the titles of the toasts. onClose is a mock that leaves open as it is, so
 * the camera stays on after a capture and one test can take several.
 */
import '@/appearance/styles.css';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { sendPageEvent } from '@/lib/pageEvents';
import { coverPage } from '@/page/pageCover';
import { findBarriers } from '@/testing/findBarriers';
import { setNoticeDisplay } from '@/ui/overlays/toast';
import { CameraCapture } from './CameraCapture';

/** Red on the left, blue on the right. */
function twoColours(): MediaStream {
  const canvas = document.createElement('canvas');
  Object.assign(canvas, { width: 320, height: 180 });
  const context = canvas.getContext('2d');
  const draw = () => {
    if (context === null) return;
    context.fillStyle = 'red';
    context.fillRect(0, 0, 160, 180);
    context.fillStyle = 'blue';
    context.fillRect(160, 0, 160, 180);
  };
  draw();
  // The picture never changes, but a canvas stream gets new frames only when something is painted.
  const timer = setInterval(draw, 50);
  const stream = canvas.captureStream();
  stream.getVideoTracks()[0]?.addEventListener('ended', () => clearInterval(timer));
  return stream;
}

async function colourOnTheLeft(photo: File): Promise<'red' | 'blue'> {
  const image = await createImageBitmap(photo);
  const context = new OffscreenCanvas(image.width, image.height).getContext('2d');
  context?.drawImage(image, 0, 0);
  // The point (20, 90) lies well inside the left half, which ends at 160. The data is red, green,
  // blue, alpha, and green is skipped. Red and blue are compared with each other because JPEG
  // shifts exact values.
  const [red = 0, , blue = 0] = context?.getImageData(20, 90, 1, 1).data ?? [];
  return red > blue ? 'red' : 'blue';
}

let streams: MediaStream[];
let notices: string[];
const onCapture = vi.fn<(file: File) => void>();
const onClose = vi.fn();

beforeEach(() => {
  streams = [];
  notices = [];
  setNoticeDisplay(({ title }) => notices.push(title));
  // A fresh stream for each call, since stopped tracks cannot be started again.
  vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockImplementation(async () => {
    const stream = twoColours();
    streams.push(stream);
    return stream;
  });
});
afterEach(() => {
  vi.restoreAllMocks();
  onCapture.mockReset();
  onClose.mockReset();
});

const shutter = page.getByRole('button', { name: 'Take photo (hold for video)' });
const flip = page.getByRole('button', { name: 'Flip camera' });
/**
 * Undefined for a stream that has not been opened yet, so a poll for true or false waits for it to
 * exist.
 */
const isOn = (stream: MediaStream | undefined) =>
  stream?.getTracks().some(({ readyState }) => readyState === 'live');
/**
 * The shutter takes a press as a hold after 350 ms, so the delay must be longer than that to
 * record.
 */
const hold = (delay: number) => userEvent.click(shutter, { delay });
const hasPicture = () => expect.poll(() => document.querySelector('video')?.videoWidth).toBe(320);

const show = (open = true) => <CameraCapture open={open} onClose={onClose} onCapture={onCapture} />;

test('a tap or a key takes a photo as it is seen, and the camera stays off once it is closed', async () => {
  const screen = await render(show());
  await hasPicture();
  expect(await findBarriers()).toEqual([]);
  await shutter.click();
  await flip.click();
  // The flip has opened a second stream and ended the first.
  await expect.poll(() => [streams.length, isOn(streams[0])]).toEqual([2, false]);
  await expect.element(shutter).toBeEnabled();
  await hasPicture();
  (shutter.element() as HTMLElement).focus();
  await userEvent.keyboard('{Enter}');
  await expect.poll(() => onCapture.mock.calls.length).toBe(2);
  const photos = onCapture.mock.calls.map(([photo]) => photo);
  // The rear camera gives the picture as it is, red on the left; the front camera's photo is
  // mirrored, so blue is there.
  expect(await Promise.all(photos.map(colourOnTheLeft))).toEqual(['red', 'blue']);
  expect(onClose).toHaveBeenCalledTimes(2);

  await screen.rerender(show(false));
  // Opened and closed at once: the third stream may arrive when nobody wants it any more, and must
  // end up off too.
  await screen.rerender(show());
  await screen.rerender(show(false));
  await expect.poll(() => streams.length).toBe(3);
  await expect.poll(() => streams.some(isOn)).toBe(false);
});

test('a call has the camera to itself, and what was recorded until then is kept', async () => {
  await render(show());
  await hasPicture();
  let hangUp = coverPage(() => undefined);
  await expect.poll(() => isOn(streams[0])).toBe(false);
  hangUp();
  await expect.poll(() => isOn(streams[1])).toBe(true);
  await hasPicture();

  setTimeout(() => {
    sendPageEvent('osmire:call-begins');
    hangUp = coverPage(() => undefined);
  }, 1500);
  // The call comes 1.5 s into the press, some 1.15 s after recording began, which is above the
  // shortest length of 0.5 s.
  await hold(2000);
  await expect.poll(() => onCapture.mock.calls.length).toBe(1);
  hangUp();
  expect(onCapture.mock.calls[0]?.[0].type).toContain('video');
});

test('holding the shutter records a video; what is too short or has failed hands over nothing', async () => {
  await render(show());
  await hasPicture();
  // Only about 0.25 s is recorded after the 350 ms, too short to be handed over.
  await hold(600);
  (shutter.element() as HTMLElement).focus();
  await userEvent.keyboard('[Space>]');
  await new Promise((resolve) => setTimeout(resolve, 1500));
  await userEvent.keyboard('[/Space]');
  await expect.poll(() => onCapture.mock.calls.length).toBe(1);
  const [video] = onCapture.mock.calls[0] ?? [];
  expect(video?.name).toMatch(/^video_\d+\.webm$/);
  expect(video?.type).toMatch(/^video\/webm/);

  // After a minute it ends by itself, and letting go later does nothing more.
  const now = performance.now.bind(performance);
  const later = vi.spyOn(performance, 'now');
  // Moves the clock a minute ahead during the hold, so the limit is reached without waiting for
  // it.
  setTimeout(() => later.mockImplementation(() => now() + 60_000), 1000);
  await hold(2500);
  later.mockRestore();
  expect(onCapture.mock.calls.map(([{ type }]) => type.slice(0, 5))).toEqual(['video', 'video']);

  const start = vi.spyOn(MediaRecorder.prototype, 'start').mockImplementation(function (
    this: MediaRecorder,
  ) {
    setTimeout(() => this.dispatchEvent(new Event('error')), 200);
  });
  // The error comes about 550 ms into the press, so the release at 900 ms finds no recording.
  await hold(900);
  expect(notices).toEqual(['Video recording failed']);
  start.mockRestore();
  vi.stubGlobal('MediaRecorder', undefined);
  // The hook asks whether the name is in window, which is still true for an undefined value.
  // Stubbing it first lets unstubAllGlobals bring the real one back.
  Reflect.deleteProperty(window, 'MediaRecorder');
  await hold(600);
  vi.unstubAllGlobals();
  expect(notices).toEqual(['Video recording failed', 'Video recording unavailable']);
  expect(onCapture).toHaveBeenCalledTimes(2);
  await expect.element(shutter).toBeEnabled();
});
