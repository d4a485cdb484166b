import { useMemo } from 'react';
import { translate, useLanguage } from '@/i18n/translate';
import { useCopyText } from '@/tools/markdown/useCopyText';
import { parseReminderIntent } from '@/tools/reminders/parser/parseReminderIntent';
import { CheckIcon, CopyIcon } from '@/ui/icons';
import { AdvisorDraftCard } from './DraftCard';
import { parseAdvisorActions, type ReminderProposal } from './parseAdvisorActions';
import { AdvisorReminderCard } from './ReminderCard';
import type { ReminderOrigin } from './saveProposedReminder';

const SURE = 0.7;

/** What the question itself asked to be reminded of. */
function asksForReminder(question: string, askedAt: number): ReminderProposal | null {
  // "Tomorrow" means the day after the question, however late somebody reads it again.
  const intent = parseReminderIntent(question, { now: new Date(askedAt) });
  if (intent === null || intent.confidence <= SURE) return null;
  return { title: intent.title, dueAt: intent.dueAt, priority: 'normal' };
}

interface AdvisorReplyEndProps {
  answer: string;
  /** Empty when none stands before the answer. */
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
    () => reminderAction ?? asksForReminder(question, askedAt),
    [reminderAction, question, askedAt],
  );
  return (
    <>
      {draftAction && <AdvisorDraftCard {...draftAction} />}
      {reminder && <AdvisorReminderCard origin={origin} proposal={reminder} />}
      <footer>
        <span>{translate('Osmire AI')}</span>
        <button type="button" className="advisor-link" onClick={() => copy(cleanContent)}>
          {isCopied ? <CheckIcon size={15} /> : <CopyIcon size={15} />}
          {translate(isCopied ? 'Copied' : 'Copy')}
        </button>
      </footer>
    </>
  );
}
