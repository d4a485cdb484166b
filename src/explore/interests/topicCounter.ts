import type { Language } from '@/i18n/translate';
import { MOST_TOPICS } from './exploreConsent';
import { foldForMatching } from './foldForMatching';
import { type DictionaryTopic, topicDictionary } from './topicDictionary';

const EXAMINED_CHARACTERS = 4_000;

// Spaces around both make only whole words match.
const padded = (folded: string) => ` ${folded} `;

const searched = topicDictionary.map((topic) => ({
  topic,
  keywords: topic.keywords.map((keyword) => padded(foldForMatching(keyword))),
}));

/**
 * Counts how many texts touch each topic. Each text is looked at once, as it comes: the topics are wanted several times
 * a second, and going through all texts for that would hold the page.
 */
export class TopicCounter {
  private readonly examined = new Set<string>();
  /** In the order in which they were first found. */
  private readonly counts = new Map<DictionaryTopic, number>();

  add(text: string): void {
    const folded = foldForMatching(text.slice(0, EXAMINED_CHARACTERS));
    if (folded.length < 2 || this.examined.has(folded)) return;
    this.examined.add(folded);
    const words = padded(folded);
    for (const { topic, keywords } of searched) {
      if (keywords.some((keyword) => words.includes(keyword))) {
        this.counts.set(topic, (this.counts.get(topic) ?? 0) + 1);
      }
    }
  }

  /** The most frequent first. */
  topics(language: Language): string[] {
    return [...this.counts]
      .sort(([, a], [, b]) => b - a)
      .slice(0, MOST_TOPICS)
      .map(([topic]) => topic[language]);
  }
}
