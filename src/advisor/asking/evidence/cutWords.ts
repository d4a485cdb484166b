import { cutText } from '@/lib/texts';

/** The beginning of a text, up to the end of a word where there is one: half a name or address passes every mask. */
export function cutWords(text: string, length: number): string {
  if (text.length <= length) return text;
  const start = cutText(text, Math.max(0, length));
  if (/^\s/.test(text.slice(start.length))) return start.trimEnd();
  const end = start.search(/\s\S*$/);
  return end > 0 ? start.slice(0, end).trimEnd() : start;
}
