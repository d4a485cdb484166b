/*
 * Tests the export of videos along both of its routes. With `enterShell` a pretended Android shell
 * answers the requests and `fetch` yields a fixed body, so the order of requests and the handling
 * of bad answers can be checked. The browser route really records: its films are made on the spot,
 * exported, and opened again to measure size, length and loudness. Those tests run in real time,
 * so they compare lengths with bounds.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { defaultMediaEdits, type MediaEdits } from '@/media/editor/mediaEdits';
import { findTrueLength } from '@/media/player/trueLength';
import { enterAndroidShell, leaveAndroidShell, type ShellAnswer } from '@/testing/androidShell';
import { makeLongVideo } from '@/testing/longVideo';
import { exportEditedVideo } from './exportEditedVideo';

const info = { width: 160, height: 90, duration: 60 };
const changed = (edits: Partial<MediaEdits>): MediaEdits => ({ ...defaultMediaEdits(), ...edits });
const film = async () => new File([await makeLongVideo(60)], 'film.webm', { type: 'video/webm' });
const idle = () => undefined;
/**
 * Nobody keeps the controller, so this signal never aborts.
 */
const { signal } = new AbortController();

// Both are global: a shell left behind would send the browser tests down the native route.
afterEach(() => {
  leaveAndroidShell();
  vi.restoreAllMocks();
});

/**
 * The size matches the five bytes of the default body, 'video'.
 */
const prepared = {
  url: '/__osmire_media/7',
  size: 5,
  name: 'film.mp4',
  mimeType: 'video/mp4',
  token: 'made',
};

function enterShell(answers: Record<string, ShellAnswer>, body = 'video') {
  // A new response for each call, since a body can be read only once.
  vi.spyOn(globalThis, 'fetch').mockImplementation(async () => new Response(body));
  // An action without an answer yields undefined.
  const answer: ShellAnswer = (request) => answers[request.action]?.(request);
  return enterAndroidShell(answer, 'OsmireNativeMedia');
}

test('a video that nobody has changed stays the file that it is', async () => {
  const shell = enterShell({});
  const file = new File(['a'], 'a.mp4');
  const sent = await exportEditedVideo(file, info, changed({}), 'original', signal, idle);
  expect([sent, shell.requests]).toEqual([file, []]);
});

test('the shell finds a video once, and makes it in every quality that is asked for', async () => {
  const shell = enterShell({ source: () => ({ token: 'found' }), export: () => prepared });
  const file = new File(['a'], 'film.mov');
  for (const quality of [360, 'original'] as const) {
    // Muting makes an export necessary even in the original quality, which would otherwise return
    // the file itself.
    const edits = changed({ muted: true });
    const sent = await exportEditedVideo(file, info, edits, quality, signal, idle);
    expect([sent.name, sent.type, await sent.text()]).toEqual(['film.mp4', 'video/mp4', 'video']);
  }
  // The second export reuses the source found by the first, but each result is released
  // separately.
  expect(shell.actions).toEqual(['source', 'export', 'release', 'export', 'release']);
  expect(shell.requests[0]).toMatchObject({
    name: 'film.mov',
    size: 1,
    fingerprint: 'ca978112ca1bbdcafac231b39a23dc4da786eff8147c4e72b9807785afee48bb',
  });
  // A missing end travels as -1, and below, the original quality as 0.
  expect(shell.requests[1]).toMatchObject({ token: 'found', quality: 360, edits: { trimEnd: -1 } });
  expect(shell.requests[3]).toMatchObject({ quality: 0 });
  // What is released is the finished film, not the source with the token 'found'.
  expect(shell.requests[4]).toMatchObject({ token: 'made' });
});

// Each row spoils one thing in an otherwise good answer. The second is one byte above 200 MiB; in
// the third, four bytes arrive where five were announced.
test.each([
  ['an address elsewhere', { url: 'https://example.org/7' }, 'video', 'TOO_LARGE'],
  ['more than can be sent', { size: 209_715_201 }, 'video', 'TOO_LARGE'],
  ['a byte less than promised', {}, 'vide', 'FAILED'],
])('%s is refused and released', async (_, result, body, code) => {
  const answers = { source: () => ({ token: 'a' }), export: () => ({ ...prepared, ...result }) };
  const shell = enterShell(answers, body);
  const sent = exportEditedVideo(new File(['a'], 'a'), info, changed({}), 360, signal, idle);
  await expect(sent).rejects.toMatchObject({ code });
  // Even a refused film must not stay behind in the shell.
  expect(shell.actions.at(-1)).toBe('release');
});

test('the progress of the shell is shown, and a cancelled export is called off there', async () => {
  // This promise never settles, so only the cancellation can end the export.
  const shell = enterShell({ source: () => ({ token: 'a' }), export: () => new Promise(idle) });
  const cancel = new AbortController();
  const progress = vi.fn();
  const file = new File(['a'], 'a');
  const sent = exportEditedVideo(file, info, changed({}), 360, cancel.signal, progress);
  // Keeps an early rejection from counting as unhandled while the test is still polling.
  sent.catch(idle);
  await expect.poll(() => shell.actions).toContain('export');
  // The first request was for the source. The id of the second ties both progress and cancellation
  // to this export.
  const { id } = shell.requests[1] ?? {};
  shell.onmessage?.({ data: JSON.stringify({ id, progress: 40 }) });
  expect(progress).toHaveBeenCalledExactlyOnceWith(0.4);
  cancel.abort();
  await expect(sent).rejects.toMatchObject({ name: 'AbortError' });
  expect(shell.requests.at(-1)).toMatchObject({ action: 'cancel', exportId: id });
});

async function open(file: File): Promise<{ video: HTMLVideoElement; seconds: number }> {
  const video = document.createElement('video');
  video.src = URL.createObjectURL(file);
  await new Promise((resolve) => video.addEventListener('loadeddata', resolve));
  // Recorded files often carry no length, so `duration` alone would not do.
  return { video, seconds: await findTrueLength(video) };
}

test('a video that the shell does not find is cut by the browser', async () => {
  enterShell({
    // A failing source request is the case in which the browser takes over.
    source: () => {
      throw new Error('Not found');
    },
  });
  // Keeps one second and turns it, so 160 by 90 becomes 90 by 160.
  const edits = changed({ trimStart: 20, trimEnd: 21, muted: true, rotation: 90 });
  const progress = vi.fn();
  const sent = await exportEditedVideo(await film(), info, edits, 'original', signal, progress);
  expect(sent.name).toMatch(/^film-edited\.(webm|mp4)$/);
  const { video, seconds } = await open(sent);
  expect([video.videoWidth, video.videoHeight]).toEqual([90, 160]);
  expect(seconds).toBeGreaterThan(0.7);
  expect(seconds).toBeLessThan(1.6);
  expect(progress.mock.lastCall?.[0]).toBe(1);
});

test('a film in 4K is cut and made smaller', async () => {
  const large = new File([await makeLongVideo(30, 3840)], 'a.webm', { type: 'video/webm' });
  const shape = { width: 3840, height: 2160, duration: 30 };
  // The quality counts the shorter side: 2160 becomes 720, and 3840 shrinks by the same third to
  // 1280.
  const edits = changed({ trimStart: 10, trimEnd: 11, muted: true });
  const { video, seconds } = await open(
    await exportEditedVideo(large, shape, edits, 720, signal, idle),
  );
  expect([video.videoWidth, video.videoHeight]).toEqual([1280, 720]);
  expect(seconds).toBeGreaterThan(0.5);
});

/** A second of a canvas that changes, with a tone. */
async function recordTone(): Promise<File> {
  // Without a size of its own a canvas is 300 by 150, which the sound test states as the shape.
  const canvas = document.createElement('canvas');
  const stream = canvas.captureStream(30);
  const context = canvas.getContext('2d');
  const graph = new AudioContext();
  const [tone, output] = [graph.createOscillator(), graph.createMediaStreamDestination()];
  tone.connect(output);
  tone.start();
  // The tone has to be in the stream before the recorder starts.
  for (const track of output.stream.getTracks()) stream.addTrack(track);
  const recorder = new MediaRecorder(stream, { mimeType: 'video/webm' });
  // Started without an interval, the recorder delivers everything in one piece after `stop`.
  const recorded = new Promise<Blob>((resolve) => {
    recorder.ondataavailable = ({ data }) => resolve(data);
  });
  recorder.start();
  for (let frame = 0; frame < 40; frame += 1) {
    // Paints a new strip each time, because the stream takes a picture only when the canvas
    // changes.
    context?.fillRect(frame * 5, 0, 5, 150);
    await new Promise(requestAnimationFrame);
  }
  await new Promise((resolve) => setTimeout(resolve, 600));
  recorder.stop();
  const film = await recorded;
  await graph.close();
  return new File([film], 'tone.webm', { type: 'video/webm' });
}

async function loudnessOf(film: File): Promise<number> {
  try {
    const sound = await new OfflineAudioContext(1, 1, 48_000).decodeAudioData(
      await film.arrayBuffer(),
    );
    return Math.max(...sound.getChannelData(0));
  } catch {
    // A film without sound cannot be decoded and counts as silent.
    return 0;
  }
}

test('the sound goes along unless it was removed', async () => {
  // Browsers may hold back an audio context until somebody has interacted with the page.
  await userEvent.click(document.body);
  const tone = await recordTone();
  const shape = { width: 300, height: 150, duration: 1 };
  // The flip forces an export in both cases; otherwise the unmuted one would just return the
  // input.
  const send = (muted: boolean) =>
    exportEditedVideo(tone, shape, changed({ flipX: true, muted }), 'original', signal, idle);
  expect(await loudnessOf(await send(false))).toBeGreaterThan(0.1);
  expect(await loudnessOf(await send(true))).toBe(0);
});

test('while the page is hidden, the recording rests with the video', async () => {
  const hidden = vi.spyOn(document, 'hidden', 'get');
  const hide = (isHidden: boolean) => {
    hidden.mockReturnValue(isHidden);
    // Changing the getter alone tells nobody, so the event is sent by hand.
    document.dispatchEvent(new Event('visibilitychange'));
  };
  let wasHidden = false;
  const progress = (fraction: number) => {
    // Hides the page once, when the recording is surely under way.
    if (fraction < 0.3 || wasHidden) return;
    wasHidden = true;
    hide(true);
    setTimeout(() => hide(false), 2000);
  };
  const edits = changed({ trimStart: 20, trimEnd: 21, muted: true });
  const sent = await exportEditedVideo(await film(), info, edits, 'original', signal, progress);
  expect(wasHidden).toBe(true);
  // One second is kept and the page is hidden for two. Had the recording gone on meanwhile, the
  // film would last about three.
  expect((await open(sent)).seconds).toBeLessThan(2);
});
