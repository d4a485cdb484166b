/*
 * Shows the reminder that belongs to a message, with its state, its due time and the actions still
 * open to it. The title is opened asynchronously and kept in local state, while everything else is
 * derived from the record on each render. The line saves nothing itself: its buttons hand the
 * wanted status to the parent, which returns with a changed record and turns `isBusy` on and off.
 */
import { useEffect, useState } from 'react';
import { Link } from 'react-router';
import type { ReminderRecord, ReminderStatus } from '@/contract/reminders';
import { NoticeDetails } from '@/conversation/row/noticed/NoticeDetails';
import { formatDateTime } from '@/i18n/dates';
import { translate } from '@/i18n/translate';
import { priorityLabel } from '@/tools/reminders/PriorityPicker';
import { hoursFrom } from '@/tools/reminders/reminderDates';
import { openReminderTitle } from '@/tools/reminders/reminderTitles';
import { Badge } from '@/ui/controls/Badge';
import { IconButton } from '@/ui/controls/IconButton';
import { Spinner } from '@/ui/controls/Spinner';
import { BellIcon, CheckIcon, ClockIcon, ListIcon } from '@/ui/icons';
import { useMinute } from './useMinute';

/** The title that was saved, which need not be what the message says. */
function useSavedTitle(reminder: ReminderRecord): string {
  // Stays empty until the title has been opened, so the line is drawn at once and its title
  // follows.
  const [title, setTitle] = useState('');
  useEffect(() => {
    // Belongs to one run of the effect: if the record changes or the line goes while a title is
    // being opened, the late answer is dropped and cannot replace the newer title.
    let isGone = false;
    void openReminderTitle(reminder).then((opened) => {
      if (!isGone) setTitle(opened.title);
    });
    return () => {
      isGone = true;
    };
  }, [reminder]);
  return title;
}

interface SavedReminderLineProps {
  reminder: ReminderRecord;
  isBusy: boolean;
  /**
   * `dueAt` comes only with a snooze, which adds an hour to the later of the due time and now. Due
   * at 14:00 and snoozed at 13:30 gives 15:00; snoozed at 16:20 it gives 17:20, so that it never
   * lands in the past.
   */
  onChange: (status: ReminderStatus, dueAt?: Date) => void;
}

export function SavedReminderLine({ reminder, isBusy, onChange }: SavedReminderLineProps) {
  // Redraws the line each minute, which lets the overdue badge appear without any change to the
  // record.
  const now = useMinute();
  const title = useSavedTitle(reminder);
  const { status, priority, due_at: dueAt } = reminder;
  const due = new Date(dueAt);
  const isCompleted = status === 'completed';
  return (
    <div className="notice-line">
      <BellIcon size={18} />
      <div className="notice-text">
        <b>
          <span role="status">{translate(isCompleted ? 'Completed' : 'Reminder set')}</span>
          {priority !== 'normal' && <Badge>{priorityLabel(priority)}</Badge>}
          {status === 'postponed' && <Badge>{translate('Snoozed')}</Badge>}
          {!isCompleted && due <= now && <Badge tone="warning">{translate('Overdue')}</Badge>}
        </b>
        <NoticeDetails when={formatDateTime(due)} title={title} />
      </div>
      {isBusy && <Spinner size={16} label={translate('Saving')} />}
      {!isCompleted && (
        <>
          <IconButton
            size="sm"
            label={translate('Mark completed')}
            disabled={isBusy}
            onClick={() => onChange('completed')}
          >
            <CheckIcon />
          </IconButton>
          <IconButton
            size="sm"
            label={translate('Snooze +1 hour')}
            disabled={isBusy}
            onClick={() => onChange('postponed', hoursFrom(due > new Date() ? due : new Date(), 1))}
          >
            <ClockIcon />
          </IconButton>
        </>
      )}
      <Link
        to="/chat?reminders=1"
        className="icon-button icon-button-ghost icon-button-sm"
        aria-label={translate('View reminders')}
        title={translate('View reminders')}
      >
        <ListIcon />
      </Link>
    </div>
  );
}
