/*
 * Lets a person look over, edit and save a reminder that an answer proposes. The proposal fills a
 * local form once; the summary, the editor and `save` all work on that form, whose time is kept as
 * the local text a date input uses. Saving turns that text into a UTC time and passes it on
 * together with the origin. Whether the card counts as saved comes from its own success or from a
 * matching entry in the reminder list, and then both editing and saving are closed.
 */
import './proposals.css';
import { useId, useState } from 'react';
import { formatClockTime, formatFullDate } from '@/i18n/dates';
import { getLanguage, translate, useLanguage } from '@/i18n/translate';
import { dateFormatter } from '@/lib/dateFormatter';
import { failureText } from '@/tools/reminders/failureText';
import { useOperationIds } from '@/tools/reminders/operationIds';
import { PriorityPicker, priorityLabel } from '@/tools/reminders/PriorityPicker';
import { QuickTimes } from '@/tools/reminders/QuickTimes';
import { futureTimeOf, hoursFrom, toLocalDateTimeInput } from '@/tools/reminders/reminderDates';
import { useReminders } from '@/tools/reminders/reminderService';
import { Badge } from '@/ui/controls/Badge';
import { Button } from '@/ui/controls/Button';
import { DateInput } from '@/ui/forms/DateInput';
import { FormField } from '@/ui/forms/FormField';
import { TextInput } from '@/ui/forms/TextInput';
import { writingDirection } from '@/ui/forms/writingDirection';
import { BellIcon, CheckIcon, ClockIcon } from '@/ui/icons';
import { isolateNumbers } from '@/ui/isolateNumbers';
import type { ReminderProposal } from './parseAdvisorActions';
import { type ReminderOrigin, saveProposedReminder } from './saveProposedReminder';

/**
 * The proposed date comes out of an answer and may be unreadable. The form then starts at one hour
 * from now, as an invalid date could not be shown in the input.
 */
function proposedTime(dueAt: string): string {
  const due = new Date(dueAt);
  return toLocalDateTimeInput(Number.isNaN(due.getTime()) ? hoursFrom(new Date(), 1) : due);
}

/**
 * Expects the form's local text. Without a zone, a text with date and time is read as local time,
 * so the hour shown is the hour in the input. What cannot be read is returned as it stands,
 * because formatting an invalid date would throw.
 */
function formatDue(time: string): string {
  const due = new Date(time);
  if (Number.isNaN(due.getTime())) return time;
  return getLanguage() === 'fa'
    ? `${formatFullDate(due)}، ${formatClockTime(due)}`
    : dateFormatter('en-US', {
        weekday: 'short',
        month: 'short',
        day: 'numeric',
        hour: 'numeric',
        minute: '2-digit',
      }).format(due);
}

interface AdvisorReminderCardProps {
  origin: ReminderOrigin;
  proposal: ReminderProposal;
}

/** A reminder that an answer proposes. Nothing is saved before its button is pressed. */
export function AdvisorReminderCard({ origin, proposal }: AdvisorReminderCardProps) {
  useLanguage();
  const operationIds = useOperationIds();
  // The initial function runs only when the card is mounted. Later renders therefore keep what was
  // edited, and a changed `proposal` on the same card does not replace it.
  const [form, setForm] = useState(() => ({
    title: proposal.title,
    time: proposedTime(proposal.dueAt),
    priority: proposal.priority,
  }));
  const [isEditing, setEditing] = useState(false);
  const [isSaving, setSaving] = useState(false);
  const [wasSaved, setWasSaved] = useState(false);
  const [error, setError] = useState('');
  const editorId = useId();
  const { title, time, priority } = form;
  // Merges into the latest form, so that setting one field keeps the other two.
  const fill = (fields: Partial<typeof form>) => setForm((now) => ({ ...now, ...fields }));

  // The card forgets what it did when the view changes, and would make a second one.
  const { data: reminders = [] } = useReminders(true);
  // `wasSaved` covers the time until the list contains the new reminder; the list covers a card
  // that was mounted anew. Both sides of the comparison are brought to the same form: the title is
  // trimmed as in `save`, and `due_at` becomes local input text. A reminder with the same title
  // and time thus counts as saved even if it was made elsewhere.
  const isSaved =
    wasSaved ||
    reminders.some(
      (reminder) =>
        reminder.title === title.trim() && toLocalDateTimeInput(new Date(reminder.due_at)) === time,
    );

  async function save() {
    const words = title.trim();
    // The button is disabled on some of these conditions already, but a save must not start twice
    // or without a title, however it is called.
    if (isSaving || isSaved || words === '') return;
    // Checked when the button is pressed and not when the card is drawn: a time that was still
    // ahead then may have passed since.
    const due = futureTimeOf(time);
    if (due === null) return setError(translate('Choose a valid future date and time'));
    setSaving(true);
    setError('');
    // The local time becomes UTC here: 09:30 on a clock two hours ahead of UTC is stored as
    // 07:30Z.
    const dueAt = due.toISOString();
    // Asked for with the very values that are saved, trimmed title included. `succeeded` is called
    // only once the save has gone through, so after a failure `operationIds` has not been told
    // that this operation is over.
    const operationId = operationIds.idFor(words, dueAt, priority);
    try {
      await saveProposedReminder(origin, { title: words, dueAt, priority, operationId });
      operationIds.succeeded();
      setWasSaved(true);
      // The button that closes the editor is not drawn once the card is saved, so the editor has
      // to be closed from here.
      setEditing(false);
    } catch (failure) {
      setError(failureText(failure, 'Failed to create reminder'));
    } finally {
      // Frees the button after a failure as well; the form keeps its values for another try.
      setSaving(false);
    }
  }

  return (
    <section className="advisor-proposal">
      <header>
        <span className="advisor-tile" aria-hidden="true">
          {isSaved ? <CheckIcon size={20} /> : <BellIcon size={20} />}
        </span>
        <div>
          <h2>
            {translate(isSaved ? 'Added to Calendar & Reminders' : 'Calendar & Reminder Proposal')}
          </h2>
          <small>
            {translate(
              isSaved
                ? 'You will receive a notification when this task is due'
                : 'Osmire AI prepared this task based on your conversation',
            )}
          </small>
        </div>
        {!isSaved && (
          <button
            type="button"
            className="advisor-link"
            aria-expanded={isEditing}
            aria-controls={editorId}
            disabled={isSaving}
            onClick={() => setEditing(!isEditing)}
          >
            {translate(isEditing ? 'Done' : 'Edit')}
          </button>
        )}
      </header>
      <div id={editorId} className={isEditing ? 'advisor-edit' : 'advisor-due'}>
        {isEditing ? (
          <>
            <FormField label={translate('Reminder Title')}>
              <TextInput
                dir={writingDirection(title)}
                maxLength={500}
                value={title}
                onChange={({ target }) => fill({ title: target.value })}
              />
            </FormField>
            <FormField label={translate('Due Date & Time')}>
              <DateInput
                type="datetime-local"
                value={time}
                onChange={({ target }) => fill({ time: target.value })}
              />
            </FormField>
            <QuickTimes
              label={translate('Quick times')}
              times={[
                [translate('+2h'), () => hoursFrom(new Date(), 2)],
                [translate('+24h'), () => hoursFrom(new Date(), 24)],
              ]}
              onPick={(next) => fill({ time: next })}
            />
            <PriorityPicker
              title={translate('Priority')}
              value={priority}
              onChange={(next) => fill({ priority: next })}
            />
          </>
        ) : (
          <>
            <div>
              <b dir="auto">{isolateNumbers(title)}</b>
              <small>
                <ClockIcon size={14} />
                <time dateTime={time}>{formatDue(time)}</time>
                <Badge>{priorityLabel(priority)}</Badge>
              </small>
            </div>
            {isSaved ? (
              <Badge tone="success">{translate('Saved ✓')}</Badge>
            ) : (
              <Button disabled={isSaving || title.trim() === ''} onClick={save}>
                {translate(isSaving ? 'Saving...' : 'Add to Reminders & Calendar')}
              </Button>
            )}
          </>
        )}
      </div>
      {error && (
        <p role="alert" className="text-danger">
          {error}
        </p>
      )}
    </section>
  );
}
