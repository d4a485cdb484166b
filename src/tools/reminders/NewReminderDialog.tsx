/*
 * Asks for a title, a time and a priority and creates a reminder from them. All fields and the
 * error sit in one form state, which the quick times and the priority picker change through the
 * same helper as typing does. Each opening starts with a fresh form. Submitting checks the title,
 * then the time, then saves; only a save that succeeds closes the dialog, while a failure leaves
 * the input in place with its reason below.
 */
import { type FormEvent, useId, useState } from 'react';
import type { ReminderPriority } from '@/contract/reminders';
import { translate } from '@/i18n/translate';
import { Button } from '@/ui/controls/Button';
import { DateInput } from '@/ui/forms/DateInput';
import { FormError } from '@/ui/forms/FormError';
import { FormField } from '@/ui/forms/FormField';
import { TextArea } from '@/ui/forms/TextArea';
import { writingDirection } from '@/ui/forms/writingDirection';
import { Modal } from '@/ui/overlays/Modal';
import { failureText } from './failureText';
import { useOperationIds } from './operationIds';
import { PriorityPicker } from './PriorityPicker';
import { QuickTimes } from './QuickTimes';
import {
  futureTimeOf,
  hoursFrom,
  nextFridayAtTen,
  toLocalDateTimeInput,
  tomorrowAtNine,
} from './reminderDates';
import { createReminder } from './reminderService';

/** Both languages at once, whatever the app speaks. */
const TITLE_EXAMPLE = 'e.g. پیگیری قرارداد با سارا or Follow up on project deliverable';

/**
 * A function, not a constant, so that the suggested time is counted from the moment of opening: at
 * 14:20 it is an hour on, not an hour after the app was loaded.
 */
const emptyForm = () => ({
  title: '',
  time: toLocalDateTimeInput(hoursFrom(new Date(), 1)),
  priority: 'normal' as ReminderPriority,
  error: '',
});

interface NewReminderDialogProps {
  open: boolean;
  onClose: () => void;
}

/** A reminder that no message asked for. */
export function NewReminderDialog({ open, onClose }: NewReminderDialogProps) {
  const formId = useId();
  const operationIds = useOperationIds();
  const [wasOpen, setWasOpen] = useState(false);
  const [form, setForm] = useState(emptyForm);
  const [isSaving, setSaving] = useState(false);
  // Merges into the latest state, not the one of this render, so that calls shortly after each
  // other, or after an await, do not undo other fields.
  const fill = (fields: Partial<typeof form>) => setForm((before) => ({ ...before, ...fields }));
  // Runs during rendering, so the old input is never painted when the dialog opens again. Storing
  // the new value first ends the repetition: on the next pass both are equal. Closing changes only
  // the memory of it; the form is emptied at the next opening.
  if (open !== wasOpen) {
    setWasOpen(open);
    if (open) setForm(emptyForm());
  }

  async function submitNewReminder(event: FormEvent) {
    event.preventDefault();
    // Enter in the title asks the form itself to submit, which works even while the save button is
    // disabled. Without this check it could send a second request.
    if (isSaving) return;
    const title = form.title.trim();
    // The form has noValidate, so the browser checks nothing and both conditions are checked here.
    // A title of spaces is trimmed to nothing and refused; null stands for a time that cannot be
    // used.
    const due = futureTimeOf(form.time);
    if (title === '') return fill({ error: translate('Please enter a title for the reminder.') });
    if (due === null) return fill({ error: translate('Please pick a future date and time.') });
    setSaving(true);
    fill({ error: '' });
    const { priority } = form;
    const dueAt = due.toISOString();
    // Made from exactly the values that are sent. It is reported as succeeded only once the
    // request has resolved; a failed attempt skips that step.
    const operationId = operationIds.idFor(title, dueAt, priority);
    try {
      await createReminder({ title, dueAt, priority, operationId });
      operationIds.succeeded();
      onClose();
    } catch (failure) {
      fill({ error: failureText(failure, 'Could not create reminder.') });
    } finally {
      // Needed after a failure, too: while saving, the dialog cannot be dismissed and both footer
      // buttons are disabled.
      setSaving(false);
    }
  }

  return (
    <Modal
      open={open}
      onClose={onClose}
      dismissable={!isSaving}
      title={translate('New reminder')}
      description={translate('Give your next step a time and a place.')}
      footer={
        <>
          <Button variant="ghost" disabled={isSaving} onClick={onClose}>
            {translate('Cancel')}
          </Button>
          <Button type="submit" form={formId} disabled={isSaving}>
            {translate(isSaving ? 'Saving sealed reminder...' : 'Save Reminder')}
          </Button>
        </>
      }
    >
      <form id={formId} className="reminder-form" noValidate onSubmit={submitNewReminder}>
        <FormField label={translate('Title / Task Description')} required>
          {/* One line would cut the examples off. */}
          <TextArea
            aria-label={translate('Reminder title')}
            dir={writingDirection(form.title)}
            autoFocus
            rows={2}
            maxLength={500}
            placeholder={TITLE_EXAMPLE}
            value={form.title}
            onChange={(event) => fill({ title: event.target.value.replace(/\s*\n\s*/g, ' ') })}
            onKeyDown={(event) => {
              // Enter would begin a new line in a text area; here it submits. requestSubmit fires
              // the submit event, so the handler above runs. Pasted line breaks are turned into
              // single spaces by onChange.
              if (event.key !== 'Enter') return;
              event.preventDefault();
              event.currentTarget.form?.requestSubmit();
            }}
          />
        </FormField>
        <FormField label={translate('Due Date & Time')} required>
          <DateInput
            type="datetime-local"
            aria-label={translate('Due date and time')}
            value={form.time}
            onChange={(event) => fill({ time: event.target.value })}
          />
        </FormField>
        <QuickTimes
          label={translate('Quick shortcuts:')}
          isTitled
          times={[
            [translate('+1 Hour'), () => hoursFrom(new Date(), 1)],
            [translate('+3 Hours'), () => hoursFrom(new Date(), 3)],
            [translate('Tomorrow 9 AM'), () => tomorrowAtNine()],
            [translate('This Weekend'), () => nextFridayAtTen()],
          ]}
          onPick={(time) => fill({ time })}
        />
        <PriorityPicker
          title={translate('Priority Level')}
          value={form.priority}
          onChange={(priority) => fill({ priority })}
        />
        <FormError className="reminder-error" error={form.error} />
      </form>
    </Modal>
  );
}
