/*
 * Shows a suggested reminder as a form that can be corrected before it is saved. The form is
 * filled from the intent once, when the component mounts, and every later change goes through
 * fill. NoticeReview gets the save call and the setter for its error. The time stays the text of a
 * date-time field throughout and is turned into a date only for the hint at the end.
 */
import { useState } from 'react';
import type { ReminderPriority } from '@/contract/reminders';
import { NoticeReview, NoticeSource } from '@/conversation/row/noticed/NoticeReview';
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
import { Notice } from '@/ui/controls/Notice';
import { FormField } from '@/ui/forms/FormField';
import { TextInput } from '@/ui/forms/TextInput';
import { writingDirection } from '@/ui/forms/writingDirection';
import { ClockIcon } from '@/ui/icons';

/**
 * The title is handed on as it was typed; trimming serves only to refuse a blank one.
 */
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
  /**
   * While this is false saving stays impossible, however complete the form is.
   */
  isReady: boolean;
  /** Gives why it was not saved, or null. */
  save: (reminder: ReviewedReminder) => Promise<string | null>;
}

/** Nothing is saved before somebody has looked at it. */
export function ReminderReview(props: ReminderReviewProps) {
  const { open, onClose, intent, text, isReady, save } = props;
  // Decided once at mount, so the warning neither appears while somebody is typing nor goes away
  // when a new time is picked.
  const [hasPassed] = useState(() => new Date(intent.dueAt) <= new Date());
  // A suggestion that has passed starts from an hour ahead instead: one due at 9:00 and opened at
  // 14:20 begins at about 15:20. A later change of intent does not overwrite what somebody has
  // typed.
  const [form, setForm] = useState<ReviewedReminder>(() => ({
    title: intent.title,
    time: toLocalDateTimeInput(hasPassed ? hoursFrom(new Date(), 1) : new Date(intent.dueAt)),
    priority: 'normal',
  }));
  const [error, setError] = useState('');
  // A new title or time clears the error of the last attempt, while a change of priority alone
  // leaves it standing.
  const fill = (fields: Partial<ReviewedReminder>) => {
    setForm({ ...form, ...fields });
    if (fields.priority === undefined) setError('');
  };

  // The epoch is passed instead of the present, so the hint does not depend on the time being
  // still ahead. Without a result the hint is left out.
  const chosen = futureTimeOf(form.time, new Date(0));
  // The quick times are given as functions, so that “In 15 minutes” can be counted from the press
  // and not from the last render. When the time has passed and was also unconfirmed, only the
  // warning about the passed time is shown.
  return (
    <NoticeReview
      open={open}
      onClose={onClose}
      title={translate('Review reminder')}
      description={translate('Check the details before saving this reminder.')}
      found={{ label: translate('Suggested from chat'), title: intent.title }}
      save={{
        label: translate('Save reminder'),
        busyLabel: translate('Saving…'),
        isPossible: isReady && form.title.trim() !== '' && form.time !== '',
      }}
      onSave={() => save(form)}
      error={error}
      onError={setError}
    >
      {() => (
        <>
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
            <NoticeSource caption={translate('From this message')} text={text} />
          )}
          {chosen && (
            <p className="notice-hint">
              {translate('Will remind you {0}', [formatDateTime(chosen)])}
            </p>
          )}
        </>
      )}
    </NoticeReview>
  );
}
