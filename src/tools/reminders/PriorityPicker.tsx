/*
 * Shows the known priorities as a row of chips with one pressed, and gives other views the word
 * for a priority. The picker keeps no state: it marks the value that it is given and reports a
 * press to its owner, who must hand the new value back.
 */
import './reminders.css';
import { type ReminderPriority, reminderPriorities } from '@/contract/reminders';
import { text } from '@/i18n/text';
import { translate } from '@/i18n/translate';

/**
 * The type demands an entry for each priority of the contract. The words are translated in
 * priorityLabel at every call, not once when the module loads.
 */
const labels: Readonly<Record<ReminderPriority, string>> = {
  low: text('Low'),
  normal: text('Normal'),
  high: text('High'),
  urgent: text('Urgent'),
};

/** A priority that this version does not know counts as normal. */
export const priorityLabel = (priority: ReminderPriority) =>
  translate(labels[priority] ?? labels.normal);

interface PriorityPickerProps {
  value: ReminderPriority;
  onChange: (priority: ReminderPriority) => void;
  /** What is shown; the group may need a longer name. */
  title: string;
  /**
   * Without it, the title names the group as well.
   */
  label?: string;
}

export function PriorityPicker({ value, onChange, title, label = title }: PriorityPickerProps) {
  return (
    <fieldset className="form-field" aria-label={label}>
      <span className="form-label">{title}</span>
      <span className="reminder-choices">
        {reminderPriorities.map((priority) => (
          <button
            key={priority}
            type="button"
            className="chip"
            data-priority={priority}
            aria-pressed={priority === value}
            onClick={() => onChange(priority)}
          >
            <i className="reminder-dot" />
            {priorityLabel(priority)}
          </button>
        ))}
      </span>
    </fieldset>
  );
}
