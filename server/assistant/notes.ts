/*
 * Rewrites a note by rules, according to words in the task line of the prompt. rewriteNote takes
 * the task, title and note out of the prompt, then tries checklist, summary and expansion in that
 * order. A task that fits none of them, or no task line, gets light polishing.
 */
import { firstSentence, isPersian, plain, sayIn, sentencesOf, shorten } from './language/text.ts';

const CHECKLIST = /\b(checklist|steps|action plan|to-?do)\b|چک ?لیست|گام/u;
export const asksForChecklist = (task: string) => CHECKLIST.test(plain(task));

/**
 * Drops lines that are bold as a whole, then makes each sentence an open box. An old mark is
 * replaced, so "- [x] Buy milk" becomes "- [ ] Buy milk".
 */
export const checklist = (text: string) =>
  sentencesOf(text.replace(/^\*\*.*\*\*$/gm, ''))
    .map((sentence) => `- [ ] ${sentence.replace(/^(-|\*|\d+\.)\s*(\[.\]\s*)?/, '')}`)
    .join('\n');

/** Works on a note by the task that stands above it. */
export function rewriteNote(prompt: string): string {
  const task = plain(/^Task: (.*)$/m.exec(prompt)?.[1] ?? '');
  const title = /^Title: (.*)$/m.exec(prompt)?.[1] ?? '';
  // Without note tags the whole prompt is taken as the note.
  const note = /<note>\n?([\s\S]*?)\n?<\/note>/.exec(prompt)?.[1] ?? prompt;
  const say = sayIn(isPersian(note));
  if (asksForChecklist(task)) return checklist(note);
  if (/\b(summar|short|brief|concise)|خلاصه|کوتاه/u.test(task)) {
    const paragraphs = note.split(/\n{2,}/).filter((text) => text.trim() !== '');
    // One bullet for each paragraph, holding its first sentence.
    return paragraphs.map((text) => `- ${firstSentence(text)}`).join('\n');
  }
  if (/\b(expand|develop|draft|longer)|گسترش|بلندتر/u.test(task)) {
    // Each sentence becomes a section: shortened to be the heading, then in full below it.
    const points = sentencesOf(note).map((point) => `### ${shorten(point, 60)}\n\n${point}`);
    const open = say('What is still open?', 'چه چیزی هنوز باز است؟');
    return [`## ${title || firstSentence(note)}`, ...points, `### ${open}`].join('\n\n');
  }
  const polish = (line: string) =>
    line
      .replace(/[ \t]+/g, ' ')
      .replace(/ ([,.!?؟،])/g, '$1')
      .replace(/\bi\b/g, 'I')
      .replace(
        /(^(?:[-*#>]+ )?|[.!?] )([a-z])/g,
        (_, before, first) => before + first.toUpperCase(),
      );
  return note.split('\n').map(polish).join('\n').trim();
}
