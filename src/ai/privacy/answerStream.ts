import type { AdvisorStreamEvent } from '@/contract/ai';
import { text } from '@/i18n/text';
import { isRecord } from '@/lib/isRecord';

const LONGEST_ANSWER = 200_000;

function readEvent(line: string): AdvisorStreamEvent {
  const trimmed = line.trim();
  if (!trimmed.startsWith('data:')) return {};
  try {
    const event: unknown = JSON.parse(trimmed.slice('data:'.length));
    if (isRecord(event)) return event;
  } catch {
    // The reader of JSON says it in English, and to programmers.
  }
  return { error: 'damaged' };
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
    // A connection that breaks has words of the browser's own for it.
    const { done: hasEnded, value } = await reader
      .read()
      .catch(() => ({ done: true, value: undefined }));
    if (signal.aborted) throw new DOMException('AI access revoked', 'AbortError');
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

/** The whole answer of a stream; `onUpdate` gets what has come so far. One that breaks off is a failure. */
export async function readAnswerStream(
  { body }: Response,
  onUpdate: (answer: string) => void,
  signal: AbortSignal,
): Promise<string> {
  if (body === null) throw new Error(text('Osmire AI stream unavailable.'));
  const reader = body.getReader();
  try {
    const answer = await readAnswer(reader, onUpdate, signal);
    if (answer.trim() === '') {
      throw new Error(text('Osmire AI returned an empty response. Please retry.'));
    }
    return answer;
  } finally {
    reader.cancel().catch(() => undefined);
  }
}
