/*
 * Lists the modes offered for a conversation, with their labels and icons, and tells which of them
 * can be asked without any words.
 */
import type { ConversationQuestionMode } from '@/contract/ai';
import { text } from '@/i18n/text';
import { AiIcon, BotIcon, CheckIcon, ChecklistIcon, SearchIcon } from '@/ui/icons';

export const conversationAssistantModes = [
  { mode: 'missed', label: text('Summary'), icon: AiIcon },
  { mode: 'decisions', label: text('Decisions'), icon: CheckIcon },
  { mode: 'find', label: text('Find'), icon: SearchIcon },
  { mode: 'tasks', label: text('Tasks'), icon: ChecklistIcon },
  { mode: 'ask', label: text('Ask'), icon: BotIcon },
] as const;

/** These cannot do without a question; for the others it is only a focus. */
export const needsQuestion = (mode: ConversationQuestionMode) => mode === 'find' || mode === 'ask';

/**
 * Blanks at the ends do not count: " a " is too short for `find`, while `tasks` passes with an
 * empty question.
 */
export const isAnswerable = (mode: ConversationQuestionMode, question: string) =>
  !needsQuestion(mode) || question.trim().length >= 2;
