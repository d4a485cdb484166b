import './reminders.css';
import { toLocalDateTimeInput } from './reminderDates';

interface QuickTimesProps {
  label: string;
  /** What a button says, and the time that it stands for when it is pressed. */
  times: readonly (readonly [string, () => Date])[];
  /** Gets the text of a date-time field. */
  onPick: (time: string) => void;
}

export function QuickTimes({ label, times, onPick }: QuickTimesProps) {
  return (
    <fieldset className="reminder-choices" aria-label={label}>
      {times.map(([name, time]) => (
        <button
          key={name}
          type="button"
          className="chip"
          onClick={() => onPick(toLocalDateTimeInput(time()))}
        >
          {name}
        </button>
      ))}
    </fieldset>
  );
}
