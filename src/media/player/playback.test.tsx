import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { isBusy } from '@/page/busy';
import './onePlaying';
import { formatClock } from './formatClock';
import { type Playback, usePlayback } from './usePlayback';

/** Half a second of a tone as the app records it: Chromium notes no length in it. */
async function recordTone(): Promise<string> {
  const context = new AudioContext();
  await context.resume();
  const output = context.createMediaStreamDestination();
  const tone = new OscillatorNode(context);
  tone.connect(output);
  tone.start();
  const recorder = new MediaRecorder(output.stream);
  const stopped = new Promise<Blob>((resolve) => {
    recorder.ondataavailable = ({ data }) => resolve(data);
  });
  recorder.start();
  await new Promise((resolve) => setTimeout(resolve, 600));
  recorder.stop();
  const recording = await stopped;
  await context.close();
  return URL.createObjectURL(recording);
}

function Player({ url, show }: { url: string; show: (playback: Playback) => void }) {
  const playback = usePlayback();
  show(playback);
  // biome-ignore lint/a11y/useMediaCaption: a tone
  return <audio ref={playback.attach} src={url} />;
}

test('times are minutes and seconds', () => {
  const times = [0, 59.9, 3600, -1, Number.NaN, Number.POSITIVE_INFINITY, null].map(formatClock);
  expect(times).toEqual(['0:00', '0:59', '60:00', '0:00', '0:00', '0:00', '0:00']);
});

test('a recording without a length gets one, and only one thing is heard at a time', async () => {
  // Browsers keep quiet until somebody has touched the page.
  await userEvent.click(document.body);
  const url = await recordTone();
  const players: Playback[] = [];
  const screen = await render(
    <>
      <Player url={url} show={(playback) => (players[0] = playback)} />
      <Player url={url} show={(playback) => (players[1] = playback)} />
    </>,
  );
  await expect.poll(() => players[1]?.duration).toBeGreaterThan(0.3);
  await expect.poll(() => players[0]).toMatchObject({ position: 0, playing: false });
  for (const media of document.querySelectorAll('audio')) media.loop = true;
  expect(await players[0]?.play()).toBe(true);
  await expect.poll(() => players.map(({ playing }) => playing)).toEqual([true, false]);
  expect(await players[1]?.play()).toBe(true);
  await expect.poll(() => players.map(({ playing }) => playing)).toEqual([false, true]);
  expect(isBusy()).toBe(true);
  await screen.unmount();
  expect(isBusy()).toBe(false);
});
