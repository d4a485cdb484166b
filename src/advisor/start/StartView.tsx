/*
 * Shows the greeting and the four question cards of an empty chat. The cards are constants in
 * English; each render translates what is seen, and a press translates the prompt and hands it to
 * `onAsk`. Easy mode keeps the same cards and prompts but leaves out the kicker, the introduction,
 * the tags, the descriptions and the start labels.
 */
import '@/ui/controls/aiTile.css';
import './start.css';
import { useMemo } from 'react';
import { useEasyModeStore } from '@/appearance/easyModeStore';
import { text } from '@/i18n/text';
import { translate, useLanguage } from '@/i18n/translate';
import { useAuthStore } from '@/session/authStore';
import {
  AiIcon,
  ChatIcon,
  CommitmentIcon,
  ComposeIcon,
  ForwardArrowIcon,
  type IconComponent,
  LayersIcon,
} from '@/ui/icons';

/**
 * The title doubles as the React key, so it has to differ from card to card. Being English, it
 * stays the same when the language changes.
 */
interface StartCard {
  Icon: IconComponent;
  /** All in English. */
  tag: string;
  title: string;
  description: string;
  /**
   * What is sent on a press. It is not shown on the card, so title and description have to tell
   * what will be asked.
   */
  prompt: string;
}

const cards: readonly StartCard[] = [
  {
    Icon: CommitmentIcon,
    tag: text('Deadlines'),
    title: text('Make a plan'),
    description: text('Review today’s key priorities, meetings, and deadlines.'),
    prompt: text('What are my top priorities, meetings, and deadlines for today?'),
  },
  {
    Icon: ComposeIcon,
    tag: text('Official Drafting'),
    title: text('Find the right words'),
    description: text('Draft formal correspondence or executive memos.'),
    prompt: text(
      'Please draft a formal business letter to follow up on the contract execution and next milestones.',
    ),
  },
  {
    Icon: LayersIcon,
    tag: text('Synthesis'),
    title: text('Bring it all together'),
    description: text('Extract key takeaways, agreements, and next steps.'),
    prompt: text(
      'Please summarize the key takeaways, agreements, and action items from this conversation.',
    ),
  },
  {
    Icon: ChatIcon,
    tag: text('Strategic Response'),
    title: text('Think through a reply'),
    description: text('Draft a thoughtful, diplomatic, and clear answer.'),
    prompt: text(
      'Help me draft a clear, diplomatic, and assertive response regarding the proposed project terms.',
    ),
  },
];

/**
 * Takes a local hour from 0 to 23. 5 to 11 is morning, 12 to 16 is afternoon, and the rest is
 * evening: 17 and 3 both give "Good evening".
 */
function greetingAt(hour: number): string {
  if (hour >= 5 && hour < 12) return translate('Good morning');
  return translate(hour >= 12 && hour < 17 ? 'Good afternoon' : 'Good evening');
}

/**
 * Calls its hooks before the early return for easy mode, since React needs them in the same order
 * at every render.
 */
function useHeading(isSimple: boolean): string {
  const language = useLanguage();
  // Missing while nobody is signed in. An empty name counts as missing too, and the heading then
  // greets without one.
  const name = useAuthStore(({ user }) => user?.displayName);
  // biome-ignore lint/correctness/useExhaustiveDependencies: it greets in the language of the app
  const greeting = useMemo(() => greetingAt(new Date().getHours()), [language]);
  if (isSimple) return translate('Ask Osmire AI');
  return name
    ? translate('{0}, {1}! What shall we accomplish?', [greeting, name])
    : translate('{0}! What shall we accomplish?', [greeting]);
}

interface StartViewProps {
  /**
   * Disables the cards while an answer is under way, so that a second question cannot be started
   * from here.
   */
  isBusy: boolean;
  onAsk: (prompt: string) => void;
}

/** Where a chat begins: a greeting, and questions that are asked with one press. */
export function StartView({ isBusy, onAsk }: StartViewProps) {
  const isSimple = useEasyModeStore(({ enabled }) => enabled);
  const heading = useHeading(isSimple);
  return (
    <section className="advisor-start">
      <span className="ai-tile advisor-sign" aria-hidden="true">
        <AiIcon size={30} />
      </span>
      {!isSimple && <p className="advisor-kicker">{translate('YOUR THINKING SPACE')}</p>}
      <h2 dir="auto">{heading}</h2>
      {!isSimple && (
        <p>
          {translate(
            'Bring a question, an idea, or a first draft. Let’s turn it into something useful.',
          )}
        </p>
      )}
      <div className="advisor-cards">
        {cards.map(({ Icon, tag, title, description, prompt }) => (
          <button
            key={title}
            type="button"
            disabled={isBusy}
            onClick={() => onAsk(translate(prompt))}
          >
            <span className="advisor-tile" aria-hidden="true">
              <Icon size={20} />
            </span>
            <span>
              {!isSimple && <small>{translate(tag)}</small>}
              <b>{translate(title)}</b>
              {!isSimple && <em>{translate(description)}</em>}
            </span>
            {!isSimple && (
              <i aria-hidden="true">
                {translate('Start')}
                <ForwardArrowIcon size={14} />
              </i>
            )}
          </button>
        ))}
      </div>
    </section>
  );
}
