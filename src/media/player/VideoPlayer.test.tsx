/*
 * Runs the player in a real browser on generated films, with real clicks and keys. What it did is
 * read from the clock on its bar, the names of its buttons and the video element itself. Loading
 * and seeking take time, so those results are polled for.
 */
import '@/appearance/styles.css';
import { lazy, Suspense } from 'react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { setLanguage } from '@/i18n/translate';
import { makeLongVideo } from '@/testing/longVideo';
import type { PlaybackSnapshot } from './playbackSnapshot';
import { VideoPlayer } from './VideoPlayer';

// Buttons are found by their English labels.
beforeEach(() => setLanguage('en'));
afterEach(() => setLanguage('en'));

/**
 * Without an exact match "Mute video" would also find "Unmute video".
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });
const video = () => document.querySelector('video') as HTMLVideoElement;
const times = () => document.querySelector('.player-time')?.textContent;

test('a film of an hour is played, and moved through, by mouse and keys', async () => {
  // Browsers may refuse to play sound on a page nobody has touched yet.
  await userEvent.click(document.body);
  const url = URL.createObjectURL(await makeLongVideo(3600));
  const reported = vi.fn<(playback: PlaybackSnapshot) => void>();
  await render(<VideoPlayer url={url} onPlaybackChange={reported} />);
  await expect.poll(times).toBe('0:00 / 60:00');
  const line = page.getByRole('slider', { name: 'Video position' });
  line.element().focus();
  await userEvent.keyboard('{End}');
  await expect.poll(times).toBe('60:00 / 60:00');
  // The line still has the focus and moves by its own step of 5, to 59:55; the button then takes
  // off 10. The line stops the key from reaching the player, which would otherwise go back 5 more.
  await userEvent.keyboard('{ArrowLeft}');
  await button('Back 10 seconds').click();
  await expect.poll(times).toBe('59:45 / 60:00');

  // The player ignores its keys while one of its buttons has the focus, as the one just clicked
  // does.
  document.querySelector<HTMLElement>('.player')?.focus();
  await userEvent.keyboard(' ');
  await expect.element(button('Pause video')).toBeVisible();
  // The m mutes and the k pauses.
  await userEvent.keyboard('mk');
  await expect.element(button('Unmute video')).toBeVisible();
  expect(video()).toMatchObject({ muted: true, paused: true });

  const speed = page.getByRole('button', { name: /^Playback speed/ });
  const rates: number[] = [];
  for (let press = 0; press < 4; press += 1) {
    await speed.click();
    rates.push(video().playbackRate);
  }
  // Speed begins at 1, so four presses go once round.
  expect(rates).toEqual([1.5, 2, 0.5, 1]);
  expect(reported.mock.lastCall?.[0]).toMatchObject({ muted: true, rate: 1 });
});

test('beside the time of a long film, a phone has room for every control', async () => {
  // Ten hours give the clock a wide text, 600:00, which takes room from the buttons.
  const url = URL.createObjectURL(await makeLongVideo(36_000));
  await render(
    <div style={{ inlineSize: 304, blockSize: 300, display: 'grid' }}>
      <VideoPlayer url={url} />
    </div>,
  );
  await expect.poll(times).toBe('0:00 / 600:00');
  const { left, right } = (document.querySelector('.player') as Element).getBoundingClientRect();
  for (const control of page.getByRole('button').elements()) {
    const place = control.getBoundingClientRect();
    expect(place.left).toBeGreaterThanOrEqual(left);
    expect(place.right).toBeLessThanOrEqual(right);
  }
});

test('it goes on where another player has stopped', async () => {
  const url = URL.createObjectURL(await makeLongVideo(60));
  // Every value differs from what a new player begins with, so none can pass by chance.
  const from = { position: 30, muted: true, volume: 0.5, rate: 2 };
  await render(<VideoPlayer url={url} initialPlayback={from} />);
  await expect.poll(times).toBe('0:30 / 1:00');
  expect(video()).toMatchObject({ muted: true, volume: 0.5, playbackRate: 2 });
});

test('a film that is loaded before the player is on the page can be started in its middle', async () => {
  const url = URL.createObjectURL(await makeLongVideo(60));
  // React keeps what has come late back for a moment, so that the page does not flicker.
  const Late = lazy(async () => {
    // The wait makes the fallback appear first, so the player arrives through Suspense and its
    // video may have loaded before it is on the page.
    await new Promise((resolve) => setTimeout(resolve, 20));
    return { default: VideoPlayer };
  });
  await render(
    <Suspense fallback="Wait">
      <Late url={url} />
    </Suspense>,
  );
  await expect.poll(times).toBe('0:00 / 1:00');
  // The mark is drawn only once the player knows that a first frame is there.
  await expect.poll(() => document.querySelector('.play-mark')).not.toBeNull();
});

test('a film that is over stands at its end', async () => {
  await userEvent.click(document.body);
  // Starting by itself with sound relies on the click before it.
  await render(<VideoPlayer url={URL.createObjectURL(await makeLongVideo(60))} autoPlay />);
  await expect.element(button('Pause video')).toBeVisible();
  page.getByRole('slider', { name: 'Video position' }).element().focus();
  await userEvent.keyboard('{End}');
  await expect.poll(() => video().ended).toBe(true);
  await expect.poll(times).toBe('1:00 / 1:00');
});

test('what is no film says so', async () => {
  await render(<VideoPlayer url={URL.createObjectURL(new Blob(['no film']))} />);
  await expect
    .element(page.getByRole('alert'))
    .toHaveTextContent('This video could not be played.');
  // The same broken file is loaded again and has to end in the same message, not in a lasting
  // spinner.
  await button('Retry').click();
  await expect.element(page.getByRole('alert')).toBeVisible();
});
