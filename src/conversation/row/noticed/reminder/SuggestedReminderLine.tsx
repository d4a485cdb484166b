/*
 * Offers a reminder that was found in a message but is not saved yet. What the button does depends
 * on the reading of saved reminders: it waits while that runs, retries it after a failure, and
 * opens the review once it is ready and the message is sent. The clock from `useMinute` lets a
 * suggested time turn into a request for review while the line is on the screen.
 */
import type { ReactNode } from 'react';
import { NoticeDetails } from '@/conversation/row/noticed/NoticeDetails';
import { formatDateTime } from '@/i18n/dates';
import { translate } from '@/i18n/translate';
import type { ReminderIntent } from '@/tools/reminders/parser/parseReminderIntent';
import { Spinner } from '@/ui/controls/Spinner';
import { BellIcon } from '@/ui/icons';
import { useMinute } from './useMinute';

interface SuggestedReminderLineProps {
  intent: ReminderIntent;
  /** Whether it is known by now what has been saved for this message. */
  reminders: 'loading' | 'failed' | 'ready';
  /**
   * Until this is true the review stays disabled, since a reminder is saved under the id of its
   * message.
   */
  isSent: boolean;
  onReview: () => void;
  onRetry: () => void;
  more: ReactNode;
}

/** All that it has to say stands in its two rows: a third one would push the messages away. */
export function SuggestedReminderLine(props: SuggestedReminderLineProps) {
  const { intent, reminders, isSent, onReview, onRetry, more } = props;
  const now = useMinute();
  const due = new Date(intent.dueAt);
  // A time equal to now has passed, too. The line then asks for a review instead of showing a time
  // that can no longer be saved.
  const hasPassed = due <= now;
  const when = hasPassed
    ? translate('Time needs review')
    : formatDateTime(due) + (intent.needsTimeConfirmation ? ` · ${translate('Confirm time')}` : '');
  const hasFailed = reminders === 'failed';
  // A failure comes before an unsent message, as it is the one that can be retried. While loading,
  // the note stays null for a sent message, so time and title can already be read.
  const note = hasFailed
    ? translate('Reminders unavailable')
    : isSent
      ? null
      : translate('Waiting for message to send…');
  return (
    <div className="notice-line" data-checking={reminders === 'loading' || undefined}>
      <BellIcon size={18} />
      <div className="notice-text">
        <b>{translate('Suggested reminder')}</b>
        {note === null ? (
          <NoticeDetails when={when} title={intent.title} />
        ) : (
          <span role="status">{note}</span>
        )}
      </div>
      {hasFailed ? (
        <button type="button" className="notice-do" onClick={onRetry}>
          {translate('Retry')}
        </button>
      ) : (
        <button
          type="button"
          className="notice-do"
          disabled={reminders !== 'ready' || !isSent}
          onClick={onReview}
        >
          {reminders === 'loading' ? (
            <Spinner size={16} label={translate('Checking reminders…')} />
          ) : (
            <>
              <span className="sr-only">{translate('Create reminder')} </span>
              {translate('Review')}
            </>
          )}
        </button>
      )}
      {more}
    </div>
  );
}
