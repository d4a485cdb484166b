/*
 * Asks AI for a single continuation of a draft and returns the state to show: a short ghost text
 * or an error. Failures and aborts of the request are not caught here and reject to the caller.
 */
import { requestAiSuggestions } from '@/ai/aiClient';
import { translate } from '@/i18n/translate';
import { useAiSettingsStore } from '@/preferences/aiSettingsStore';
import { collectAiContext } from './aiContext';
import { startsWithDraft } from './composeSuggestion';

const LONGEST_GHOST = 120;
const CONTEXT_SIZE = 8;

export interface CompletionState {
  /** The text that this is about. */
  value: string;
  ghost?: string;
  pending?: boolean;
  error?: string;
}

/** Asks AI how a text goes on. */
export async function completeDraft(
  dialogId: number,
  draft: string,
  signal: AbortSignal,
): Promise<CompletionState> {
  const { tone, level } = useAiSettingsStore.getState();
  const context = collectAiContext(dialogId, CONTEXT_SIZE);
  const request = { dialogId, mode: 'continue', tone, level, count: 1, draft, context } as const;
  // An empty list becomes an empty string and ends in the error below.
  const [suggestion = ''] = await requestAiSuggestions(request, signal);
  const words = suggestion.trim();
  if (words === '') {
    return { value: draft, error: translate('No continuation found. Try a longer draft.') };
  }
  // Draft "See you" and answer "see you at noon": the first 7 characters go, "at noon" stays.
  const added = startsWithDraft(words, draft) ? words.slice(draft.trim().length).trim() : words;
  return { value: draft, ghost: added.slice(0, LONGEST_GHOST) };
}
