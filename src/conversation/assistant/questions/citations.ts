import { formatNumber } from '@/i18n/translate';

const MOST_SOURCES = 16;
/** An exclamation mark before a link would make a picture of it. */
const mark = /(!?)\[m([1-9]\d*)\]/g;
/** A mark of which only the beginning has come. */
const openMark = /\[(?:m\d*)?$/;

const markRow = / ?\[m\d+\](?:[,،;]? ?\[m\d+\])*/g;

/** The words of an answer alone, for places where nobody can look up its sources. */
export const withoutSources = (answer: string): string => answer.replace(markRow, '');

/** The messages that an answer names, in the order of their numbers. Only those that it was given count. */
export function findSources(answer: string, evidenceIds: ReadonlySet<number>): number[] {
  const ids = Array.from(answer.matchAll(mark), ([, , id]) => Number(id));
  return [...new Set(ids)].filter((id) => evidenceIds.has(id)).slice(0, MOST_SOURCES);
}

/** The answer with a numbered link for each mark of a source, and without the other marks. */
export function linkSources(answer: string, sources: readonly number[]): string {
  return answer.replace(openMark, '').replace(mark, (_, exclamation: string, id: string) => {
    const place = sources.indexOf(Number(id));
    if (place < 0) return exclamation;
    const space = exclamation && ' ';
    return `${exclamation}${space}[${formatNumber(place + 1)}](#osmire-message-${id})`;
  });
}
