import { useId } from 'react';
import { formatDate, formatDateTime } from '@/i18n/dates';
import { useLanguage } from '@/i18n/translate';
import { TextInput, type TextInputProps } from './TextInput';

interface DateInputProps extends TextInputProps {
  type: 'date' | 'datetime-local';
  value: string;
}

/** Noon, since midnight is not there on each day of each zone. */
const chosenDate = (type: DateInputProps['type'], value: string) =>
  type === 'date' ? formatDate(`${value}T12:00`) : formatDateTime(value);

/** The browser's own field knows the Gregorian calendar alone: in Persian, the chosen day stands below in its own. */
export function DateInput(props: DateInputProps) {
  const { type, value, 'aria-describedby': details } = props;
  const id = useId();
  // While a year is typed, the field has it from its first digit on.
  const isShown = useLanguage() === 'fa' && value >= '1000';
  return (
    <span className="date-field">
      <TextInput {...props} aria-describedby={isShown ? `${id} ${details ?? ''}` : details} />
      {isShown && (
        <span id={id} aria-live="polite" className="form-detail">
          {chosenDate(type, value)}
        </span>
      )}
    </span>
  );
}
