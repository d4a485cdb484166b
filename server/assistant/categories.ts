/*
 * Sorts messages into categories by word patterns and by the keywords in the names of existing
 * categories. Each message is first matched to a topic, then an existing category is sought for
 * it, and a new one is proposed only if there is none. Messages that fit nowhere are left out of
 * the result.
 */
import type { CategorizeMessage, CategorySuggestion } from '../../src/contract/ai.ts';
import { countHits, isPersian, keywordsOf, plain, sayIn, shorten } from './language/text.ts';

interface Topic {
  emoji: string;
  english: string;
  persian: string;
  signs: RegExp;
}

/**
 * The order decides, as the first match wins: “Can you pay for the hotel?” is about money, not
 * travel. The question mark stands last because it would otherwise draw in questions that have a
 * subject.
 */
const topics: readonly Topic[] = [
  {
    emoji: '💳',
    english: 'Money',
    persian: 'پول',
    signs:
      /\b(pay|paid|price|cost|money|invoice|bill|euro|dollar)s?\b|پول|پرداخت|قیمت|هزینه|تومان|فاکتور/u,
  },
  {
    emoji: '✈️',
    english: 'Travel',
    persian: 'سفر',
    signs:
      /\b(trip|travel|flight|train|ticket|hotel|airport|luggage)s?\b|سفر|پرواز|قطار|بلیت|بلیط|هتل|فرودگاه|چمدان/u,
  },
  {
    emoji: '🍽️',
    english: 'Food',
    persian: 'غذا',
    signs:
      /\b(lunch|dinner|breakfast|restaurant|cook|recipe|coffee|food)s?\b|ناهار|شام|صبحانه|رستوران|غذا|قهوه|آشپزی/u,
  },
  {
    emoji: '💼',
    english: 'Work',
    persian: 'کار',
    signs:
      /\b(project|report|client|meeting|deadline|contract|office|team|task)s?\b|پروژه|گزارش|مشتری|جلسه|مهلت|قرارداد|شرکت|دفتر/u,
  },
  {
    emoji: '📅',
    english: 'Plans',
    persian: 'برنامه‌ها',
    signs:
      /\b(today|tonight|tomorrow|weekend|(mon|tues|wednes|thurs|fri|satur|sun)day|meet|o'clock)\b|فردا|امشب|امروز|شنبه|جمعه|قرار|ببینیم/u,
  },
  {
    emoji: '🔗',
    english: 'Links',
    persian: 'پیوندها',
    signs: /https?:\/\/|\bwww\./u,
  },
  { emoji: '❓', english: 'Questions', persian: 'پرسش‌ها', signs: /[?؟]/u },
];

/** A message goes to the first category that it speaks of: those that exist come before new ones. */
export function categorize(
  messages: readonly CategorizeMessage[],
  existing: readonly { name: string; summary: string }[],
): CategorySuggestion[] {
  // One language is chosen for the whole batch, so a topic cannot appear under both its English
  // and its Persian name as a new category.
  const say = sayIn(isPersian(messages.map(({ text }) => text).join(' ')));
  // Keyed by name and kept in order of insertion, so categories come out in the order of their
  // first messages.
  const found = new Map<string, CategorySuggestion>();
  const known = existing.map((category) => ({
    ...category,
    keywords: keywordsOf(category.name),
  }));
  for (const { id, text } of messages) {
    const topic = topics.find(({ signs }) => signs.test(plain(text)));
    // An existing category fits if it bears the name of the topic in either language, whatever the
    // language of the batch, or if the text has a keyword of its name.
    const own = known.find(
      ({ name, keywords }) =>
        name === topic?.english || name === topic?.persian || countHits(text, keywords) > 0,
    );
    const name = own?.name ?? (topic && say(topic.english, topic.persian));
    if (name === undefined) continue;
    const category = found.get(name);
    if (category !== undefined) category.messageIds.push(id);
    else {
      // Emoji and summary are settled by the first message of a category. The label stands in when
      // an existing category was found by keyword and no topic matched.
      const emoji = topic?.emoji ?? '🏷️';
      // An empty summary also falls back to the text of the message.
      const summary = own?.summary || shorten(text, 160);
      found.set(name, { emoji, name, summary, messageIds: [id] });
    }
  }
  return [...found.values()];
}
