import { useEffect, useEffectEvent } from 'react';
import { aiBuildFlags } from '@/lib/buildSettings';
import { currentSession } from '@/session/session';
import type { AutoAnswerTarget } from './autoAnswer';
import { isPlatformStaff } from './isPlatformStaff';

interface AiAutoAnswerOptions extends AutoAnswerTarget {
  enabled: boolean;
}

/**
 * Answers new messages by an AI service of the person's own, when their settings ask for it. Only staff have it, and
 * only in builds that switch it on.
 */
export function useAiAutoAnswer(dialogId: number, options: AiAutoAnswerOptions): void {
  const enabled = options.enabled && aiBuildFlags.legacyDirectProviderAi;
  const onDraft = useEffectEvent(options.onDraft);
  const onSend = useEffectEvent(options.onSend);
  useEffect(() => {
    const session = enabled ? currentSession() : null;
    if (!isPlatformStaff(session)) return;
    const stopping = new AbortController();
    const target = {
      onDraft: (text: string) => onDraft(text),
      onSend: (text: string) => onSend(text),
    };
    import('./autoAnswer').then(
      ({ answerIncomingMessages }) => {
        if (stopping.signal.aborted) return;
        answerIncomingMessages(session, dialogId, target, stopping.signal);
      },
      // Offline before its first use: nobody is promised an answer.
      () => undefined,
    );
    return () => stopping.abort();
  }, [dialogId, enabled]);
}
