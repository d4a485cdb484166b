/*
 * Offers new times for a reminder, as chips or in a field, and hands the chosen one to its owner.
 * It changes nothing itself: the owner saves, shows errors and closes the panel. A chip reports
 * its time at once, while a typed time is checked first and reported either as a date or as past.
 */
import { type FormEvent, useState } from 'react';
import { translate } from '@/i18n/translate';
import { Button } from '@/ui/controls/Button';
import { IconButton } from '@/ui/controls/IconButton';
import { DateInput } from '@/ui/forms/DateInput';
import { XIcon } from '@/ui/icons';
import { futureTimeOf, hoursFrom, tomorrowAtNine } from './reminderDates';

interface SnoozePanelProps {
  isBusy: boolean;
  onSnooze: (until: Date) => void;
  onPastTime: () => void;
  onClose: () => void;
}

export function SnoozePanel({ isBusy, onSnooze, onPastTime, onClose }: SnoozePanelProps) {
  const [time, setTime] = useState('');
  // Functions, so that the time is counted from the press and not from the opening of the panel.
  // Next week is 168 hours, which is 7 × 24.
  const quickTimes: readonly (readonly [string, () => Date])[] = [
    [translate('+1 Hour'), () => hoursFrom(new Date(), 1)],
    [translate('+3 Hours'), () => hoursFrom(new Date(), 3)],
    [translate('Tomorrow 9am'), () => tomorrowAtNine()],
    [translate('Next Week'), () => hoursFrom(new Date(), 168)],
  ];
  // The typed time stays in the field when it is refused, so it can be corrected. An empty field
  // does not get this far by the button, which is disabled then.
  function submit(event: FormEvent) {
    event.preventDefault();
    const until = futureTimeOf(time);
    if (until === null) onPastTime();
    else onSnooze(until);
  }
  return (
    <form className="reminder-snooze" onSubmit={submit}>
      <header>
        <b>{translate('Reschedule reminder')}</b>
        <IconButton label={translate('Close')} size="sm" onClick={onClose}>
          <XIcon />
        </IconButton>
      </header>
      <div className="reminder-choices">
        {quickTimes.map(([name, until]) => (
          <button
            key={name}
            type="button"
            className="chip"
            disabled={isBusy}
            onClick={() => onSnooze(until())}
          >
            {name}
          </button>
        ))}
      </div>
      <div className="reminder-until">
        <DateInput
          type="datetime-local"
          aria-label={translate('Postpone until')}
          value={time}
          onChange={(event) => setTime(event.target.value)}
        />
        <Button type="submit" variant="subtle" disabled={isBusy || time === ''}>
          {translate('Save new time')}
        </Button>
      </div>
    </form>
  );
}
