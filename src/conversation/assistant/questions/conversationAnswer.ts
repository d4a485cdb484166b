/*
 * Posts a question with its excerpts to the streaming endpoint, under the consent guard, and hands
 * on the reply as it grows. The question is hidden here, but the evidence goes out as it was
 * passed in, so its texts must already be hidden. The same `words` must serve both steps, or the
 * marks in the answer could not be turned back.
 */
import { readAnswerStream } from '@/ai/privacy/answerStream';
import type { OwnWords } from '@/ai/privacy/ownWords';
import { runWithAiConsent } from '@/ai/processingBoundary';
import { apiPost } from '@/api/client';
import type { ConversationQuestionMode, ConversationStreamRequest } from '@/contract/ai';
import type { ConversationEvidence } from './conversationEvidence';

interface ConversationQuestion {
  dialogId: number;
  mode: ConversationQuestionMode;
  question: string;
  evidence: ConversationEvidence;
  /** That have hidden what is private in the evidence. */
  words: OwnWords;
}

/** Asks the server's AI about these excerpts. `onText` gets the whole answer so far. */
export async function streamConversationAnswer(
  { dialogId, mode, question, evidence, words }: ConversationQuestion,
  onText: (answer: string) => void,
  signal: AbortSignal,
): Promise<string> {
  const request: ConversationStreamRequest = {
    dialogId,
    mode,
    question: words.hideAsked(question),
    e2eeConsent: true,
    ...evidence,
  };
  const answer = await runWithAiConsent(
    [dialogId],
    async (allowed) => {
      const response = await apiPost<Response>('/api/advisor/conversation/stream', request, {
        raw: true,
        signal: allowed,
      });
      // Both the request and the reading of its stream follow the signal that the guard hands in.
      return readAnswerStream(response, (soFar) => onText(words.restore(soFar)), allowed);
    },
    signal,
  );
  return words.restore(answer);
}
