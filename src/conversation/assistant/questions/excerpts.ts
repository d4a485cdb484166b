import type { ConversationExcerpt, ConversationQuestionMode } from '@/contract/ai';
import { comparable, keywordsOf } from '@/lib/keywords';

export const MOST_EXCERPTS = 300;
const LONGEST_EXCERPT = 600;
/** What a question may lack although nobody has written a word of it: the newest messages. */
const NEWEST_KEPT = { find: 30, ask: 80 } as const;

const stopWords = new Set(
  (
    'what when where who which about from that this were have did the and for our we you was are can how find ' +
    'گفتیم چی چه کی را در از به'
  ).split(' '),
);

const encoder = new TextEncoder();
export const byteLength = (text: string) => encoder.encode(text).length;

/** As many whole characters as fit into so many bytes. */
export function truncateUtf8(text: string, limit = LONGEST_EXCERPT) {
  const { read } = encoder.encodeInto(text, new Uint8Array(limit));
  const shortened = read < text.length;
  // Half a mark stands for nothing.
  const cut = shortened ? text.slice(0, read).replace(/\[[A-Za-z_0-9]*$/, '') : text;
  return { text: cut, shortened };
}

/** Of what is hidden, only its number tells it from all else that is. */
export const questionKeywords = (question: string): string[] =>
  keywordsOf(question.replaceAll('[ENTITY_', ' '), stopWords);

/** The excerpts that a question needs: the newest, and those that speak of it with what stands around them. */
export function selectEvidenceMessages(
  excerpts: readonly ConversationExcerpt[],
  mode: ConversationQuestionMode,
  question: string,
): ConversationExcerpt[] {
  const newest = excerpts.slice(-MOST_EXCERPTS);
  if ((mode !== 'find' && mode !== 'ask') || excerpts.length <= MOST_EXCERPTS) return newest;
  const keywords = questionKeywords(question);
  if (keywords.length === 0) return newest;

  const scored = excerpts
    .map(({ text }, place) => {
      const words = comparable(text);
      return { place, score: keywords.filter((keyword) => words.includes(keyword)).length };
    })
    .filter(({ score }) => score > 0)
    .sort((a, b) => b.score - a.score || b.place - a.place);
  const chosen = new Set<number>();
  for (let place = excerpts.length - NEWEST_KEPT[mode]; place < excerpts.length; place += 1) {
    chosen.add(place);
  }
  for (const { place } of scored) {
    for (const each of [place - 1, place, place + 1]) {
      if (chosen.size < MOST_EXCERPTS && each >= 0 && each < excerpts.length) chosen.add(each);
    }
  }
  return excerpts.filter((_, place) => chosen.has(place));
}
