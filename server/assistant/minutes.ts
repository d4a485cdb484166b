/*
 * Turns a transcript into markdown minutes by sorting its own sentences under headings. Lines are
 * split into sentences that carry their speaker's label, and the signs of decisions, requests and
 * questions then choose the section. Sections without lines are dropped, so an empty transcript
 * gives an empty string.
 */
import { asksForSomething, isQuestion, speaksOfDecision } from './language/signs.ts';
import { isPersian, sayIn, sentencesOf, shorten } from './language/text.ts';

const MOST_LINES = 12;
const SPEAKER = /^(?:Speaker |spk_)\d+:\s*/i;

/** Who says what, without the headings of the parts of a long recording. */
function spokenSentences(transcript: string): string[] {
  // Kept from line to line: lines without a label belong to the last speaker named.
  let speaker = '';
  return transcript.split(/\r?\n/).flatMap((line) => {
    if (/^\[.*\bpart \d+\]$/i.test(line.trim())) return [];
    const name = SPEAKER.exec(line)?.[0];
    if (name !== undefined) speaker = `**${name.replace(/:\s*$/, '')}:** `;
    // The label is added after shortening, so it does not count towards the 300 characters.
    return sentencesOf(line.replace(SPEAKER, '')).map(
      (sentence) => speaker + shorten(sentence, 300),
    );
  });
}

/** The minutes of a conversation in its own sentences, as markdown. Empty when nothing was said. */
export function writeMinutes(transcript: string): string {
  const sentences = spokenSentences(transcript);
  // The labels are in Latin letters and could outweigh a short Persian conversation in the count.
  const say = sayIn(isPersian(transcript.replace(/speaker/gi, '')));
  const decisions = sentences.filter(speaksOfDecision);
  // A sentence that is both a decision and a request is listed as a decision, and a request put as
  // a question is a task, not an open question. The beginning may repeat sentences of the other
  // sections.
  const tasks = sentences.filter((one) => !decisions.includes(one) && asksForSomething(one));
  const questions = sentences.filter((one) => !tasks.includes(one) && isQuestion(one));
  const sections: [string, string[]][] = [
    [say('Beginning', 'آغاز'), sentences.slice(0, 3)],
    [say('Decisions', 'تصمیم‌ها'), decisions],
    [say('Tasks', 'کارها'), tasks],
    [say('Open questions', 'پرسش‌های باز'), questions],
  ];
  return sections
    .filter(([, lines]) => lines.length > 0)
    .map(
      ([heading, lines]) =>
        `## ${heading}\n\n${lines
          .slice(0, MOST_LINES)
          .map((line) => `- ${line}`)
          .join('\n')}`,
    )
    .join('\n\n');
}
