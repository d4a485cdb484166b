import { useMemo } from 'react';
import { translate, useLanguage } from '@/i18n/translate';
import { useCopyText } from '@/tools/markdown/useCopyText';
import { parseReminderIntent } from '@/tools/reminders/parser/parseReminderIntent';
import { CheckIcon, CopyIcon } from '@/ui/icons';
import { AdvisorDraftCard } from './AdvisorDraftCard';
import { AdvisorReminderCard } from './AdvisorReminderCard';
import { withoutSources } from './linkSources';
import { parseAdvisorActions, type ReminderProposal } from './parseAdvisorActions';
import type { ReminderOrigin } from './saveProposedReminder';

const SURE = 0.7;

/** The reminder that belongs to an answer: what it proposes, or what the question itself asked to be reminded of. */
function reminderFor(
  proposed: ReminderProposal | null,
  question: string,
  askedAt: number,
): ReminderProposal | null {
  // "Tomorrow" means the day after the question, however late somebody reads it again.
  const intent = parseReminderIntent(question, { now: new Date(askedAt) });
  if (intent === null || intent.confidence <= SURE) return proposed;
  const { title, dueAt, needsTimeConfirmation } = intent;
  if (proposed === null) return { title, dueAt, priority: 'normal' };
  // Numbers do not leave the device: whoever answers cannot know the hour that was asked for.
  return needsTimeConfirmation ? proposed : { ...proposed, dueAt };
}

interface AdvisorReplyEndProps {
  answer: string;
  /** As its person wrote it; empty when they wrote none. */
  question: string;
  /** In milliseconds. */
  askedAt: number;
  origin: ReminderOrigin;
}

/** What stands under a finished answer: its proposals, and how to take it along. */
export function AdvisorReplyEnd({ answer, question, askedAt, origin }: AdvisorReplyEndProps) {
  useLanguage();
  const { isCopied, copy } = useCopyText('Copied', 'Could not copy');
  const { cleanContent, reminderAction, draftAction } = useMemo(
    () => parseAdvisorActions(answer),
    [answer],
  );
  const reminder = useMemo(
    () => reminderFor(reminderAction, question, askedAt),
    [reminderAction, question, askedAt],
  );
  return (
    <>
      {draftAction && <AdvisorDraftCard {...draftAction} />}
      {reminder && <AdvisorReminderCard origin={origin} proposal={reminder} />}
      <footer>
        <span>{translate('Osmire AI')}</span>
        <button
          type="button"
          className="advisor-link"
          onClick={() => copy(withoutSources(cleanContent))}
        >
          {isCopied ? <CheckIcon size={15} /> : <CopyIcon size={15} />}
          {translate(isCopied ? 'Copied' : 'Copy')}
        </button>
      </footer>
    </>
  );
}
