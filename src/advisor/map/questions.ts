/*
 * Holds the wording of the questions that can be asked about memories. The quick ones name no
 * memory and stand on their own, while the others carry `{0}`, which has to be filled with a
 * memory's name before they are asked. `mainQuestion` picks one by kind, and `relatedQuestion` is
 * the same for every kind.
 */
import type { MemoryNodeKind } from '@/advisor/memory/graph/nodeKinds';
import { text } from '@/i18n/text';

interface MemoryQuestion {
  /** In English, as the question. */
  caption: string;
  /** `{0}` is the name of the memory. */
  question: string;
}

/** About everything that is remembered. */
export const quickQuestions: readonly MemoryQuestion[] = [
  {
    caption: text('Recent decisions'),
    question: text(
      'What did we decide recently? Summarize with source conversations and message links.',
    ),
  },
  {
    caption: text('What needs action?'),
    question: text('What tasks and deadlines need attention? Cite the source messages.'),
  },
  {
    caption: text('Project overview'),
    question: text(
      'Show the main projects, people, and open decisions across my permitted conversations. Cite sources.',
    ),
  },
];

/**
 * `Partial` lets a kind be left out without a compile error; `mainQuestion` then answers with its
 * general wording.
 */
const questionsByKind: Readonly<Partial<Record<MemoryNodeKind, MemoryQuestion>>> = {
  task: {
    caption: text('What should I do?'),
    question: text(
      'What is the status of "{0}" and what should I do next? Use available evidence and cite sources.',
    ),
  },
  decision: {
    caption: text('Decision brief'),
    question: text(
      'Summarize the decision "{0}", its context, and any next steps. Cite the source messages.',
    ),
  },
  topic: {
    caption: text('Explore this topic'),
    question: text(
      'Summarize everything known about "{0}", including decisions, tasks, people, and open questions. Cite sources.',
    ),
  },
};

/**
 * A `task` gets its own question, while a `person` has no entry above and gets the fallback, so
 * the result is never undefined.
 */
export const mainQuestion = (kind: MemoryNodeKind): MemoryQuestion =>
  questionsByKind[kind] ?? {
    caption: text('Explain this memory'),
    question: text(
      'Explain the context and related decisions for "{0}" using only available evidence. Cite sources.',
    ),
  };

export const relatedQuestion: MemoryQuestion = {
  caption: text('Show related context'),
  question: text(
    'Show everything related to "{0}" in my permitted conversations and boards, with sources.',
  ),
};
