import { useState } from 'react';
import type { ConversationQuestionMode } from '@/contract/ai';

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
  const current = asked?.dialogId === dialogId ? asked : null;
  return {
    /** From then on it stays on the page: it keeps the question while it is closed. */
    wasAsked: asked !== null,
    isOpen: current?.isOpen ?? false,
    request: current?.request ?? null,
    ask: (text: string) => {
      const question = text.trim();
      const mode = classifyAssistantQuestion(question);
      const request = question === '' ? null : { id: Date.now(), mode, question };
      setAsked({ dialogId, isOpen: true, request });
    },
    close: () => setAsked((last) => last && { ...last, isOpen: false }),
  };
}
