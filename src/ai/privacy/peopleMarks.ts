import { type NameFinder, replaceNames } from './knownNames';
import { betweenMarks, markPattern, SAME_PERSON } from './marks';

const marks = new RegExp(markPattern, 'g');
const words = /[\p{L}\p{M}\p{N}_]+/gu;
/** Around somebody's names and between them. No keyboard has these characters. */
const [START, NEXT, END] = ['\ufff9', '\ufffa', '\ufffb'];
/** A line that is too long may be cut within the names, before its source. */
const people = new RegExp(`${START}([^${END}]*?)(?:${END}|(?= \\[source: )|$)`, 'g');

/** Whoever has written something, or whose conversation it is. The first name is the one that the app shows. */
export const personCalled = (names: readonly string[]): string =>
  `${START}${names.join(NEXT)}${END}`;

/**
 * Replaces people in a text. Each word of a name is one there, whatever else it means. Whoever reads only marks cannot know
 * that Mama is Zahra Rahimi: those of all her names stand together.
 */
export function createPeopleMarks(
  findNames: NameFinder,
  markFor: (name: string, written: string) => string,
): (text: string) => string {
  const findAll: NameFinder = (text) => findNames(text, () => true);
  const hide = (name: string) =>
    betweenMarks(replaceNames(name, findAll, markFor), (rest) =>
      rest.replace(words, (word) => markFor(word, word)),
    );
  return (text) =>
    text.replace(people, (_, names: string) => {
      const [shown = '', ...others] = names.split(NEXT).map(hide);
      return [shown, ...(others.join().match(marks) ?? [])].join(SAME_PERSON);
    });
}
