import { readAnswerStream } from '@/ai/privacy/answerStream';
import { runWithAiConsent } from '@/ai/processingBoundary';
import { apiPost } from '@/api/client';
import type { ConversationQuestionMode, ConversationStreamRequest } from '@/contract/ai';
import type { ConversationEvidence } from './conversationEvidence';
import { redactQuestion } from './excerpts';

interface ConversationQuestion {
  dialogId: number;
  mode: ConversationQuestionMode;
  question: string;
  evidence: ConversationEvidence;
}

/** Asks the server's AI about these excerpts. `onText` gets the whole answer so far. */
export function streamConversationAnswer(
  { dialogId, mode, question, evidence }: ConversationQuestion,
  onText: (answer: string) => void,
  signal: AbortSignal,
): Promise<string> {
  const request: ConversationStreamRequest = {
    dialogId,
    mode,
    question: redactQuestion(question),
    e2eeConsent: true,
    ...evidence,
  };
  return runWithAiConsent(
    [dialogId],
    async (allowed) => {
      const response = await apiPost<Response>('/api/advisor/conversation/stream', request, {
        raw: true,
        signal: allowed,
      });
      return readAnswerStream(response, onText, allowed);
    },
    signal,
  );
}
