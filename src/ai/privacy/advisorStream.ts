import { runWithAiConsent } from '@/ai/processingBoundary';
import { apiPost } from '@/api/client';
import type { AdvisorStreamRequest } from '@/contract/ai';
import { readAnswerStream } from './answerStream';

export type AdvisorQuestion = Omit<AdvisorStreamRequest, 'timezone' | 'e2eeConsent'>;

/** Asks the server's AI. `onUpdate` gets the whole answer so far. */
export function streamAdvisorAnswer(
  question: AdvisorQuestion,
  onUpdate: (answer: string) => void,
  signal?: AbortSignal,
): Promise<string> {
  const ask = async (allowed: AbortSignal) => {
    const request: AdvisorStreamRequest = {
      ...question,
      timezone: new Intl.DateTimeFormat().resolvedOptions().timeZone,
      e2eeConsent: true,
    };
    const response = await apiPost<Response>('/api/advisor/stream', request, {
      raw: true,
      signal: allowed,
    });
    return readAnswerStream(response, onUpdate, allowed);
  };
  return runWithAiConsent([question.dialogId, ...question.sourceDialogIds], ask, signal);
}
