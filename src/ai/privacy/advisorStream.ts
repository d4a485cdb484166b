import { runWithAiConsent } from '@/ai/processingBoundary';
import { apiPost } from '@/api/client';
import type { AdvisorStreamEvent, AdvisorStreamRequest } from '@/contract/ai';
import { text } from '@/i18n/text';

const LONGEST_ANSWER = 200_000;

export type AdvisorQuestion = Omit<AdvisorStreamRequest, 'timezone' | 'e2eeConsent'>;

function readEvent(line: string): AdvisorStreamEvent {
  const trimmed = line.trim();
  return trimmed.startsWith('data:') ? JSON.parse(trimmed.slice('data:'.length)) : {};
}

async function readAnswer(
  reader: ReadableStreamDefaultReader<Uint8Array>,
  onUpdate: (answer: string) => void,
  signal: AbortSignal,
): Promise<string> {
  const decoder = new TextDecoder();
  let pending = '';
  let answer = '';
  for (;;) {
    const { done: hasEnded, value } = await reader.read();
    if (signal.aborted) throw new DOMException('Consent revoked', 'AbortError');
    if (hasEnded) throw new Error(text('The Osmire AI response was interrupted.'));

    pending += decoder.decode(value, { stream: true });
    if (pending.length + answer.length > LONGEST_ANSWER) {
      throw new Error(text('Osmire AI response is too large.'));
    }
    const lines = pending.split('\n');
    pending = lines.pop() ?? '';
    const before = answer.length;
    let isComplete = false;
    for (const line of lines) {
      const { error, token = '', done } = readEvent(line);
      if (error) throw new Error(text('Osmire AI could not finish. Please retry.'));
      answer += token;
      isComplete = done === true;
      if (isComplete) break;
    }
    if (answer.length > before) onUpdate(answer);
    if (isComplete) return answer;
  }
}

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
    if (response.body === null) throw new Error(text('Osmire AI stream unavailable.'));
    const reader = response.body.getReader();
    try {
      const answer = await readAnswer(reader, onUpdate, allowed);
      if (answer.trim() === '') {
        throw new Error(text('Osmire AI returned an empty response. Please retry.'));
      }
      return answer;
    } finally {
      reader.cancel().catch(() => undefined);
    }
  };
  return runWithAiConsent([question.dialogId, ...question.sourceDialogIds], ask, signal);
}
