/*
 * Checks the clock text and the playback hook with recorded tones in real audio elements. The bare
 * import of onePlaying is needed: its listeners on the document make one player pause the other.
 * Each Player hands out the hook's result whenever it renders, and the tests press play on that
 * and poll it for what the element has reported since.
 */
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { sendPageEvent } from '@/lib/pageEvents';
import { StreamRecorder } from '@/media/record/streamRecorder';
import { isBusy } from '@/page/busy';
import { coverPage } from '@/page/pageCover';
import { recordTone } from '@/testing/recordTone';
import './onePlaying';
import { formatClock } from './formatClock';
import { type Playback, usePlayback } from './usePlayback';

/**
 * Calls show while it renders, so an array filled by it holds the result of the latest render, not
 * of the first.
 */
function Player({ url, show }: { url: string; show: (playback: Playback) => void }) {
  const playback = usePlayback();
  show(playback);
  // biome-ignore lint/a11y/useMediaCaption: a tone
  return <audio ref={playback.attach} src={url} />;
}

test('times are minutes and seconds', () => {
  // 59.9 is cut to 59, not rounded up to a minute, and 3600 stays 60 minutes as there are no
  // hours. -1 is raised to 0; the last three are not finite and count as 0.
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
  // Above 0 only after the look at the end of the recording. Position 0 afterwards shows that the
  // places passed on the way there and back were not reported.
  await expect.poll(() => players[1]?.duration).toBeGreaterThan(0.3);
  await expect.poll(() => players[0]).toMatchObject({ position: 0, playing: false });
  // Without the loop, a short tone could end by itself, and a false would not prove that the other
  // player had paused it.
  for (const media of document.querySelectorAll('audio')) media.loop = true;
  expect(await players[0]?.play()).toBe(true);
  await expect.poll(() => players.map(({ playing }) => playing)).toEqual([true, false]);
  expect(await players[1]?.play()).toBe(true);
  await expect.poll(() => players.map(({ playing }) => playing)).toEqual([false, true]);
  expect(isBusy()).toBe(true);
  sendPageEvent('osmire:call-begins');
  await expect.poll(() => players.map(({ playing }) => playing)).toEqual([false, false]);
  // Until hangUp is called, the page counts as covered, and onSound pauses what starts instead of
  // letting it take over.
  const hangUp = coverPage(() => undefined);
  // As a key of the headphones does.
  for (const media of document.querySelectorAll('audio')) media.play().catch(() => undefined);
  await expect.poll(() => players.map(({ playing }) => playing)).toEqual([false, false]);
  hangUp();

  expect(await players[0]?.play()).toBe(true);
  await expect.poll(() => players[0]?.playing).toBe(true);
  const stream = await navigator.mediaDevices.getUserMedia({ audio: true });
  const silenced = vi.spyOn(speechSynthesis, 'cancel');
  // Making the recorder is enough to silence the page; nothing is started on it here.
  const recorder = new StreamRecorder(stream, {
    mimeType: undefined,
    audioBitsPerSecond: 32_000,
    sliceMs: 250,
    onInterrupted: () => undefined,
  });
  await expect.poll(() => players[0]?.playing).toBe(false);
  expect(silenced).toHaveBeenCalled();
  recorder.discard();
  for (const track of stream.getTracks()) track.stop();
  await screen.unmount();
  expect(isBusy()).toBe(false);
});

test('a press that comes before anything is known of the recording starts it, too', async () => {
  await userEvent.click(document.body);
  const url = await recordTone(1.2);
  const players: Playback[] = [];
  await render(<Player url={url} show={(playback) => (players[0] = playback)} />);
  // At 0 not even the length is known, so play has to wait for the metadata and then for the
  // measuring. Had it started sooner, the jump to the end would have disturbed it.
  expect(document.querySelector('audio')?.readyState).toBe(0);
  expect(await players[0]?.play()).toBe(true);
  await expect.poll(() => players[0]?.position).toBeGreaterThan(0.5);
  expect(players[0]).toMatchObject({ playing: true });
});
