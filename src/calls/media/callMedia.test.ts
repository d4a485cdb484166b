/*
 * Checks the rules for sound, picture and network against fixed values, and the camera change
 * against a simulated phone. The phone replaces getUserMedia and hands out canvas tracks, whose
 * readyState decides how many cameras count as running. That replacement sits on the shared
 * navigator.mediaDevices, so it is taken back after each test.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { tuneOpusSdp } from './callAudio';
import { type CameraFacing, changeCamera } from './callCamera';
import { rateNetwork } from './networkQuality';
import { audioBitrate, videoEncoding } from './senderQuality';

afterEach(() => vi.restoreAllMocks());

const tuned = 'maxaveragebitrate=320000;maxplaybackrate=48000;useinbandfec=1;usedtx=0;cbr=0';

test.each([
  [
    'keeps what stands there',
    'a=rtpmap:111 opus/48000/2\r\na=fmtp:111 minptime=10;useinbandfec=0;x\r\n',
    'a=rtpmap:111 opus/48000/2\r\na=fmtp:111 minptime=10;useinbandfec=1;x=;maxaveragebitrate=320000;maxplaybackrate=48000;usedtx=0;cbr=0\r\n',
  ],
  [
    'adds a line where there is none',
    'a=rtpmap:96 OPUS/48000\na=rtpmap:0 PCMU/8000\n',
    `a=rtpmap:96 OPUS/48000\na=fmtp:96 ${tuned}\na=rtpmap:0 PCMU/8000\n`,
  ],
])('the description of a voice: %s', (_, audio, expected) => {
  const lineBreak = audio.includes('\r') ? '\r\n' : '\n';
  // Builds both the input and the expected text. The Opus line at 97 stands in the video section
  // and has to come out unchanged.
  const around = (lines: string) =>
    ['v=0', 'm=audio 9 X', `${lines}m=video 9 X`, 'a=rtpmap:97 opus/48000', ''].join(lineBreak);
  expect(tuneOpusSdp(around(audio))).toBe(around(expected));
});

test.each([
  [0.2, 0, 'good'],
  [0.3, 0, 'fair'],
  [0.1, 30, 'fair'],
  [0.1, 60, 'poor'],
  [0.6, 0, 'poor'],
])('%d s there and back with %d of 600 packets lost is %s', (roundTrip, lost, quality) => {
  // The counts start above zero, so that only differences can give the result: 30 lost beside 600
  // received are 30 / 630, about 4.8 %, hence fair; 60 are 60 / 660, about 9.1 %, hence poor.
  const before = { lost: 5, received: 1000 };
  expect(rateNetwork(roundTrip, before, { lost: 5 + lost, received: 1600 })).toBe(quality);
});

test('a chosen picture counts before the general quality', () => {
  const choice = { quality: 'low', audioQuality: 'auto', sharing: false } as const;
  expect(videoEncoding({ ...choice, videoQuality: 'auto' }).maxBitrate).toBe(400_000);
  expect(videoEncoding({ ...choice, videoQuality: '1080p' }).maxBitrate).toBe(5_000_000);
  expect([audioBitrate('auto'), audioBitrate('64k')]).toEqual([320_000, 64_000]);
});

interface Phone {
  /** How many of its cameras run at the same time. */
  atOnce: number;
  broken: CameraFacing | null;
}

/** Opens cameras as a phone does, and tells which of them are on. */
function usePhone({ atOnce, broken }: Phone): () => MediaStreamTrack[] {
  const opened: MediaStreamTrack[] = [];
  const running = () => opened.filter(({ readyState }) => readyState === 'live');
  vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockImplementation(async (wanted) => {
    const { video } = wanted as { video: { facingMode: { ideal: CameraFacing } } };
    const { ideal } = video.facingMode;
    // A stopped track is no longer 'live' and frees its place: with `atOnce` at 1, another camera
    // opens only after that.
    if (ideal === broken || running().length >= atOnce)
      throw new DOMException('', 'NotReadableError');
    const stream = document.createElement('canvas').captureStream();
    opened.push(...stream.getTracks());
    return stream;
  });
  return running;
}

// With one camera at a time the first attempt fails, the old track is stopped, and the second
// attempt opens the back. Where the back is broken both fail, and the third opens the front anew.
test.each<[string, Phone, CameraFacing]>([
  ['both cameras at once', { atOnce: 2, broken: null }, 'environment'],
  ['one camera at a time', { atOnce: 1, broken: null }, 'environment'],
  ['a broken camera at the back', { atOnce: 1, broken: 'environment' }, 'user'],
])('a phone with %s shows a picture after a change', async (_, phone, facing) => {
  const running = usePhone(phone);
  const front = { video: { facingMode: { ideal: 'user' } } };
  // This goes through the replaced getUserMedia too, so the track takes up one of the phone's
  // places before the change.
  const [before = null] = (await navigator.mediaDevices.getUserMedia(front)).getTracks();
  const changed = await changeCamera(before, 'user');
  expect(changed?.facing).toBe(facing);
  expect(running()).toContain(changed?.track);
});
