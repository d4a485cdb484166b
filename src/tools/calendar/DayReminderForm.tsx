/*
 * Takes a title and a time for one calendar day and saves them as a reminder. The title is held by
 * `useKeptWords`, while the time belongs to the caller and changes through `onTime`. On submit the
 * day and time are joined into one local date, checked against the clock, and sent as an ISO
 * string. The title is cleared and `onSaved` is called after a successful save; a failure leaves
 * both fields as they were and shows a message.
 */
import { type FormEvent, useState } from 'react';
import { translate } from '@/i18n/translate';
import { useKeptWords } from '@/messaging/drafts/keptWords';
import { failureText } from '@/tools/reminders/failureText';
import { useOperationIds } from '@/tools/reminders/operationIds';
import { createReminder } from '@/tools/reminders/reminderService';
import { Button } from '@/ui/controls/Button';
import { FormError } from '@/ui/forms/FormError';
import { FormField } from '@/ui/forms/FormField';
import { TextInput } from '@/ui/forms/TextInput';
import { writingDirection } from '@/ui/forms/writingDirection';

interface DayReminderFormProps {
  day: Date;
  time: string;
  onTime: (time: string) => void;
  onSaved: () => void;
}

/**
 * Builds a local date: "09:30" becomes hour 9, minute 30 of that day. An empty time splits into
 * one empty part, which gives hour 0 and no minute; the NaN default then makes the whole date
 * invalid.
 */
function dueOn(day: Date, time: string): Date {
  const [hour = Number.NaN, minute = Number.NaN] = time.split(':').map(Number);
  return new Date(day.getFullYear(), day.getMonth(), day.getDate(), hour, minute);
}

export function DayReminderForm({ day, time, onTime, onSaved }: DayReminderFormProps) {
  const operationIds = useOperationIds();
  const [title, setTitle] = useKeptWords('calendar reminder');
  const [isSaving, setSaving] = useState(false);
  const [error, setError] = useState('');

  async function addCalendarReminder(event: FormEvent) {
    event.preventDefault();
    const wanted = title.trim();
    if (isSaving || wanted === '') return;
    const due = dueOn(day, time);
    // Written as a negation because an invalid date compares false both ways. With `due <= new
    // Date()` an empty time would pass, and `toISOString` would throw a RangeError outside the
    // `try`.
    if (!(due > new Date())) {
      setError(translate('Choose a future date and time.'));
      return;
    }
    setSaving(true);
    setError('');
    const dueAt = due.toISOString();
    try {
      const operationId = operationIds.idFor(wanted, dueAt);
      await createReminder({ title: wanted, dueAt, operationId });
      // Reached only once `createReminder` has resolved, so a failed attempt does not report its
      // id as used up.
      operationIds.succeeded();
      setTitle('');
      onSaved();
    } catch (failure) {
      setError(failureText(failure, 'Could not save reminder.'));
    } finally {
      setSaving(false);
    }
  }

  return (
    <form className="day-form" noValidate onSubmit={addCalendarReminder}>
      <FormField label={translate('Reminder title')} required>
        <TextInput
          dir={writingDirection(title)}
          autoFocus
          maxLength={500}
          value={title}
          onChange={(event) => setTitle(event.target.value)}
        />
      </FormField>
      <FormField label={translate('Time')} required>
        <TextInput type="time" value={time} onChange={(event) => onTime(event.target.value)} />
      </FormField>
      <Button type="submit" disabled={isSaving || title.trim() === ''}>
        {translate(isSaving ? 'Saving…' : 'Confirm and save')}
      </Button>
      <FormError error={error} />
    </form>
  );
}
