import { useState } from 'react';
import type { ConversationQuestionMode } from '@/contract/ai';

export const LONGEST_QUESTION = 2000;

/** What somebody has asked outside the dialog. Each one is run once. */
export interface ConversationAssistantRequest {
  id: number;
  mode: ConversationQuestionMode;
  question: string;
}

const signs: readonly (readonly [ConversationQuestionMode, RegExp])[] = [
  ['find', /find|search|old|پیدا|جستجو/i],
  ['missed', /summari[sz]e|missed|خلاصه/i],
  ['decisions', /decision|تصمیم/i],
  ['tasks', /task|to[- ]?do|وظیفه|وظایف|کارها/i],
];

export function classifyAssistantQuestion(question: string): ConversationQuestionMode {
  return signs.find(([, words]) => words.test(question))?.[0] ?? 'ask';
}

interface Asked {
  dialogId: number;
  isOpen: boolean;
  request: ConversationAssistantRequest | null;
}

/** Whether the assistant of this conversation is open, and with what. Another conversation begins without it. */
export function useAssistantRequest(dialogId: number) {
  const [asked, setAsked] = useState<Asked | null>(null);
  // Whoever comes back would find it open, and the same question asked again.
  if (asked !== null && asked.dialogId !== dialogId) {
    setAsked({ dialogId, isOpen: false, request: null });
  }
  return {
    /** From then on it stays on the page: it keeps the question while it is closed. */
    wasAsked: asked !== null,
    isOpen: asked?.isOpen ?? false,
    request: asked?.request ?? null,
    ask: (text: string) => {
      const question = text.trim().slice(0, LONGEST_QUESTION);
      const mode = classifyAssistantQuestion(question);
      const request = question === '' ? null : { id: Date.now(), mode, question };
      setAsked({ dialogId, isOpen: true, request });
    },
    close: () => setAsked((last) => last && { ...last, isOpen: false }),
  };
}
