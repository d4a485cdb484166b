import { keywordsOf } from '@/lib/keywords';
import { foldText } from '@/lib/searchText';
import { personCalled } from './privacy/peopleMarks';

const none: ReadonlySet<string> = new Set();

const wordsOf = (text: string) => keywordsOf(foldText(text), none);

/** «زهراجان» speaks of «زهرا», and «علی رضا» of «علیرضا». */
const isSame = (asked: string, name: string) =>
  asked.startsWith(name) || (asked.length > 2 && name.startsWith(asked));

/** Whether a question may speak of somebody with these names. */
export function maySpeakOf(question: string): (names: readonly string[]) => boolean {
  const asked = wordsOf(question);
  return (names) =>
    wordsOf(names.join(' ')).some((name) => asked.some((word) => isSame(word, name)));
}

/** Names people in what a question takes along: whom it may speak of by all their names, the others as the app does. */
export function namePeopleFor(question: string): (names: readonly string[]) => string {
  const isAsked = maySpeakOf(question);
  return (names) => personCalled(isAsked(names) ? names : names.slice(0, 1));
}
