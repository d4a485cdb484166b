/*
 * Pins down how a story of the Explore feed is turned into text, links and a badge. Two small
 * fixtures, a bare story and one source, are spread into variants, and the pure functions are
 * called on them directly. Whole strings are compared where the layout counts, because the frame
 * around the text must stay intact however much of the content is dropped.
 */
import { expect, test } from 'vitest';
import type { ExplorePost } from '@/contract/explore';
import { storyAuthorBadge } from './authorMark';
import { localizePublisherName } from './publisherNames';
import { formatStoryForChat, storyMessage } from './storyMessage';
import { briefOf, isLongBrief, pictureOf, primarySourceLink } from './storyText';

/**
 * The plain http address and the leading @ are deliberate: later tests expect the link to be
 * refused and the sign to be gone from the name.
 */
const source = {
  url: 'http://a.example',
  title: 'Sand',
  publisher: '@Tech Desk',
  published_at: '',
};
const story: ExplorePost = {
  id: 'a',
  title: 'Warm sand',
  content: '',
  topic: 'energy',
  category_label: 'Energy',
  persona_name: '@Ava',
  tags: [],
  language: 'en',
  image_url: null,
  sources: [],
  created_at: '',
  likes_count: 0,
  liked: false,
};

test('a story without text and sources is sent as its frame alone', () => {
  expect(formatStoryForChat(story, false)).toBe(
    `🌟 **Warm sand**
━━━━━━━━━━━━━━━━━━━━━━━━
🏷️ **Category:** #Energy
🤖 *Authored by \\@Discovery Desk · Osmire Explore*
🔗 ${location.origin}/explore/`,
  );
  // In Persian the address of a source is left out, and a publisher without a known Persian name
  // becomes the general word for a news source.
  const persian = formatStoryForChat({ ...story, sources: [source] }, true);
  expect(persian).toBe(`**Warm sand**
**دسته‌بندی:** Energy
**منابع:**
• منبع خبری: Sand
*میز خبر اسمایر اکسپلور*`);
});

test.each([false, true])('a long story fits into a message (Persian: %s)', (isPersian) => {
  // One paragraph has 17 × 60 − 1 = 1019 characters. Four of them with their blank lines take
  // 4082, five would take 5103, so four are expected below.
  const paragraph = `${'Words and words. '.repeat(60).trim()}`;
  const long = { ...story, sources: [source], content: Array(9).fill(paragraph).join('\n\n') };
  const sent = storyMessage(long, isPersian);
  expect(sent.length).toBeLessThanOrEqual(5000);
  // Only text is missing, and no paragraph is cut in two.
  const text = sent.slice(sent.indexOf('Words'), sent.lastIndexOf('words.') + 6);
  expect(text.split('\n\n')).toEqual(Array(4).fill(paragraph));
  // The placeholder keeps the line of the content, which an empty content would lose. It stands
  // before the # of the category, so replace meets it first.
  expect(sent.replace(text, '')).toBe(
    formatStoryForChat({ ...long, content: '#' }, isPersian).replace('#', ''),
  );

  // Without a paragraph break the cut falls after a word. The lower bound shows that the room is
  // used and not thrown away.
  const single = storyMessage({ ...long, content: 'words '.repeat(2000) }, isPersian);
  expect(single.length).toBeGreaterThan(4900);
  expect(single.length).toBeLessThanOrEqual(5000);
  expect(single).toContain('words…\n');
});

test('a brief leaves out a first line that repeats the title', () => {
  expect(briefOf({ ...story, content: '## **Warm** sand\n\nIt is hot.' })).toBe('It is hot.');
  expect(briefOf({ ...story, content: 'Cold sand\nIt is not.' })).toBe('Cold sand\nIt is not.');
  // The second brief has ten characters but splits into six lines, so either limit is enough to
  // make a brief long. Exactly 280 characters still count as short.
  expect(['a'.repeat(281), 'a\n'.repeat(5), 'a'.repeat(280)].map(isLongBrief)).toEqual([
    true,
    true,
    false,
  ]);
});

test('links and pictures lead only where nobody can read along', () => {
  // The first source is passed over for its scheme, and the capitals of the second do not matter.
  const sources = [source, { ...source, url: 'HTTPS://b.example' }];
  expect(primarySourceLink({ sources })).toBe('HTTPS://b.example');
  expect(primarySourceLink({ sources: [source] })).toBeUndefined();
  const pictures = ['https://b.example/p', 'http://b.example/p', 'data:image/png,', '/uploads/p'];
  expect(pictures.map((image_url) => pictureOf({ image_url }))).toEqual([
    'https://b.example/p',
    null,
    null,
    `${location.origin}/uploads/p`,
  ]);
});

test('an outlet has one name, initial and colour', () => {
  const badge = storyAuthorBadge({ ...story, sources: [source] }, false);
  expect(badge).toEqual({ name: 'Tech Desk', initial: 'T', color: '#FF7A00' });
  // Without a source the persona gives the name, and without a persona the house name does.
  expect(storyAuthorBadge(story, false)).toMatchObject({ name: 'Ava', color: '#1D9BF0' });
  expect(storyAuthorBadge({ ...story, persona_name: '' }, false).name).toBe('Osmire');
  // An addition in brackets does not hide a known outlet, a name already in Persian stays, and a
  // blank one counts as unknown.
  const names = ['Reuters', 'The Guardian (UK)', 'AP', 'Nobody Knows', 'روزنامه', ' '];
  expect(names.map(localizePublisherName)).toEqual([
    'رویترز',
    'گاردین',
    'آسوشیتدپرس',
    'منبع خبری',
    'روزنامه',
    'منبع خبری',
  ]);
});
