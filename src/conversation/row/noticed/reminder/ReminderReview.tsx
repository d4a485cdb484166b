import '@/conversation/row/noticed/noticed.css';
import { type FormEvent, useId, useState } from 'react';
import type { ReminderPriority } from '@/contract/reminders';
import { formatDateTime } from '@/i18n/dates';
import { translate } from '@/i18n/translate';
import { PriorityPicker } from '@/tools/reminders/PriorityPicker';
import type { ReminderIntent } from '@/tools/reminders/parser/parseReminderIntent';
import { QuickTimes } from '@/tools/reminders/QuickTimes';
import {
  futureTimeOf,
  hoursFrom,
  toLocalDateTimeInput,
  tomorrowAtNine,
} from '@/tools/reminders/reminderDates';
import { Button } from '@/ui/controls/Button';
import { Notice } from '@/ui/controls/Notice';
import { FormField } from '@/ui/forms/FormField';
import { TextInput } from '@/ui/forms/TextInput';
import { writingDirection } from '@/ui/forms/writingDirection';
import { ClockIcon } from '@/ui/icons';
import { Modal } from '@/ui/overlays/Modal';

export interface ReviewedReminder {
  title: string;
  /** The text of a date-time field. */
  time: string;
  priority: ReminderPriority;
}

interface ReminderReviewProps {
  open: boolean;
  onClose: () => void;
  intent: ReminderIntent;
  text: string;
  isReady: boolean;
  /** Gives why it was not saved, or null. */
  save: (reminder: ReviewedReminder) => Promise<string | null>;
}

/** Nothing is saved before somebody has looked at it. */
export function ReminderReview(props: ReminderReviewProps) {
  const { open, onClose, intent, text, isReady, save } = props;
  const formId = useId();
  const [hasPassed] = useState(() => new Date(intent.dueAt) <= new Date());
  const [form, setForm] = useState<ReviewedReminder>(() => ({
    title: intent.title,
    time: toLocalDateTimeInput(hasPassed ? hoursFrom(new Date(), 1) : new Date(intent.dueAt)),
    priority: 'normal',
  }));
  const [isSaving, setSaving] = useState(false);
  const [error, setError] = useState('');
  const fill = (fields: Partial<ReviewedReminder>) => {
    setForm({ ...form, ...fields });
    if (fields.priority === undefined) setError('');
  };

  async function submit(event: FormEvent) {
    event.preventDefault();
    if (isSaving) return;
    setSaving(true);
    setError('');
    const failure = await save(form);
    setSaving(false);
    if (failure === null) onClose();
    else setError(failure);
  }

  const chosen = futureTimeOf(form.time, new Date(0));
  return (
    <Modal
      open={open}
      onClose={onClose}
      size="lg"
      dismissable={!isSaving}
      title={translate('Review reminder')}
      description={translate('Check the details before saving this reminder.')}
      footer={
        <>
          <Button variant="ghost" disabled={isSaving} onClick={onClose}>
            {translate('Cancel')}
          </Button>
          <Button
            type="submit"
            form={formId}
            disabled={isSaving || !isReady || form.title.trim() === '' || form.time === ''}
          >
            {translate(isSaving ? 'Saving…' : 'Save reminder')}
          </Button>
        </>
      }
    >
      <form id={formId} className="notice-review" noValidate onSubmit={submit}>
        <p className="notice-found">
          <small>{translate('Suggested from chat')}</small>
          <bdi>{intent.title}</bdi>
        </p>
        <FormField label={translate('Reminder title')}>
          <TextInput
            dir={writingDirection(form.title)}
            autoFocus
            maxLength={500}
            value={form.title}
            onChange={(event) => fill({ title: event.target.value })}
          />
        </FormField>
        <FormField label={translate('Due date & time')}>
          <TextInput
            type="datetime-local"
            aria-label={translate('Reminder date and time')}
            value={form.time}
            onChange={(event) => fill({ time: event.target.value })}
          />
        </FormField>
        <QuickTimes
          label={translate('Quick times')}
          times={[
            [translate('In 15 minutes'), () => hoursFrom(new Date(), 0.25)],
            [translate('+2 Hours'), () => hoursFrom(new Date(), 2)],
            [translate('Tomorrow 9 AM'), () => tomorrowAtNine()],
          ]}
          onPick={(time) => fill({ time })}
        />
        {(hasPassed || intent.needsTimeConfirmation) && (
          <Notice tone="warning" icon={<ClockIcon />}>
            {hasPassed
              ? translate('The suggested time has passed. Choose a new time for this reminder.')
              : translate(
                  "Exact time wasn't specified in the message. Please confirm date and time.",
                )}
          </Notice>
        )}
        <PriorityPicker
          title={translate('Priority')}
          label={translate('Reminder priority')}
          value={form.priority}
          onChange={(priority) => fill({ priority })}
        />
        {/* A short message is its own title, which stands above already. */}
        {text.trim() !== intent.title && (
          <figure className="notice-source">
            <figcaption>{translate('From this message')}</figcaption>
            <blockquote dir="auto">{text}</blockquote>
          </figure>
        )}
        {chosen && (
          <p className="notice-hint">
            {translate('Will remind you {0}', [formatDateTime(chosen)])}
          </p>
        )}
        {error && (
          <p role="alert" className="text-danger">
            {error}
          </p>
        )}
      </form>
    </Modal>
  );
}
