/*
 * Turns the events and failures of research into translated sentences. `describeResearch` answers
 * by the first check that applies, so their order decides what an event with several fields says.
 * `describeExploreError` looks for known codes in the text of a failure and otherwise falls back
 * to a general sentence.
 */
import { isApiError } from '@/api/errors';
import type { ExploreRefreshEvent } from '@/contract/explore';
import { plural, translate } from '@/i18n/translate';

/** What one event of the research says to people; null when it says nothing new. */
export function describeResearch(event: ExploreRefreshEvent): string | null {
  const { source_count: count, topic, query, status, publisher, warning } = event;
  // Comes first, so an event that is done says so even if it also carries a warning or a status.
  if (event.done) {
    return event.partial
      ? translate('Results so far are ready. Explore again to continue.')
      : translate(
          plural(
            event.generated,
            '{0} new result found. Research complete.',
            '{0} new results found. Research complete.',
          ),
          [event.generated ?? 0],
        );
  }
  if (warning !== undefined) {
    return translate('Trying available sources and keeping retrieved results…');
  }
  if (status === 'reading') {
    return translate('Reading {0}…', [publisher || translate('a source')]);
  }
  if (status === 'planning') return translate('Choosing the next research step…');
  if (status === 'reconnecting') return translate('Reconnecting to research…');
  if (query) return translate('Searching: {0}', [query]);
  // A count of 0 is still told; only a missing one gives null.
  if (count === undefined) return null;
  return translate(plural(count, '{0} source found for {1}', '{0} sources found for {1}'), [
    count,
    topic || translate('your topic'),
  ]);
}

export function describeExploreError(failure: unknown): string {
  const code = isApiError(failure) ? failure.serverCode : null;
  // Joined, so that a code is found in either place. Without a server code the text begins with
  // 'null', which matches no pattern; a failure that is no Error gives an empty text and the last
  // sentence.
  const message = failure instanceof Error ? `${code} ${failure.message}` : '';
  if (/RATE_LIMIT|BUSY|429/.test(message)) {
    return translate('Discovery is busy. Please retry in a minute.');
  }
  if (/INVALID_REFRESH|INVALID_FEED/.test(message)) {
    return translate('The topic or story list is invalid. Refresh the page and retry.');
  }
  if (/AI_CORE|AI_LOCAL/.test(message)) {
    return translate('The AI provider is unavailable. Please retry shortly.');
  }
  return translate(
    'The research connection was interrupted. Retrieved stories are kept; please retry.',
  );
}
