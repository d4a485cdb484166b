import type { SourceMessage, TrainingMessage } from '../../../src/contract/training.ts';
import { isPersian, keywordsOf, sayIn, shorten } from '../../assistant/language/text.ts';

const FEWEST_KEYWORDS = 3;
const MOST_ASKED = 3;
const LONGEST_ANSWER = 1200;

/** What stands for something private that the device has taken out. */
const PLACEHOLDER = /\[[A-Z][A-Z_]*(_[0-9A-F]{24})?\]/g;
const EMAIL = /(?<![\w.+-])[\w.+-]+@[\w.-]+\.[a-z]{2,}/i;
const LONG_NUMBER = /(?<!\d)(\d[ -]?){10,19}(?!\d)/;

export function holdsPrivateData(text: string): boolean {
  // No letter: "[ENTITY_…]@example.com" would become an address again.
  const rest = text.replace(PLACEHOLDER, '|');
  return EMAIL.test(rest) || LONG_NUMBER.test(rest);
}

interface MadeExample {
  messages: TrainingMessage[];
  quality: number;
}

/** The most telling of the texts, quoted, as the answer to a question made of its own words. */
export function makeExample(sources: readonly SourceMessage[]): MadeExample | null {
  const rated = sources.map(({ text }) => ({
    text,
    keywords: keywordsOf(text.replace(PLACEHOLDER, ' ')),
  }));
  const best = rated.reduce((most, one) =>
    one.keywords.length > most.keywords.length ? one : most,
  );
  if (best.keywords.length < FEWEST_KEYWORDS) return null;
  const say = sayIn(isPersian(best.text));
  // The longest words say most of what a text is about.
  const longest = best.keywords.toSorted((a, b) => b.length - a.length).slice(0, MOST_ASKED);
  const asked = best.keywords.filter((word) => longest.includes(word));
  return {
    messages: [
      {
        role: 'system',
        content: say(
          'Answer with what this person has written.',
          'با آنچه این شخص نوشته است پاسخ بده.',
        ),
      },
      {
        role: 'user',
        content: say(
          `What did you say about ${asked.join(', ')}?`,
          `دربارهٔ ${asked.join('، ')} چه گفتی؟`,
        ),
      },
      { role: 'assistant', content: shorten(best.text, LONGEST_ANSWER) },
    ],
    quality: Math.min(5, 1 + Math.floor(best.keywords.length / FEWEST_KEYWORDS)),
  };
}
