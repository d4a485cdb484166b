/*
 * Shows a reminder and lets its owner complete, reopen, snooze or cancel it. The outer component
 * holds only the error and gives the inner card a key with the version, so a new version starts a
 * fresh card while the error survives. Every button that changes the reminder goes through one
 * function, which blocks further changes until the server has answered. Success closes the open
 * panel or question; failure leaves it open and says why.
 */
import './reminders.css';
import { type ReactNode, useState } from 'react';
import { Link } from 'react-router';
import { isApiError } from '@/api/errors';
import type { ReminderStatus } from '@/contract/reminders';
import { translate, useLanguage } from '@/i18n/translate';
import { Badge } from '@/ui/controls/Badge';
import { Spinner } from '@/ui/controls/Spinner';
import { CheckIcon } from '@/ui/icons';
import { isolateNumbers } from '@/ui/isolateNumbers';
import { toast } from '@/ui/overlays/toast';
import { failureText } from './failureText';
import { priorityLabel } from './PriorityPicker';
import { formatReminderDueDates, reminderRelativeLabel } from './reminderDates';
import { type Reminder, updateReminderStatus } from './reminderService';
import { SnoozePanel } from './SnoozePanel';

/** For a button in whose favour the pressed one goes: the keyboard stays where it was. */
const takeFocus = (button: HTMLButtonElement | null) => button?.focus();

/** One reminder with all that can be done to it. A change of the server closes what was open in it. */
export function ReminderCard({ reminder }: { reminder: Reminder }) {
  // Stays when the newer version comes that a change was refused for.
  const [error, setError] = useState('');
  // When version 2 becomes 3 the key changes, and React throws away the card with its busy flag
  // and its open panel. State that has to outlive a change of version belongs up here.
  return (
    <Card
      key={`${reminder.id} ${reminder.version}`}
      reminder={reminder}
      error={error}
      setError={setError}
    />
  );
}

interface CardProps {
  reminder: Reminder;
  /** Why the last change failed. */
  error: string;
  setError: (error: string) => void;
}

/** One change at a time. */
function useChanges({ reminder, setError }: CardProps, onDone: () => void) {
  const [isBusy, setBusy] = useState(false);
  async function change(status: ReminderStatus, dueAt?: Date) {
    // Covers callers whose button is not disabled yet.
    if (isBusy) return;
    setBusy(true);
    // The reason of an earlier failure must not stand beside the new attempt.
    setError('');
    try {
      // Only snoozing passes a time, which is sent in UTC; for the other changes it stays
      // undefined.
      await updateReminderStatus(reminder, status, dueAt?.toISOString());
      // Skipped when the update throws, so a time typed into the snooze panel is still there for
      // another try.
      onDone();
    } catch (failure) {
      const reason = failureText(failure, 'Could not update reminder.');
      // The newer version may stand in no list that this card is in.
      if (isApiError(failure) && failure.code === 'CONFLICT') toast.error(reason);
      else setError(reason);
    } finally {
      setBusy(false);
    }
  }
  return { isBusy, change };
}

function Card(props: CardProps) {
  const { reminder, error, setError } = props;
  useLanguage();
  // One value, so the snooze panel and the question can never be open together. "kept" looks like
  // null, but remembers that the question was answered with No, so that the Cancel button takes
  // the focus from the button that has just gone.
  const [open, setOpen] = useState<'snooze' | 'cancel' | 'kept' | null>(null);
  const { isBusy, change } = useChanges(props, () => setOpen(null));
  const { status, title, dialog_id: dialogId, message_id: messageId } = reminder;
  // A completed reminder can be reopened but not snoozed. A cancelled one can be neither toggled
  // nor cancelled again, but still be snoozed, which makes it postponed.
  const isCompleted = status === 'completed';
  const isCancelled = status === 'cancelled';
  // Judged by the due time alone. The article below therefore also rules out completed and
  // cancelled reminders, and turns false into undefined because React would write
  // data-overdue="false", which a selector for the bare attribute matches.
  const { isOverdue } = reminderRelativeLabel(reminder.due_at);

  // isNext moves the focus to the button. takeFocus is one fixed function, so React calls it when
  // it is attached and not at each rendering, which would pull the focus back again and again.
  // When the question appears, the focus goes to No, so pressing Enter twice on Cancel keeps the
  // reminder.
  const action = (
    label: string,
    press: () => void,
    more: { danger?: boolean; tip?: string; isNext?: boolean } = {},
  ) => (
    <button
      type="button"
      className={more.danger ? 'reminder-action text-danger' : 'reminder-action'}
      title={more.tip}
      ref={more.isNext ? takeFocus : undefined}
      disabled={isBusy}
      onClick={press}
    >
      {label}
    </button>
  );
  // Names what a press will do, while aria-pressed tells the present state.
  const toggleLabel = translate(isCompleted ? 'Reopen reminder' : 'Mark completed');

  return (
    <article
      className="reminder"
      aria-label={title}
      data-priority={reminder.priority}
      data-status={status}
      data-overdue={(isOverdue && !isCompleted && !isCancelled) || undefined}
    >
      <button
        type="button"
        className="reminder-toggle"
        aria-label={toggleLabel}
        title={toggleLabel}
        aria-pressed={isCompleted}
        disabled={isBusy || isCancelled}
        onClick={() => void change(isCompleted ? 'pending' : 'completed')}
      >
        <span>{isBusy ? <Spinner size={16} /> : isCompleted && <CheckIcon size={16} />}</span>
      </button>
      <div className="reminder-body">
        <h3>
          <bdi>{isolateNumbers(title)}</bdi>
        </h3>
        <Facts reminder={reminder} />
        <footer>
          {dialogId && messageId ? (
            <Link className="reminder-action" to={`/chat/${dialogId}?message=${messageId}`}>
              {translate('Jump to message')}
            </Link>
          ) : (
            <span className="reminder-personal">{translate('Personal reminder')}</span>
          )}
          <span className="reminder-actions">
            {open === 'cancel' ? (
              <>
                <span>{translate('Delete?')}</span>
                {action(translate('Yes'), () => void change('cancelled'), { danger: true })}
                {action(translate('No'), () => setOpen('kept'), { isNext: true })}
              </>
            ) : (
              <>
                {isCompleted
                  ? action(translate('Reopen'), () => void change('pending'))
                  : action(translate('Snooze'), () => setOpen(open === 'snooze' ? null : 'snooze'))}
                {!isCancelled &&
                  action(translate('Cancel'), () => setOpen('cancel'), {
                    tip: translate('Cancel reminder'),
                    isNext: open === 'kept',
                  })}
              </>
            )}
          </span>
        </footer>
        {open === 'snooze' && (
          <SnoozePanel
            isBusy={isBusy}
            onSnooze={(until) => void change('postponed', until)}
            onPastTime={() => setError(translate('Choose a future date and time.'))}
            onClose={() => setOpen(null)}
          />
        )}
        {error && (
          <p role="alert" className="reminder-error">
            {error}
          </p>
        )}
      </div>
    </article>
  );
}

/**
 * The line of facts below the title: a badge, the due date in two calendars, and the priority.
 * Each date has its own direction, so that neither is reordered by the language of the app.
 */
function Facts({ reminder }: { reminder: Reminder }): ReactNode {
  const { status, due_at: dueAt, timezone, priority } = reminder;
  const { gregorian, jalali, tz } = formatReminderDueDates(dueAt, timezone);
  const { label, isOverdue, isToday } = reminderRelativeLabel(dueAt);
  // Only a waiting reminder says how its due time relates to now. If it is both overdue and due
  // today, the danger tone wins. A completed one gets its own badge, a cancelled one none.
  const isWaiting = status !== 'completed' && status !== 'cancelled';
  return (
    <p className="reminder-facts">
      {isWaiting && (
        <Badge tone={isOverdue ? 'danger' : isToday ? 'warning' : 'neutral'}>{label}</Badge>
      )}
      {status === 'completed' && <Badge tone="success">{translate('Completed')}</Badge>}
      <span dir="ltr">
        {gregorian} <small>({tz})</small>
      </span>
      <span dir="rtl" lang="fa">
        {jalali}
      </span>
      <span className="reminder-priority">
        <i className="reminder-dot" />
        {priorityLabel(priority)}
      </span>
    </p>
  );
}
