import { useEffect, useRef, useState } from 'react';
import { translate } from '@/i18n/translate';
import { useAiSettingsStore } from '@/preferences/aiSettingsStore';
import type { CompletionState } from './completeDraft';
import type { AiAccess } from './useAiAccess';

const SHORTEST_DRAFT = 6;
const PATIENCE_MS = 20_000;

interface InlineCompletionOptions {
  dialogId: number;
  /** What stands in the message field; null as long as it is not what somebody has asked about. */
  value: string | null;
  enabled: boolean;
  access: AiAccess;
}

interface InlineCompletion {
  /** How the text could go on. */
  ghost: string | null;
  pending: boolean;
  error: string | null;
  /** The text with its continuation. */
  accept: () => string | null;
  dismiss: () => void;
  /** For the text as it stands in this moment. */
  requestNow: (value: string) => void;
}

/** Continues what somebody writes, when they ask for it. Whatever changes takes the continuation away. */
export function useInlineCompletion({
  dialogId,
  value,
  enabled,
  access,
}: InlineCompletionOptions): InlineCompletion {
  const isOn = useAiSettingsStore((state) => state.inlineCompletion);
  const isActive =
    enabled && access.enabled && isOn && !access.checking && access.allowed && access.online;
  const [asked, setAsked] = useState<{ value: string } | null>(null);
  const [state, setState] = useState<CompletionState | null>(null);
  const answered = useRef(asked);
  const request = useRef<AbortController | null>(null);

  useEffect(() => {
    const isNew = asked !== answered.current;
    answered.current = asked;
    if (!isNew || !isActive || value === null || asked?.value !== value) return;
    const own = new AbortController();
    request.current = own;
    if (value.trim().length < SHORTEST_DRAFT) {
      setState({ value, error: translate('Type a few words to get a suggestion.') });
    } else {
      setState({ value, pending: true });
      const signal = AbortSignal.any([own.signal, AbortSignal.timeout(PATIENCE_MS)]);
      import('./completeDraft')
        .then(({ completeDraft }) => completeDraft(dialogId, value, signal))
        .catch(() => ({
          value,
          error: translate('Could not suggest text. Press Ctrl+Space to retry.'),
        }))
        .then((outcome) => {
          if (!own.signal.aborted) setState(outcome);
        });
    }
    return () => {
      own.abort();
      setState(null);
    };
  }, [asked, dialogId, isActive, value]);

  const current = state?.value === value ? state : null;
  return {
    ghost: current?.ghost || null,
    pending: current?.pending === true,
    error: current?.error ?? null,
    accept: () => {
      if (!current?.ghost) return null;
      setState(null);
      return `${current.value}${/(?:^|\s)$/.test(current.value) ? '' : ' '}${current.ghost}`;
    },
    dismiss: () => {
      request.current?.abort();
      setState(null);
    },
    requestNow: (value) => {
      if (!enabled || !access.allowed) return;
      const { enableForDialog, setInlineCompletion } = useAiSettingsStore.getState();
      // For this conversation alone: one key must not open all others to AI.
      if (!access.enabled) enableForDialog(dialogId);
      setInlineCompletion(true);
      setAsked({ value });
    },
  };
}
