/*
 * Works out what somebody could ask next from their commitments, the chosen source, the last turn
 * and the hour. Each helper returns its own suggestions, or an empty list when its part of the
 * situation gives no cause. suggestedAdvisorPrompts joins them from the most specific to the most
 * general and cuts the list. boardPrompts stands apart, and the caller decides whether to add it.
 */
import type { AdvisorTurn } from '@/contract/ai';
import type { DialogSummary } from '@/contract/dialogs';
import { getLanguage, translate } from '@/i18n/translate';
import { cutText } from '@/lib/texts';
import { isDueToday } from '@/tools/reminders/reminderDates';
import type { Reminder } from '@/tools/reminders/reminderService';

interface Suggestion {
  /**
   * Serves as the React key, so it has to be unique among all suggestions shown together, the
   * board ones included.
   */
  id: string;
  label: string;
  /** What is asked. */
  prompt: string;
}

export interface Situation {
  /** The open ones. */
  commitments: readonly Pick<Reminder, 'title' | 'due_at' | 'priority'>[];
  dialogs: readonly DialogSummary[];
  /**
   * 'all', a dialog id written as text, or another word that stands for no single dialog.
   */
  sourceId: string;
  /** Of the current chat. */
  turns: readonly AdvisorTurn[];
}

/**
 * The board prompts are added outside this limit, so the tray can show eight.
 */
const MOST = 6;
/**
 * Compared with text in lower case, so a new word has to be in lower case as well.
 */
const letterWords = ['letter', 'formal', 'نامه', 'قرارداد'];

/**
 * Gives exactly one suggestion for any hour: 5 to 11 morning, 12 to 17 midday, otherwise evening.
 * 3 at night therefore counts as evening.
 */
function partOfDay(hour: number): Suggestion {
  if (hour >= 5 && hour < 12) {
    return {
      id: 'morning-brief',
      label: translate('Executive Morning Briefing'),
      prompt: translate(
        'Provide an executive morning briefing summarizing my key objectives, meetings, and priority tasks for today.',
      ),
    };
  }
  if (hour >= 12 && hour < 18) {
    return {
      id: 'midday-status',
      label: translate('Midday Progress Check'),
      prompt: translate(
        "Review today's ongoing tasks and suggest tactics to eliminate bottlenecks and accelerate progress.",
      ),
    };
  }
  return {
    id: 'evening-review',
    label: translate('Evening Wrap-up & Tomorrow'),
    prompt: translate(
      "Summarize today's accomplishments and outline the top 3 priorities for tomorrow.",
    ),
  };
}

/**
 * Gives up to two suggestions. One commitment can count for both, as when it is urgent and due
 * today.
 */
function aboutCommitments({ commitments }: Situation, now: Date): Suggestion[] {
  // A marked priority wins over lateness, wherever it stands in the list. Without one, the first
  // commitment due before `now` is taken, in the order given, which need not be the oldest.
  const urgent =
    commitments.find(({ priority }) => priority === 'urgent') ??
    commitments.find(({ due_at }) => new Date(due_at) < now);
  const today = commitments.filter(({ due_at }) => isDueToday(due_at, now)).length;
  const suggestions: Suggestion[] = [];
  if (urgent !== undefined) {
    const { title } = urgent;
    // Only the label is shortened, to fit its button. The prompt carries the whole title, so that
    // the advisor can tell which commitment is meant.
    suggestions.push({
      id: 'urgent-target',
      label: translate('Urgent: {0}...', [cutText(title, getLanguage() === 'fa' ? 20 : 22)]),
      prompt: translate(
        'Action required on commitment "{0}". Please assess the status and provide a step-by-step priority plan.',
        [title],
      ),
    });
  }
  if (today > 0) {
    suggestions.push({
      id: 'today-agenda',
      label: translate("Today's Commitments ({0})", [today]),
      prompt: translate(
        'Please review my commitments due today and organize an optimal schedule and priority order.',
      ),
    });
  }
  return suggestions;
}

/**
 * Three outcomes: one suggestion for all chats, two for a single known dialog, none for anything
 * else.
 */
function aboutSource({ sourceId, dialogs }: Situation): Suggestion[] {
  if (sourceId === 'all') {
    return [
      {
        id: 'synthesis-all',
        label: translate('Multi-Chat Synthesis'),
        prompt: translate(
          'Synthesize all my ongoing conversations, projects, and commitments into a high-level executive briefing.',
        ),
      },
    ];
  }
  // The ids are numbers and the source is text, so 4 has to become "4" before they can be equal.
  const dialog = dialogs.find(({ dialogId }) => String(dialogId) === sourceId);
  if (dialog === undefined) return [];
  // An empty title falls through as well, to the other person's name and then to a general word.
  const name = dialog.title || dialog.participant?.displayName || translate('Active Chat');
  const short = cutText(name, getLanguage() === 'fa' ? 16 : 18);
  return [
    {
      id: 'summarize-chat',
      label: translate('Summarize "{0}"', [short]),
      prompt: translate(
        'Please analyze recent messages from "{0}" and extract key decisions, agreements, and next steps.',
        [name],
      ),
    },
    {
      id: 'reply-chat',
      label: translate('Draft reply to "{0}"', [short]),
      prompt: translate(
        'Draft a professional, clear, and constructive response tailored to recent discussions in "{0}".',
        [name],
      ),
    },
  ];
}

/**
 * Looks at the very last turn only. With no turns, or with a question still waiting for its
 * answer, there is nothing to follow up.
 */
function aboutLastAnswer({ turns }: Situation): Suggestion[] {
  const last = turns.at(-1);
  if (last?.role !== 'assistant') return [];
  const words = last.content.toLowerCase();
  // Finds parts of words too: "A Letter" becomes "a letter" and matches, and so would "letters". A
  // match offers changes to the draft, anything else a checklist.
  if (!letterWords.some((word) => words.includes(word))) {
    return [
      {
        id: 'action-plan',
        label: translate('Convert to Action Checklist'),
        prompt: translate(
          'Convert the analysis above into an actionable checklist with owners and deadlines.',
        ),
      },
    ];
  }
  return [
    {
      id: 'refine-formal',
      label: translate('Add terms & settlement clause'),
      prompt: translate(
        'Please add a clear clause regarding deliverables, liability, and settlement timeline to the draft above.',
      ),
    },
    {
      id: 'make-concise',
      label: translate('Make concise & decisive'),
      prompt: translate('Rewrite the draft above into two concise, assertive paragraphs.'),
    },
  ];
}

/** What somebody may want to ask now, in the language of the app. */
export function suggestedAdvisorPrompts(situation: Situation, now = new Date()): Suggestion[] {
  // The order decides what survives the cut. The full list can reach eight, two from each of the
  // first three helpers and the two general ones, and then the general ones go.
  return [
    ...aboutCommitments(situation, now),
    ...aboutSource(situation),
    ...aboutLastAnswer(situation),
    partOfDay(now.getHours()),
    {
      id: 'formal-letter',
      label: translate('Draft Formal Business Memo'),
      prompt: translate(
        'Please draft a formal, polished executive memorandum regarding project deliverables and follow-up.',
      ),
    },
  ].slice(0, MOST);
}

/**
 * A function and not a constant, so that the texts are translated at each call, in the language of
 * that moment.
 */
export const boardPrompts = (): Suggestion[] => [
  {
    id: 'board-focus',
    label: translate('Prioritize my tasks'),
    prompt: translate('What board tasks should I focus on?'),
  },
  {
    id: 'board-overdue',
    label: translate('Find overdue tasks'),
    prompt: translate('Which of my board tasks are overdue?'),
  },
];
