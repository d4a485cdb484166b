/*
 * Shows a month with a count on its days, and below it the reminders and saved entries of the
 * chosen day. Reminders are read from the server while entries come in as a prop; both are sorted
 * by time and matched to days by the same two functions for the counts and for the lists.
 * `MonthView` reports a new month or day through callbacks, and the state kept here then draws
 * both parts again. Entries without a date are listed whichever day is chosen.
 */
import './calendar.css';
import { useState } from 'react';
import { readFailure } from '@/api/readFailure';
import { formatClockTime, formatFullDate } from '@/i18n/dates';
import { translate, useLanguage } from '@/i18n/translate';
import { ReminderCard } from '@/tools/reminders/ReminderCard';
import { useReminders } from '@/tools/reminders/reminderService';
import { SavedCard } from '@/tools/saved/SavedCard';
import { SectionHeading } from '@/tools/saved/SectionHeading';
import { isSameDay, type SavedEntry } from '@/tools/saved/savedEntry';
import { useOpenSavedSource } from '@/tools/saved/useOpenSavedSource';
import { Button } from '@/ui/controls/Button';
import { Spinner } from '@/ui/controls/Spinner';
import { PlusIcon } from '@/ui/icons';
import { isolateNumbers } from '@/ui/isolateNumbers';
import { DayReminderForm } from './DayReminderForm';
import { MonthView } from './MonthView';

/**
 * A type guard, so that after `filter` the compiler knows `at` to be a Date and the sorting needs
 * no check for null.
 */
const isTimed = (entry: SavedEntry): entry is SavedEntry & { at: Date } => entry.at !== null;

/** A month with what was saved for it, and one of its days in full. */
export function AssistantCalendar({ entries }: { entries: readonly SavedEntry[] }) {
  useLanguage();
  const reading = useReminders();
  const { data, refetch } = reading;
  // A failure counts only while there is no data: if a later reading fails, the reminders already
  // loaded stay on the screen. Together with `isPending` this leaves exactly one of three cases:
  // loaded, failed or still loading.
  const hasFailed = data === undefined && readFailure(reading) !== null;
  const isPending = data === undefined && !hasFailed;
  const openSource = useOpenSavedSource();
  // The month in view and the chosen day are separate states, so the heading and lists below
  // follow `chosen` and not the month.
  const [month, setMonth] = useState(() => new Date());
  const [chosen, setChosen] = useState(() => new Date());
  const [isAdding, setAdding] = useState(false);
  // Kept here and not in the form, which is removed when closed, so the chosen time is still there
  // when it opens again.
  const [time, setTime] = useState('09:00');

  // Cancelled reminders are left out, and so are those whose date cannot be read: their time would
  // be NaN, which gives `sort` no order. Reminders with another status stay and are counted.
  const reminders = (data ?? [])
    .map((reminder) => ({ reminder, due: new Date(reminder.due_at) }))
    .filter(({ reminder, due }) => reminder.status !== 'cancelled' && !Number.isNaN(due.getTime()))
    .sort((a, b) => a.due.getTime() - b.due.getTime());
  // `filter` gives a new array, so sorting it in place leaves the caller's `entries` as they were.
  const timed = entries.filter(isTimed).sort((a, b) => a.at.getTime() - b.at.getTime());
  const undated = entries.filter((entry) => !isTimed(entry));
  const remindersOn = (day: Date) => reminders.filter(({ due }) => isSameDay(due, day));
  const entriesOn = (day: Date) => timed.filter(({ at }) => isSameDay(at, day));

  // The cells of the month count with the same functions, so a day marked with 3 lists three items
  // here, such as one reminder and two entries.
  const dueThen = remindersOn(chosen);
  const savedThen = entriesOn(chosen);
  // Saved entries appear even while reminders are loading or have failed. The note about an empty
  // day waits for the reminders, since until then it could be wrong; undated entries do not
  // suppress it.
  return (
    <div className="calendar">
      <MonthView
        month={month}
        chosen={chosen}
        countOn={(day) => remindersOn(day).length + entriesOn(day).length}
        onMonth={setMonth}
        onChoose={setChosen}
      />
      <section className="calendar-day" aria-label={formatFullDate(chosen)}>
        <header>
          <h3>{formatFullDate(chosen)}</h3>
          <Button
            variant="subtle"
            leftIcon={<PlusIcon />}
            aria-expanded={isAdding}
            onClick={() => setAdding(!isAdding)}
          >
            {translate('Add reminder')}
          </Button>
        </header>
        {isAdding && (
          <DayReminderForm
            day={chosen}
            time={time}
            onTime={setTime}
            onSaved={() => setAdding(false)}
          />
        )}
        {isPending && (
          <p role="status" className="calendar-note">
            <Spinner size={16} />
            {translate('Loading reminders…')}
          </p>
        )}
        {hasFailed && (
          <p role="alert" className="calendar-note">
            {translate('Could not load reminders.')}
            <Button variant="subtle" size="sm" onClick={() => void refetch()}>
              {translate('Retry')}
            </Button>
          </p>
        )}
        {dueThen.map(({ reminder }) => (
          <ReminderCard key={reminder.id} reminder={reminder} />
        ))}
        {dueThen.length + savedThen.length === 0 && !isPending && !hasFailed && (
          <p className="calendar-note">{translate('Nothing on this day.')}</p>
        )}
        {savedThen.map((entry) => (
          <SavedCard key={entry.messageId} onClick={() => openSource(entry)}>
            <span className="calendar-entry">
              <time>{formatClockTime(entry.at)}</time>
              <EntryWords entry={entry} />
            </span>
          </SavedCard>
        ))}
        {undated.length > 0 && (
          <>
            <SectionHeading>{translate('No date yet')}</SectionHeading>
            {undated.map((entry) => (
              <SavedCard key={entry.messageId} onClick={() => openSource(entry)}>
                <EntryWords entry={entry} />
              </SavedCard>
            ))}
          </>
        )}
      </section>
    </div>
  );
}

/**
 * Title and body each get `dir="auto"`, so that a text written from right to left is laid out by
 * its own letters, whatever the language of the page. An empty body draws no element.
 */
function EntryWords({ entry: { title, body } }: { entry: SavedEntry }) {
  return (
    <span className="calendar-words">
      <b dir="auto">{isolateNumbers(title)}</b>
      {body && <span dir="auto">{isolateNumbers(body)}</span>}
    </span>
  );
}
