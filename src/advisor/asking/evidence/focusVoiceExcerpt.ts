import { keywordsOf } from '@/lib/keywords';

const stopWords = new Set(
  'this that what show about with from memory meeting minutes transcript'.split(' '),
);
const SHORTEST_KEYWORD = 4;
const BEFORE_KEYWORD = 400;
const HEAD = 2300;
const TAIL = 897;

/** What of a long transcript stands around the words of a question; without one, its beginning and its end. */
export function focusVoiceExcerpt(text: string, question: string, limit = 3200): string {
  const whole = text.trim();
  if (whole.length <= limit) return whole;
  const lower = whole.toLowerCase();
  const places = keywordsOf(question, stopWords, SHORTEST_KEYWORD)
    .map((word) => lower.indexOf(word))
    .filter((place) => place >= 0);
  if (places.length === 0) {
    return `${whole.slice(0, HEAD).trimEnd()}\n…\n${whole.slice(-TAIL).trimStart()}`;
  }
  const start = Math.max(0, Math.min(...places) - BEFORE_KEYWORD);
  const end = start + limit - 4;
  return `${start > 0 ? '…\n' : ''}${whole.slice(start, end)}${end < whole.length ? '\n…' : ''}`;
}
