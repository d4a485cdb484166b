/*
 * Takes the recorder dialog from the first press to the stored message, in a real browser and
 * against a test server. Before each test a new channel is made and getUserMedia is wrapped, so
 * that streams collects what was opened and areClosed can tell whether the devices were let go.
 * The tests follow the dialog by its status text, and bring on trouble with server faults, page
 * events and events sent to the microphone's track.
 */
import '@/appearance/styles.css';
import { useState } from 'react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { sendPageEvent } from '@/lib/pageEvents';
import { getMessages } from '@/messaging/api/messages';
import type { SendTarget } from '@/messaging/send/sealOutgoing';
import { useMessageStore } from '@/messaging/store/messageStore';
import { isBusy } from '@/page/busy';
import { createChannel } from '@/testing/conversations';
import { meetPeople, part } from '@/testing/device';
import { findBarriers } from '@/testing/findBarriers';
import { controlServer } from '@/testing/world';
import { RecorderSheet } from './RecorderSheet';

let target: SendTarget;
let streams: MediaStream[];

beforeEach(async () => {
  document.documentElement.dataset.motion = 'off';
  target = await createChannel(...(await meetPeople()));
  streams = [];
  // Taken before the spy replaces it, or the wrapper would call itself. It is bound because the
  // browser refuses the call without its MediaDevices object.
  const open = navigator.mediaDevices.getUserMedia.bind(navigator.mediaDevices);
  vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockImplementation(async (wish) => {
    // To encode a large picture, a busy machine takes longer than a test has.
    const video = wish?.video && { width: 160, height: 120 };
    // A request without video passes its falsy value through the && and stays without; one with
    // video gets the small size in place of its own wishes.
    const stream = await open({ ...wish, video });
    streams.push(stream);
    return stream;
  });
});
// Puts the browser's own getUserMedia and clock back. Otherwise the next test would wrap the
// wrapper, and the hour added in the last test would stay.
afterEach(async () => {
  vi.restoreAllMocks();
  await part();
});

const sheet = page.getByRole('dialog');
const button = (name: string | RegExp) => sheet.getByRole('button', { name });
const status = sheet.getByRole('status');
const wait = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));
/**
 * True for no streams at all, so it proves something only after one has been opened.
 */
const areClosed = () =>
  streams.every((stream) => stream.getTracks().every(({ readyState }) => readyState === 'ended'));
const stored = async () => (await getMessages(target.dialogId)).messages;

/**
 * Holds the open state as a real parent would: when the dialog asks to be closed, it does
 * disappear, and the tests can wait for that.
 */
function Sheet() {
  const [isOpen, setOpen] = useState(true);
  return <RecorderSheet {...target} open={isOpen} onClose={() => setOpen(false)} />;
}

test('a voice message with a pause survives stray keys and a broken line, and arrives once', async () => {
  await render(<Sheet />);
  // Taken before the press, so that the time up to the preview is sure to be longer than the
  // recording.
  const began = performance.now();
  await button('Record voice message').click();
  await expect.element(status).toHaveTextContent('RECORDING');
  expect(isBusy()).toBe(true);
  await wait(700);
  await button('Pause recording').click();
  await expect.element(status).toHaveTextContent('PAUSED');
  const paused = performance.now();
  await userEvent.keyboard('{Escape}');
  // A corner of the backdrop, away from the dialog. Neither this nor Escape may throw the
  // recording away, which the resume button further down proves.
  await userEvent.click(document.querySelector('.dialog-backdrop') ?? document.body, {
    position: { x: 5, y: 5 },
  });
  // Fills the pause up to 1.5 seconds, however long the key and the click took. If they took
  // longer, the negative wait ends at once.
  await wait(1500 - (performance.now() - paused));
  const pause = performance.now() - paused;
  await button('Resume recording').click();
  await wait(300);
  await button('Stop & preview').click();
  await expect.element(status).toHaveTextContent('PREVIEW');
  // An upper limit for the length in seconds. About 700 and 300 ms are recorded around a pause of
  // 1500: if the steps between took 200, this gives 1.2, while a length that counted the pause
  // would be near 2.5 and fail.
  const longest = (performance.now() - began - pause) / 1000;
  expect(areClosed()).toBe(true);

  const path = `/api/chat/dialogs/${target.dialogId}/upload`;
  // Refuses one upload only, so the second press sends the same recording with success.
  await controlServer({ fault: { path, times: 1, kind: 'refuse', status: 500 } });
  await button('Send message').click();
  await expect.element(sheet.getByRole('alert')).toHaveTextContent('Your recording is still here');
  await button('Send message').click();
  await expect.element(sheet).not.toBeInTheDocument();
  expect(isBusy()).toBe(false);

  // One message, not two: the refused attempt has left nothing on the server. The last line of the
  // test asks the same of the local store.
  await expect.poll(stored).toHaveLength(1);
  const [message] = await stored();
  expect(message).toMatchObject({
    type: 'voice',
    fileName: expect.stringMatching(/^voice_\d+\.webm$/),
  });
  const { dur, wf } = JSON.parse(message?.payload ?? '');
  expect(dur).toBeGreaterThan(0.9);
  expect(dur).toBeLessThan(longest);
  expect(wf).toHaveLength(44);
  expect(useMessageStore.getState().byDialog[target.dialogId]?.items).toHaveLength(1);
});

test('what was said before a phone call is kept; sending it can be cancelled', async () => {
  await render(<Sheet />);
  await sheet.getByRole('tab', { name: 'Video' }).click();
  await button('Record video message').click();
  await expect.element(status).toHaveTextContent('RECORDING');
  const microphone = streams[0]?.getAudioTracks()[0];
  // The event is only sent, the track is not really muted. It must lead to a pause that can be
  // resumed, not to the end of the recording.
  microphone?.dispatchEvent(new Event('mute'));
  await expect.element(status).toHaveTextContent('PAUSED');
  await button('Resume recording').click();
  // By then, not every browser has begun to write.
  await wait(400);
  // Sending the event leaves the track's readyState as it was, so areClosed holds below only if
  // the dialog has stopped the tracks itself.
  microphone?.dispatchEvent(new Event('ended'));
  await expect.element(status).toHaveTextContent('PREVIEW');
  expect(areClosed()).toBe(true);

  const path = `/api/chat/dialogs/${target.dialogId}/upload`;
  // Holds the upload for 15 seconds, which leaves time to press Cancel while it is under way.
  await controlServer({ fault: { path, times: 1, kind: 'delay', ms: 15_000 } });
  await button('Send message').click();
  await button('Cancel').click();
  // Enabled again means that the sending is over and the take is still there for another try.
  await expect.element(button('Send message')).toBeEnabled();
  expect(await stored()).toEqual([]);
  await button('Discard recording').click();
  await expect.element(sheet).not.toBeInTheDocument();
});

test('a recording ends when a call rings, and can be heard afterwards', async () => {
  await render(<Sheet />);
  await button('Record voice message').click();
  await expect.element(status).toHaveTextContent('RECORDING');
  await wait(600);
  // No button is pressed: the event alone must end the recording, keep it as a preview and close
  // the microphone.
  sendPageEvent('osmire:call-begins');
  await expect.element(status).toHaveTextContent('PREVIEW');
  expect(areClosed()).toBe(true);
  expect(await findBarriers()).toEqual([]);
});

test('a stream that arrives too late is closed, and a refusal is explained', async () => {
  const open = vi.mocked(navigator.mediaDevices.getUserMedia);
  // The wrapper from beforeEach. The late answer goes through it, so that its stream is still
  // collected in streams.
  const opened = open.getMockImplementation();
  let allow = () => {};
  // A promise runs its function at once, so allow is the real resolve before anybody can call it.
  const allowed = new Promise<void>((resolve) => {
    allow = resolve;
  });
  open.mockImplementationOnce(async (wish) => {
    await allowed;
    return (await opened?.(wish)) as MediaStream;
  });
  const screen = await render(<Sheet />);
  await button('Record voice message').click();
  await expect.poll(() => open.mock.calls.length).toBe(1);
  // The dialog goes while its request is still open; the stream that allow lets through then has
  // no one to use it, and must be closed all the same.
  await screen.unmount();
  allow();
  // Has to come first: with no stream yet, areClosed would be true without proving anything.
  await expect.poll(() => streams.length).toBe(1);
  await expect.poll(areClosed).toBe(true);

  // Forgets the calls so far but keeps the wrapper. The single call counted below is then the
  // refused one, which shows that a refusal is not tried again.
  open.mockClear();
  open.mockRejectedValueOnce(new DOMException('', 'NotAllowedError'));
  await render(<Sheet />);
  await button('Record voice message').click();
  await expect.element(sheet.getByRole('alert')).toHaveTextContent(/use your microphone in/);
  expect(open).toHaveBeenCalledTimes(1);
  // A device that cannot do what is asked gets a simpler request.
  open.mockRejectedValueOnce(new DOMException('', 'OverconstrainedError'));
  // One press, two requests: the first uses up the prepared error, and the second reaches the
  // wrapper and gets a stream.
  await button('Record voice message').click();
  await expect.element(status).toHaveTextContent('RECORDING');
  expect(await findBarriers()).toEqual([]);
});

test('a recording ends by itself after an hour, and is too long to be drawn', async () => {
  await render(<Sheet />);
  await button('Record voice message').click();
  await expect.element(status).toHaveTextContent('RECORDING');
  await wait(500);
  // The real clock, bound before the spy takes its place; the spy would otherwise call itself
  // without end.
  const now = performance.now.bind(performance);
  // From here on the clock is 3,600,000 ms ahead, so the half second recorded so far counts as an
  // hour and a little more. The pattern below leaves room up to 1:00:09.
  vi.spyOn(performance, 'now').mockImplementation(() => now() + 3_600_000);
  await expect.element(status).toHaveTextContent('PREVIEW');
  await expect.element(sheet.getByText(/^1:00:0\d$/)).toBeVisible();
  await button('Send message').click();
  await expect.poll(stored).toHaveLength(1);
  const [message] = await stored();
  // A precision of -1 allows a difference of less than 5 seconds, so 3601.2 passes and 3606 does
  // not. The list is empty for a recording this long, where the short one above had 44 entries.
  expect(JSON.parse(message?.payload ?? '')).toEqual({ dur: expect.closeTo(3600, -1), wf: [] });
});
