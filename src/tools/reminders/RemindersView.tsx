/*
 * Lists the reminders of the account with counters, a search, a sort order and filters. One choice
 * object holds filter, search and sort; counters and chips set the same filter, so they always
 * agree. At each rendering the counts are taken from all loaded reminders and the visible list is
 * chosen from the same data, without a request to the server. The dialog for a new reminder stays
 * mounted and is only told whether it is open.
 */
import './reminders.css';
import { useState } from 'react';
import { readFailure } from '@/api/readFailure';
import { text } from '@/i18n/text';
import { formatNumber, translate, useLanguage } from '@/i18n/translate';
import { classNames } from '@/ui/classNames';
import { Button } from '@/ui/controls/Button';
import { EmptyState } from '@/ui/controls/EmptyState';
import { IconButton } from '@/ui/controls/IconButton';
import { Spinner } from '@/ui/controls/Spinner';
import { TextInput } from '@/ui/forms/TextInput';
import { writingDirection } from '@/ui/forms/writingDirection';
import {
  AlertIcon,
  BellIcon,
  ClockIcon,
  PlusIcon,
  RefreshIcon,
  SearchIcon,
  XIcon,
} from '@/ui/icons';
import { NewReminderDialog } from './NewReminderDialog';
import { ReminderCard } from './ReminderCard';
import {
  chooseReminders,
  countReminders,
  type ReminderChoice,
  type ReminderFilter,
  type ReminderSort,
} from './reminderList';
import { useReminders } from './reminderService';

/**
 * The order of the chips. The words here serve the counters, too, so both call a filter the same.
 */
const filters: readonly (readonly [ReminderFilter, string])[] = [
  ['active', text('Active')],
  ['today', text('Today')],
  ['overdue', text('Overdue')],
  ['upcoming', text('Upcoming')],
  ['completed', text('Done')],
  ['all', text('All')],
];

/**
 * The filters that also get a large counter at the top. "as const" keeps the exact names, which
 * are needed to look up their counts.
 */
const counters = ['active', 'today', 'overdue', 'completed'] as const;

/**
 * The order of the options in the select, whose value is one of these keys.
 */
const sorts: readonly (readonly [ReminderSort, string])[] = [
  ['due-asc', text('Earliest deadline')],
  ['due-desc', text('Latest deadline')],
  ['priority', text('Priority')],
];

/**
 * Explains an empty list by its likeliest cause. The search comes first: with "rent" typed in the
 * overdue filter, "All caught up!" could be untrue, as overdue reminders may exist that do not
 * match.
 */
function emptyText({ search, filter }: ReminderChoice): string {
  // Spaces alone do not count as a search here.
  if (search.trim() !== '') {
    return translate('Your search query does not match any reminders.');
  }
  if (filter === 'overdue') return translate('All caught up! No overdue reminders.');
  if (filter === 'today') return translate('No commitments due today.');
  // For the filters that have no sentence of their own: active, upcoming, completed and all.
  return translate('Create reminders for your tasks, meetings, or chat commitments.');
}

/** All reminders of the account: what to do, by when, and what has been done. */
export function RemindersView() {
  useLanguage();
  const reading = useReminders();
  const { data, isFetching, refetch } = reading;
  // A failure does not hide what was loaded before: the message below appears only if there is no
  // data at all. When a later refresh fails, the list stays.
  const isError = readFailure(reading) !== null;
  // Neither data nor a failure yet. A refresh with data on the screen is not pending; it only
  // spins the icon and disables the Sync button.
  const isPending = data === undefined && !isError;
  const [choice, setChoice] = useState<ReminderChoice>({
    filter: 'active',
    search: '',
    sort: 'due-asc',
  });
  const [isCreating, setCreating] = useState(false);
  // Keeps the fields that are not named: a new filter leaves search and sort alone. It builds on
  // the choice of this rendering, so fields that change together belong in one call.
  const choose = (fields: Partial<ReminderChoice>) => setChoice({ ...choice, ...fields });
  const create = () => setCreating(true);

  // One moment for counting and choosing. With two readings of the clock, a reminder that falls
  // due between them could be counted as waiting and listed as overdue.
  const now = new Date();
  // Lets the counting run before anything is loaded. The counters then show a dash, because a zero
  // would claim that there are no reminders.
  const reminders = data ?? [];
  // Counted before search and filter. With 5 active reminders and a search that fits one of them,
  // the counter still says 5 while the list shows one.
  const counts = countReminders(reminders, now);
  const shown = chooseReminders(reminders, choice, now);
  // The pairs become a lookup from filter to label for the counters.
  const labels = new Map(filters);

  return (
    <section className="reminders" aria-label={translate('Reminders')}>
      <div className="reminders-page">
        <header className="reminders-head">
          <div>
            <h2 className="screen-title">{translate('Your reminders')}</h2>
            <p>{translate('A little less to keep in mind.')}</p>
          </div>
          <Button
            variant="ghost"
            leftIcon={<RefreshIcon className={classNames(isFetching && 'animate-spin')} />}
            title={translate('Refresh reminders')}
            disabled={isFetching}
            onClick={() => void refetch()}
          >
            {translate('Sync')}
          </Button>
          <Button leftIcon={<PlusIcon />} title={translate('Create new reminder')} onClick={create}>
            {translate('New')}
          </Button>
        </header>

        <div className="reminder-counters">
          {counters.map((filter) => (
            <button
              key={filter}
              type="button"
              data-filter={filter}
              data-some={counts[filter] > 0 || undefined}
              aria-pressed={choice.filter === filter}
              onClick={() => choose({ filter })}
            >
              <b>{data === undefined ? '—' : formatNumber(counts[filter])}</b>
              <span>{translate(labels.get(filter) ?? '')}</span>
              {filter === 'today' && counts.today > 0 && <ClockIcon size={16} />}
              {filter === 'overdue' && counts.overdue > 0 && <AlertIcon size={16} />}
            </button>
          ))}
        </div>

        <div className="reminder-tools">
          <TextInput
            type="search"
            dir={writingDirection(choice.search)}
            aria-label={translate('Search reminders')}
            placeholder={translate('Search reminders...')}
            leftIcon={<SearchIcon />}
            value={choice.search}
            onChange={(event) => choose({ search: event.target.value })}
            rightSlot={
              choice.search !== '' && (
                <IconButton
                  label={translate('Clear search')}
                  onClick={() => choose({ search: '' })}
                >
                  <XIcon />
                </IconButton>
              )
            }
          />
          <select
            className="field"
            aria-label={translate('Sort reminders')}
            value={choice.sort}
            onChange={(event) => choose({ sort: event.target.value as ReminderSort })}
          >
            {sorts.map(([sort, label]) => (
              <option key={sort} value={sort}>
                {translate(label)}
              </option>
            ))}
          </select>
        </div>

        <div className="reminder-filters">
          {filters.map(([filter, label]) => {
            // Upcoming shows no number, and a zero is left out for the others as well: 3 completed
            // reminders give "Done 3", none give just "Done".
            const count = filter === 'upcoming' ? 0 : counts[filter];
            return (
              <button
                key={filter}
                type="button"
                className="chip"
                aria-pressed={choice.filter === filter}
                onClick={() => choose({ filter })}
              >
                {translate(label)}
                {count > 0 && <small> {formatNumber(count)}</small>}
              </button>
            );
          })}
        </div>

        {isPending ? (
          <p role="status" className="reminders-wait">
            <Spinner size={20} />
            {translate('Loading reminders...')}
          </p>
        ) : isError && data === undefined ? (
          <div role="alert" className="reminders-wait">
            {translate('Failed to load reminders.')}
            <Button variant="subtle" onClick={() => void refetch()}>
              {translate('Retry')}
            </Button>
          </div>
        ) : shown.length === 0 ? (
          <EmptyState
            icon={<BellIcon />}
            title={translate('No reminders found')}
            description={emptyText(choice)}
            action={
              <Button variant="subtle" onClick={create}>
                {translate('Create Reminder')}
              </Button>
            }
          />
        ) : (
          <ul className="reminder-list">
            {shown.map((reminder) => (
              <li key={reminder.id}>
                <ReminderCard reminder={reminder} />
              </li>
            ))}
          </ul>
        )}
      </div>
      <NewReminderDialog open={isCreating} onClose={() => setCreating(false)} />
    </section>
  );
}
