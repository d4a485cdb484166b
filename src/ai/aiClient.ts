/*
 * Holds the requests to the server's AI endpoints, in two groups. Those that carry message texts
 * go through `postWithConsent`, which ties them to the consent for their conversations, hides
 * names on the way out and restores them in the answer. The account preferences carry no texts, so
 * they call the API directly.
 */
import { answerField } from '@/api/answerField';
import { repeatIfLost } from '@/api/askAgain';
import { apiGet, apiPost, apiPut } from '@/api/client';
import type {
  AiAccountPolicy,
  AiModules,
  AiSuggestRequest,
  CategorizeAnswer,
  CategorizeMessage,
  DeviceContext,
  MessageExcerpt,
} from '@/contract/ai';
import { AI_CONSENT_VERSION } from '@/contract/aiConsent';
import { mapTexts } from './privacy/mapTexts';
import { createOwnWords } from './privacy/ownWords';
import { readNameFinder } from './privacy/readKnownNames';
import { runWithAiConsent } from './processingBoundary';
import { redactAiPayload } from './redaction';

export { getAiStatus } from './aiStatus';

/** Sends texts of people: with their consent, and redacted. The answer speaks of them in their own words. */
function postWithConsent<T>(
  path: string,
  dialogIds: readonly number[],
  request: object,
  signal?: AbortSignal,
): Promise<T> {
  const ask = async (allowed: AbortSignal) => {
    // Without a conversation there are no words of people.
    const findNames = dialogIds.length > 0 ? await readNameFinder(dialogIds) : () => [];
    // Both functions come from one call and belong to this request: `restore` undoes in the answer
    // what `hide` replaced in the body.
    const { hide, restore } = createOwnWords(findNames);
    // Reading the names takes time. If `allowed` was aborted meanwhile, this throws before
    // anything is posted.
    allowed.throwIfAborted();
    // `e2eeConsent` comes after the spread, so it wins over a field of that name in `request`.
    const body = redactAiPayload({ ...request, e2eeConsent: true }, hide);
    return mapTexts(await apiPost(path, body, { signal: allowed }), restore) as T;
  };
  return runWithAiConsent(dialogIds, ask, signal);
}

export function requestAiSuggestions(
  request: AiSuggestRequest,
  signal?: AbortSignal,
): Promise<string[]> {
  const answer = postWithConsent<{ suggestions: string[] }>(
    '/api/ai/suggest',
    [request.dialogId],
    request,
    signal,
  );
  return answerField(answer, 'suggestions');
}

interface AiModulesRequest {
  modules: readonly ('summary' | 'ambient')[];
  locale: string;
  /** Names the one conversation that the request is about. */
  dialogId?: number;
  consentedDialogIds?: readonly number[];
  e2eePlaintexts?: readonly MessageExcerpt[];
  deviceContext?: DeviceContext;
}

export function requestAiModules(
  request: AiModulesRequest,
  signal?: AbortSignal,
): Promise<AiModules> {
  const { dialogId, consentedDialogIds = [] } = request;
  // A single `dialogId` takes precedence: 5 with consented 8 and 9 gives `[5]`. With neither, the
  // list is empty and no names are looked up.
  const dialogIds = dialogId === undefined ? consentedDialogIds : [dialogId];
  return postWithConsent('/api/ai/modules', dialogIds, request, signal);
}

interface AiCategorizeRequest {
  dialogId: number;
  messages: readonly CategorizeMessage[];
  existingCategories: readonly { name: string; summary: string }[];
}

export function requestAiCategorize(
  request: AiCategorizeRequest,
  signal?: AbortSignal,
): Promise<CategorizeAnswer> {
  return postWithConsent('/api/ai/categorize', [request.dialogId], request, signal);
}

const ACCOUNT_PREFERENCES = '/api/ai/account-preferences';

export function getAiAccountPreferences(signal?: AbortSignal): Promise<AiAccountPolicy> {
  return apiGet(ACCOUNT_PREFERENCES, { signal });
}

/** `recordConsent` only where the person has just read and accepted the text. */
export function putAiAccountPreferences(
  enabled: boolean,
  recordConsent = false,
  signal?: AbortSignal,
): Promise<AiAccountPolicy> {
  // Without `recordConsent` the version is left out entirely, so switching AI on or off does not
  // claim that the text was accepted.
  const body = recordConsent ? { enabled, consentVersion: AI_CONSENT_VERSION } : { enabled };
  // Passed as a function so that a repeat can start a new request. The body states the wanted
  // value instead of toggling it, so arriving twice sets the same.
  return repeatIfLost(() => apiPut(ACCOUNT_PREFERENCES, body, { signal }));
}
