import { beforeEach, expect, test } from 'vitest';
import { useAuthStore } from '@/session/authStore';
import { eraseAccount } from '@/storage/eraseAccount';
import { signInNewAccount } from '@/testing/people';
import {
  feedTopics,
  isDailyAnalysisDue,
  isValidTopicLabel,
  loadExploreConsent,
  noChoiceYet,
  normalizeReferenceSite,
} from './exploreConsent';
import { setExploreConsent, useExploreConsent } from './exploreConsentStore';

let userId = 0;
const consent = () => useExploreConsent.getState().value;
const keyOf = (version: number) => `osmire.explore.consent.v${version}.${userId}`;
const store = (record: unknown, version = 2) =>
  localStorage.setItem(keyOf(version), JSON.stringify(record));
const numbered = (count: number) => Array.from({ length: count }, (_, place) => `Topic ${place}`);

beforeEach(async () => {
  ({ id: userId } = await signInNewAccount());
});

test.for([
  ['https://ada:secret@WWW.News.Example.org:8080/today?x=1', 'news.example.org'],
  ['  www.example.org. ', 'example.org'],
  ['192.168.1.1', undefined],
  ['[2001:db8::1]', undefined],
  ['localhost', undefined],
  ['printer.local', undefined],
  ['-news.example.org', undefined],
  ['example.o', undefined],
  [42, undefined],
])('the site of %s is %s', ([typed, host]) => {
  expect(normalizeReferenceSite(typed)).toBe(host);
});

test('an interest is a short name', () => {
  const valid = ['Arts & crafts (2024)', 'برنامه‌نویسی', 'x'.repeat(60)];
  expect(valid.filter(isValidTopicLabel)).toEqual(valid);
  const invalid = ['', ' tea', '#tea', 'a,b', '<b>', 'x'.repeat(61), null];
  expect(invalid.filter(isValidTopicLabel)).toEqual([]);
});

test('a record counts as far as it is valid, and an older one brings its topics', () => {
  store({ mode: 'pending', topics: ['Tea'], referenceSites: ['example.org'] });
  expect(loadExploreConsent(userId)).toEqual(noChoiceYet);
  const stored = {
    mode: 'manual',
    topics: ['Tea', '#', 7],
    referenceSites: ['www.example.org', 'x'],
  };
  store({ ...stored, dailyLocalAnalysis: true, lastLocalAnalysisAt: 'soon', language: 'Persian!' });
  expect(loadExploreConsent(userId)).toEqual({
    mode: 'manual',
    topics: ['Tea'],
    referenceSites: ['example.org'],
    dailyLocalAnalysis: false,
    automaticTopics: [],
  });
  localStorage.setItem(keyOf(2), '{');
  expect(loadExploreConsent(userId)).toEqual(noChoiceYet);
  localStorage.removeItem(keyOf(2));
  store({ topics: numbered(15) }, 1);
  expect(loadExploreConsent(userId)).toEqual({ ...noChoiceYet, topics: numbered(12) });
});

test('what is left out of a new choice stays or is cleared, and other tabs follow', () => {
  setExploreConsent({
    mode: 'local',
    topics: ['Tea', 'Tea', ...numbered(14)],
    referenceSites: ['example.org'],
    language: 'fa',
    dailyLocalAnalysis: true,
    lastLocalAnalysisAt: '2026-01-01T00:00:00.000Z',
  });
  expect(consent()).toMatchObject({ topics: ['Tea', ...numbered(11)], dailyLocalAnalysis: true });
  expect(loadExploreConsent(userId)).toEqual(consent());

  setExploreConsent({ mode: 'declined', topics: ['Tea'] });
  expect(consent()).toMatchObject({
    topics: [],
    referenceSites: ['example.org'],
    language: 'fa',
    dailyLocalAnalysis: false,
    lastLocalAnalysisAt: undefined,
  });

  store({ mode: 'manual', topics: ['Maps'] });
  window.dispatchEvent(new StorageEvent('storage', { key: keyOf(2) }));
  expect(feedTopics(consent())).toEqual(['Maps']);
  localStorage.clear();
  window.dispatchEvent(new StorageEvent('storage', { key: null }));
  expect(consent()).toEqual(noChoiceYet);
});

test('interests are of one account, and go with it', async () => {
  setExploreConsent({ mode: 'manual', topics: ['Tea'], referenceSites: [] });
  const first = useAuthStore.getState().user;
  await signInNewAccount();
  expect(consent()).toEqual(noChoiceYet);
  if (first !== null) useAuthStore.getState().setAuthenticated(first);
  expect(consent().topics).toEqual(['Tea']);

  // What ends late must not write it again.
  useAuthStore.getState().invalidateSession();
  await eraseAccount(userId);
  setExploreConsent({ mode: 'manual', topics: ['Tea'], referenceSites: [] });
  expect(localStorage.getItem(keyOf(2))).toBeNull();
});

test('messages are looked through again after a day', () => {
  const now = Date.parse('2026-01-02T12:00:00Z');
  const isDue = (lastLocalAnalysisAt?: string, change = {}) =>
    isDailyAnalysisDue(
      { ...noChoiceYet, mode: 'local', dailyLocalAnalysis: true, lastLocalAnalysisAt, ...change },
      now,
    );
  expect(isDue('2026-01-01T12:00:00Z')).toBe(true);
  expect(isDue('2026-01-01T13:00:00Z')).toBe(false);
  expect(isDue('2026-01-03T12:00:00Z')).toBe(true);
  expect(isDue()).toBe(true);
  expect(isDue(undefined, { dailyLocalAnalysis: false })).toBe(false);
  expect(isDue(undefined, { mode: 'manual' })).toBe(false);
});
