/*
 * Runs the story reader on a real audio element in a browser, with a test server that supplies the
 * clip. Held requests let the tests look at the state between a press and the arrival of the
 * voice. The log of requests shows whether a clip was fetched again or taken from memory.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { apiPost } from '@/api/client';
import { coverPage } from '@/page/pageCover';
import { holdRequests, requestLog } from '@/testing/network';
import { signInNewAccount } from '@/testing/people';
import { quietClip } from '@/testing/quietClip';
import type { TestExplore } from '../../../server/areas/explore/explore';
import '@/media/liveFeature';
import { describeSpeechError } from './speechWording';
import { createStoryReader, type StoryReader } from './storyReader';

const control = (body: TestExplore) => apiPost('/api/_control/explore', body);
const spoken = () => requestLog.filter((line) => line.endsWith('/speak')).length;

let reader: StoryReader;
let audio: HTMLAudioElement;
let leave: (() => void) | undefined;
const status = () => reader.getState().status;

beforeEach(async () => {
  await signInNewAccount();
  // The clip lasts 30 seconds, which the duration and the seek below rely on.
  await control({ posts: ['a', 'b'].map((id) => ({ id, content: 'Words' })), clip: quietClip(30) });
  // The log is shared, so requests of earlier tests would otherwise be counted.
  requestLog.length = 0;
  reader = createStoryReader();
  audio = document.body.appendChild(document.createElement('audio'));
  leave = reader.attach(audio);
  // Browsers keep quiet until somebody has touched the page.
  await userEvent.click(document.body);
});

afterEach(() => {
  leave?.();
  audio.remove();
});

test('a story is fetched once, heard, paused and taken up again', async () => {
  const release = holdRequests('/api/explore/a/speak');
  // Not awaited yet: the reader sets its state and starts the silence before it first waits, so
  // both can be checked right after the press.
  const reading = reader.toggle('a');
  // During the press, silence opens the element that will read.
  expect([status(), audio.muted, audio.paused]).toEqual(['loading', true, false]);
  release();
  await reading;
  expect([status(), audio.muted, audio.paused]).toEqual(['playing', false, false]);
  // Seeking does nothing until the element knows its duration, so that has to come first. Half of
  // 30 seconds is 15.
  await expect.poll(() => reader.getState().duration).toBe(30);
  reader.seek(0.5);
  await expect.poll(() => reader.getState().position).toBeGreaterThanOrEqual(15);
  await reader.toggle('a');
  // The reader learns of a pause from the element's event, which comes after the call, so the
  // status is polled.
  await expect.poll(status).toBe('paused');
  await reader.toggle('a');
  await expect.poll(status).toBe('playing');
  expect(audio.currentTime).toBeGreaterThanOrEqual(15);
  reader.stop();
  await reader.toggle('a');
  // Stopping keeps the fetched clip, so a single request serves both readings.
  expect([status(), spoken()]).toEqual(['playing', 1]);
});

test('a voice message pauses the story, and the other way round', async () => {
  await reader.toggle('a');
  const voice = document.body.appendChild(document.createElement('audio'));
  voice.src = URL.createObjectURL(new Blob([new Uint8Array(quietClip(9))], { type: 'audio/wav' }));
  await voice.play();
  // The reader only notices that its element was paused; it does not watch other sounds itself.
  await expect.poll(status).toBe('paused');
  await reader.toggle('a');
  await expect.poll(() => voice.paused).toBe(true);
  voice.remove();
});

test('a voice that comes once a call has begun waits for the next press', async () => {
  const release = holdRequests('/api/explore/a/speak');
  const reading = reader.toggle('a');
  const hangUp = coverPage(() => undefined);
  release();
  await reading;
  // The interrupted start counts as a pause, not an error, so the next press resumes the clip
  // already in the element.
  expect([status(), audio.paused]).toEqual(['paused', true]);
  hangUp();
  await reader.toggle('a');
  await expect.poll(status).toBe('playing');
});

test('the next story waits for its voice while the one before goes on', async () => {
  await reader.toggle('a');
  const release = holdRequests('/api/explore/b/speak');
  const next = reader.toggle('b');
  // No silence is played here, since the element is already sounding and would lose the first
  // story.
  expect([status(), audio.paused, audio.muted]).toEqual(['loading', false, false]);
  // Pressed once more, it is not wanted any longer.
  await reader.toggle('b');
  release();
  await next;
  // The second press stopped everything, the first story too, and the late voice is dropped
  // because its turn has passed.
  expect([status(), audio.paused]).toEqual(['idle', true]);
});

test('a story that cannot be read says so, and is fetched anew at the next press', async () => {
  await control({ purge: ['b'] });
  await reader.toggle('b');
  expect(status()).toBe('error');
  await reader.toggle('b');
  // A press after an error starts over instead of resuming, hence the second request.
  expect([status(), spoken()]).toEqual(['error', 2]);
  expect(describeSpeechError('AI_TTS_DISABLED')).toBe('Read aloud is unavailable right now.');
});
