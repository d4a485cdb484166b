/*
 * Turns a raw suggestion into a full message text, joining it to the draft only in continue mode.
 */
import type { WritingMode } from '@/contract/ai';

const lower = (text: string) => text.toLowerCase();

export const startsWithDraft = (suggestion: string, draft: string) =>
  lower(suggestion).startsWith(lower(draft.trim()));

/** What stands in the message field when the suggestion is used. */
export function composeSuggestion(mode: WritingMode, draft: string, suggestion: string): string {
  const added = suggestion.trim();
  if (mode !== 'continue' || startsWithDraft(added, draft)) return added;
  // "Hello" takes ", all" directly, but "there" after a space.
  const isJoined = /\s$/.test(draft) || /^[,.;!?،؛؟:)\]}]/.test(added);
  return draft + (isJoined ? '' : ' ') + added;
}
