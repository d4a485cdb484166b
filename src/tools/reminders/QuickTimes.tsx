import './reminders.css';
import { toLocalDateTimeInput } from './reminderDates';

interface QuickTimesProps {
  label: string;
  /** Shows the label, too. */
  isTitled?: boolean;
  /** What a button says, and the time that it stands for when it is pressed. */
  times: readonly (readonly [string, () => Date])[];
  /** Gets the text of a date-time field. */
  onPick: (time: string) => void;
}

export function QuickTimes({ label, isTitled = false, times, onPick }: QuickTimesProps) {
  return (
    <fieldset className="reminder-choices" aria-label={label}>
      {isTitled && <span className="form-label">{label}</span>}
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
