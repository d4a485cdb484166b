/*
 * Tests the rules of a message row that need no rendering: selecting, recent reactions, location
 * texts and call labels. The language is set to English before each test, because the location
 * test leaves another one behind and the call labels are compared as English words.
 */
import { beforeEach, expect, test } from 'vitest';
import { loadPersian, setLanguage } from '@/i18n/translate';
import { readCallEvent } from '@/messaging/dialogs/callEvent';
import { formatLocationMessage, parseLocationMessage } from '@/messaging/dialogs/locationMessage';
import { describeCall } from './CallPill';
import { useMessageSelectionStore } from './messageSelectionStore';
import {
  defaultRecentReactions,
  readRecentReactions,
  rememberRecentReaction,
} from './reactions/recentReactions';

beforeEach(() => setLanguage('en'));

test('selecting ends with the last message', () => {
  const { start, toggle } = useMessageSelectionStore.getState();
  start(3);
  toggle(5);
  toggle(3);
  expect(useMessageSelectionStore.getState()).toMatchObject({ active: true, ids: [5] });
  // Starting again drops the 5 selected before. Were it kept, taking back the 7 would leave one id
  // and the selection would stay active.
  start(7);
  toggle(7);
  expect(useMessageSelectionStore.getState()).toMatchObject({ active: false, ids: [] });
});

test('the last reactions come first, and the defaults fill what is left', () => {
  // Text that does not parse, a value that is no array, and an array without a string all count as
  // nothing stored.
  for (const broken of ['{', '{}', '[1, null]']) {
    localStorage.setItem('osmire.recent-reactions', broken);
    expect(readRecentReactions()).toEqual(defaultRecentReactions);
  }
  rememberRecentReaction('👀');
  rememberRecentReaction('🔥');
  // The 👀 pushes out the last default, 🙏. The 🔥 was already listed, so it only moves to the front
  // and the list stays at eight.
  expect(readRecentReactions()).toEqual(['🔥', '👀', '👍', '❤️', '😂', '😮', '😢', '🎉']);
});

test.each(['en', 'fa'] as const)(
  'a location written in %s is read in both languages',
  async (language) => {
    await loadPersian();
    setLanguage(language);
    const live = formatLocationMessage({ lat: 35.7, lng: 51.4 }, true);
    const own = formatLocationMessage({ lat: -35.7, lng: 51.4 });
    expect(live).toContain('35.700000,51.400000');
    // The text is now read in the language it was not written in.
    setLanguage(language === 'en' ? 'fa' : 'en');
    expect(parseLocationMessage(live)).toEqual({
      lat: 35.7,
      lng: 51.4,
      live: true,
      url: 'https://www.google.com/maps?q=35.7,51.4',
    });
    expect(parseLocationMessage(own)).toMatchObject({ lat: -35.7, live: false });
  },
);

// Each text departs from a shared location in one point: other words after the pin, a further
// line, words behind the link, another host, no pin, or a latitude beyond 90.
test.each([
  '📍 Dinner at eight, bring wine\nhttps://www.google.com/maps?q=35.7,51.4',
  '📍 My location\nhttps://www.google.com/maps?q=35.7,51.4\nbring wine',
  '📍 My location\nhttps://www.google.com/maps?q=35.7,51.4 bring wine',
  '📍 My location\nhttps://maps.example/maps?q=35.7,51.4',
  'My location\nhttps://www.google.com/maps?q=35.7,51.4',
  '📍 My location\nhttps://www.google.com/maps?q=135.7,51.4',
])('%j stays a text', (text) => {
  expect(parseLocationMessage(text)).toBeNull();
});

// Without a call type the label falls back to a voice call, even for a payload that is no JSON. A
// duration of 0 reads as ended, not as 0s.
test.each([
  ['{"status":"missed","callType":"video"}', 'Missed Video call'],
  ['{"status":"declined"}', 'Voice call declined'],
  ['{"status":"ended","duration":42}', 'Voice call · 42s'],
  ['{"status":"ended","duration":0}', 'Voice call ended'],
  ['[]', 'Voice call'],
  ['no JSON', 'Voice call'],
])('the call %s reads %s', (payload, expected) => {
  expect(describeCall(readCallEvent({ payload }))).toBe(expected);
});
