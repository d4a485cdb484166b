/*
 * Runs requests for writing suggestions and holds their outcome for the drafting form. generate
 * aborts the request before it, checks consent, marks loading, sends the draft with context and
 * settings, and stores either suggestions or an error text. The AbortController in the ref stands
 * for the current request, and results are checked against it before they are stored.
 */
import { useCallback, useEffect, useRef, useState } from 'react';
import { requestAiSuggestions } from '@/ai/aiClient';
import type { NameFinder } from '@/ai/privacy/knownNames';
import { UnreadableNamesError } from '@/ai/privacy/listedNames';
import { readNameFinder } from '@/ai/privacy/readKnownNames';
import { hasAiConsentForDialog } from '@/ai/processingBoundary';
import { describeError, isApiError } from '@/api/errors';
import type { WritingMode } from '@/contract/ai';
import type { DialogType } from '@/contract/dialogs';
import { translate } from '@/i18n/translate';
import { isAbort } from '@/lib/isAbort';
import { useAiSettingsStore } from '@/preferences/aiSettingsStore';
import { collectAiContext, isEncryptedForAi } from './aiContext';
import { useAiAccess } from './useAiAccess';

const CONTEXT_SIZE = 12;
const MOST_SUGGESTIONS = 4;

const suggestionErrorText = (error: unknown) =>
  isApiError(error) || error instanceof UnreadableNamesError
    ? describeError(error)
    : translate('Osmire AI Pro could not write suggestions right now.');

interface Outcome {
  loading: boolean;
  error: string | null;
  suggestions: readonly string[];
  /** Finds the names that did not leave, and that a suggestion may have lost. */
  findNames: NameFinder;
}

/**
 * The base of each new outcome: spreading it clears whatever the new one does not name.
 */
const nothing: Outcome = { loading: false, error: null, suggestions: [], findNames: () => [] };

/** Drafts by AI for one conversation. Only the latest request counts. */
export function useAiWritingSuggestions(dialogId: number, dialogType: DialogType) {
  const { enabled, allowed, checking, online } = useAiAccess(dialogId);
  const tone = useAiSettingsStore((state) => state.tone);
  const level = useAiSettingsStore((state) => state.level);
  const { setTone, setLevel, grantE2eeConsent } = useAiSettingsStore.getState();
  const [outcome, setOutcome] = useState(nothing);
  const request = useRef<AbortController | null>(null);

  const reset = useCallback(() => {
    request.current?.abort();
    setOutcome(nothing);
  }, []);

  const generate = useCallback(
    async (mode: WritingMode, draft: string, count = 3): Promise<void> => {
      request.current?.abort();
      const own = new AbortController();
      request.current = own;
      const end = (error: string | null, found: Partial<Outcome> = {}) => {
        // Both tests count. The first drops a request that a newer one has replaced; the second
        // drops one stopped by reset, which leaves the ref pointing at it.
        if (request.current === own && !own.signal.aborted) {
          setOutcome({ ...nothing, error, ...found });
        }
      };
      // Asked at the moment of the call, before loading is set or anything is collected.
      if (!hasAiConsentForDialog(dialogId)) {
        return end(translate('Enable AI and allow access to this chat first.'));
      }
      setOutcome({ ...nothing, loading: true });
      // Read as the request leaves, so generate need not depend on tone and level and keeps its
      // identity when they change.
      const settings = useAiSettingsStore.getState();
      try {
        const suggestions = await requestAiSuggestions(
          {
            dialogId,
            mode,
            tone: settings.tone,
            level: settings.level,
            count: Math.min(MOST_SUGGESTIONS, Math.max(1, count)),
            draft,
            context: collectAiContext(dialogId, CONTEXT_SIZE),
          },
          own.signal,
        );
        // Inside the try on purpose of order: if the names cannot be read, the suggestions are
        // held back and an error shows instead.
        const findNames = await readNameFinder([dialogId]);
        if (suggestions.length > 0) return end(null, { suggestions, findNames });
        return end(translate('Nothing useful came back that time. Try again.'));
      } catch (error) {
        // An abort shows no message. If it came from this request's own controller, end stores
        // nothing at all.
        return end(isAbort(error) ? null : suggestionErrorText(error));
      }
    },
    [dialogId],
  );

  const mayAsk = enabled && allowed;
  useEffect(() => {
    // Losing access also removes drafts that have already arrived.
    if (!mayAsk) reset();
  }, [mayAsk, reset]);
  // Unmounting aborts without setting state.
  useEffect(() => () => request.current?.abort(), []);

  return {
    ...outcome,
    available: enabled && !checking && online,
    checkingAvailability: checking,
    needsConsent: !allowed,
    encrypted: isEncryptedForAi(dialogId, dialogType),
    tone,
    level,
    setTone,
    setLevel,
    grantConsent: () => grantE2eeConsent(dialogId),
    generate,
    reset,
  };
}
