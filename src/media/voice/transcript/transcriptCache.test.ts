/*
 * Checks that transcripts are kept apart by account, message and file, that they leave with
 * deleted messages and cleared histories, that storage is limited, and how speaker labels are
 * renamed. Every test starts as user 1 with an empty localStorage. The module's own map is not
 * emptied in between, so what must have left storage is looked up there directly.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { CurrentUser } from '@/contract/users';
import { useAuthStore } from '@/session/authStore';
import {
  clearVoiceTranscriptCache,
  dropDialogTranscripts,
  dropVoiceTranscripts,
  getVoiceTranscript,
  normalizeSpeakerLabels,
  setVoiceTranscript,
} from './transcriptCache';

const signInAs = (id: number) =>
  useAuthStore.getState().setAuthenticated({ id, username: `user${id}` } as CurrentUser);
const storedTranscripts = () =>
  Object.keys(localStorage).filter((key) => key.startsWith('osmire.voice-transcript.v1:'));

beforeEach(() => {
  localStorage.clear();
  signInAs(1);
});

test('a transcript belongs to its account, message and file', () => {
  setVoiceTranscript(5, ' hello ', '/uploads/a.ogg');
  expect(getVoiceTranscript(5, '/uploads/a.ogg')).toBe('hello');
  expect(getVoiceTranscript(5, '/uploads/b.ogg')).toBeUndefined();
  signInAs(12);
  expect(getVoiceTranscript(5, '/uploads/a.ogg')).toBeUndefined();
  setVoiceTranscript(5, 'hers');
  // Account 12 begins with the digit of account 1; the colon that ends the prefix `1:` keeps its
  // words.
  clearVoiceTranscriptCache(1);
  expect(getVoiceTranscript(5)).toBe('hers');
  signInAs(1);
  expect(getVoiceTranscript(5, '/uploads/a.ogg')).toBeUndefined();
});

test('a deleted message takes its words along, and no other ones', () => {
  // These ids all begin with 5, so the test fails if a key is matched by `1:5` without the closing
  // colon.
  for (const id of [5, 50, 51]) setVoiceTranscript(id, `text ${id}`, '/uploads/a');
  dropVoiceTranscripts(1, [5, 51]);
  expect([5, 50, 51].map((id) => getVoiceTranscript(id, '/uploads/a'))).toEqual([
    undefined,
    'text 50',
    undefined,
  ]);
  expect(storedTranscripts()).toHaveLength(1);
});

test('a cleared history takes the words of its messages along', () => {
  setVoiceTranscript(5, 'old', '/uploads/a', 7);
  setVoiceTranscript(6, 'elsewhere', '/uploads/a', 8);
  setVoiceTranscript(9, 'new', '/uploads/a', 7);
  const left = () => [5, 6, 9].map((id) => getVoiceTranscript(id, '/uploads/a'));
  // The limit is included: 5 goes, 9 is newer, and 6 is below it but belongs to dialog 8.
  dropDialogTranscripts(1, 7, 8);
  expect(left()).toEqual([undefined, 'elsewhere', 'new']);
  dropDialogTranscripts(1, 7);
  expect(left()).toEqual([undefined, 'elsewhere', undefined]);
});

test('of more than 200 stored transcripts the oldest leaves, and what is damaged before it', () => {
  // Only the date is faked, as it sets the age of an entry; each one gets a millisecond of its
  // own.
  vi.useFakeTimers({ toFake: ['Date'], now: 1000 });
  // JSON that cannot be read counts as time 0, older than all the others.
  localStorage.setItem('osmire.voice-transcript.v1:1:999:', '{"text":');
  for (let id = 1; id <= 201; id += 1) {
    vi.setSystemTime(1000 + id);
    setVoiceTranscript(id, `text ${id}`);
  }
  vi.useRealTimers();
  // Storing message 200 makes 201 entries and pushes out the damaged one; storing 201 pushes out
  // message 1.
  expect(storedTranscripts()).toHaveLength(200);
  expect(localStorage.getItem('osmire.voice-transcript.v1:1:999:')).toBeNull();
  // Asked of the storage, because `getVoiceTranscript` would still answer from memory.
  expect(localStorage.getItem('osmire.voice-transcript.v1:1:1:')).toBeNull();
  expect(localStorage.getItem('osmire.voice-transcript.v1:1:2:')).not.toBeNull();
});

test.each([
  [
    'spk_0: a\nSPEAKER 2: b\nspk_1: c\n**spk-0**  : d',
    'Speaker 1: a\nSpeaker 2: b\nSpeaker 3: c\nSpeaker 1: d',
  ],
  ['speaker 01: a\r\nspk_7: b', 'Speaker 1: a\r\nSpeaker 2: b'],
  ['**Speaker 3:** a\nSpeaker_0: b', 'Speaker 3: a\nSpeaker 1: b'],
  ['He said speaker 4: no.\nspeakers 4: no', 'He said speaker 4: no.\nspeakers 4: no'],
])('%j reads %j', (transcript, expected) => {
  // Numbers already given are kept and the rest take the lowest free one: beside `SPEAKER 2`,
  // `spk_0` becomes 1 and `spk_1` becomes 3.
  expect(normalizeSpeakerLabels(transcript)).toBe(expected);
});
